#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Components/SplineComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/QPBuildableRoad.h"
#include "DrawnFactory.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Mangle.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "Saving/BlueprintArchiveProxies.h"
#include "Saving/SaveCustomVersion.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <algorithm>
#include <gtest/gtest.h>

// Passes damaged versions of valid samples to every reader of outside data in the blueprint code. See Mangle.h.

TEST(MangledInput, BlueprintRecord)
{
	FBlueprintRecord record;
	record.BlueprintDescription = TEXT("Makes screws");
	record.IconID = {FSoftObjectPath(TEXT("/Game/Icons.Icons")), 3};
	TArray<uint8> sample;
	FMemoryWriter writer(sample);
	ASSERT_TRUE(AQPBlueprintSubsystem::SerializeBlueprintConfig(writer, record));
	ReadMangled(sample,
		[](const TArray<uint8>& bytes)
		{
			FMemoryReader reader(bytes);
			FBlueprintRecord read;
			EXPECT_FALSE(AQPBlueprintSubsystem::SerializeBlueprintConfig(reader, read) && reader.IsError());
		});
}

/** Damages the compressed file, where the decompression finds most errors, and the data before it is compressed. */
TEST(MangledInput, Blueprint)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
	const FDrawnFactory drawing(world);
	UQPBlueprintDescriptor* const descriptor = drawing.Save(TEXT("Mangled"));
	ASSERT_TRUE(descriptor);
	const FString path = blueprints.GetSessionBlueprintPath() / TEXT("Mangled.qbp");
	TArray<uint8> sample;
	ASSERT_TRUE(FFileHelper::LoadFileToArray(sample, *path));
	FBlueprintSaveData sound;
	ASSERT_TRUE(AQPBlueprintSubsystem::ReadBlueprint(sample, sound));
	ReadMangled(sample,
		[](const TArray<uint8>& bytes)
		{
			FBlueprintSaveData read;
			AQPBlueprintSubsystem::ReadBlueprint(bytes, read);
		});

	TArray<uint8> blobs;
	FMemoryWriter writer(blobs);
	writer << sound.TOCBlob << sound.DataBlob;
	int32 round = 0;
	ReadMangled(blobs,
		[&](const TArray<uint8>& bytes)
		{
			FBlueprintSaveData damaged;
			damaged.Header = sound.Header;
			FMemoryReader reader(bytes);
			reader << damaged.TOCBlob << damaged.DataBlob;
			if (reader.IsError() || ++round % 10 != 0)
			{
				return;
			}
			FFileHelper::SaveArrayToFile(AQPBlueprintSubsystem::WriteBlueprint(damaged), *path);
			TArray<AQPBuildable*> copies;
			blueprints.LoadStoredBlueprint(descriptor, FTransform(FVector(0, 20000, 0)), copies, round % 20 == 0);
			if (round % 100 == 0)
			{
				world.Step();
			}
			for (AQPBuildable* const copy : copies)
			{
				if (IsValid(copy))
				{
					copy->Destroy();
				}
			}
		});
	EXPECT_EQ(drawing.Buildings.Num(), 6 + FDrawnFactory::NumFloors);
	for (const AQPBuildable* const building : drawing.Buildings)
	{
		EXPECT_TRUE(IsValid(building)) << "what stands there is not the file's";
	}
}

/** Otherwise, each attempt to place the blueprint would leave invisible buildings in the world, and in the saves. */
TEST(MangledInput, BlueprintLeavesNoBuildingsBehindIfItCannotBeRead)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
	const FDrawnFactory drawing(world);
	UQPBlueprintDescriptor* const descriptor = drawing.Save(TEXT("Cut"));
	ASSERT_TRUE(descriptor);
	const FString path = blueprints.GetSessionBlueprintPath() / TEXT("Cut.qbp");
	TArray<uint8> bytes;
	FBlueprintSaveData data;
	ASSERT_TRUE(FFileHelper::LoadFileToArray(bytes, *path) && AQPBlueprintSubsystem::ReadBlueprint(bytes, data));
	data.TOCBlob.SetNum(data.TOCBlob.Num() - 10);
	ASSERT_TRUE(FFileHelper::SaveArrayToFile(AQPBlueprintSubsystem::WriteBlueprint(data), *path));
	const auto countBuildings = [&]
	{
		int32 count = 0;
		for (const AQPBuildable* const building : TActorRange<AQPBuildable>(world))
		{
			count += IsValid(building);
		}
		return count;
	};
	const int32 before = countBuildings();
	TArray<AQPBuildable*> copies;
	EXPECT_FALSE(blueprints.LoadStoredBlueprint(descriptor, FTransform(FVector(0, 20000, 0)), copies));
	EXPECT_TRUE(copies.IsEmpty());
	EXPECT_EQ(countBuildings(), before);
}

