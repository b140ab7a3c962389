#include "DrawnFactory.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/World.h"
#include "HAL/FileManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "Saving/QPSaveSystem.h"
#include "Storage/QPBuildableStorage.h"

#include <gtest/gtest.h>

const FTransform FDrawnFactory::Origin(FVector(20000, 0, 100));

/** Spawns a building. In a room, it belongs to the room before it begins to play. */
static AQPBuildable* Spawn(UWorld* world, AQPBuildableBlueprintDesigner* designer, const TCHAR* type, const TCHAR* recipe,
	const FVector& place, const TFunction<void(AQPBuildable*)>& prepare = {})
{
	const FTransform transform(FDrawnFactory::Origin.TransformPosition(place));
	AQPBuildable* const building = world->SpawnActorDeferred<AQPBuildable>(LoadSample<AQPBuildable>(type), transform);
	if (designer)
	{
		building->SetInsideBlueprintDesigner(designer);
	}
	building->SetBuiltWithRecipe(LoadSample<UQPRecipe>(recipe));
	if (prepare)
	{
		prepare(building);
	}
	building->FinishSpawning(transform);
	return building;
}

static AQPBuildable* SpawnInside(AQPBuildableBlueprintDesigner* designer, const TCHAR* type, const TCHAR* recipe,
	const FVector& place, const TFunction<void(AQPBuildable*)>& prepare = {})
{
	return Spawn(designer->GetWorld(), designer, type, recipe, place, prepare);
}

static UQPFactoryConnectionComponent* FindPort(const AQPBuildable* building, EFactoryConnectionDirection direction)
{
	TArray<UQPFactoryConnectionComponent*> ports;
	building->GetComponents(ports);
	return *ports.FindByPredicate(
		[direction](const UQPFactoryConnectionComponent* port) { return port->GetDirection() == direction; });
}

