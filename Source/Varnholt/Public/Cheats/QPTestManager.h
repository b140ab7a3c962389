#pragma once

#include "Cheats/QPTestBuildableDescriptors.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "UObject/SoftObjectPtr.h"
#include "QPTestManager.generated.h"

class AQPBuildable;
class UQPGameplayTest;
class UQPInventoryComponent;
class UQPPowerConnectionComponent;
class UQPPowerInfoComponent;

enum class EQPGameplayTestFlags : uint8;

/**
 * Runs gameplay tests (UQPGameplayTest), and supports the buildings that are being tested: it can supply and consume unlimited power, fill
 * the inputs of buildings and empty their outputs.
 *
 * Only exists on servers that were started with the command line switch or the URL option "QPEnableTestManager". "?QPStartupTest=NAME" also
 * runs a test when the world begins. The cheat RunGameplayTest runs a test at any time.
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

	// Tests

	/** Appends all tests that have these flags, native ones first. */
	static void ScanForGameplayTests(EQPGameplayTestFlags requiredFlags, TArray<TSubclassOf<UQPGameplayTest>>& out_gameplayTests);
	/** Finds a test by its asset name or its full path. Null if there is none. */
	static TSubclassOf<UQPGameplayTest> FindGameplayTestByName(const FString& name);
	/** Name of the test that the world's URL asks for. Usually empty. */
	static FString GetWorldGameplayTestName(const UWorld* world);
	/** Starts a test. Several tests can run at the same time. Returns null if the class is abstract or not a test. */
	UFUNCTION(BlueprintCallable)
	UQPGameplayTest* RunGameplayTest(TSubclassOf<UQPGameplayTest> gameplayTest);
	/** Returns all running tests, and finished tests whose buildings still exist. */
	UFUNCTION(BlueprintPure)
	void GetRunningGameplayTests(TArray<UQPGameplayTest*>& out_gameplayTests) const;
	/** Map for tests that do not name a map of their own. */
	const TSoftObjectPtr<UWorld>& GetDefaultTestMap() const { return mDefaultTestMap; }
	const FString& GetDefaultTestMapOptions() const { return mDefaultTestMapOptions; }

	// Buildings under test

	/** Registers a building. If it is already registered, the new data replaces the old data. */
	UFUNCTION(BlueprintCallable)
	void RegisterTestGenerator(const FQPTestBuildableDescriptor_GeneratorFuel& generatorData);
	UFUNCTION(BlueprintCallable)
	void RegisterTestManufacturer(const FQPTestBuildableDescriptor_Manufacturer& manufacturerData);
	/** Connection that supplies unlimited power. */
	UFUNCTION(BlueprintPure)
	UQPPowerConnectionComponent* GetCheatPowerSourceConnection() const { return mCheatPowerSourceConnection; }
	/** Connection that consumes unlimited power. */
	UFUNCTION(BlueprintPure)
	UQPPowerConnectionComponent* GetCheatPowerSinkConnection() const { return mCheatPowerSinkConnection; }
	/** Fills the slot with this item. Other items in the slot are removed. */
	static void SaturateInventorySlot(UQPInventoryComponent* inventory, int32 slot, TSubclassOf<UQPItemDescriptor> itemClass);

private:
	/** Removes the buildings of tests that were running when the game was saved. */
	void TakeDownLeftovers() const;
	void TickGameplayTests(float dt);
	/** Logs a summary when a test has finished. */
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
	// Actors that running tests had built when the world was saved
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<AActor>> mSavedTestActors;
	/** Classes of the buildings without an actor that running tests had built when the world was saved. */
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<AQPBuildable>> mSavedTestRecordTypes;
	/** Locations of these buildings, in the same order. */
	UPROPERTY(SaveGame)
	TArray<FVector> mSavedTestRecordPlaces;
	/** Running and finished tests, in the order in which they were started. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPGameplayTest>> mActiveGameplayTests;
};
