#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Containers/StringConv.h"
#include "ContentBench.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "DrawnFactory.h"
#include "EngineUtils.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "Map/QPActorRepresentationManager.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	class BlueprintDesign : public testing::Test
	{
	protected:
		AQPBlueprintSubsystem& GetBlueprints() const { return *AQPBlueprintSubsystem::Get(World); }

		FTestWorld World{{.Map = TEXT("FlatGround")}};
	};

	template <typename T>
	TArray<T*> FindAll(const TArray<AQPBuildable*>& buildings)
	{
		TArray<T*> found;
		for (AQPBuildable* const building : buildings)
		{
			if (T* const match = Cast<T>(building))
			{
				found.Add(match);
			}
		}
		return found;
	}

	/** Expects that references between the originals lead to the matching copies. */
	void ExpectSameReferences(const TArray<AQPBuildable*>& originals, const TArray<AQPBuildable*>& copies)
	{
		const auto findBuilding = [](const TArray<AQPBuildable*>& buildings, const UObject* part)
		{
			return buildings.IndexOfByPredicate(
				[part](const AQPBuildable* building) { return part && (part == building || part->IsIn(building)); });
		};
		int32 numReferences = 0;
		const auto compare = [&](const UObject& original, const UObject& copy)
		{
			for (TFieldIterator<FObjectProperty> it(original.GetClass()); it; ++it)
			{
				const auto getValue = [&it](const UObject& object)
				{ return it->GetObjectPropertyValue(it->ContainerPtrToValuePtr<void>(&object)); };
				const int32 target =
					it->HasAnyPropertyFlags(CPF_SaveGame) ? findBuilding(originals, getValue(original)) : INDEX_NONE;
				if (target != INDEX_NONE)
				{
					++numReferences;
					EXPECT_EQ(findBuilding(copies, getValue(copy)), target)
						<< TCHAR_TO_UTF8(*original.GetName()) << "." << TCHAR_TO_UTF8(*it->GetName());
				}
			}
		};
		for (int32 index = 0; index < originals.Num(); ++index)
		{
			compare(*originals[index], *copies[index]);
			TArray<UActorComponent*> components;
			originals[index]->GetComponents(components);
			for (const UActorComponent* const component : components)
			{
				if (const UObject* const copy = FindObject<UActorComponent>(copies[index], *component->GetName()))
				{
					compare(*component, *copy);
				}
			}
		}
		EXPECT_GT(numReferences, 0);
	}
}