/** Spawns a building in the room. Conveyors and pipes get a length of 15 m. */
static AQPBuildable* Draw(FDrawnFactory& drawing, const TCHAR* type, const FTransform& place = FDrawnFactory::Origin)
{
	AQPBuildable* const building = drawing.World->SpawnActorDeferred<AQPBuildable>(LoadSample<AQPBuildable>(type), place);
	building->SetInsideBlueprintDesigner(drawing.Designer);
	if (IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(building))
	{
		const FVector way(1500, 0, 0);
		*line->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
	}
	building->FinishSpawning(place);
	return drawing.Buildings.Add_GetRef(building);
}

template <typename T>
static T& Member(UObject* object, const TCHAR* name)
{
	return *FindFProperty<FProperty>(object->GetClass(), name)->ContainerPtrToValuePtr<T>(object);
}

/** An edited file can name any object as if it was an asset. It could otherwise destroy buildings, or change all later games. */
TEST(MangledInput, BlueprintRefersToNothingOutside)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	const FDrawnFactory drawing(world);
	UClass* const type = drawing.Buildings[0]->GetClass();
	const auto find = [&](const UObject* object)
	{ return FObjectReferenceDisc(FString(), object->GetPathName()).Resolve(world); };
	EXPECT_EQ(find(type), type);
	EXPECT_EQ(find(type->GetDefaultObject()), nullptr);
	EXPECT_EQ(find(drawing.Buildings[0]), nullptr);
}

/** Buildings that would need endless time or memory. Random damage hardly ever creates them. */
TEST(MangledInput, BlueprintOfEndlessBuildings)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	FDrawnFactory drawing(world);
	CastChecked<AQPBuildableConveyorBelt>(drawing.Buildings[2])->GetMutableSplinePointData()->Last().ArriveTangent.X = 1e300;
	CastChecked<AQPBuildableConveyorLift>(Draw(drawing, TEXT("Conveyors/Build_Lift")))
		->SetTopTransform(FTransform(FVector(0, 0, 1e9)));
	CastChecked<AQPBuildablePassthrough>(Draw(drawing, TEXT("Building/Build_LiftHole")))
		->SetSnappedBuildingThickness_BeforeBeginPlay(1e9f);
	CastChecked<AQPBuildableRoad>(Draw(drawing, TEXT("Building/Build_Road")))->SetSplineData({{}, {FVector(3e7, 0, 0)}});
	Member<int32>(drawing.Buildings[0]->FindComponentByClass<UQPInventoryComponent>(), TEXT("mAdjustedSizeDiff")) = 2000000000;
	UQPBlueprintDescriptor* const descriptor = drawing.Save(TEXT("Endless"));
	ASSERT_TRUE(descriptor);
	TArray<AQPBuildable*> copies;
	AQPBlueprintSubsystem::Get(world)->LoadStoredBlueprint(descriptor, FTransform(FVector(0, 20000, 0)), copies);
	world.Step();
	EXPECT_EQ(copies.Num(), drawing.Buildings.Num());
}

/** Empty slots need a single byte in the file, and zeros need hardly any space in a compressed one. */
TEST(MangledInput, BlueprintOfMillionsOfEmptySlots)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	const FDrawnFactory drawing(world);
	UQPInventoryComponent* const inventory = drawing.Buildings[0]->FindComponentByClass<UQPInventoryComponent>();
	FName name = TEXT("mInventoryStacks");
	FName type = TEXT("ArrayProperty");
	FName detail = TEXT("StructProperty:InventoryStack");
	FName end;
	uint8 hasDetail = 2;
	uint8 isInRows = 1;
	int32 count = 2000000;
	int32 unknownSize = -1;
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes);
	writer << name << type << hasDetail << detail << unknownSize << isInRows << count << end;
	bytes.SetNumZeroed(bytes.Num() + count);
	const FBlueprintObjectReaderFName reader(inventory, bytes, FSaveCustomVersion::LatestVersion, world, FPackageFileVersion());
	EXPECT_TRUE(reader.IsError());
	EXPECT_EQ(inventory->GetSizeLinear(), 0);
}

