// What the terminal of a drafting room offers: the drawing in it, and all that are stored.

#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "ListEntries.h"
#include "Player/QPPlayerController.h"
#include "SampleListWindow.h"

namespace
{
	void ListDrawing(USampleListWindow* window, AQPBuildableBlueprintDesigner* room)
	{
		AQPPlayerController* const player = window->GetBody()->GetQPPlayerController();
		const FString name = room->GetCurrentBlueprintRecord().BlueprintName;
		TArray<USampleListWindow::FButton> buttons;
		if (room->IsEdittingExistingBlueprint())
		{
			buttons.Add({TEXT("Save"), [=] { room->SaveBlueprint(room->GetCurrentBlueprintRecord(), player); }});
		}
		if (!room->GetBuildables().IsEmpty())
		{
			buttons.Add({TEXT("Clear"), [=] { room->DismantleCurrentBuildables(player); }});
		}
		window->Add(FString::Printf(TEXT("%s, %d buildings for %s"), name.IsEmpty() ? TEXT("A new drawing") : *name,
						room->GetBuildables().Num(), *TellItems(room->GetItemCost())),
			buttons);
		window->AddLine(TEXT("Keeps it under a name"),
			{TEXT("Save as"), name,
				[=](const FString& line)
				{
					FBlueprintRecord record = room->GetCurrentBlueprintRecord();
					record.BlueprintName = line;
					room->SaveBlueprint(record, player);
				}});
	}

	/** One place nearer to the front, for everybody. */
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
		AQPPlayerController* const player = window->GetBody()->GetQPPlayerController();
		for (UQPBlueprintDescriptor* const blueprint : blueprints->GetBlueprintsInMenuOrder())
		{
			const FString name = blueprint->GetBlueprintNameAsString();
			window->Add(FString::Printf(TEXT("%s, for %s"), *name, *TellItems(blueprint->GetCost())),
				{{TEXT("Load ") + name, [=] { room->LoadBlueprintIntoDesigner(blueprint, player); }},
					{TEXT("Delete ") + name, [=] { blueprints->DeleteBlueprintDescriptor(blueprint); }},
					{TEXT("Up with ") + name, [=] { MoveUp(blueprints, blueprint); }}});
		}
	}

	const FScriptBodyRegistration RoomList(TEXT("DraftingRoom.List"), MakeScriptBody(&ListRoom));
}
