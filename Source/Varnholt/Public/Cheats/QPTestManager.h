#pragma once

#include "Cheats/QPTestBuildableDescriptors.h"
#include "Framework/QPSubsystem.h"
#include "QPTestManager.generated.h"

class UQPInventoryComponent;
class UQPPowerConnectionComponent;
class UQPPowerInfoComponent;

/**
 * Looks after machines that somebody tries out: they have power without end, or somewhere to put theirs, and whoever asks for it is fed
 * and emptied.
 *
 * On servers that are started for it, with the switch or the option "QPEnableTestManager".
 */
UCLASS()
class VARNHOLT_API AQPTestManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPTestManager();
	UFUNCTION(BlueprintPure)
	static AQPTestManager* Get(const UObject* worldContext);
	static bool ShouldSpawnForWorld(const UWorld* world);
	void BeginPlay() override;
	void Tick(float dt) override;

	/** A building is registered once: what was said last counts. */
	UFUNCTION(BlueprintCallable)
	void RegisterTestGenerator(const FQPTestBuildableDescriptor_GeneratorFuel& generatorData);
	UFUNCTION(BlueprintCallable)
	void RegisterTestManufacturer(const FQPTestBuildableDescriptor_Manufacturer& manufacturerData);
	/** Gives whatever is wanted. */
	UFUNCTION(BlueprintPure)
	UQPPowerConnectionComponent* GetCheatPowerSourceConnection() const { return mCheatPowerSourceConnection; }
	/** Takes whatever is given. */
	UFUNCTION(BlueprintPure)
	UQPPowerConnectionComponent* GetCheatPowerSinkConnection() const { return mCheatPowerSinkConnection; }
	/** Fills the slot with that item, in the place of any other. */
	static void SaturateInventorySlot(UQPInventoryComponent* inventory, int32 slot, TSubclassOf<UQPItemDescriptor> itemClass);

private:
	void TickTestGenerators();
	void TickTestManufacturers();

	UPROPERTY()
	TObjectPtr<UQPPowerInfoComponent> mCheatPowerSourcePowerInfo;
	UPROPERTY()
	TObjectPtr<UQPPowerInfoComponent> mCheatPowerSinkPowerInfo;
	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> mCheatPowerSourceConnection;
	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> mCheatPowerSinkConnection;
	UPROPERTY(Transient)
	TArray<FQPTestBuildableDescriptor_Manufacturer> mTestManufacturers;
	UPROPERTY(Transient)
	TArray<FQPTestBuildableDescriptor_GeneratorFuel> mTestGenerators;
};
