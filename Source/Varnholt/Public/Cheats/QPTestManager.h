#pragma once

#include "Cheats/QPTestBuildableDescriptors.h"
#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
#include "UObject/SoftObjectPtr.h"
#include "QPTestManager.generated.h"

class AQPBuildable;
class UQPGameplayTest;
class UQPInventoryComponent;
class UQPPowerConnectionComponent;
class UQPPowerInfoComponent;

enum class EQPGameplayTestFlags : uint8;

/**
 * Runs gameplay tests (UQPGameplayTest), and looks after machines that somebody tries out: they have power without end, or somewhere to
 * put theirs, and whoever asks for it is fed and emptied.
 *
 * On servers that are started for it, with the switch or the option "QPEnableTestManager". "?QPStartupTest=NAME" also runs a test as
 * soon as the world begins, and the cheat RunGameplayTest runs one at any time.
 */
UCLASS(Config = Game)
class VARNHOLT_API AQPTestManager : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPTestManager();
	UFUNCTION(BlueprintPure)
	static AQPTestManager* Get(const UObject* worldContext);
	static bool ShouldSpawnForWorld(const UWorld* world);
	void BeginPlay() override;
	void Tick(float dt) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return false; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Tests.

	/** All that have these flags, native ones first. */
	static void ScanForGameplayTests(EQPGameplayTestFlags requiredFlags, TArray<TSubclassOf<UQPGameplayTest>>& out_gameplayTests);
	/** By the name of the content, or by a whole path. Null when there is none. */
	static TSubclassOf<UQPGameplayTest> FindGameplayTestByName(const FString& name);
	/** The one that the world's address asks for; mostly empty. */
	static FString GetWorldGameplayTestName(const UWorld* world);
	/** Null for what is no test that could run. Several may run at once. */
	UFUNCTION(BlueprintCallable)
	UQPGameplayTest* RunGameplayTest(TSubclassOf<UQPGameplayTest> gameplayTest);
	/** Those too that have finished, for as long as their buildings stand. */
	UFUNCTION(BlueprintPure)
	void GetRunningGameplayTests(TArray<UQPGameplayTest*>& out_gameplayTests) const;
	/** Where tests run that name no map of their own. */
	const TSoftObjectPtr<UWorld>& GetDefaultTestMap() const { return mDefaultTestMap; }
	const FString& GetDefaultTestMapOptions() const { return mDefaultTestMapOptions; }

	// Machines.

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
	/** What came out of a save that was made in the middle of a test. */
	void TakeDownLeftovers() const;
	void TickGameplayTests(float dt);
	/** Sums up a test that has finished. */
	void OnGameplayTestStateChanged(UQPGameplayTest* gameplayTest);
	void TickTestGenerators();
	void TickTestManufacturers();

	UPROPERTY(Config)
	TSoftObjectPtr<UWorld> mDefaultTestMap;
	UPROPERTY(Config)
	FString mDefaultTestMapOptions;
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
	// What tests had built when the world was saved: buildings, and the kinds and places of those without an actor.
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<AActor>> mSavedTestActors;
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<AQPBuildable>> mSavedTestRecordTypes;
	UPROPERTY(SaveGame)
	TArray<FVector> mSavedTestRecordPlaces;
	/** In the order in which they were started. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPGameplayTest>> mActiveGameplayTests;
};
