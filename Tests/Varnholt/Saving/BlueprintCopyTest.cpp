#include "Common/QPSubsystem.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/Level.h"
#include "Power/QPCircuitSubsystem.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Saving/BlueprintArchiveProxies.h"
#include "Saving/QPSaveSession.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "Storage/QPBuildableStorage.h"
#include "TestFactory.h"

#include <gtest/gtest.h>

namespace
{
	template <typename ArchiveType>
	void SetUp(ArchiveType& archive)
	{
		archive.ArIsSaveGame = true;
		archive.SetCustomVersion(FSaveCustomVersion::GUID, FSaveCustomVersion::LatestVersion, TEXT("SaveVersion"));
	}

	/** Stores and places buildings as the blueprint subsystem does. */
	struct FBlueprint
	{
		FBlueprint(UWorld* world, const TArray<UObject*>& buildings)
		{
			TArray<UObject*> objects;
			UQPSaveSession::CollectObjects({world->PersistentLevel}, {AQPSubsystem::StaticClass()}, buildings, objects);
			FMemoryWriter tocWriter(TOC);
			FMemoryWriter dataWriter(Data);
			SetUp(tocWriter);
			SetUp(dataWriter);
			FBlueprintArchiveObjectTOCProxy toc(tocWriter, world, FTransform(FVector(1000, 0, 0)));
			FBlueprintArchiveObjectDataProxy data(dataWriter, world);
			toc << objects;
			data << objects;
		}

		TArray<UObject*> Place(UWorld* world, const FTransform& place) const
		{
			TArray<UObject*> objects;
			FMemoryReader tocReader(TOC);
			FMemoryReader dataReader(Data);
			SetUp(tocReader);
			SetUp(dataReader);
			FObjectReferenceDisc::ClearRedirects();
			FObjectReferenceDisc::ForceUseRedirects = true;
			FBlueprintArchiveObjectTOCProxy toc(tocReader, world, place);
			FBlueprintArchiveObjectDataProxy data(dataReader, world);
			toc << objects;
			int32 count = 0;
			dataReader << count;
			for (UObject*& object : objects)
			{
				data << object;
			}
			for (UObject* const object : objects)
			{
				AActor* const actor = Cast<AActor>(object);
				EXPECT_TRUE(!actor || !actor->HasActorBegunPlay());
				if (actor)
				{
					actor->DeferredBeginPlay();
				}
			}
			FObjectReferenceDisc::ForceUseRedirects = false;
			FObjectReferenceDisc::ClearRedirects();
			EXPECT_FALSE(dataReader.IsError());
			return objects;
		}

		TArray<uint8> TOC;
		TArray<uint8> Data;
	};
}

TEST(BlueprintCopy, ConnectsCopiedBuildingsOnlyToEachOther)
{
	FSavedWorld world(TEXT("FlatGround"));
	UClass* const type = LoadSample<AActor>(TEXT("Machines/Build_SmallContainer"));
	const FTransform place(FVector(1000, 500, 0));
	AQPBuildableStorage* const container = CastChecked<AQPBuildableStorage>(world->SpawnActor(type, &place));
	ASavedSplitter* const splitter = world.Spawn<ASavedSplitter>(FVector(1000, 0, 0));
	const auto getEnd = [](const AActor* actor, const TCHAR* name)
	{ return FindObject<UQPFactoryConnectionComponent>(actor, name); };
	getEnd(container, TEXT("Output0"))->SetConnection(getEnd(splitter, TEXT("Input0")));

	const FBlueprint blueprint(world, {container, splitter});
	for (const double y : {10000., 20000.})
	{
		const TArray<UObject*> copies = blueprint.Place(world, FTransform(FRotator(0, 90, 0), FVector(0, y, 0)));
		const AQPBuildableStorage* const newContainer = Cast<AQPBuildableStorage>(copies[0]);
		const ASavedSplitter* const newSplitter = Cast<ASavedSplitter>(copies[1]);
		ASSERT_TRUE(newContainer && newSplitter && newContainer != container && newSplitter != splitter);
		EXPECT_TRUE(newContainer->GetActorLocation().Equals(FVector(-500, y, 0), 0.1));
		EXPECT_NEAR(90, newContainer->GetActorRotation().Yaw, 0.1);
		EXPECT_EQ(getEnd(newSplitter, TEXT("Input0")), getEnd(newContainer, TEXT("Output0"))->GetConnection());
		EXPECT_EQ(getEnd(splitter, TEXT("Input0")), getEnd(container, TEXT("Output0"))->GetConnection());
	}

	// A blueprint from somebody else may refer to objects of the world.
	const FBlueprint hostile(world, {container, AQPCircuitSubsystem::Get(world)});
	const TArray<UObject*> objects = hostile.Place(world, FTransform::Identity);
	EXPECT_TRUE(objects[0]);
	EXPECT_FALSE(objects[1]);
}