TEST_F(BlueprintDesign, WorksWhenPlacedRotatedElsewhere)
{
	const FDrawnFactory drawing(World);
	UQPBlueprintDescriptor* const descriptor = drawing.Save(TEXT("Screws"));
	ASSERT_TRUE(descriptor);
	const TSubclassOf<UQPItemDescriptor> screw = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"));

	const FTransform place(FRotator(0, 90, 0), FVector(0, 20000, 100));
	AQPBlueprintProxy* const proxy = World.SpawnDeferred<AQPBlueprintProxy>(place);
	proxy->Setup(FText::FromString(TEXT("Screws")), FBox(FVector(-3200, -3200, 0), FVector(3200, 3200, 3200)));
	proxy->FinishSpawning(place);
	TArray<AQPBuildable*> copies;
	int32 numHeard = 0;
	ASSERT_TRUE(GetBlueprints().LoadStoredBlueprint(
		descriptor, place, copies, false, nullptr, nullptr, [&](AQPBuildable* copy) { numHeard += !copy->HasActorBegunPlay(); },
		proxy));
	EXPECT_EQ(copies.Num(), drawing.Buildings.Num());
	EXPECT_EQ(numHeard, copies.Num());

	const TArray<AQPBuildableStorage*> containers = FindAll<AQPBuildableStorage>(copies);
	ASSERT_EQ(containers.Num(), 2);
	EXPECT_TRUE(containers[0]->GetActorLocation().Equals(place.TransformPosition(FVector(-1500, 0, 50)), 0.1));
	EXPECT_NEAR(containers[0]->GetActorRotation().Yaw, 90, 0.1);
	EXPECT_EQ(containers[0]->GetStorageInventory()->GetNumItems(screw), FDrawnFactory::NumScrews);

	const TArray<AQPBuildableWire*> wires = FindAll<AQPBuildableWire>(copies);
	ASSERT_EQ(wires.Num(), 1);
	for (int32 end = 0; end < 2; ++end)
	{
		const UQPCircuitConnectionComponent* const connection = wires[0]->GetConnection(end);
		ASSERT_TRUE(connection);
		EXPECT_TRUE(copies.Contains(Cast<AQPBuildable>(connection->GetOwner())));
		EXPECT_TRUE(wires[0]->GetConnectionLocation(end).Equals(connection->GetComponentLocation(), 1));
	}

	// Floors have records instead of actors. The records keep the paint.
	int32 numFloors = 0;
	const UClass* const floorClass = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
	for (const FBuildableClassLightweightIndices& members : proxy->GetLightweightClassAndIndices())
	{
		for (const int32 index : members.Indices)
		{
			const FRuntimeBuildableInstanceData* const record =
				AQPLightweightBuildableSubsystem::Get(World)->GetRuntimeDataForBuildableClassAndIndex(
					members.BuildableClass, index);
			numFloors += record && members.BuildableClass == floorClass &&
						 record->CustomizationData.SwatchDesc == LoadSample(TEXT("Building/Swatch_Red"));
		}
	}
	EXPECT_EQ(numFloors, FDrawnFactory::NumFloors);
	EXPECT_EQ(proxy->GetBuildables().Num(), copies.Num() - FDrawnFactory::NumFloors);

	EXPECT_TRUE(World.StepUntil(
		[&] { return containers[1]->GetStorageInventory()->GetNumItems(screw) == FDrawnFactory::NumScrews; }, 120, 1.f / 16));
	for (const AQPBuildable* const copy : proxy->GetBuildables())
	{
		EXPECT_FALSE(copy->IsHidden()) << TCHAR_TO_UTF8(*copy->GetName());
	}
	const AQPBuildableStorage* const original = FindAll<AQPBuildableStorage>(drawing.Buildings)[0];
	EXPECT_EQ(original->GetStorageInventory()->GetNumItems(screw), FDrawnFactory::NumScrews) << "nothing moves in a room";
}

TEST_F(BlueprintDesign, PreviewBuildingsAreNotSpawnedInTheGameWorld)
{
	const FDrawnFactory drawing(World);
	UQPBlueprintDescriptor* const descriptor = drawing.Save(TEXT("Seen"));
	ASSERT_TRUE(descriptor);
	World.Step();
	int32 numBefore = 0;
	for (TActorIterator<AQPBuildable> building(World); building; ++building)
	{
		++numBefore;
	}
	TWeakObjectPtr<AQPBuildable> first;
	for (int32 round = 0; round < 2; ++round)
	{
		TArray<AQPBuildable*> copies;
		ASSERT_TRUE(GetBlueprints().LoadStoredBlueprint(descriptor, FTransform::Identity, copies, true));
		ASSERT_EQ(copies.Num(), drawing.Buildings.Num());
		EXPECT_EQ(GetBlueprints().GetBlueprintWorldBuildables().Num(), copies.Num());
		EXPECT_TRUE(copies[0]->GetActorLocation().Equals(FVector(-1500, 0, 50), 0.1));
		EXPECT_FALSE(copies[0]->HasActorBegunPlay());
		EXPECT_NE(copies[0]->GetWorld(), drawing.World);
		ExpectSameReferences(drawing.Buildings, copies);
		EXPECT_FALSE(first.IsValid()) << "the preview before has to go";
		first = copies[0];
		World.Step();
	}
	int32 numAfter = 0;
	for (TActorIterator<AQPBuildable> building(World); building; ++building)
	{
		++numAfter;
	}
	EXPECT_EQ(numBefore, numAfter);
}

TEST_F(BlueprintDesign, NameIsSanitizedAndIgnoresCase)
{
	const FDrawnFactory drawing(World);
	EXPECT_FALSE(drawing.Save(TEXT("/\\"))) << "no name is left of that";
	const int32 numBefore = GetBlueprints().GetAllBlueprintDescriptors().Num();
	UQPBlueprintDescriptor* const descriptor = drawing.Save(TEXT("a/b\\c"));
	ASSERT_TRUE(descriptor);
	EXPECT_EQ(descriptor->GetBlueprintNameAsString(), TEXT("abc"));
	EXPECT_EQ(drawing.Save(TEXT("ABC")), descriptor) << "the same in any case";
	EXPECT_EQ(GetBlueprints().GetAllBlueprintDescriptors().Num(), numBefore + 1);
	TArray<AQPBuildable*> copies;
	EXPECT_TRUE(GetBlueprints().LoadStoredBlueprint(descriptor, FTransform::Identity, copies, false, drawing.Designer));
	EXPECT_EQ(copies[0]->GetBlueprintDesigner(), drawing.Designer);
}

