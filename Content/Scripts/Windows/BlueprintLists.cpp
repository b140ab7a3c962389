// List entries for the terminal of a blueprint designer: the blueprint in it, and all stored ones.

#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Player/QPPlayerController.h"
#include "SampleListWindow.h"
#include "SampleNewsDisplay.h"
#include "Storage/QPBuildableStorage.h"
#include "ThingNames.h"

namespace
{
	void ListDrawing(USampleListWindow* window, AQPBuildableBlueprintDesigner* room)
	{
		AQPPlayerController* const player = window->GetBody()->GetQPPlayerController();
		const FString name = room->GetCurrentBlueprintRecord().BlueprintName;
		TArray<USampleListWindow::FButton> buttons;
		const int32 numBuildings = room->GetBuildables().Num();
		// Saving an empty room would replace the blueprint by one that cannot be built.
		if (room->IsEdittingExistingBlueprint() && numBuildings > 0)
		{
			buttons.Add({TEXT("Save"), [=]
				{
					// Does not wait for the result, because the server tells the player if saving fails.
					room->SaveBlueprint(room->GetCurrentBlueprintRecord(), player);
					USampleNewsDisplay::Tell(player, FString::Printf(TEXT("\"%s\" is being saved"), *name));
				}});
		}
		if (numBuildings > 0)
		{
			buttons.Add({TEXT("Clear"), [=]
				{
					TArray<FInventoryStack> refunds;
					room->GetCurrentBuildablesDismantleRefund(refunds, window->GetBody()->GetInventory()->GetNoBuildCost());
					const bool isAllStored =
						room->GetStorageInventory() && room->GetStorageInventory()->HasEnoughSpaceForStacks(refunds);
					room->DismantleCurrentBuildables(player);
					if (!refunds.IsEmpty() && room->GetStorage())
					{
						const FString storage = GetFullName(*room->GetStorage());
						USampleNewsDisplay::Tell(player,
							isAllStored ? FString::Printf(TEXT("The materials are in %s beside the room"), *storage)
										: FString::Printf(TEXT("%s beside the room has no space for all materials. The others "
															   "are in your inventory or in a crate beside the room"),
											  *storage));
					}
				}});
		}
		const FString price = TellItems(room->GetItemCost());
		window->Add((name.IsEmpty() ? FString(TEXT("A new blueprint")) : name) +
						(numBuildings == 0      ? FString(TEXT(", still empty"))
							: numBuildings == 1 ? FString(TEXT(", 1 building"))
												: FString::Printf(TEXT(", %d buildings"), numBuildings)) +
						(price.IsEmpty() ? FString() : TEXT(", cost: ") + price),
			buttons);
		window->AddLine(TEXT("Save the blueprint under a name"),
			{TEXT("Save as"), FString(),
				[=](const FString& words)
				{
					// The blueprint's name is its file name, so characters that file names cannot have are removed.
					const FString line = AQPBlueprintSubsystem::SanitizeBlueprintFileName(words).TrimStartAndEnd();
					constexpr int32 LongestName = 60;
					if (line.IsEmpty() || line.Len() > LongestName)
					{
						window->Tell(line.Len() > LongestName
										 ? FString::Printf(TEXT("The name is too long. The maximum is %d letters."), LongestName)
										 : FString(TEXT("The name has to contain letters or digits.")));
						return;
					}
					const auto save = [=]
					{
						// Another player may have cleared the room while this one was asked.
						if (room->GetBuildables().IsEmpty())
						{
							window->Tell(TEXT("The drafting room is still empty. Build something inside it first."));
							return;
						}
						// Reads the record only now, because its categories may have been replaced while the player was asked.
						FBlueprintRecord record = room->GetCurrentBlueprintRecord();
						record.BlueprintName = line;
						room->SaveBlueprint(record, player);
						USampleNewsDisplay::Tell(player, FString::Printf(TEXT("The blueprint is being saved as \"%s\""), *line));
					};
					const bool isOther = !room->GetBuildables().IsEmpty() && line != name &&
										 AQPBlueprintSubsystem::Get(room->GetWorld())->GetBlueprintDescriptorByName(line);
					isOther ? window->Confirm(
								  FString::Printf(TEXT("There is already a blueprint \"%s\". Replace it with this one?"), *line),
								  save)
							: save();
				}});
	}

