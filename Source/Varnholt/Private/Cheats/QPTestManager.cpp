#include "Cheats/QPTestManager.h"

#include "AssetRegistry/IAssetRegistry.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Cheats/QPGameplayTest.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableGeneratorNuclear.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Misc/CommandLine.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PackageName.h"
#include "Misc/Parse.h"
#include "Power/QPBatteryInfo.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Recipes/QPRecipe.h"
#include "VarnholtLog.h"

/** Capacity of the two batteries that supply and consume power. Their charge is reset in each frame. */
static constexpr float EndlessPower = 2e9f;

AQPTestManager::AQPTestManager()
{
	bReplicates = false;
	PrimaryActorTick.bCanEverTick = true;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("SceneRoot"));
	mCheatPowerSourcePowerInfo = CreateDefaultSubobject<UQPPowerInfoComponent>(TEXT("CheatPowerSource"));
	mCheatPowerSinkPowerInfo = CreateDefaultSubobject<UQPPowerInfoComponent>(TEXT("CheatPowerSink"));
	mCheatPowerSourceConnection = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("PowerSourceConnection"));
	mCheatPowerSinkConnection = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("PowerSinkConnection"));
	for (UQPPowerConnectionComponent* const connection : {mCheatPowerSourceConnection.Get(), mCheatPowerSinkConnection.Get()})
	{
		connection->SetupAttachment(RootComponent);
		connection->SetVisibility(false);
	}
}

AQPTestManager* AQPTestManager::Get(const UObject* worldContext)
{
	const AQPGameState* const gameState =
		AQPGameState::Find(GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull));
	return gameState ? gameState->GetTestManager() : nullptr;
}

bool AQPTestManager::ShouldSpawnForWorld(const UWorld* world)
{
	const TCHAR* const wish = TEXT("QPEnableTestManager");
	const bool isWanted = FParse::Param(FCommandLine::Get(), wish) || world->URL.HasOption(wish) ||
						  !GetWorldGameplayTestName(world).IsEmpty() || GIsAutomationTesting;
	return isWanted && world->GetNetMode() != NM_Client;
}

FString AQPTestManager::GetWorldGameplayTestName(const UWorld* world)
{
	return world->URL.GetOption(TEXT("QPStartupTest="), TEXT(""));
}

void AQPTestManager::PreSaveGame_Implementation(int32, int32)
{
	mSavedTestActors.Empty();
	mSavedTestRecordTypes.Empty();
	mSavedTestRecordPlaces.Empty();
	for (const UQPGameplayTest* const test : mActiveGameplayTests)
	{
		mSavedTestActors.Append(test->GetTestActors());
		for (const FLightweightBuildableID& id : test->GetTestRecords())
		{
			const FRuntimeBuildableInstanceData& record =
				AQPLightweightBuildableSubsystem::Get(GetWorld())->GetRecords(id.BuildableClass)[id.RuntimeIndex];
			if (record.IsValid())
			{
				mSavedTestRecordTypes.Add(id.BuildableClass);
				mSavedTestRecordPlaces.Add(record.Transform.GetLocation());
			}
		}
	}
}

void AQPTestManager::TakeDownLeftovers() const
{
	TArray<FLightweightBuildableID> records;
	for (int32 index = 0; index < FMath::Min(mSavedTestRecordTypes.Num(), mSavedTestRecordPlaces.Num()); ++index)
	{
		UClass* const type = mSavedTestRecordTypes[index].Get();
		const TArrayView<const FRuntimeBuildableInstanceData> known =
			AQPLightweightBuildableSubsystem::Get(GetWorld())->GetRecords(type);
		for (int32 record = 0; record < known.Num(); ++record)
		{
			if (known[record].IsValid() && known[record].Transform.GetLocation().Equals(mSavedTestRecordPlaces[index]))
			{
				records.Add({type, record});
			}
		}
	}
	UQPGameplayTest::TakeDown(GetWorld(), mSavedTestActors, records);
}

