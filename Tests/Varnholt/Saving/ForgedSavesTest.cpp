#include "Buildables/QPBuildableSubsystem.h"
#include "Common/QPSaveInterface.h"
#include "Engine/Level.h"
#include "EngineUtils.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Framework/QPWorldSettings.h"
#include "Inventory/QPInventoryComponent.h"
#include "Misc/FileHelper.h"
#include "Pipes/QPBuildablePipelineAttachment.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeConnectionFactory.h"
#include "Power/QPBuildableCircuitSwitch.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/WPSaveDataMigrationContext.h"
#include "Storage/QPBuildableStorage.h"
#include "Storage/QPCrate.h"
#include "TestFactory.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Property.h"

#include <algorithm>
#include <gtest/gtest.h>

// Players load saves from people whom they do not know. These saves were built on purpose to do harm.

using FSavedObjects = TArray<FUnpackedSaveData::FObject>;

static UClass* LoadContainer()
{
	return LoadSample<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"));
}

static FObjectBaseSaveHeader& GetHeader(FUnpackedSaveData::FObject& object)
{
	return Visit([](auto& any) -> FObjectBaseSaveHeader& { return any; }, object.Header);
}

/** Returns the entry of the object with this path in the container, or of the container itself. */
static FUnpackedSaveData::FObject& Find(FSavedObjects& objects, const TCHAR* path)
{
	return *std::find_if(
		objects.begin(), objects.end(), [path](auto& object) { return GetHeader(object).Reference.PathName.EndsWith(path); });
}

static void WriteForged(const FSaveHeader& header, FWorldSaveData& world)
{
	TArray64<uint8> body;
	FMemoryWriter64 writer(body);
	int32 numGrids = 0;
	writer << numGrids << world;
	WriteSave(TEXT("Forged"), header, body);
}

/** Stores a copy of the save as "Forged", after `change` has changed its objects. */
static void ForgeSave(const TCHAR* name, TFunctionRef<void(FSavedObjects& objects)> change)
{
	FSavedGame save(name);
	FPersistentAndRuntimeSaveData& data = save.World.PersistentAndRuntimeData;
	FUnpackedSaveData unpacked;
	ASSERT_TRUE(unpacked.ReadBlobs(data.TOCBlob64, data.DataBlob64, save.Header.SaveVersion));
	change(unpacked.Objects);
	unpacked.WriteObjects(data.TOCBlob64, data.DataBlob64);
	WriteForged(save.Header, save.World);
}

