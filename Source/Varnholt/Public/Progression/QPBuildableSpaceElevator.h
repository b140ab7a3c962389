#pragma once

#include "Engine/TimerHandle.h"
#include "Machines/QPBuildableFactory.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPBuildableSpaceElevator.generated.h"

class AQPProjectAssembly;
class UMaterialInterface;
class UQPInventoryComponent;
struct FProjectAssemblyLaunchSequenceValue;

/** One delivery after the other. */
UENUM(BlueprintType)
enum class ESpaceElevatorState : uint8
{
	/** Parts come in. */
	ESES_Load,
	/** All of them are there, and somebody has closed it. */
	ESES_Seal,
	/** It is under way. */
	ESES_Send,
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSpaceElevatorStateUpdated, ESpaceElevatorState, spaceElevatorState);

/**
 * Takes what players make to orbit, and the game to its next phase. A world has one.
 *
 * Belts pay the cost of the next phase; what that does not need stays on them. Players then seal and send the delivery, and the phase
 * begins when its time is over. What they ask for goes over UQPBuildableSpaceElevatorRemoteCallObject.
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
	/** Adds to the array. */
	UFUNCTION(BlueprintCallable)
	void GetNextPhaseCost(TArray<FItemAmount>& out_cost) const;
	UFUNCTION(BlueprintPure)
	bool IsFullyUpgraded() const;
	/** All parts are there. */
	UFUNCTION(BlueprintPure)
	bool IsReadyToUpgrade() const;
	/** Seconds since the delivery took off; 0 while none is under way. */
	UFUNCTION(BlueprintPure)
	float GetSpaceElevatorUpgradeTimer() const;

	/** Server. */
	UFUNCTION(BlueprintCallable)
	void PayOffFromInventory(UQPInventoryComponent* inventory, int32 inventorySlotIndex);
	/** Server: goes on as if the delivery had arrived. */
	UFUNCTION(BlueprintNativeEvent)
	void UpgradeTowTruck();
	virtual void UpgradeTowTruck_Implementation();

	// On any machine: clients ask the server.

	UFUNCTION(BlueprintCallable)
	void SetSpaceElevatorState(ESpaceElevatorState spaceElevatorState, APlayerController* instigatingPlayer);
	UFUNCTION(BlueprintCallable)
	void StartSpaceElevatorUpgradeTimer(float time);
	UFUNCTION(BlueprintCallable)
	void StoreProjectAssemblyLaunchSequenceValues(const TArray<FProjectAssemblyLaunchSequenceValue>& PAValues);
	/** On this machine alone. */
	void StartLocalUpgradeTimer(float time);

	UPROPERTY(BlueprintAssignable)
	FOnSpaceElevatorStateUpdated mOnSpaceElevatorStateUpdated;

	// On map and compass.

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
	/** A slot for each input. */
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