void AQPTestManager::BeginPlay()
{
	Super::BeginPlay();
	TakeDownLeftovers();
	if (Get(this) != this)
	{
		// This manager comes from a save, but the game was started without a test manager.
		Destroy();
		return;
	}
	mCheatPowerSourceConnection->SetPowerInfo(mCheatPowerSourcePowerInfo);
	mCheatPowerSinkConnection->SetPowerInfo(mCheatPowerSinkPowerInfo);
	mCheatPowerSourcePowerInfo->InitializeBatteryInfo(EndlessPower, 0);
	mCheatPowerSinkPowerInfo->InitializeBatteryInfo(EndlessPower, EndlessPower);
	for (const UQPPowerInfoComponent* const power : {mCheatPowerSourcePowerInfo.Get(), mCheatPowerSinkPowerInfo.Get()})
	{
		if (UQPBatteryInfo* const battery = power->GetBatteryInfo())
		{
			battery->SetActive(true);
		}
	}
	const TSubclassOf<UQPGameplayTest> test =
		GIsAutomationTesting ? nullptr : FindGameplayTestByName(GetWorldGameplayTestName(GetWorld()));
	if (test)
	{
		UE_LOG(LogQPTestManager, Display, TEXT("Starting Startup Gameplay Test '%s'"), *test->GetFullName());
		RunGameplayTest(test);
	}
}

void AQPTestManager::Tick(float dt)
{
	Super::Tick(dt);
	if (UQPBatteryInfo* const source = mCheatPowerSourcePowerInfo->GetBatteryInfo())
	{
		source->SetPowerStore(EndlessPower);
	}
	if (UQPBatteryInfo* const sink = mCheatPowerSinkPowerInfo->GetBatteryInfo())
	{
		sink->SetPowerStore(0);
	}
	TickTestGenerators();
	TickTestManufacturers();
	TickGameplayTests(dt);
}

void AQPTestManager::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	constexpr float Gap = 10.f;
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.SetDrawColor(FColor::Magenta);
	lines.DrawString(TEXT("QPTestManager Debug"));
	lines.ShiftYDrawPosition(Gap);
	lines.AddColumnIfNeeded();
	for (UQPGameplayTest* const test : mActiveGameplayTests)
	{
		test->DrawDebug(canvas);
	}
}

// Finding tests

/** Returns the class of a test, or null if the test cannot be loaded or cannot run. */
static TSubclassOf<UQPGameplayTest> LoadGameplayTest(const FString& classPath)
{
	UClass* const type = LoadClass<UQPGameplayTest>(nullptr, *classPath);
	return type && !type->HasAnyClassFlags(CLASS_Abstract | CLASS_Deprecated) ? type : nullptr;
}

void AQPTestManager::ScanForGameplayTests(
	EQPGameplayTestFlags requiredFlags, TArray<TSubclassOf<UQPGameplayTest>>& out_gameplayTests)
{
	IAssetRegistry& registry = IAssetRegistry::GetChecked();
	registry.WaitForCompletion();
	TSet<FTopLevelAssetPath> names;
	registry.GetDerivedClassNames({UQPGameplayTest::StaticClass()->GetClassPathName()}, names);
	for (const FTopLevelAssetPath& name : names)
	{
		const TSubclassOf<UQPGameplayTest> test = LoadGameplayTest(name.ToString());
		if (test && test.GetDefaultObject()->HasAllFlags(requiredFlags))
		{
			out_gameplayTests.Add(test);
		}
	}
}

TSubclassOf<UQPGameplayTest> AQPTestManager::FindGameplayTestByName(const FString& name)
{
	const bool isPath = FPackageName::IsValidObjectPath(name);
	TSubclassOf<UQPGameplayTest> test = isPath ? LoadGameplayTest(name) : nullptr;
	TArray<FAssetData> assets;
	if (!test && !name.IsEmpty())
	{
		IAssetRegistry::GetChecked().GetAssetsBelow(UQPGameplayTest::StaticClass()->GetClassPathName(), assets);
	}
	for (int32 index = 0; !test && index < assets.Num(); ++index)
	{
		const FAssetData& asset = assets[index];
		if (isPath ? asset.GetSoftObjectPath().ToString() == name : asset.AssetName.ToString() == name)
		{
			test = LoadGameplayTest(asset.GetSoftObjectPath().ToString() + TEXT("_C"));
		}
	}
	return test;
}

// Running tests