/** Saves a world with a container that holds 5 plates. Stores the save as "Forged", after `change` has changed its objects. */
static void Forge(TFunctionRef<void(FSavedObjects& objects)> change)
{
	{
		FSavedWorld world(TEXT("FlatGround"));
		AQPBuildableStorage* const container = world->SpawnActor<AQPBuildableStorage>(LoadContainer());
		container->Rename(TEXT("Container"));
		container->SetBuiltWithRecipe(UQPRecipe::StaticClass());
		world.Step();
		container->GetStorageInventory()->AddStack(
			FInventoryStack(5, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"))));
		world.Save(TEXT("Sound"));
	}
	ForgeSave(TEXT("Sound"), change);
}

TEST(ForgedSaves, DoNotChangeTheDefaultsOfClasses)
{
	const AQPBuildable* const defaults = LoadContainer()->GetDefaultObject<AQPBuildable>();
	Forge([&](FSavedObjects& objects)
		{ GetHeader(Find(objects, TEXT(".Container"))).Reference = FObjectReferenceDisc(FString(), defaults->GetPathName()); });
	const FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Forged"));
	EXPECT_FALSE(defaults->GetBuiltWithRecipe());
}

/** Several threads would write to the same memory. */
TEST(ForgedSaves, MayRepeatAnObject)
{
	Forge(
		[](FSavedObjects& objects)
		{
			const FUnpackedSaveData::FObject repeated = Find(objects, TEXT(".Container.StorageInventory"));
			for (int32 count = 0; count < 2000; ++count)
			{
				objects.Add(repeated);
			}
		});
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Forged"));
	const AQPBuildableStorage* const container = FindObject<AQPBuildableStorage>(world->PersistentLevel, TEXT("Container"));
	ASSERT_TRUE(container);
	EXPECT_EQ(5, container->GetStorageInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"))));
}

/** The game would end when it measures distances to the container, or search the whole world for things beside it. */
TEST(ForgedSaves, KeepBuildingsWithinTheWorld)
{
	const FVector3f place(1000.f);
	const FTransform3f impossible[] = {FTransform3f(FVector3f(1e30f)), FTransform3f(FQuat4f::Identity, place, FVector3f(1e30f))};
	for (const FTransform3f& transform : impossible)
	{
		Forge([&](FSavedObjects& objects)
			{ Find(objects, TEXT(".Container")).Header.Get<FActorSaveHeader>().Transform = transform; });
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Forged"));
		const AActor* const container = FindObject<AActor>(world->PersistentLevel, TEXT("Container"));
		ASSERT_TRUE(container);
		EXPECT_LT(container->GetComponentsBoundingBox().Max.GetAbsMax(), 1e4);
	}
}

/** These actors create the subsystems of the world, which must exist only once. */
TEST(ForgedSaves, CreateNoSecondGameStateOrWorldSettings)
{
	for (const UClass* const type : {AQPWorldSettings::StaticClass(), AQPGameMode::StaticClass(), AQPGameState::StaticClass()})
	{
		Forge(
			[type](FSavedObjects& objects)
			{
				const FUnpackedSaveData::FObject container = Find(objects, TEXT(".Container"));
				for (const TCHAR* const name : {TEXT("One"), TEXT("Two"), TEXT("Three")})
				{
					FUnpackedSaveData::FObject& added = objects.Add_GetRef(container);
					GetHeader(added).Reference.PathName += name;
					GetHeader(added).ClassName = type->GetPathName();
				}
			});
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Forged"));
		world.Step();
		EXPECT_FALSE(FindObject<AActor>(world->PersistentLevel, TEXT("ContainerThree"))) << type->GetName();
	}
}

/** Content adds the parts without which many buildings cannot work. */
TEST(ForgedSaves, MayContainActorsOfAllClassesWithoutContent)
{
	Forge(
		[](FSavedObjects& objects)
		{
			const FUnpackedSaveData::FObject container = Find(objects, TEXT(".Container"));
			TArray<UClass*> types;
			GetDerivedClasses(AActor::StaticClass(), types);
			for (const UClass* const type : types)
			{
				if (type->IsNative() && type->ImplementsInterface(UQPSaveInterface::StaticClass()))
				{
					FUnpackedSaveData::FObject& added = objects.Add_GetRef(container);
					GetHeader(added).Reference.PathName += type->GetName();
					GetHeader(added).ClassName = type->GetPathName();
				}
			}
		});
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Forged"));
	world.Step(1.f / 16, 16);
	EXPECT_TRUE(FindObject<AActor>(world->PersistentLevel, TEXT("ContainerQPBuildableStorage")));
	for (AQPBuildable* const building : TActorRange<AQPBuildable>(world))
	{
		IQPDismantleInterface::Execute_Dismantle(building);
	}
	world.Step();
}

/** A bridge between two circuits has exactly two connections. */
TEST(ForgedSaves, MayAddConnectionsToPowerSwitches)
{
	Forge(
		[](FSavedObjects& objects)
		{
			FUnpackedSaveData::FObject& container = Find(objects, TEXT(".Container"));
			GetHeader(container).ClassName =
				LoadSample<AQPBuildableCircuitSwitch>(TEXT("Power/Build_PowerSwitch"))->GetPathName();
			GetHeader(Find(objects, TEXT(".Container.StorageInventory"))).ClassName =
				UQPPowerConnectionComponent::StaticClass()->GetPathName();
		});
	const FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Forged"));
	const AQPBuildableCircuitSwitch* const present =
		FindObject<AQPBuildableCircuitSwitch>(world->PersistentLevel, TEXT("Container"));
	ASSERT_TRUE(present);
	TArray<UQPCircuitConnectionComponent*> connections;
	present->GetComponents(connections);
	EXPECT_EQ(3, connections.Num());
	EXPECT_TRUE(present->HasActorBegunPlay());
}

/** The game cannot run without its subsystems. */
TEST(ForgedSaves, DestroyOnlyActorsThatWerePlacedInTheMap)
{
	Forge([](const FSavedObjects&) {});
	FSavedGame save(TEXT("Sound"));
	FPersistentAndRuntimeSaveData& data = save.World.PersistentAndRuntimeData;
	FUnpackedSaveData unpacked;
	ASSERT_TRUE(unpacked.ReadBlobs(data.TOCBlob64, data.DataBlob64, save.Header.SaveVersion));
	for (FUnpackedSaveData::FObject& object : unpacked.Objects)
	{
		data.LevelToDestroyedActors.begin()->Value.Add(GetHeader(object).Reference);
	}
	WriteForged(save.Header, save.World);
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Forged"));
	world.Step();
	EXPECT_TRUE(IsValid(AQPGameState::Find(world)));
	EXPECT_TRUE(IsValid(AQPWorldSettings::Get(world)));
	EXPECT_TRUE(IsValid(FindObject<AQPBuildableStorage>(world->PersistentLevel, TEXT("Container"))));
}

/** The former network would go on moving fluid through pipes that do not exist any more. */
TEST(ForgedSaves, MayPutPipesIntoTwoNetworks)
{
	const FTestRecipes recipes;
	{
		FSavedWorld world(TEXT("FlatGround"));
		BuildTestFactory(world);
		world.Step(1.f / 16, 16 * 5);
		world.Save(TEXT("Sound"));
	}
	ForgeSave(TEXT("Sound"),
		[](FSavedObjects& objects)
		{
			// Without their connections, the pipes join another network, while the former one still lists them.
			const int32 numConnections = objects.RemoveAll(
				[](FUnpackedSaveData::FObject& object)
				{
					const UClass* const type = GetHeader(object).ResolveClass();
					return type && type->IsChildOf<UQPPipeConnectionComponent>();
				});
			ASSERT_GT(numConnections, 1);
		});
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Forged"));
	world.Step();
	for (TActorIterator<AQPBuildablePipeline> pipe(world); pipe; ++pipe)
	{
		pipe->Destroy();
	}
	CollectGarbage();
	world.Step();
}

TEST(ForgedSaves, MayAddConnectionsToPipes)
{
	{
		FSavedWorld world(TEXT("FlatGround"));
		const auto* const pipe =
			CastChecked<AQPBuildablePipeline>(SpawnApart(world, LoadSample<AActor>(TEXT("Pipes/Build_Pipe")), 0));
		const auto* const cross = world->SpawnActor<AQPBuildablePipelineAttachment>(
			LoadSample<AQPBuildablePipelineAttachment>(TEXT("Pipes/Build_PipeCross")));
		cross->GetPipeConnections()[0]->SetConnection(pipe->GetPipeConnection1());
		world.Save(TEXT("Sound"));
	}
	ForgeSave(TEXT("Sound"),
		[](FSavedObjects& objects) { GetHeader(Find(objects, TEXT(".Connection0"))).Reference.PathName += TEXT("Added"); });
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Forged"));
	world.Step();
}

/** Stores a save in which each saved class has an object. */
static void StoreOldWorld()
{
	TArray64<uint8> file;
	ASSERT_TRUE(FFileHelper::LoadFileToArray(file, TEXT("Tests/Varnholt/Saving/OldWorld.sav")));
	ASSERT_TRUE(FFileHelper::SaveArrayToFile(file, *GetSavePath(TEXT("Old"))));
}

/** Shows the refund of all buildings, as for a player who aims at them, and dismantles them. */
static void DismantleAll(FSavedWorld& world)
{
	for (AQPBuildable* const building : TActorRange<AQPBuildable>(world))
	{
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(building, refund, false);
		IQPDismantleInterface::Execute_Dismantle(building);
	}
	world.Step();
}

TEST(ForgedSaves, MayAddConnectionsToAllActors)
{
	StoreOldWorld();
	ForgeSave(TEXT("Old"),
		[](FSavedObjects& objects)
		{
			const FSavedObjects known = objects;
			for (const UClass* const type :
				{UQPPowerConnectionComponent::StaticClass(), UQPPipeConnectionComponent::StaticClass()})
			{
				// The new connections are connected as existing ones are.
				FSavedObjects connections = known;
				connections.RemoveAll(
					[type](FUnpackedSaveData::FObject& object) { return !GetHeader(object).ResolveClass()->IsChildOf(type); });
				int32 next = 0;
				for (const FUnpackedSaveData::FObject& owner : known)
				{
					const FActorSaveHeader* const actor = owner.Header.TryGet<FActorSaveHeader>();
					if (actor)
					{
						FUnpackedSaveData::FObject& added = objects.Add_GetRef(connections[next++ % connections.Num()]);
						FObjectSaveHeader& header = added.Header.Get<FObjectSaveHeader>();
						header.OuterPathName = actor->Reference.PathName;
						header.Reference.PathName = header.OuterPathName + TEXT(".Added") + type->GetName();
					}
				}
			}
		});
	FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Forged"));
	world.Step(1.f / 16, 32);
	DismantleAll(world);
}

/** Empty crates destroy themselves while circuits and fluid networks still list the connections of the former machines. */
TEST(ForgedSaves, MayReplaceMachinesWithCrates)
{
	StoreOldWorld();
	ForgeSave(TEXT("Old"),
		[](FSavedObjects& objects)
		{
			TSet<FString> machines;
			for (const FUnpackedSaveData::FObject& object : objects)
			{
				const FObjectSaveHeader* const part = object.Header.TryGet<FObjectSaveHeader>();
				if (part && part->ResolveClass()->IsChildOf<UQPPipeConnectionFactory>())
				{
					machines.Add(part->OuterPathName);
				}
			}
			ASSERT_FALSE(machines.IsEmpty());
			for (FUnpackedSaveData::FObject& object : objects)
			{
				if (machines.Contains(GetHeader(object).Reference.PathName))
				{
					GetHeader(object).ClassName = LoadSample<AQPCrate>(TEXT("World/Crate_Items"))->GetPathName();
				}
			}
		});
	FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Forged"));
	CollectGarbage();
	world.Step(1.f / 16, 16);
}

TEST(ForgedSaves, MayReferToWrongObjects)
{
	struct FReference
	{
		const TCHAR* Class;
		const TCHAR* Member;
		/** Class of the object to which the save refers. Null for no object. */
		const TCHAR* Target;
	};
	const FReference references[] = {
		{TEXT("QPWorldSettings"), TEXT("mBuildableSubsystem"), nullptr},
		{TEXT("QPCrate"), TEXT("mInventory"), nullptr},
		{TEXT("QPBuildableFrackingActivator"), TEXT("mExtractableResource"), TEXT("QPResourceDeposit")},
		{TEXT("QPBuildableFrackingExtractor"), TEXT("mExtractableResource"), TEXT("QPResourceDeposit")},
		{TEXT("QPFreightWagon"), TEXT("mCoupledVehicleFront"), TEXT("QPFreightWagon")},
		{TEXT("QPFreightWagon"), TEXT("mCoupledVehicleBack"), TEXT("QPFreightWagon")},
	};
	StoreOldWorld();
	{
		FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Old"));
		TArray<FString> former;
		for (const FReference& reference : references)
		{
			UObject* const object = FindObjects(world, reference.Class)[0];
			const FProperty* const property = object->GetClass()->FindPropertyByName(reference.Member);
			ASSERT_TRUE(property) << FString(reference.Member);
			void* const value = property->ContainerPtrToValuePtr<void>(object);
			property->ExportTextItem(former.AddDefaulted_GetRef(), value, nullptr, object, PPF_None);
			const FString target =
				reference.Target ? FindObjects(world, reference.Target)[0]->GetPathName() : FString(TEXT("None"));
			ASSERT_TRUE(property->ImportText(*target, value, object, PPF_None));
		}
		world.Save(TEXT("Forged"));
		// The world itself needs the right objects until its end.
		for (int32 index = former.Num() - 1; index >= 0; --index)
		{
			UObject* const object = FindObjects(world, references[index].Class)[0];
			const FProperty* const property = object->GetClass()->FindPropertyByName(references[index].Member);
			property->ImportText(*former[index], property->ContainerPtrToValuePtr<void>(object), object, PPF_None);
		}
	}
	ForgeSave(TEXT("Forged"),
		[](FSavedObjects& objects)
		{
			// Vehicles without a train search for the ends of a new one.
			objects.RemoveAll(
				[](FUnpackedSaveData::FObject& object) { return GetHeader(object).ClassName.EndsWith(TEXT("BP_Train_C")); });
		});
	FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Forged"));
	world.Step(1.f / 16, 32);
	EXPECT_TRUE(AQPBuildableSubsystem::Get(static_cast<UWorld*>(world)));
	DismantleAll(world);
}
