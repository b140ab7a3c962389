#pragma once

#include "Engine/TimerHandle.h"
#include "Machines/QPBuildableFactory.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPBuildableSpaceElevator.generated.h"

class AQPProjectAssembly;
class UMaterialInterface;
class UQPInventoryComponent;
struct FProjectAssemblyLaunchSequenceValue;

/** Stages of a shipment. */
UENUM(BlueprintType)
enum class ESpaceElevatorState : uint8
{
	/** The elevator receives parts. */
	ESES_Load,
	/** All parts have arrived, and a player has sealed the shipment. */
	ESES_Seal,
	/** The shipment is on its way. */
	ESES_Send,
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSpaceElevatorStateUpdated, ESpaceElevatorState, spaceElevatorState);

/**
 * Sends parts into orbit, which takes the game to its next phase. One per world.
 *
 * Belts deliver only the parts that the phase costs. Players then seal and send the shipment. The next phase begins when the upgrade timer
 * ends.
 */
UCLASS()
class VARNHOLT_API AQPBuildableSpaceElevator : public AQPBuildableFactory, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	AQPBuildableSpaceElevator();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Factory_Tick(float dt) override;
	void Factory_CollectInput_Implementation() override;
	void Dismantle_Implementation() override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInputInventory() const { return mInputInventory; }
	UFUNCTION(BlueprintPure)
	ESpaceElevatorState GetSpaceElevatorState() const { return mSpaceElevatorState; }
	/** Appends to the array. */
	UFUNCTION(BlueprintCallable)
	void GetNextPhaseCost(TArray<FItemAmount>& out_cost) const;
	UFUNCTION(BlueprintPure)
	bool IsFullyUpgraded() const;
	/** Returns true if the cost of the next phase is paid. */
	UFUNCTION(BlueprintPure)
	bool IsReadyToUpgrade() const;
	/** Seconds since the shipment was sent. 0 if no shipment is on its way. */
	UFUNCTION(BlueprintPure)
	float GetSpaceElevatorUpgradeTimer() const;

	/** Server only. Pays for the next phase with the items of one inventory slot. */
	UFUNCTION(BlueprintCallable)
	void PayOffFromInventory(UQPInventoryComponent* inventory, int32 inventorySlotIndex);
	/** Server only. Starts the next game phase, despite the name of the function. */
	UFUNCTION(BlueprintNativeEvent)
	void UpgradeTowTruck();
	virtual void UpgradeTowTruck_Implementation();

	// Can be called on the server and on clients, which forward the call to the server

	UFUNCTION(BlueprintCallable)
	void SetSpaceElevatorState(ESpaceElevatorState spaceElevatorState, APlayerController* instigatingPlayer);
	UFUNCTION(BlueprintCallable)
	void StartSpaceElevatorUpgradeTimer(float time);
	UFUNCTION(BlueprintCallable)
	void StoreProjectAssemblyLaunchSequenceValues(const TArray<FProjectAssemblyLaunchSequenceValue>& PAValues);
	/** Starts only the local timer, without notifying other players. */
	void StartLocalUpgradeTimer(float time);

	UPROPERTY(BlueprintAssignable)
	FOnSpaceElevatorStateUpdated mOnSpaceElevatorStateUpdated;

	// Map and compass

	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	FRotator GetRealActorRotation() override { return GetActorRotation(); }
	UTexture2D* GetActorRepresentationTexture() override { return mActorRepresentationTexture; }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FText GetActorRepresentationText() override { return mDisplayName; }
	FLinearColor GetActorRepresentationColor() override { return GetDefaultRepresentationColor(); }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_SpaceElevator; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }
	EFogOfWarRevealType GetActorFogOfWarRevealType() override { return EFogOfWarRevealType::FOWRT_Static; }
	float GetActorFogOfWarRevealRadius() override { return 80000.f; }
	ECompassViewDistance GetActorCompassViewDistance() override { return ECompassViewDistance::CVD_Always; }
	UFUNCTION(BlueprintImplementableEvent)
	FLinearColor GetDefaultRepresentationColor() const;

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	/** One slot for each input connection. */
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mInputInventory;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPProjectAssembly> mProjectAssemblyClass;

private:
	void SetIsBuilt(bool isBuilt);
	void FetchProjectAssembly();
	void SetState(ESpaceElevatorState state);
	void OnDeliveryArrived();
	UFUNCTION()
	void OnRep_SpaceElevatorState(ESpaceElevatorState previousState);

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SpaceElevatorState)
	ESpaceElevatorState mSpaceElevatorState = ESpaceElevatorState::ESES_Load;
	FTimerHandle mUpgradeTimerHandle;
};