UQPGameplayTest* AQPTestManager::RunGameplayTest(TSubclassOf<UQPGameplayTest> gameplayTest)
{
	check(HasAuthority());
	if (!gameplayTest || gameplayTest->HasAnyClassFlags(CLASS_Abstract))
	{
		UE_LOG(LogQPTestManager, Error, TEXT("Failed to run GameplayTest '%s' because it's class is Abstract or Invalid"),
			*GetPathNameSafe(gameplayTest.Get()));
		return nullptr;
	}
	UQPGameplayTest* const newGameplayTest = NewObject<UQPGameplayTest>(this, gameplayTest);
	check(newGameplayTest);
	mActiveGameplayTests.Add(newGameplayTest);
	newGameplayTest->mOnTestStateChanged.AddUObject(this, &AQPTestManager::OnGameplayTestStateChanged);
	newGameplayTest->Internal_TransitionToState(EQPGameplayTestState::Running);
	UE_LOG(LogQPTestManager, Display, TEXT("Running GameplayTest '%s' (%s)"), *newGameplayTest->GetDisplayName().ToString(),
		*newGameplayTest->GetFullName());
	return newGameplayTest;
}

void AQPTestManager::GetRunningGameplayTests(TArray<UQPGameplayTest*>& out_gameplayTests) const
{
	out_gameplayTests.Append(mActiveGameplayTests);
}

void AQPTestManager::TickGameplayTests(float dt)
{
	// Uses indices, because a test may start another one.
	for (int32 index = 0; index < mActiveGameplayTests.Num(); ++index)
	{
		UQPGameplayTest* const gameplayTest = mActiveGameplayTests[index];
		check(gameplayTest);
		gameplayTest->Internal_Tick(dt);
	}
	for (int32 index = mActiveGameplayTests.Num() - 1; index >= 0; --index)
	{
		UQPGameplayTest* const gameplayTest = mActiveGameplayTests[index];
		if (gameplayTest->GetGameplayTestState() == EQPGameplayTestState::Ended)
		{
			UE_LOG(LogQPTestManager, Display, TEXT("Cleaning up finished GameplayTest '%s'"), *gameplayTest->GetFullName());
			gameplayTest->Rename(nullptr, GetTransientPackage());
			gameplayTest->MarkAsGarbage();
			mActiveGameplayTests.RemoveAt(index);
		}
	}
}

static void LogMessage(const FQPGameplayTestMessage& message)
{
	const FString line = FString::Printf(TEXT("%s %s"), *message.Message.ToString(), *message.Context);
	switch (message.Level)
	{
	case EQPGameplayTestMessageLevel::Info:
		UE_LOG(LogQPTestManager, Display, TEXT("%s"), *line);
		break;
	case EQPGameplayTestMessageLevel::Warning:
		UE_LOG(LogQPTestManager, Warning, TEXT("%s"), *line);
		break;
	case EQPGameplayTestMessageLevel::Error:
		UE_LOG(LogQPTestManager, Error, TEXT("%s"), *line);
		break;
	default:
		checkf(false, TEXT("Unknown message level: %d (%s)"), int32(message.Level),
			*StaticEnum<EQPGameplayTestMessageLevel>()->GetNameStringByValue(int64(message.Level)));
	}
}

void AQPTestManager::OnGameplayTestStateChanged(UQPGameplayTest* gameplayTest)
{
	check(gameplayTest);
	if (gameplayTest->GetGameplayTestState() != EQPGameplayTestState::Finished)
	{
		return;
	}
	// Removes the listener here, because a test that finishes while it starts would call this function twice.
	gameplayTest->mOnTestStateChanged.RemoveAll(this);

	const FQPGameplayTestResult result = gameplayTest->GetGameplayTestResult();
	const FString name = gameplayTest->GetDisplayName().ToString();
	const FString type = gameplayTest->GetClass()->GetName();
	const FString outcome = StaticEnum<EQPGameplayTestResult>()->GetNameStringByValue(int64(result.TestResult));
	UE_LOG(LogQPTestManager, Display, TEXT("========================== GAMEPLAY TEST SUMMARY =========================="));
	if (result.TestResult == EQPGameplayTestResult::Passed)
	{
		UE_LOG(LogQPTestManager, Display, TEXT("GameplayTest '%s' (%s) SUCCEEDED in %.2f"), *name, *type, result.RunDuration);
		UE_LOG(LogQPTestManager, Display, TEXT("Test Result: %s"), *outcome);
	}
	else
	{
		UE_LOG(LogQPTestManager, Error, TEXT("GameplayTest '%s' (%s) FAILED in %.2f"), *name, *type, result.RunDuration);
		UE_LOG(LogQPTestManager, Error, TEXT("Test Result: %s"), *outcome);
	}
	UE_CLOG(result.Metadata.IsValid(), LogQPTestManager, Display, TEXT("Metadata: %s"), *result.GetMetadataText());
	for (const FQPGameplayTestMessage& message : result.Messages)
	{
		LogMessage(message);
	}
	UE_LOG(LogQPTestManager, Display, TEXT("==========================================================================="));
}