/** The price of the blueprint contains a rifle, but not the cartridges in it. */
TEST_F(BlueprintDesign, CopiedRiflesContainNoAmmo)
{
	const FDrawnFactory drawing(World);
	const TSubclassOf<UQPItemDescriptor> rifle = LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_Rifle"));
	const FQPWeaponItemState loaded;
	FInventoryStack stack(1, rifle);
	stack.Item.SetItemState(FQPDynamicStruct(FQPWeaponItemState::StaticStruct(), &loaded));
	CastChecked<AQPBuildableStorage>(drawing.Buildings[1])->GetStorageInventory()->AddStack(stack);
	FConveyorBeltItem onBelt;
	onBelt.Item = stack.Item;
	CastChecked<AQPBuildableConveyorBelt>(drawing.Buildings[2])->SetItems({onBelt});
	UQPBlueprintDescriptor* const descriptor = drawing.Save(TEXT("Rifles"));
	ASSERT_TRUE(descriptor);
	TArray<AQPBuildable*> copies;
	ASSERT_TRUE(GetBlueprints().LoadStoredBlueprint(descriptor, FTransform(FVector(0, 20000, 100)), copies, false));
	TArray<FInventoryStack> copied;
	CastChecked<AQPBuildableStorage>(copies[1])->GetStorageInventory()->GetInventoryStacks(copied);
	for (const FConveyorBeltItem& item : CastChecked<AQPBuildableConveyorBelt>(copies[2])->GetItems())
	{
		copied.Emplace(item.Item);
	}
	ASSERT_EQ(copied.Num(), 2);
	for (const FInventoryStack& copy : copied)
	{
		EXPECT_EQ(copy.Item.GetItemClass(), rifle);
		EXPECT_FALSE(copy.Item.HasState());
	}
}

/** Buildings in a drawing appear on the map only after the blueprint is built. */
TEST_F(BlueprintDesign, BuildingsInADesignerAreNotOnTheMap)
{
	const FDrawnFactory drawing(World);
	const auto countMarks = [&]
	{
		TArray<UQPActorRepresentation*> marks;
		AQPActorRepresentationManager::Get(World)->GetAllActorRepresentations(marks);
		return marks.Num();
	};
	double place = 0;
	for (const TCHAR* const type : {TEXT("Machines/Build_SharedContainer"), TEXT("World/Build_RadarMast"),
			 TEXT("Vehicles/Build_TruckStation"), TEXT("Railways/Build_Station")})
	{
		const int32 before = countMarks();
		for (AQPBuildableBlueprintDesigner* const room : {drawing.Designer, static_cast<AQPBuildableBlueprintDesigner*>(nullptr)})
		{
			place += 5000;
			const FTransform where(FVector(-20000, place, 100));
			AQPBuildable* const building = World->SpawnActorDeferred<AQPBuildable>(LoadSample<AQPBuildable>(type), where);
			building->SetInsideBlueprintDesigner(room);
			building->FinishSpawning(where);
			World.Step();
			EXPECT_EQ(countMarks(), before + !room) << TCHAR_TO_UTF8(type);
		}
	}
}

