#include "Cheats/QPTestManager.h"

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableGeneratorNuclear.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Misc/CommandLine.h"
#include "Misc/Parse.h"
#include "Power/QPBatteryInfo.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Recipes/QPRecipe.h"

/** Of the two batteries behind it all. They are set right in each frame. */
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
	return world->GetNetMode() != NM_Client && (FParse::Param(FCommandLine::Get(), wish) || world->URL.HasOption(wish));
}

void AQPTestManager::BeginPlay()
{
	Super::BeginPlay();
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
}

// Who is looked after.

template <typename T>
static void Register(TArray<T>& known, const T& data)
{
	check(data.Buildable);
	const int32 index = known.IndexOfByPredicate(
		[&data](const T& other) { return !IsValid(other.Buildable.Get()) || other.Buildable == data.Buildable; });
	known.IsValidIndex(index) ? void(known[index] = data) : void(known.Add(data));
}

void AQPTestManager::RegisterTestGenerator(const FQPTestBuildableDescriptor_GeneratorFuel& generatorData)
{
	Register(mTestGenerators, generatorData);
}

void AQPTestManager::RegisterTestManufacturer(const FQPTestBuildableDescriptor_Manufacturer& manufacturerData)
{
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
