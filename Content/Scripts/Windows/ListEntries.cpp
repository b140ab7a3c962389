#include "ListEntries.h"

#include "Blueprints/QPBlueprintShortcut.h"
#include "Character/QPCharacterPlayer.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Framework/QPGameState.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPBuildDescriptor.h"
#include "Player/QPEmote.h"
#include "Player/QPFactoryCustomizationShortcut.h"
#include "Player/QPHotbarShortcut.h"
#include "Progression/QPGamePhaseManager.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleListWindow.h"
#include "SampleNewsDisplay.h"
#include "Storage/QPCentralStorageSubsystem.h"

static bool IsFluid(TSubclassOf<UQPItemDescriptor> item)
{
	return IsFluid(UQPItemDescriptor::GetForm(item));
}

FString GetItemName(TSubclassOf<UQPItemDescriptor> item)
{
	return UQPItemDescriptor::GetItemName(item).ToString();
}

FString GetShortcutName(const UQPHotbarShortcut* shortcut)
{
	// Shortcuts to recipes that no longer exist count as empty.
	if (const UQPRecipeShortcut* const recipe = Cast<UQPRecipeShortcut>(shortcut); recipe && recipe->GetRecipe())
	{
		return UQPRecipe::GetRecipeName(recipe->GetRecipe()).ToString();
	}
	if (const UQPFactoryCustomizationShortcut* const paint = Cast<UQPFactoryCustomizationShortcut>(shortcut);
		paint && paint->GetCustomizationRecipe())
	{
		return GetItemName(UQPCustomizationRecipe::GetCustomizationDescriptor(paint->GetCustomizationRecipe()));
	}
	if (const UQPBlueprintShortcut* const blueprint = Cast<UQPBlueprintShortcut>(shortcut))
	{
		return blueprint->GetBlueprintName();
	}
	const UQPEmoteShortcut* const emote = Cast<UQPEmoteShortcut>(shortcut);
	return emote ? UQPEmote::GetEmoteName(emote->GetEmote()).ToString() : FString();
}

FString TellApart(const FString& name, TMap<FString, int32>& inout_numOfName)
{
	const int32 number = ++inout_numOfName.FindOrAdd(name);
	return number > 1 ? FString::Printf(TEXT("%s %d"), *name, number) : name;
}

FString TellAmount(TSubclassOf<UQPItemDescriptor> item, int32 amount)
{
	constexpr float LitersPerCubicMeter = 1000.f;
	const FString name = GetItemName(item);
	return IsFluid(item) ? FString::Printf(TEXT("%g m³ %s"), float(amount) / LitersPerCubicMeter, *name)
						 : FString::Printf(TEXT("%d %s"), amount, *name);
}

FString TellItems(const TArray<FItemAmount>& items)
{
	return FString::JoinBy(items, TEXT(", "), [](const FItemAmount& item) { return TellAmount(item.ItemClass, item.Amount); });
}

FString TellRecipe(TSubclassOf<UQPRecipe> recipe)
{
	return FString::Printf(
		TEXT("%s out of %s"), *TellItems(UQPRecipe::GetProducts(recipe)), *TellItems(UQPRecipe::GetIngredients(recipe)));
}

int32 CountOwned(const AQPCharacterPlayer& player, TSubclassOf<UQPItemDescriptor> item)
{
	const AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(&player);
	return player.GetInventory()->GetNumItems(item) + (storage ? storage->GetNumItemsFromCentralStorage(item) : 0);
}

static int32 CountForPrice(const AQPCharacterPlayer& player, TSubclassOf<UQPItemDescriptor> item, bool isTakenFromPockets)
{
	return isTakenFromPockets ? player.GetInventory()->GetNumItems(item) : CountOwned(player, item);
}