/** Buildings without a part on which their code relies. */
TEST(MangledInput, BlueprintOfIncompleteBuildings)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	FDrawnFactory drawing(world);
	AQPBuildable* const burner = Draw(drawing, TEXT("Power/Build_SteamBurner"));
	Member<int32>(FindObject<UObject>(burner, TEXT("FuelInventory")), TEXT("mAdjustedSizeDiff")) = -1;

	AQPBuildableManufacturer* const press =
		CastChecked<AQPBuildableManufacturer>(Draw(drawing, TEXT("Machines/Build_TwoBeltPress")));
	const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_JoinFrame"));
	press->SetRecipe(recipe);
	press->GetInputInventory()->AddStackToIndex(0, FInventoryStack(50, UQPRecipe::GetIngredients(recipe)[0].ItemClass));
	Member<int32>(press->GetInputInventory(), TEXT("mAdjustedSizeDiff")) = -1;
	Member<TObjectPtr<UQPInventoryComponent>>(press, TEXT("mInventoryPotential")) = press->GetInputInventory();

	AQPBuildable* const splitter = Draw(drawing, TEXT("Conveyors/Build_Splitter"));
	FindObject<UQPFactoryConnectionComponent>(splitter, TEXT("Input1"))->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
	AQPBuildable* const pipe = Draw(drawing, TEXT("Pipes/Build_Pipe"));
	Member<TArray<TObjectPtr<AQPBuildablePassthrough>>>(pipe, TEXT("mSnappedPassthroughs")).Empty();

	UQPBlueprintDescriptor* const descriptor = drawing.Save(TEXT("Incomplete"));
	ASSERT_TRUE(descriptor);
	for (const bool isPreview : {true, false})
	{
		TArray<AQPBuildable*> copies;
		AQPBlueprintSubsystem::Get(world)->LoadStoredBlueprint(descriptor, FTransform(FVector(0, 20000, 0)), copies, isPreview);
		world.Step(0.1f, 4);
		ASSERT_EQ(copies.Num(), drawing.Buildings.Num());
		const AQPBuildableManufacturer* const copy = CastChecked<AQPBuildableManufacturer>(copies[drawing.Buildings.Find(press)]);
		EXPECT_NE(copy->GetPotentialInventory(), copy->GetInputInventory());
	}
}

/** Buildings with more connections than their class, or far away from the others. */
TEST(MangledInput, BlueprintOfBuildingsThatNoDesignerContains)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
	FDrawnFactory drawing(world);
	Draw(drawing, TEXT("Lights/Build_LightPanel"));
	Draw(drawing, TEXT("Building/Build_HallWall"), FTransform(FVector(1e8, 0, 0)));
	UQPBlueprintDescriptor* const descriptor = drawing.Save(TEXT("Impossible"));
	ASSERT_TRUE(descriptor);
	const FString path = blueprints.GetSessionBlueprintPath() / TEXT("Impossible.qbp");
	TArray<uint8> bytes;
	FBlueprintSaveData data;
	ASSERT_TRUE(FFileHelper::LoadFileToArray(bytes, *path) && AQPBlueprintSubsystem::ReadBlueprint(bytes, data));
	constexpr char Name[] = "UpstreamConnection";
	uint8* const end = data.TOCBlob.GetData() + data.TOCBlob.Num();
	uint8* const found = std::search(data.TOCBlob.GetData(), end, Name, Name + std::size(Name) - 1);
	ASSERT_NE(found, end);
	*found = 'A';
	ASSERT_TRUE(FFileHelper::SaveArrayToFile(AQPBlueprintSubsystem::WriteBlueprint(data), *path));
	TArray<AQPBuildable*> copies;
	EXPECT_TRUE(blueprints.LoadStoredBlueprint(descriptor, FTransform(FVector(0, 20000, 0)), copies));
	world.Step();
	EXPECT_EQ(copies.Num(), drawing.Buildings.Num() - 1);
}
