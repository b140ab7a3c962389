// List entries for the codex: items and what they are for, past messages, notes, the shopping list and colors.

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Customization/QPSwatchGroup.h"
#include "Framework/QPGameState.h"
#include "Items/QPBuildDescriptor.h"
#include "Items/QPItemCategory.h"
#include "ListEntries.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPMessage.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPShoppingListComponent.h"
#include "Progression/QPShoppingListObject.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleDecorRequests.h"
#include "SampleListWindow.h"

namespace
{
	void ListNotes(USampleListWindow* window, AQPPlayerState* player)
	{
		constexpr int32 MaxNoteLength = 10000;
		window->AddLine(
			TEXT("Your own notes"), {TEXT("Note for me"), player->GetPrivateTodoList(),
										[=](const FString& line) { player->SetPrivateTodoList(line); }, MaxNoteLength});
		window->AddLine(TEXT("Notes that all players share"),
			{TEXT("Note for all"), player->GetPublicTodoList(), [=](const FString& line) { player->SetPublicTodoList(line); },
				MaxNoteLength, true});
	}

	/** Adds one of this recipe or blueprint to the shopping list. */
	void Wish(UQPShoppingListComponent* list, UObject* thing)
	{
		bool isThere = false;
		UQPShoppingListObject* const wish = list->GetShoppingListObjectFromObject(thing, isThere);
		if (isThere)
		{
			wish->IncreaseAmount(1);
		}
		else if (UClass* const recipe = Cast<UClass>(thing))
		{
			NewObject<UQPShoppingListObject_Class>(list)->Init(recipe, 1);
		}
		else
		{
			NewObject<UQPShoppingListObject_Object>(list)->Init(thing, 1);
		}
	}

	void ListWishes(USampleListWindow* window, UQPShoppingListComponent* list)
	{
		TArray<UQPShoppingListObject*> wishes;
		list->GetShoppingListObjects(wishes);
		window->Add(
			wishes.IsEmpty()
				? FString(TEXT("Your wish list is empty. Add what you want to build, and it shows which materials you need"))
				: TEXT("Your wish list needs ") + TellPrice(list->GetShoppingListCost(), *window->GetBody()));
		for (UQPShoppingListObject* const wish : wishes)
		{
			const FString name = wish->GetShoppingListNameAsString();
			const UClass* const type = Cast<UClass>(wish->GetIdentifierObject());
			if (type && type->IsChildOf<UQPSchematic>())
			{
				// The prefix distinguishes the schematic from a building with the same name.
				window->Add(TEXT("At the terminal: ") + name, {{TEXT("Remove wish for ") + name, [=] { wish->ClearAmount(); }}});
				continue;
			}
			window->Add(FString::Printf(TEXT("%d %s"), wish->GetAmount(), *name),
				{{TEXT("One less ") + name, [=] { wish->DecreaseAmount(1); }}});
		}
		TArray<TSubclassOf<UQPRecipe>> recipes;
		TArray<TSubclassOf<UQPCustomizationRecipe>> paints;
		if (const AQPBuildGun* const gun = window->GetBody()->GetBuildGun())
		{
			gun->GetAvailableRecipes(recipes, paints);
		}
		USampleListWindow::FChoice choice;
		choice.Caption = TEXT("Wish for");
		TArray<UObject*> things;
		for (const TSubclassOf<UQPRecipe>& recipe : recipes)
		{
			// Leaves out the recipe that stands for all blueprints. The blueprints are listed below, each with its own price.
			if (!UQPBuildGunStateBuild::IsBlueprintRecipe(recipe))
			{
				choice.Options.Add(UQPRecipe::GetRecipeName(recipe).ToString());
				things.Add(recipe.Get());
			}
		}
		if (const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(window->GetWorld()))
		{
			for (UQPBlueprintDescriptor* const blueprint : blueprints->GetBlueprintsInMenuOrder())
			{
				choice.Options.Add(blueprint->GetBlueprintNameAsString());
				things.Add(blueprint);
			}
		}
		choice.Choose = [=](int32 index) { Wish(list, things[index]); };
		window->AddChoice(TEXT("Add a building to your wish list"), MoveTemp(choice));
	}