/** The blueprint costs as much paint as painting each of its buildings. */
TEST_F(BlueprintDesign, CostIncludesThePaintOfItsBuildings)
{
	const FContentFolder folder(TEXT("/Paint/"));
	folder.Write(TEXT("Paint.json"), R"({ "Recipe_Costly": {
		"parent": "/Game/Recipes/Recipe_Painting", "mCustomizationDesc": "/Game/Building/Swatch_Red",
		"mIngredients": [{ "ItemClass": "/Game/Items/Desc_IronScrew", "Amount": 2 }] } })");
	const FDrawnFactory drawing(World);
	const auto countScrews = [&]
	{
		TArray<FItemAmount> cost;
		GetBlueprints().CalculateBlueprintCost(drawing.Buildings, cost);
		const FItemAmount* const screws = cost.FindByPredicate([](const FItemAmount& item)
			{ return item.ItemClass == LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew")); });
		return screws ? screws->Amount : 0;
	};
	const int32 before = countScrews();
	// The first recipe for a color sets its price. The game's own recipe is free.
	AQPRecipeManager::Get(World)->ResetAllRecipes();
	AQPRecipeManager::Get(World)->AddAvailableRecipe(LoadClass<UQPRecipe>(nullptr, TEXT("/Paint/Recipe_Costly.Recipe_Costly_C")));
	EXPECT_EQ(countScrews(), before + 2 * FDrawnFactory::NumFloors);
}

/** Blueprint files may come from anybody. Buildings that no drafting room accepts must not be built from them. */
TEST_F(BlueprintDesign, OmitsBuildingsThatAreNotAllowedInBlueprints)
{
	for (const TCHAR* const name : {TEXT("Blueprints/Build_DraftingRoom"), TEXT("Building/Build_BaseCentre")})
	{
		AQPBuildable* const building =
			World->SpawnActor<AQPBuildable>(LoadSample<AQPBuildable>(name), FVector(50000, 0, 0), FRotator::ZeroRotator);
		ASSERT_TRUE(building);
		FBlueprintRecord record;
		record.BlueprintName = TEXT("Forged");
		UQPBlueprintDescriptor* const descriptor = GetBlueprints().StoreBlueprintDescriptor(
			record, GetBlueprints().WriteBlueprintToArchive(record, FDrawnFactory::Origin, {building}, FIntVector(4, 4, 4)));
		TArray<AQPBuildable*> copies;
		EXPECT_TRUE(GetBlueprints().LoadStoredBlueprint(descriptor, FTransform::Identity, copies));
		EXPECT_FALSE(
			copies.ContainsByPredicate([&](const AQPBuildable* copy) { return copy->GetClass() == building->GetClass(); }))
			<< TCHAR_TO_UTF8(name);
		building->Destroy();
	}
}

/** Tracks need their own subsystem to work, and stay connected all the same. */
TEST_F(BlueprintDesign, KeepsTracksTogether)
{
	AQPBuildableBlueprintDesigner* const designer =
		World.Spawn<AQPBuildableBlueprintDesigner>(FDrawnFactory::Origin.GetLocation() - FVector(0, 0, 100));
	TArray<AQPBuildable*> tracks;
	for (int32 index = 0; index < 2; ++index)
	{
		const FTransform at(FDrawnFactory::Origin.TransformPosition(FVector(1500 * index - 1500, 0, 50)));
		AQPBuildableRailroadTrack* const track =
			World->SpawnActorDeferred<AQPBuildableRailroadTrack>(LoadSample<AQPBuildable>(TEXT("Railways/Build_Track")), at);
		const FVector way(1500, 0, 0);
		*track->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
		track->SetInsideBlueprintDesigner(designer);
		track->FinishSpawning(at);
		tracks.Add(track);
	}
	const auto getEnd = [](AQPBuildable* track, int32 end)
	{ return CastChecked<AQPBuildableRailroadTrack>(track)->GetConnection(end); };
	getEnd(tracks[0], 1)->AddConnection(getEnd(tracks[1], 0));
	FBlueprintRecord record;
	record.BlueprintName = TEXT("Tracks");
	UQPBlueprintDescriptor* const descriptor = GetBlueprints().StoreBlueprintDescriptor(
		record, GetBlueprints().WriteBlueprintToArchive(record, FDrawnFactory::Origin, tracks, FIntVector(4, 4, 4)));
	TArray<AQPBuildable*> copies;
	ASSERT_TRUE(GetBlueprints().LoadStoredBlueprint(descriptor, FTransform(FRotator(0, 90, 0), FVector(0, 9000, 0)), copies));
	ASSERT_EQ(copies.Num(), 2);
	World.Step(0.1f, 10);
	EXPECT_TRUE(getEnd(copies[0], 1)->GetConnections().Contains(getEnd(copies[1], 0)));
	EXPECT_TRUE(getEnd(copies[0], 1)->GetComponentLocation().Equals(getEnd(copies[1], 0)->GetComponentLocation(), 1));
	const auto getGraph = [](AQPBuildable* track) { return CastChecked<AQPBuildableRailroadTrack>(track)->GetTrackGraphID(); };
	EXPECT_EQ(getGraph(copies[0]), getGraph(copies[1]));
	EXPECT_NE(getGraph(copies[0]), getGraph(tracks[0]));
}
