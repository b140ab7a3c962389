// List entries for the windows of containers, machines and workbenches.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "ListEntries.h"
#include "Machines/QPBuildableAutomatedWorkBench.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Power/QPBuildablePowerBooster.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Recipes/QPWorkBench.h"
#include "SampleListed.h"
#include "SampleListWindow.h"
#include "SampleMachineRequests.h"
#include "SampleNewsDisplay.h"
#include "Storage/QPBuildableStorage.h"
#include "Storage/QPCentralStorageContainer.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "Storage/QPCrate.h"

namespace
{
	FString GetName(TSubclassOf<UQPRecipe> recipe)
	{
		return UQPRecipe::GetRecipeName(recipe).ToString();
	}

	/** Lists each recipe with its products and ingredients, so that players can search for both. */
	void AddRecipes(USampleListWindow* window, const FString& text, const TCHAR* caption, TArray<TSubclassOf<UQPRecipe>> recipes,
		TSubclassOf<UQPRecipe> current, const TFunction<void(TSubclassOf<UQPRecipe>)>& choose)
	{
		// Recipes with the same priority stay in the order in which they were unlocked.
		Algo::StableSortBy(recipes, &UQPRecipe::GetManufacturingMenuPriority);
		USampleListWindow::FChoice choice;
		choice.Caption = caption;
		for (const TSubclassOf<UQPRecipe>& recipe : recipes)
		{
			choice.Options.Add(GetName(recipe) + TEXT(": ") + TellRecipe(recipe));
		}
		choice.Chosen = recipes.Find(current);
		choice.Choose = [=](int32 index) { choose(recipes[index]); };
		window->AddChoice(text, MoveTemp(choice));
	}

	/** Returns the inventories into which players can put items. These do not include outputs. */
	TArray<UQPInventoryComponent*> FindPlacesToPut(const AActor& thing)
	{
		const AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(&thing);
		const AQPBuildableManufacturer* const maker = Cast<AQPBuildableManufacturer>(&thing);
		const AQPBuildableGeneratorFuel* const generator = Cast<AQPBuildableGeneratorFuel>(&thing);
		if (maker || generator)
		{
			UQPInventoryComponent* const input = maker ? maker->GetInputInventory() : generator->GetFuelInventory();
			// The first inventory that accepts an item gets it. The input comes last if it accepts everything: without a recipe, or in a
			// robot bench.
			const bool acceptsAll = maker && (!maker->GetCurrentRecipe() || maker->IsA<AQPBuildableAutomatedWorkBench>());
			return acceptsAll ? TArray<UQPInventoryComponent*>{machine->GetPotentialInventory(), input}
							  : TArray<UQPInventoryComponent*>{input, machine->GetPotentialInventory()};
		}
		if (const AQPBuildablePowerBooster* const booster = Cast<AQPBuildablePowerBooster>(&thing))
		{
			return {booster->GetFuelInventory()};
		}
		return {machine && machine->GetPotentialInventory() ? machine->GetPotentialInventory()
															: thing.FindComponentByClass<UQPInventoryComponent>()};
	}

	/** Returns which items the player gets back when the machine's recipe changes. */
	FString TellWhatComesBack(const AQPBuildableManufacturer& machine, UQPInventoryComponent& pockets)
	{
		TArray<FInventoryStack> stacks;
		for (const UQPInventoryComponent* const inventory : {machine.GetInputInventory(), machine.GetOutputInventory()})
		{
			inventory->GetInventoryStacks(stacks);
		}
		UQPInventoryLibrary::RemoveAllItemsNotOfResourceForm(stacks, EResourceForm::RF_SOLID);
		TArray<FItemAmount> items;
		for (const FInventoryStack& stack : stacks)
		{
			items.Emplace(stack.Item.GetItemClass(), stack.NumItems);
		}
		UQPInventoryLibrary::ConsolidateItemsAmount(items);
		return items.IsEmpty()
				   ? FString()
				   : TellItems(items) +
						 (pockets.HasEnoughSpaceForStacks(stacks)
								 ? TEXT(" went back into your inventory. Now put in the new ingredients")
								 : TEXT(" came out. Your inventory is full, so some of it is in a crate on the ground"));
	}

	void ListMaker(USampleListWindow* window, AQPBuildableManufacturer* machine)
	{
		const TSubclassOf<UQPRecipe> current = machine->GetCurrentRecipe();
		TArray<TSubclassOf<UQPRecipe>> recipes;
		machine->GetAvailableRecipes(recipes);
		AddRecipes(window, current ? TEXT("Makes ") + TellRecipe(current) : FString(TEXT("Makes nothing yet")), TEXT("Make"),
			recipes, current,
			[=](TSubclassOf<UQPRecipe> recipe)
			{
				if (recipe != machine->GetCurrentRecipe())
				{
					window->Note(TellWhatComesBack(*machine, *window->GetBody()->GetInventory()));
				}
				window->Ask<USampleMachineRequests>()->Server_SetRecipe(machine, recipe);
			});
		if (!window->GetNote().IsEmpty() && machine->GetInputInventory()->IsEmpty())
		{
			window->Add(window->GetNote());
		}
	}