void TellWhatIsMissing(
	const USampleListWindow& window, const FString& ware, TArray<FItemAmount> price, bool isTakenFromPockets, bool isPaidInParts)
{
	bool hasSome = false;
	for (FItemAmount& item : price)
	{
		const int32 owned = CountForPrice(*window.GetBody(), item.ItemClass, isTakenFromPockets);
		hasSome |= owned > 0 && item.Amount > 0;
		item.Amount -= owned;
	}
	price.RemoveAll([](const FItemAmount& item) { return item.Amount <= 0; });
	if (!price.IsEmpty() && !(isPaidInParts && hasSome))
	{
		USampleNewsDisplay::Tell(window.GetOwningPlayer(),
			FString::Printf(TEXT("Not enough materials for %s. Missing: %s"), *ware, *TellItems(price)));
	}
}

FString TellPrice(const TArray<FItemAmount>& items, const AQPCharacterPlayer& player, bool isTakenFromPockets)
{
	const auto count = [&](const FItemAmount& item) { return CountForPrice(player, item.ItemClass, isTakenFromPockets); };
	// If anything is missing, shows all numbers. Otherwise, players would read a single one as if it belonged to all items before it.
	const bool isShort = items.ContainsByPredicate([&](const FItemAmount& item) { return count(item) < item.Amount; });
	return FString::JoinBy(items, TEXT(", "),
		[&](const FItemAmount& item)
		{
			const TCHAR* const verb = isTakenFromPockets ? TEXT("carry") : TEXT("have");
			return TellItems({item}) + (isShort ? FString::Printf(TEXT(" (you %s %d)"), verb, count(item)) : FString());
		});
}

TArray<TSubclassOf<UQPItemDescriptor>> FindKnownItems(const USampleListWindow& window, bool withFluids)
{
	TArray<TSubclassOf<UQPItemDescriptor>> kinds;
	TArray<TSubclassOf<UQPRecipe>> recipes;
	if (const AQPRecipeManager* const manager = AQPRecipeManager::Get(window.GetWorld()))
	{
		manager->GetAllAvailableRecipes(recipes);
	}
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		for (const FItemAmount& item : UQPRecipe::GetIngredients(recipe))
		{
			kinds.AddUnique(item.ItemClass);
		}
		for (const FItemAmount& item : UQPRecipe::GetProducts(recipe))
		{
			if (item.ItemClass && !item.ItemClass->IsChildOf<UQPBuildDescriptor>())
			{
				kinds.AddUnique(item.ItemClass);
			}
		}
	}
	TArray<FInventoryStack> stacks;
	window.GetBody()->GetInventory()->GetInventoryStacks(stacks);
	for (const FInventoryStack& stack : stacks)
	{
		kinds.AddUnique(stack.Item.GetItemClass());
	}
	kinds.RemoveAll([withFluids](TSubclassOf<UQPItemDescriptor> kind) { return !kind || (!withFluids && IsFluid(kind)); });
	kinds.Sort(
		[](TSubclassOf<UQPItemDescriptor> a, TSubclassOf<UQPItemDescriptor> b) { return GetItemName(a) < GetItemName(b); });
	return kinds;
}

void AddNumber(
	USampleListWindow& window, const FString& text, const FString& caption, float number, const TFunction<void(float)>& set)
{
	window.AddLine(text, {caption, FString::Printf(TEXT("%g"), number),
							 [&window, set](const FString& line)
							 {
								 // Accepts a decimal comma, as in "62,5".
								 FString digits = line.TrimStartAndEnd().Replace(TEXT(","), TEXT("."));
								 digits.RemoveFromEnd(TEXT("%"));
								 digits.IsNumeric() ? set(FCString::Atof(*digits)) : window.Tell(TEXT("Write a number."));
							 }});
}

void AddShare(
	USampleListWindow& window, const FString& text, const FString& caption, float share, const TFunction<void(float)>& set)
{
	constexpr float Percent = 100.f;
	AddNumber(window, text, caption, share * Percent, [set](float percent) { set(percent / Percent); });
}

void AddToggles(USampleListWindow& window, const FString& text, const FString& caption, TArray<FString> names,
	TFunctionRef<bool(int32)> isChosen, const TFunction<void(int32)>& toggle)
{
	for (int32 index = 0; index < names.Num(); ++index)
	{
		names[index] += isChosen(index) ? TEXT(" (selected)") : TEXT("");
	}
	window.AddChoice(text, {caption, names, INDEX_NONE, toggle});
}

