#include "Containers/StringConv.h"
#include "ContentBench.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/Level.h"
#include "Inventory/QPInventoryComponent.h"
#include "Map/QPWorldPartitionRuntimeSpatialHash.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Saving/QPSaveSession.h"
#include "Storage/QPBuildableStorage.h"
#include "WorldPartition/WorldPartition.h"
#include "WorldPartition/WorldPartitionRuntimeCell.h"

#include <gtest/gtest.h>

namespace
{
	/** A field with two cells. One of them contains a chest and a shrub. */
	class FField : public FContentFolder
	{
	public:
		/** @param isDescribed   True if the map contains the data about its cells. */
		FField(const FString& cell, bool isDescribed) : FContentFolder(TEXT("/Saved/"))
		{
			const bool isWest = cell == TEXT("West");
			FString text(R"({
				"Field": { "type": "Map", $description
					"cells": { "West": { "map": "/Saved/FieldWest" }, "East": { "map": "/Saved/FieldEast" } } },
				"Field$cell": { "type": "Map", "actors": { "Chest": { "class": "Build_SmallContainer" }, "Shrub": { "class": "Pickup_Shrub" } } },
				"Field$other": { "type": "Map" } })");
			text.ReplaceInline(TEXT("$description"), isDescribed ? TEXT(R"("worldSettings": { "class": "QPWorldSettings",
					"SaveGameValidationData": { "Grids": { "Main": { "CellSize": 100, "GridHash": $hash,
						"CellHashes": { "West": $hash, "East": $hash } } } },
					"WPActorCellMapping": { "PersistentLevel.Chest": { "GridName": "Main", "CellName": "$cell" },
						"PersistentLevel.Shrub": { "GridName": "Main", "CellName": "$cell" } } },)")
																 : TEXT(""));
			text.ReplaceInline(TEXT("$cell"), *cell);
			text.ReplaceInline(TEXT("$other"), isWest ? TEXT("East") : TEXT("West"));
			text.ReplaceInline(TEXT("$hash"), isWest ? TEXT("1") : TEXT("2"));
			Write(TEXT("Field.json"), TCHAR_TO_UTF8(*text));
		}
	};

	ULevel* Activate(UWorld* world, const TCHAR* cellName)
	{
		UWorldPartition* const partition = world->GetWorldPartition();
		const UWorldPartitionRuntimeCell* const cell =
			CastChecked<UQPWorldPartitionRuntimeSpatialHash>(partition->GetRuntimeHash())->FindCellByName(cellName);
		partition->SetCellState(const_cast<UWorldPartitionRuntimeCell*>(cell), EWorldPartitionRuntimeCellState::Activated);
		return cell->GetLevel();
	}
}

TEST(Migration, MovesSavedObjectsToTheirNewPartitionCells)
{
	const FInventoryStack plates(5, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate")));
	for (const bool isDescribed : {true, false})
	{
		for (const TCHAR* const today : {TEXT("West"), TEXT("East")})
		{
			SCOPED_TRACE(testing::Message() << isDescribed << FString(today));
			{
				const FField field(TEXT("West"), isDescribed);
				FSavedWorld world(TEXT("/Saved/Field"));
				ULevel* const west = Activate(world, TEXT("West"));
				FindObject<AQPBuildableStorage>(west, TEXT("Chest"))->GetStorageInventory()->AddStack(plates);
				FindObject<AActor>(west, TEXT("Shrub"))->Destroy();
				world.Save(TEXT("Field"));
			}
			const FField field(today, isDescribed);
			FSavedWorld world(TEXT("/Saved/Field"), TEXT("?loadgame=Field"));
			const ULevel* const cell = Activate(world, today);
			EXPECT_EQ(5, FindObject<AQPBuildableStorage>(cell, TEXT("Chest"))->GetStorageInventory()->GetNumItems(nullptr));
			EXPECT_FALSE(IsValid(FindObject<AActor>(cell, TEXT("Shrub"))));
			EXPECT_EQ(world.GetSession().GetPerLevelDataMap().Contains(TEXT("West")), today == FString(TEXT("West")));
		}
	}
}

TEST(Migration, KeepsActorsThatStayOutsideOfNewCells)
{
	FFactoryCustomizationData look;
	look.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Red"));
	for (const bool isDivided : {false, true})
	{
		const FContentFolder folder(TEXT("/Saved/"));
		FString text(R"({ "Shed": { "type": "Map" }, "Yard": { "type": "Map", $cells "actors": {
			"Chest": { "class": "Build_SmallContainer" }, "Shrub": { "class": "Pickup_Shrub" } } } })");
		text.ReplaceInline(TEXT("$cells"), isDivided ? TEXT(R"("cells": { "Shed": { "map": "/Saved/Shed" } },)") : TEXT(""));
		folder.Write(TEXT("Yard.json"), TCHAR_TO_UTF8(*text));
		FSavedWorld world(TEXT("/Saved/Yard"), isDivided ? TEXT("?loadgame=Yard") : TEXT(""));
		AQPBuildable* const chest = FindObject<AQPBuildable>(world->PersistentLevel, TEXT("Chest"));
		AActor* const shrub = FindObject<AActor>(world->PersistentLevel, TEXT("Shrub"));
		if (!isDivided)
		{
			chest->SetCustomizationData_Native(look, false);
			shrub->Destroy();
			world.Save(TEXT("Yard"));
		}
		EXPECT_EQ(chest->GetCustomizationData_Native().SwatchDesc, look.SwatchDesc);
		EXPECT_FALSE(IsValid(shrub));
	}
}
