#pragma once

#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Engine/TimerHandle.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "QPBuildableDoor.generated.h"

UENUM(BlueprintType)
enum class EDoorState : uint8
{
	DS_Closed,
	DS_Closing,
	DS_Open,
	DS_Opening
};

/** Mode that players choose. */
UENUM(BlueprintType)
enum class EDoorConfiguration : uint8
{
	/** Opens when somebody comes near. */
	DC_Auto,
	DC_Closed,
	DC_Open
};

/**
 * A wall with a door. The server decides whether the door opens, and each computer animates the door itself.
 *
 * The trigger box that detects people exists only while a player is near.
 */
UCLASS()
class VARNHOLT_API AQPBuildableDoor : public AQPBuildableWall, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPBuildableDoor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Switches to the next door configuration: automatic, closed or open. */
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	UFUNCTION(BlueprintPure)
	bool CanBeLocked() const { return mCanBeLocked; }
	UFUNCTION(BlueprintPure)
	EDoorConfiguration GetCurrentDoorConfiguration() const { return mDoorConfiguration; }
	EDoorState GetDoorState() const { return mDoorState; }
	UFUNCTION(BlueprintPure)
	UQPColoredInstanceMeshProxy* GetDoorComponent() const { return mMeshComponentProxy; }
	/** Returns true if nobody stands in the door. */
	UFUNCTION(BlueprintNativeEvent)
	bool CanClose() const;
	virtual bool CanClose_Implementation() const { return mActiveOverlaps.IsEmpty(); }

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	float GetSignificanceRange() override { return 5000.f; }

protected:
	void ConfigureDynamicDecoratorComponent(USceneComponent* component) override;
	UFUNCTION()
	void OnOverlapBegin(UPrimitiveComponent* OverlappedComp, AActor* OtherActor, UPrimitiveComponent* OtherComp,
		int32 OtherBodyIndex, bool bFromSweep, const FHitResult& SweepResult);
	UFUNCTION()
	void OnEndOverlap(
		UPrimitiveComponent* OverlappedComp, AActor* OtherActor, UPrimitiveComponent* OtherComp, int32 OtherBodyIndex);
	UFUNCTION()
	void OnRep_DoorState();
	UFUNCTION()
	void OnRep_DoorConfiguration();

	UFUNCTION(BlueprintImplementableEvent)
	void OnMovementStateChanged(EDoorState oldState, EDoorState newState, float percentage);
	UFUNCTION(BlueprintImplementableEvent)
	void OnDoorConfigurationChanged(EDoorConfiguration newConfiguration);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void OnBeginOpening();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void OnBeginClosing();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void OnFinishedOpening();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void OnFinishedClosing();

	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_DoorState)
	EDoorState mDoorState = EDoorState::DS_Closed;
	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_DoorConfiguration)
	EDoorConfiguration mDoorConfiguration = EDoorConfiguration::DC_Auto;
	UPROPERTY(EditDefaultsOnly)
	bool mCanBeLocked = false;
	/** Seconds between two steps of the animation. */
	UPROPERTY(EditDefaultsOnly)
	float mAnimationRate = 0.f;
	/** Speed of the door, in percent of its whole way per second. */
	UPROPERTY(EditDefaultsOnly)
	float mMovementRate = 30.f;
	UPROPERTY(EditDefaultsOnly)
	TEnumAsByte<EEasingFunc::Type> EasingFunction = EEasingFunc::Linear;
	/** Exponent for EasingFunction. Not all easing functions use it. */
	UPROPERTY(EditDefaultsOnly)
	float BlendExp = 2.f;
	/** Number of steps for EasingFunction. Not all easing functions use it. */
	UPROPERTY(EditDefaultsOnly)
	int32 Steps = 2;

private:
	void SetDoorState(EDoorState state);
	void StartMoving(bool opens);
	void FinishedMoving(bool closed);
	void Update();
	void ShowPercentage(float percentage);
	void UpdateCollision();
	void SetDoorLightFeedbackState();
	/** Opens or closes the door immediately, without an animation. Called at BeginPlay and after loading. */
	void Settle();
	/** Sets one of the custom values that the material of the door reads. */
	void SetMaterialValue(int32 index, float value);

	/** Pawns inside the trigger box. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<AActor>> mActiveOverlaps;
	FTimerHandle mMoveTimerHandle;
	/** In percent. */
	float mOpenPercentage = 0.f;
	bool mIsMovingOpen = true;
};