	/** Lists the items that a container cannot upload to the shared storage, and why. */
	void ListUnshared(USampleListWindow& window, const UQPInventoryComponent& inventory)
	{
		const AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(window.GetWorld());
		TArray<FInventoryStack> stacks;
		inventory.GetInventoryStacks(stacks);
		TArray<FString> reasons;
		for (const FInventoryStack& stack : stacks)
		{
			const FString name = GetItemName(stack.Item.GetItemClass());
			if (stack.Item.HasState())
			{
				reasons.AddUnique(name + TEXT(" cannot be shared, because its content would be lost"));
			}
			else if (storage && !storage->CanUploadItemsToCentralStorage(stack.Item.GetItemClass()))
			{
				reasons.AddUnique(name + TEXT(" cannot be shared now: the shared storage has no room for more of it"));
			}
		}
		for (const FString& reason : reasons)
		{
			window.Add(reason);
		}
	}

	void ListThing(USampleListWindow* window)
	{
		AActor* const thing = window->GetThing();
		if (!thing)
		{
			return;
		}
		if (AQPBuildableManufacturer* const machine = Cast<AQPBuildableManufacturer>(thing))
		{
			ListMaker(window, machine);
		}
		if (thing->Implements<USampleListed>())
		{
			ISampleListed::Execute_ListSettings(thing, window);
		}
		if (AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(thing))
		{
			ListWork(*window, *machine);
		}
		ListGrid(*window, *thing);
		UQPInventoryComponent* const pockets = window->GetBody()->GetInventory();
		if (AQPCrate* const crate = Cast<AQPCrate>(thing))
		{
			window->Add(crate->GetActorRepresentationText().ToString(),
				{{TEXT("Take all"), [=]
					{
						TArray<FInventoryStack> stacks;
						crate->GetInventory()->GetInventoryStacks(stacks);
						if (!pockets->HasEnoughSpaceForStacks(stacks))
						{
							USampleNewsDisplay::Tell(window->GetOwningPlayer(),
								TEXT("Your inventory has no room for all of it, so you take only a part"));
						}
						window->Ask()->Server_TakeAll(crate->GetInventory(), pockets);
					}}});
		}
		if (const AQPBuildableStorage* const container = Cast<AQPBuildableStorage>(thing))
		{
			UQPInventoryComponent* const items = container->GetStorageInventory();
			TArray<FInventoryStack> stacks;
			items->GetInventoryStacks(stacks);
			window->Add(FString::Printf(TEXT("%d of %d slots are used"), stacks.Num(), items->GetSizeLinear()),
				{{TEXT("Sort"), [=] { window->Ask()->Server_Sort(items); }}});
			if (container->IsA<AQPCentralStorageContainer>())
			{
				ListUnshared(*window, *container->GetStorageInventory());
			}
		}
		TArray<UQPInventoryComponent*> places = FindPlacesToPut(*thing);
		const auto isListed = [window](const UQPInventoryComponent* inventory) { return window->HasListed(inventory); };
		places.RemoveAll(isListed);
		thing->ForEachComponent<UQPInventoryComponent>(false,
			[&](UQPInventoryComponent* inventory)
			{
				if (!isListed(inventory))
				{
					ListItems(*window, inventory, pockets, TEXT("Take"));
				}
			});
		ListPockets(*window, places, TEXT("Put"));
	}

	void ListBench(USampleListWindow* window)
	{
		const AActor* const thing = window->GetThing();
		UQPWorkBench* const bench = thing ? thing->FindComponentByClass<UQPWorkBench>() : nullptr;
		const AQPRecipeManager* const manager = AQPRecipeManager::Get(window->GetWorld());
		if (!bench || !manager)
		{
			return;
		}
		const TSubclassOf<UQPRecipe> current = bench->GetCurrentRecipe();
		// Recipes can name the building or its workbench component as their producer.
		TArray<TSubclassOf<UQPRecipe>> recipes;
		manager->GetAllAvailableRecipes(recipes);
		recipes.RemoveAll(
			[=](const TSubclassOf<UQPRecipe>& recipe) {
				return !UQPRecipe::IsProducedIn(recipe, thing->GetClass()) && !UQPRecipe::IsProducedIn(recipe, bench->GetClass());
			});
		AddRecipes(window,
			current ? FString::Printf(TEXT("Hold Craft to make %s in %g seconds out of %s"),
						  *TellItems(UQPRecipe::GetProducts(current)), FMath::RoundToFloat(bench->GetCurrentDuration() * 10) / 10,
						  *TellPrice(UQPRecipe::GetIngredients(current), *window->GetBody()))
					: FString(TEXT("Choose what to make, then hold Craft")),
			TEXT("Choose"), recipes, current, [=](TSubclassOf<UQPRecipe> recipe) { bench->SetRecipe(recipe); });
		for (const FItemAmount& product : current ? UQPRecipe::GetProducts(current) : TArray<FItemAmount>())
		{
			if (!window->GetBody()->GetInventory()->HasEnoughSpaceForStack(FInventoryStack(product.Amount, product.ItemClass)))
			{
				window->Add(TEXT("Your inventory has no room for ") + TellItems({product}));
			}
		}
	}

	const FScriptBodyRegistration Things(TEXT("Thing.List"), MakeScriptBody(&ListThing));
	const FScriptBodyRegistration Benches(TEXT("Bench.List"), MakeScriptBody(&ListBench));
}