	/** Lists the colors that players have named. All players can use them wherever a color is set. */
	void ListNamedColors(USampleListWindow* window, const FFactoryCustomizationColorSlot& colors)
	{
		// The server accepts a few more colors than this, because several players may add a color at the same moment.
		constexpr int32 MaxNamed = 200;
		constexpr int32 MaxLength = 60;
		const AQPGameState* const game = AQPGameState::Find(window->GetBody());
		AQPPlayerController* const player = window->GetBody()->GetQPPlayerController();
		if (!game || !player)
		{
			return;
		}
		TArray<FString> names;
		for (const FGlobalColorPreset& preset : game->GetPlayerColorPresets())
		{
			names.Add(preset.PresetName.ToString());
		}
		TArray<FString> taken = names;
		for (const FGlobalColorPreset& preset : game->GetStaticColorPresets())
		{
			taken.Add(preset.PresetName.ToString());
		}
		const auto add = [&](const TCHAR* text, const TCHAR* caption, const FLinearColor& color)
		{
			const auto take = [=](const FString& line)
			{
				const FString name = line.TrimStartAndEnd();
				if (name.IsEmpty() || taken.Contains(name) || names.Num() >= MaxNamed)
				{
					window->Tell(name.IsEmpty()         ? TEXT("Write a name for the color.")
								 : taken.Contains(name) ? TEXT("There is already a color with this name.")
														: TEXT("There are too many named colors. Delete one first."));
					return;
				}
				player->AddPlayerColorPreset(FText::FromString(name), color);
			};
			window->AddLine(text, {caption, FString(), take, MaxLength});
		};
		const FString subject = TEXT("named colors");
		window->Add(FString::Printf(TEXT("Colors that players have named: %d"), names.Num()), {window->MakeFold(subject)});
		if (window->IsUnfolded(subject))
		{
			add(TEXT("Give your first color a name, so that all players can use it"), TEXT("Name first color"),
				colors.PrimaryColor);
			add(TEXT("Give your second color a name"), TEXT("Name second color"), colors.SecondaryColor);
			if (!names.IsEmpty())
			{
				window->AddChoice(TEXT("Colors that players have named"),
					{TEXT("Delete color"), names, INDEX_NONE,
						[=](int32 index) { window->Ask<USampleDecorRequests>()->Server_ForgetColor(names[index]); }});
			}
		}
	}

	void ListColors(USampleListWindow* window, AQPPlayerState* player)
	{
		const FFactoryCustomizationColorSlot colors = player->GetCustomColorData();
		const auto add = [&](const TCHAR* text, const TCHAR* caption, FLinearColor FFactoryCustomizationColorSlot::*color)
		{
			AddColorLine(*window, text, caption, colors.*color,
				[=](const FLinearColor& wanted)
				{
					FFactoryCustomizationColorSlot changed = colors;
					changed.*color = wanted;
					player->SetPlayerCustomizationSlotData(changed);
				});
		};
		add(TEXT("Your own color for painting"), TEXT("Mix first color"), &FFactoryCustomizationColorSlot::PrimaryColor);
		add(TEXT("The second color that is used with it"), TEXT("Mix second color"),
			&FFactoryCustomizationColorSlot::SecondaryColor);
		ListNamedColors(window, colors);
	}

	/** Returns the customizations of type T that the player can paint with. */
	template <typename T>
	TArray<TSubclassOf<T>> FindPaints(const USampleListWindow& window)
	{
		TArray<TSubclassOf<UQPRecipe>> recipes;
		TArray<TSubclassOf<UQPCustomizationRecipe>> paints;
		if (const AQPBuildGun* const gun = window.GetBody()->GetBuildGun())
		{
			gun->GetAvailableRecipes(recipes, paints);
		}
		TArray<TSubclassOf<T>> found;
		for (const TSubclassOf<UQPCustomizationRecipe>& paint : paints)
		{
			if (const TSubclassOf<T> kind = UQPCustomizationRecipe::GetCustomizationDescriptor(paint).Get())
			{
				found.AddUnique(kind);
			}
		}
		return found;
	}