	const TCHAR* TellFailure(EBlueprintDesignerLoadResult result)
	{
		switch (result)
		{
		case EBlueprintDesignerLoadResult::BDLR_CannotAfford:
			return TEXT("You do not have enough materials for this blueprint.");
		case EBlueprintDesignerLoadResult::BDLR_MissingFile:
			return TEXT("The file of this blueprint is missing or damaged.");
		case EBlueprintDesignerLoadResult::BDLR_MissingRecipes:
			return TEXT("This blueprint contains a building that you have not unlocked yet.");
		case EBlueprintDesignerLoadResult::BDLR_IncorrectDimensions:
			return TEXT("This blueprint was made in a drafting room of another size.");
		default:
			return TEXT("This blueprint cannot be loaded.");
		}
	}

	void Load(USampleListWindow* window, AQPBuildableBlueprintDesigner* room, UQPBlueprintDescriptor* blueprint)
	{
		const EBlueprintDesignerLoadResult result =
			room->LoadBlueprintIntoDesigner(blueprint, window->GetBody()->GetQPPlayerController());
		if (result != EBlueprintDesignerLoadResult::BDLR_Success)
		{
			window->Tell(TellFailure(result));
			return;
		}
		USampleNewsDisplay::Tell(window->GetOwningPlayer(),
			FString::Printf(TEXT("\"%s\" is being loaded"), *blueprint->GetDescriptorAsRecord().BlueprintName));
	}

	/** Moves the blueprint to a menu category, for all players. "Halls/Roofs" means subcategory Roofs. Creates both if they are missing. */
	void SortInto(AQPBlueprintSubsystem* blueprints, UQPBlueprintDescriptor* blueprint, const FString& heading)
	{
		FString name = heading;
		FString subName = TEXT("All");
		heading.Split(TEXT("/"), &name, &subName);
		name = name.TrimStartAndEnd();
		subName = subName.TrimStartAndEnd();
		if (name.IsEmpty() || subName.IsEmpty())
		{
			return;
		}
		UQPBlueprintCategory* category = nullptr;
		UQPBlueprintSubCategory* subCategory = nullptr;
		blueprints->GetBlueprintCategoryAndSubCategoryByName(name, subName, category, subCategory);
		TArray<UQPBlueprintCategory*> categories;
		blueprints->GetAllBlueprintCategories(categories);
		if (!category)
		{
			UQPBlueprintCategory* const* const known = categories.FindByPredicate([&name](const UQPBlueprintCategory* each)
				{ return each->GetCategoryNameFromInstanceAsString().Equals(name, ESearchCase::IgnoreCase); });
			category = known ? *known
							 : blueprints->CreateBlueprintCategory(FText::FromString(name), INDEX_NONE, float(categories.Num()));
		}
		if (!subCategory)
		{
			subCategory =
				blueprints->CreateBlueprintSubCategory(FText::FromString(subName), float(category->GetSubCategories().Num()));
			category->AddSubCategory(subCategory);
		}
		UQPBlueprintCategory* before = nullptr;
		UQPBlueprintSubCategory* subBefore = nullptr;
		blueprints->GetBlueprintCategoryAndSubCategoryForDescriptor(blueprint, before, subBefore);
		if (subBefore)
		{
			subBefore->RemoveBlueprintDescriptor(blueprint);
		}
		subCategory->AddBlueprintDescriptor(blueprint);
		categories.AddUnique(category);
		blueprints->SetBlueprintCategories(categories);
	}