// Buildings under test

/** Replaces the entry of the same building, or an entry whose building no longer exists. If there is neither, adds a new entry. */
template <typename T>
static void Register(TArray<T>& known, const T& data)
{
	int32 index = known.IndexOfByPredicate([&data](const T& other) { return other.Buildable == data.Buildable; });
	if (index == INDEX_NONE)
	{
		index = known.IndexOfByPredicate([](const T& other) { return !IsValid(other.Buildable.Get()); });
	}
	known.IsValidIndex(index) ? void(known[index] = data) : void(known.Add(data));
}

void AQPTestManager::RegisterTestGenerator(const FQPTestBuildableDescriptor_GeneratorFuel& generatorData)
{
	check(generatorData.Buildable);
	Register(mTestGenerators, generatorData);
}

void AQPTestManager::RegisterTestManufacturer(const FQPTestBuildableDescriptor_Manufacturer& manufacturerData)
{
	check(manufacturerData.Buildable);
	Register(mTestManufacturers, manufacturerData);
}

void AQPTestManager::TickTestGenerators()
{
	for (const FQPTestBuildableDescriptor_GeneratorFuel& data : mTestGenerators)
	{
		const AQPBuildableGeneratorFuel* const generator = data.Buildable;
		if (!IsValid(generator))
		{
			continue;
		}
		const AQPBuildableGeneratorNuclear* const nuclear = Cast<AQPBuildableGeneratorNuclear>(generator);
		if (nuclear && data.AutoConsumeOutputs)
		{
			nuclear->GetWasteInventory()->Empty();
		}
		UQPInventoryComponent* const inventory = generator->GetFuelInventory();
		if (data.AutoSaturateSupplementalResource && generator->GetSupplementalResourceClass())
		{
			SaturateInventorySlot(
				inventory, generator->GetSupplementalResourceInventoryIndex(), generator->GetSupplementalResourceClass());
		}
		if (data.FuelItemDescriptor)
		{
			SaturateInventorySlot(inventory, generator->GetFuelInventoryIndex(), data.FuelItemDescriptor);
		}
	}
}

void AQPTestManager::TickTestManufacturers()
{
	for (const FQPTestBuildableDescriptor_Manufacturer& data : mTestManufacturers)
	{
		const AQPBuildableManufacturer* const manufacturer = data.Buildable;
		if (!IsValid(manufacturer))
		{
			continue;
		}
		if (data.AutoConsumeOutputs)
		{
			manufacturer->GetOutputInventory()->Empty();
		}
		const TSubclassOf<UQPRecipe> recipe = manufacturer->GetCurrentRecipe();
		const TArray<FItemAmount> ingredients =
			data.AutoSaturateInputs && recipe ? UQPRecipe::GetIngredients(recipe) : TArray<FItemAmount>();
		for (int32 slot = 0; slot < FMath::Min(ingredients.Num(), manufacturer->GetInputInventory()->GetSizeLinear()); ++slot)
		{
			SaturateInventorySlot(manufacturer->GetInputInventory(), slot, ingredients[slot].ItemClass);
		}
	}
}

void AQPTestManager::SaturateInventorySlot(UQPInventoryComponent* inventory, int32 slot, TSubclassOf<UQPItemDescriptor> itemClass)
{
	if (!inventory || !inventory->IsValidIndex(slot) || inventory->IsLocked() || !inventory->IsItemAllowed(itemClass, slot))
	{
		return;
	}
	const FInventoryStack& present = inventory->GetStackFromIndex(slot);
	if (present.HasItems() && present.Item.GetItemClass() != itemClass)
	{
		inventory->RemoveAllFromIndex(slot);
	}
	const int32 missing = inventory->GetSlotSize(slot, itemClass) - inventory->GetStackFromIndex(slot).NumItems;
	if (missing > 0)
	{
		inventory->AddStackToIndex(slot, FInventoryStack(missing, itemClass));
	}
}