FDrawnFactory::FDrawnFactory(UWorld* world, UClass* room) : World(world)
{
	Designer = world->SpawnActor<AQPBuildableBlueprintDesigner>(room ? room : AQPBuildableBlueprintDesigner::StaticClass(),
		Origin.GetLocation() - FVector(0, 0, 100), FRotator::ZeroRotator);
	auto* const source = CastChecked<AQPBuildableStorage>(SpawnInside(
		Designer, TEXT("Machines/Build_SmallContainer"), TEXT("Recipes/Recipe_BuildSmallContainer"), FVector(-1500, 0, 50)));
	source->GetStorageInventory()->AddStack(
		FInventoryStack(NumScrews, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"))));
	AQPBuildable* const target = SpawnInside(
		Designer, TEXT("Machines/Build_SmallContainer"), TEXT("Recipes/Recipe_BuildSmallContainer"), FVector(1500, 0, 50));
	UQPFactoryConnectionComponent* const output = FindPort(source, EFactoryConnectionDirection::FCD_OUTPUT);
	UQPFactoryConnectionComponent* const input = FindPort(target, EFactoryConnectionDirection::FCD_INPUT);
	const FVector start = Origin.InverseTransformPosition(output->GetComponentLocation());
	const FVector way = input->GetComponentLocation() - output->GetComponentLocation();
	AQPBuildable* const belt =
		SpawnInside(Designer, TEXT("Conveyors/Build_SlowBelt"), TEXT("Conveyors/Recipe_BuildSlowBelt"), start,
			[&way](AQPBuildable* building)
			{
				AQPBuildableConveyorBelt* const conveyor = CastChecked<AQPBuildableConveyorBelt>(building);
				*conveyor->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
			});
	AQPBuildableConveyorBelt* const conveyor = CastChecked<AQPBuildableConveyorBelt>(belt);
	output->SetConnection(conveyor->GetConnection0());
	conveyor->GetConnection1()->SetConnection(input);

	AQPBuildable* const firstPole =
		SpawnInside(Designer, TEXT("Power/Build_LowPole"), TEXT("Recipes/Recipe_BuildLowPole"), FVector(0, 1500, 0));
	AQPBuildable* const secondPole =
		SpawnInside(Designer, TEXT("Power/Build_LowPole"), TEXT("Recipes/Recipe_BuildLowPole"), FVector(1000, 1500, 0));
	AQPBuildable* const wire =
		SpawnInside(Designer, TEXT("Power/Build_PowerLine"), TEXT("Recipes/Recipe_BuildPowerLine"), FVector(0, 1500, 0));
	CastChecked<AQPBuildableWire>(wire)->Connect(firstPole->FindComponentByClass<UQPPowerConnectionComponent>(),
		secondPole->FindComponentByClass<UQPPowerConnectionComponent>());
	Buildings = {source, target, belt, firstPole, secondPole, wire};

	FFactoryCustomizationData paint;
	paint.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Red"));
	for (int32 index = 0; index < NumFloors; ++index)
	{
		AQPBuildable* const floor = SpawnInside(Designer, TEXT("Building/Build_HallFloor"), TEXT("Building/Recipe_HallFloor"),
			FVector(800 * index - 1200, -2000, 50));
		IQPColorInterface::Execute_SetCustomizationData(floor, paint);
		Buildings.Add(floor);
	}
}

UQPBlueprintDescriptor* FDrawnFactory::Save(const TCHAR* name) const
{
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(World);
	FBlueprintRecord record;
	record.BlueprintName = name;
	const FBlueprintHeader header = blueprints->WriteBlueprintToArchive(record, Origin, Buildings, FIntVector(8, 8, 8));
	return header.IsValid() ? blueprints->StoreBlueprintDescriptor(record, header) : nullptr;
}

void DeleteAllBlueprints()
{
	IFileManager::Get().DeleteDirectory(*(UQPSaveSystem::GetSaveDirectoryPath() / TEXT("blueprints")), false, true);
	IFileManager::Get().DeleteDirectory(*UQPSaveSystem::GetSetAsideDirectoryPath(), false, true);
}

TArray<AQPBuildable*> SpawnPieces(UWorld* world, int32 count, AQPBuildableBlueprintDesigner* designer)
{
	const TPair<const TCHAR*, const TCHAR*> kinds[] = {
		{TEXT("Building/Build_HallFloor"), TEXT("Building/Recipe_HallFloor")},
		{TEXT("Machines/Build_SmallContainer"), TEXT("Recipes/Recipe_BuildSmallContainer")},
		{TEXT("Building/Build_HallWall"), TEXT("Building/Recipe_HallWall")},
		{TEXT("Power/Build_LowPole"), TEXT("Recipes/Recipe_BuildLowPole")},
	};
	const int32 width = FMath::CeilToInt(FMath::Sqrt(float(count)));
	TArray<AQPBuildable*> pieces;
	for (int32 index = 0; index < count; ++index)
	{
		const auto& [type, recipe] = kinds[index % std::size(kinds)];
		pieces.Add(Spawn(world, designer, type, recipe, FVector(800 * (index % width), 800 * (index / width), 50)));
	}
	return pieces;
}

/** Draws buildings, stores them as a blueprint, and removes everything else. */
static UQPBlueprintDescriptor* Store(
	UWorld* world, const TCHAR* name, TFunctionRef<TArray<AQPBuildable*>(AQPBuildableBlueprintDesigner*)> draw)
{
	AQPBuildableBlueprintDesigner* const designer =
		world->SpawnActor<AQPBuildableBlueprintDesigner>(FVector(-90000, 0, 0), FRotator::ZeroRotator);
	const TArray<AQPBuildable*> buildings = draw(designer);
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(world);
	FBlueprintRecord record;
	record.BlueprintName = name;
	const FBlueprintHeader header =
		blueprints->WriteBlueprintToArchive(record, FDrawnFactory::Origin, buildings, FIntVector(8, 8, 8));
	for (AQPBuildable* const building : buildings)
	{
		building->Destroy();
	}
	designer->Destroy();
	return header.IsValid() ? blueprints->StoreBlueprintDescriptor(record, header) : nullptr;
}

UQPBlueprintDescriptor* StorePieces(UWorld* world, const TCHAR* name, int32 count)
{
	return Store(world, name, [&](AQPBuildableBlueprintDesigner* designer) { return SpawnPieces(world, count, designer); });
}

UQPBlueprintDescriptor* StoreFloors(UWorld* world, const TCHAR* name, int32 count)
{
	return Store(world, name,
		[&](AQPBuildableBlueprintDesigner* designer)
		{
			TArray<AQPBuildable*> floors;
			for (int32 index = 0; index < count; ++index)
			{
				floors.Add(SpawnInside(
					designer, TEXT("Building/Build_HallFloor"), TEXT("Building/Recipe_HallFloor"), FVector(800 * index, 0, 50)));
			}
			return floors;
		});
}