	/** Lets the player choose the color of new buildings for each building group. The choice applies to all players. */
	void ListNewColors(USampleListWindow* window)
	{
		using FSwatch = TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch>;
		AQPPlayerController* const player = window->GetBody()->GetQPPlayerController();
		const AQPGameState* const game = AQPGameState::Find(window->GetBody());
		TArray<FSwatch> swatches = FindPaints<UQPFactoryCustomizationDescriptor_Swatch>(*window);
		// Leaves out the custom swatch, because each player has different colors in it.
		swatches.RemoveAll([](const FSwatch& swatch)
			{ return UQPFactoryCustomizationDescriptor::GetID(swatch) == FFactoryCustomizationColorSlot::CustomID; });
		if (!game || !player || swatches.IsEmpty())
		{
			return;
		}
		TArray<FString> names;
		for (const FSwatch& swatch : swatches)
		{
			names.Add(GetItemName(swatch));
		}
		const FString subject = TEXT("colors of new buildings");
		window->Add(TEXT("Each kind of new building has its own color"), {window->MakeFold(subject)});
		for (const FSwatchGroupData& group :
			window->IsUnfolded(subject) ? game->GetSwatchGroupData() : TArray<FSwatchGroupData>())
		{
			const FString name = UQPSwatchGroup::GetGroupName(group.SwatchGroup).ToString();
			window->AddChoice(name, {TEXT("Paint new ") + name, names, swatches.Find(group.Swatch), [=](int32 index) {
										 player->SetDefaultSwatchForBuildableGroup(group.SwatchGroup, swatches[index]);
									 }});
		}
	}

	/** Lets the player choose the material of new floors and walls. Their shortcuts in the hotbar change to this material, too. */
	void ListMaterials(USampleListWindow* window, AQPPlayerState* player)
	{
		using FMaterial = TSubclassOf<UQPFactoryCustomizationDescriptor_Material>;
		const TArray<FMaterial> materials = FindPaints<UQPFactoryCustomizationDescriptor_Material>(*window);
		if (materials.IsEmpty())
		{
			return;
		}
		USampleListWindow::FChoice choice;
		choice.Caption = TEXT("Build with");
		for (const FMaterial& material : materials)
		{
			choice.Options.Add(GetItemName(material));
		}
		choice.Chosen = materials.Find(player->GetSavedMatDescForMaterialCategory(UQPItemDescriptor::GetCategory(materials[0])));
		choice.Choose = [=](int32 index)
		{
			const FMaterial material = materials[index];
			player->SetSavedMatDescForMaterialCategory(UQPItemDescriptor::GetCategory(material), material, true);
		};
		window->AddChoice(TEXT("Material of the floors and walls on your hotbar"), MoveTemp(choice));
	}

	void LookUp(USampleListWindow* window, AQPPlayerState* player, TSubclassOf<UQPItemDescriptor> item)
	{
		const AQPResourceSinkSubsystem* const sinks = AQPResourceSinkSubsystem::Get(window->GetWorld());
		const int32 price = sinks ? sinks->GetResourceSinkPointsForItem(item) : 0;
		const bool isPinned = player->IsCentralStorageItemPinned(item);
		const FString name = GetItemName(item);
		window->Add(UQPItemDescriptor::GetItemDescription(item).ToString() +
						(price > 0 ? FString::Printf(TEXT(" Exchange sinks give %d points for it."), price) : FString()),
			{{(isPinned ? TEXT("Unpin ") : TEXT("Pin ")) + name, [=] { player->SetCentralStorageItemPinned(item, !isPinned); }}});
		TArray<TSubclassOf<UQPRecipe>> recipes;
		if (const AQPRecipeManager* const manager = AQPRecipeManager::Get(window->GetWorld()))
		{
			manager->GetAllAvailableRecipes(recipes);
		}
		const auto isIt = [item](const FItemAmount& amount) { return amount.ItemClass == item; };
		TArray<FString> buildings;
		for (const TSubclassOf<UQPRecipe>& recipe : recipes)
		{
			const TArray<FItemAmount> ingredients = UQPRecipe::GetIngredients(recipe);
			const TArray<FItemAmount> products = UQPRecipe::GetProducts(recipe);
			// Customization recipes have no product.
			if (products.IsEmpty() || (!products.ContainsByPredicate(isIt) && !ingredients.ContainsByPredicate(isIt)))
			{
				continue;
			}
			if (products[0].ItemClass && products[0].ItemClass->IsChildOf<UQPBuildDescriptor>())
			{
				buildings.Add(GetItemName(products[0].ItemClass));
			}
			else
			{
				window->Add(TellItems(products) + TEXT(" out of ") + TellItems(ingredients));
			}
		}
		if (!buildings.IsEmpty())
		{
			window->Add(TEXT("Buildings that need it: ") + FString::Join(buildings, TEXT(", ")));
		}
	}