void AddIconChoice(USampleListWindow& window, const TCHAR* caption, int32 chosen, const TFunction<void(int32)>& choose)
{
	const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(window.GetWorld());
	USampleListWindow::FChoice choice;
	choice.Caption = caption;
	TArray<int32> ids;
	for (const FIconData& icon : icons ? icons->GetAllIconData() : TArray<FIconData>())
	{
		choice.Options.Add(UQPIconLibrary::GetIconNameFromIconData(icon).ToString());
		ids.Add(icon.ID);
	}
	choice.Chosen = ids.Find(chosen);
	choice.Choose = [=](int32 index) { choose(ids[index]); };
	window.AddChoice(TEXT("Icon"), MoveTemp(choice));
}

FString TellColor(const FLinearColor& color)
{
	const FColor bytes = color.ToFColor(true);
	return FString::Printf(TEXT("%02X%02X%02X"), bytes.R, bytes.G, bytes.B);
}

void AddColorLine(USampleListWindow& window, const FString& text, const TCHAR* caption, const FLinearColor& color,
	const TFunction<void(const FLinearColor&)>& set)
{
	window.AddLine(text,
		{caption, TellColor(color),
			[&window, set](const FString& line)
			{
				// FromHex returns an alpha of 0 for invalid text.
				const FColor wanted = FColor::FromHex(line.TrimStartAndEnd());
				wanted.A > 0 ? set(FLinearColor(wanted))
							 : window.Tell(TEXT(
								   "Write a color as six characters, each a digit or a letter from A to F. FF8000 is orange."));
			}});
	const AQPGameState* const game = AQPGameState::Find(window.GetWorld());
	TArray<FGlobalColorPreset> presets = game ? game->GetStaticColorPresets() : TArray<FGlobalColorPreset>();
	presets.Append(game ? game->GetPlayerColorPresets() : TArray<FGlobalColorPreset>());
	USampleListWindow::FChoice choice;
	choice.Caption = FString(caption) + TEXT(" like");
	for (const FGlobalColorPreset& preset : presets)
	{
		choice.Options.Add(preset.PresetName.ToString());
	}
	choice.Choose = [=](int32 index) { set(presets[index].Color); };
	window.AddChoice(TEXT("Or choose a color that has a name"), MoveTemp(choice));
}

TArray<FItemAmount> GetMissingParts(const AQPGamePhaseManager& phases)
{
	TArray<FRemainingPhaseCost> costs;
	phases.GetRemainingPhaseCosts(costs);
	TArray<FItemAmount> missing;
	for (const FRemainingPhaseCost& cost : costs)
	{
		if (cost.RemainingCost > 0)
		{
			missing.Emplace(cost.ItemClass, cost.RemainingCost);
		}
	}
	return missing;
}

static bool HasRoomFor(const UQPInventoryComponent& inventory, TSubclassOf<UQPItemDescriptor> item)
{
	for (int32 slot = 0; slot < inventory.GetSizeLinear(); ++slot)
	{
		const FInventoryStack& stack = inventory.GetStackFromIndex(slot);
		const bool isFree = !stack.HasItems() || (stack.Item.GetItemClass() == item && !stack.Item.HasState() &&
													 stack.NumItems < inventory.GetSlotSize(slot, item));
		if (isFree && inventory.IsItemAllowed(item, slot))
		{
			return true;
		}
	}
	return false;
}

bool CheckRoom(const USampleListWindow& window, const UQPInventoryComponent* inventory, TSubclassOf<UQPItemDescriptor> item)
{
	const bool hasRoom = inventory && HasRoomFor(*inventory, item);
	if (inventory && !hasRoom)
	{
		TArray<FInventoryStack> stacks;
		inventory->GetInventoryStacks(stacks);
		TArray<FString> names;
		for (const FInventoryStack& stack : stacks)
		{
			names.AddUnique(GetItemName(stack.Item.GetItemClass()));
		}
		const FString name = GetItemName(item);
		USampleNewsDisplay::Tell(window.GetOwningPlayer(),
			inventory == window.GetBody()->GetInventory() ? TEXT("Your inventory has no room for ") + name
			: inventory == window.GetBody()->GetUploadInventory()
				? name + TEXT(" cannot be shared yet: other items are still being sent. Wait, or press Keep to take those back")
			: names.Num() == 1 && names[0] != name
				? FString::Printf(
					  TEXT("There is no room for %s because %s is in that place. Take it out first"), *name, *names[0])
				: TEXT("There is no room for more ") + name);
	}
	return hasRoom;
}