	/** Adds lines in which players edit the blueprint's description, icon, color and menu category. All players get the changes. */
	void ListLooks(USampleListWindow* window, AQPBlueprintSubsystem* blueprints, UQPBlueprintDescriptor* blueprint)
	{
		const FBlueprintRecord record = blueprint->GetDescriptorAsRecord();
		const auto change = [=](auto member, const auto& value)
		{
			FBlueprintRecord changed = record;
			changed.*member = value;
			blueprint->UpdateData(changed);
		};
		window->AddLine(
			TEXT("Description"), {TEXT("Describe it"), record.BlueprintDescription,
									 [=](const FString& line) { change(&FBlueprintRecord::BlueprintDescription, line); },
									 FBlueprintRecord::MaxDescriptionLength});
		AddIconChoice(*window, TEXT("Icon"), blueprint->GetIconID(),
			[=](int32 icon)
			{
				const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(window->GetWorld());
				change(&FBlueprintRecord::IconID, icons->ResolveLocalIconId(icon));
			});
		AddColorLine(*window, TEXT("Color of its icon"), TEXT("Color it"), record.Color,
			[=](const FLinearColor& color) { change(&FBlueprintRecord::Color, color); });
		UQPBlueprintCategory* category = nullptr;
		UQPBlueprintSubCategory* subCategory = nullptr;
		blueprints->GetBlueprintCategoryAndSubCategoryForDescriptor(blueprint, category, subCategory);
		const FString heading = category && subCategory ? category->GetCategoryNameFromInstanceAsString() + TEXT("/") +
															  subCategory->GetCategoryNameFromInstanceAsString()
														: FString();
		window->AddLine(TEXT("Category in the build menu"),
			{TEXT("Sort it into"), heading, [=](const FString& line) { SortInto(blueprints, blueprint, line); }});
	}

	/** Moves the blueprint one place up in the menus of all players. */
	void MoveUp(AQPBlueprintSubsystem* blueprints, UQPBlueprintDescriptor* blueprint)
	{
		UQPBlueprintCategory* category;
		UQPBlueprintSubCategory* subCategory;
		blueprints->GetBlueprintCategoryAndSubCategoryForDescriptor(blueprint, category, subCategory);
		TArray<UQPBlueprintDescriptor*> listed =
			subCategory ? subCategory->GetBlueprintDescriptors() : TArray<UQPBlueprintDescriptor*>();
		const int32 index = listed.Find(blueprint);
		if (index > 0)
		{
			listed.Swap(index, index - 1);
			subCategory->SetBlueprintDescriptors(listed);
			TArray<UQPBlueprintCategory*> categories;
			blueprints->GetAllBlueprintCategories(categories);
			blueprints->SetBlueprintCategories(categories);
		}
	}

	void ListRoom(USampleListWindow* window)
	{
		AQPBuildableBlueprintDesigner* const room = window->GetThing<AQPBuildableBlueprintDesigner>();
		AQPBlueprintSubsystem* const blueprints = room ? AQPBlueprintSubsystem::Get(room->GetWorld()) : nullptr;
		if (!blueprints)
		{
			return;
		}
		ListDrawing(window, room);
		for (UQPBlueprintDescriptor* const blueprint : blueprints->GetBlueprintsInMenuOrder())
		{
			const FString name = blueprint->GetBlueprintNameAsString();
			// A guest learns the cost when the blueprint has been downloaded.
			const FString price = TellItems(blueprint->GetCost());
			window->Add(name + (price.IsEmpty() ? FString() : TEXT(", cost: ") + price),
				{{TEXT("Load ") + name, [=] { Load(window, room, blueprint); }},
					{TEXT("Delete ") + name, [=] { blueprints->DeleteBlueprintDescriptor(blueprint); }},
					{TEXT("Move up ") + name, [=] { MoveUp(blueprints, blueprint); }}, window->MakeFold(name)});
			if (window->IsUnfolded(name))
			{
				ListLooks(window, blueprints, blueprint);
			}
		}
	}

	const FScriptBodyRegistration RoomList(TEXT("DraftingRoom.List"), MakeScriptBody(&ListRoom));
}