	/** Lets the player hide item categories, to shorten the list. */
	void ListFolded(USampleListWindow* window, AQPPlayerState* player, const TArray<TSubclassOf<UQPItemDescriptor>>& items)
	{
		const TArray<TSubclassOf<UQPItemCategory>> folded = player->GetCollapsedItemCategories();
		TArray<TSubclassOf<UQPItemCategory>> categories;
		for (const TSubclassOf<UQPItemDescriptor>& item : items)
		{
			if (const TSubclassOf<UQPItemCategory> category = UQPItemDescriptor::GetCategory(item).Get())
			{
				categories.AddUnique(category);
			}
		}
		TArray<FString> names;
		for (const TSubclassOf<UQPItemCategory>& category : categories)
		{
			names.Add(UQPCategory::GetCategoryName(category.Get()).ToString());
		}
		const auto isFolded = [=](int32 index) { return folded.Contains(categories[index]); };
		AddToggles(*window, TEXT("Hide categories from this list"), TEXT("Leave out"), names, isFolded,
			[=](int32 index) { player->SetItemCategoryCollapsed(categories[index], !isFolded(index)); });
	}

	void ListKnownItems(USampleListWindow* window, AQPPlayerState* player)
	{
		TArray<TSubclassOf<UQPItemDescriptor>> items = FindKnownItems(*window);
		ListFolded(window, player, items);
		items.RemoveAll([folded = player->GetCollapsedItemCategories()](TSubclassOf<UQPItemDescriptor> item)
			{ return folded.Contains(UQPItemDescriptor::GetCategory(item).Get()); });
		TArray<FString> names;
		for (const TSubclassOf<UQPItemDescriptor>& item : items)
		{
			names.Add(GetItemName(item));
		}
		const int32 chosen = window->AddIndex(TEXT("Show what an item is for"), TEXT("Look up"), names);
		if (items.IsValidIndex(chosen))
		{
			LookUp(window, player, items[chosen]);
		}
	}

	void ListMessages(USampleListWindow* window, const AQPPlayerState* player)
	{
		const FString subject = TEXT("messages");
		const TArray<UQPMessage*> messages = player->GetPlayedMessages();
		window->Add(FString::Printf(TEXT("Messages that you received: %d"), messages.Num()), {window->MakeFold(subject)});
		for (const UQPMessage* const message : window->IsUnfolded(subject) ? messages : TArray<UQPMessage*>())
		{
			const FString words = FString::JoinBy(
				message->GetSubtitles(), TEXT(" "), [](const FMessageSubtitle& line) { return line.Subtitle.ToString(); });
			window->Add(message->mTitle.ToString() + TEXT(": ") + (words.IsEmpty() ? message->mMessage.ToString() : words));
		}
	}

	void ListCodex(USampleListWindow* window)
	{
		AQPPlayerState* const player = window->GetOwningPlayer()->GetPlayerState<AQPPlayerState>();
		if (!player)
		{
			return;
		}
		ListNotes(window, player);
		if (UQPShoppingListComponent* const list = player->GetShoppingListComponent())
		{
			ListWishes(window, list);
		}
		ListMaterials(window, player);
		ListColors(window, player);
		ListNewColors(window);
		ListKnownItems(window, player);
		ListMessages(window, player);
	}

	const FScriptBodyRegistration Codex(TEXT("Codex.List"), MakeScriptBody(&ListCodex));
}
