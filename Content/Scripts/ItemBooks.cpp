#include "ItemBooks.h"

#include "Decor/Portals/QPBuildablePortal.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorNuclear.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Machines/QPBuildableResourceExtractor.h"
#include "Misc/CoreGlobals.h"
#include "Power/QPBuildablePowerBooster.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "Templates/UniquePtr.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	using FItemCounts = TMap<TSubclassOf<UQPItemDescriptor>, int32>;

	enum class EUse : uint8
	{
		Made,
		Processed,
		/** Fuel that a vehicle burns, one item at a time. Larger changes come from players. */
		Burned
	};

	/**
	 * Counts the items that a machine puts into an inventory or takes out of it.
	 *
	 * Ignores changes on the game thread, because they come from players.
	 */
	class FPage
	{
	public:
		FPage(UQPInventoryComponent* inventory, EUse use) : Inventory(inventory), Use(use)
		{
			inventory->GetInventoryStacks(Known, true);
			inventory->mNativeSlotChangedDelegate.AddRaw(this, &FPage::OnSlotChanged);
		}
		~FPage()
		{
			if (Inventory.IsValid())
			{
				Inventory->mNativeSlotChangedDelegate.RemoveAll(this);
			}
		}

		/** Number of items that were made. Negative for items that were used. */
		FItemCounts Sums;

	private:
		void OnSlotChanged(int32 slot)
		{
			const FInventoryStack now = Inventory->IsValidIndex(slot) ? Inventory->GetStackFromIndex(slot) : FInventoryStack();
			Known.SetNum(FMath::Max(Known.Num(), slot + 1));
			const FInventoryStack before = Exchange(Known[slot], now);
			const bool isSame = before.Item.GetItemClass() == now.Item.GetItemClass();
			Count(now, isSame ? now.NumItems - before.NumItems : now.NumItems);
			Count(before, isSame ? 0 : -before.NumItems);
		}
		void Count(const FInventoryStack& stack, int32 change)
		{
			if (Use == EUse::Burned ? change == -1 : !IsInGameThread() && (Use == EUse::Made ? change > 0 : change < 0))
			{
				Sums.FindOrAdd(stack.Item.GetItemClass()) += change;
			}
		}

		const TWeakObjectPtr<UQPInventoryComponent> Inventory;
		const EUse Use;
		TArray<FInventoryStack> Known;
	};

	TArray<TUniquePtr<FPage>> Pages;
	/** World for which AddPagesOf is registered as the handler of spawned actors. */
	TWeakObjectPtr<const UWorld> World;

	void AddPage(UQPInventoryComponent* inventory, EUse use)
	{
		if (inventory)
		{
			Pages.Add(MakeUnique<FPage>(inventory, use));
		}
	}

	void AddPagesOf(AActor* thing)
	{
		if (const auto* const maker = Cast<AQPBuildableManufacturer>(thing))
		{
			AddPage(maker->GetInputInventory(), EUse::Processed);
			AddPage(maker->GetOutputInventory(), EUse::Made);
		}
		else if (const auto* const drill = Cast<AQPBuildableResourceExtractor>(thing))
		{
			AddPage(drill->GetOutputInventory(), EUse::Made);
		}
		else if (const auto* const burner = Cast<AQPBuildableGeneratorFuel>(thing))
		{
			AddPage(burner->GetFuelInventory(), EUse::Processed);
			const auto* const core = Cast<AQPBuildableGeneratorNuclear>(thing);
			AddPage(core ? core->GetWasteInventory() : nullptr, EUse::Made);
		}
		else if (const auto* const booster = Cast<AQPBuildablePowerBooster>(thing))
		{
			AddPage(booster->GetFuelInventory(), EUse::Processed);
		}
		else if (const auto* const portal = Cast<AQPBuildablePortal>(thing))
		{
			AddPage(portal->GetFuelInventory(), EUse::Processed);
		}
		else if (const auto* const port = Cast<AQPBuildableDroneStation>(thing))
		{
			AddPage(port->GetFuelInventory(), EUse::Processed);
		}
		else if (const auto* const truck = Cast<AQPWheeledVehicle>(thing))
		{
			AddPage(truck->GetFuelInventory(), EUse::Burned);
		}
	}
}

void ItemBooks::Open(UWorld* world)
{
	Pages.Reset();
	for (AActor* const thing : TActorRange<AActor>(world))
	{
		AddPagesOf(thing);
	}
	if (Exchange(World, world) != world)
	{
		world->AddOnActorSpawnedHandler(UWorld::FOnActorSpawnedDelegate::CreateStatic(&AddPagesOf));
	}
}

void ItemBooks::Settle(const UWorld* world, FItemCounts& inout_sums)
{
	for (const TUniquePtr<FPage>& page : Pages)
	{
		for (const auto& [item, made] : page->Sums)
		{
			inout_sums.FindOrAdd(item) -= made;
		}
	}
	// Calculates as if players had crafted nothing by hand: subtracts the products and adds the ingredients.
	const AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(world);
	const TSubclassOf<UObject> bench = LoadSample<AActor>(TEXT("Machines/Build_CraftingBench"));
	TArray<TSubclassOf<UQPRecipe>> recipes;
	AQPRecipeManager::Get(world)->GetAllAvailableRecipes(recipes);
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		const TArray<FItemAmount> products = UQPRecipe::GetProducts(recipe);
		if (!UQPRecipe::IsProducedIn(recipe, bench) || products.IsEmpty())
		{
			continue;
		}
		const int32 numMade = statistics->Stat_GetNumItemsManuallyCrafted(products[0].ItemClass);
		inout_sums.FindOrAdd(products[0].ItemClass) -= numMade;
		for (const FItemAmount& ingredient : UQPRecipe::GetIngredients(recipe))
		{
			inout_sums.FindOrAdd(ingredient.ItemClass) += ingredient.Amount * numMade / products[0].Amount;
		}
	}
}