/** Adds an entry for each kind of item, unless `findOther` returns null. Its button moves the items to the returned inventory. */
static void ListKinds(USampleListWindow& window, UQPInventoryComponent* inventory, const TCHAR* verb,
	TFunctionRef<UQPInventoryComponent*(TSubclassOf<UQPItemDescriptor>)> findOther)
{
	TArray<TSubclassOf<UQPItemDescriptor>> known;
	for (int32 slot = 0; slot < inventory->GetSizeLinear(); ++slot)
	{
		const FInventoryStack& stack = inventory->GetStackFromIndex(slot);
		// Shows a fluid also while the inventory is empty. Otherwise the entry would flicker while the fluid flows through.
		const TSubclassOf<UQPItemDescriptor> expected = inventory->GetAllowedItemOnIndex(slot);
		const TSubclassOf<UQPItemDescriptor> item = stack.HasItems()                ? stack.Item.GetItemClass()
													: expected && IsFluid(expected) ? expected
																					: nullptr;
		UQPInventoryComponent* const other = item && !known.Contains(item) ? findOther(item) : nullptr;
		if (other)
		{
			known.Add(item);
			const FString name = GetItemName(item);
			TArray<USampleListWindow::FButton> buttons;
			// The player's inventory cannot hold fluids.
			if (!IsFluid(item))
			{
				buttons.Add({FString::Printf(TEXT("%s %s"), verb, *name),
					[&window, inventory, other, item]
					{
						if (!CheckRoom(window, other, item))
						{
							return;
						}
						// Other inventories are often too small for everything that the player puts in.
						if (other == window.GetBody()->GetInventory() &&
							!other->HasEnoughSpaceForStack(FInventoryStack(inventory->GetNumItems(item), item)))
						{
							USampleNewsDisplay::Tell(
								window.GetOwningPlayer(), TEXT("Your inventory has no room for all of the ") + GetItemName(item));
						}
						window.Ask()->Server_TakeAll(inventory, other, item);
					},
					// One press too many must not take items out of the next inventory, such as fuel after waste.
					USampleListWindow::EFocus::Stays, verb + inventory->GetName()});
				// Adds a button that moves only half of the items, for example to refuel a generator and keep the rest.
				if (inventory == window.GetBody()->GetInventory() && inventory->GetNumItems(item) > 1)
				{
					buttons.Add({FString::Printf(TEXT("%s half of %s"), verb, *name), [&window, inventory, other, item]
						{
							if (CheckRoom(window, other, item))
							{
								window.Ask()->Server_TakeHalf(inventory, other, item);
							}
						}});
				}
			}
			window.Add(TellAmount(item, inventory->GetNumItems(item)), buttons);
		}
	}
}

void ListItems(USampleListWindow& window, UQPInventoryComponent* inventory, UQPInventoryComponent* other, const TCHAR* verb)
{
	window.MarkListed(inventory);
	ListKinds(window, inventory, verb, [other](TSubclassOf<UQPItemDescriptor>) { return other; });
}

void ListPockets(USampleListWindow& window, const TArray<UQPInventoryComponent*>& inventories, const TCHAR* verb)
{
	for (const UQPInventoryComponent* const inventory : inventories)
	{
		window.MarkListed(inventory);
	}
	ListKinds(window, window.GetBody()->GetInventory(), verb,
		[&](TSubclassOf<UQPItemDescriptor> item) -> UQPInventoryComponent*
		{
			for (UQPInventoryComponent* const inventory : inventories)
			{
				for (int32 slot = 0; inventory && slot < inventory->GetSizeLinear(); ++slot)
				{
					if (inventory->IsItemAllowed(item, slot))
					{
						return inventory;
					}
				}
			}
			return nullptr;
		});
}
