#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableRepProxy.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Math/RandomStream.h"
#include "ProxmeshInstanceHandle.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "UObject/GarbageCollection.h"
#include "Vehicles/QPVehicle.h"

// Buildings without actors, in a world with players

class FReplicatedLightweightBuildables : public FJoinedPlayersTest
{
protected:
	static AQPLightweightBuildableSubsystem& Get(UWorld* world) { return *AQPLightweightBuildableSubsystem::Get(world); }
	int32 Count(UWorld* world, bool (*condition)(const FRuntimeBuildableInstanceData&))
	{
		int32 count = 0;
		const AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(world);
		// The subsystem is null in the world that a client has before it joins.
		for (const FRuntimeBuildableInstanceData& record :
			subsystem ? subsystem->GetRecords(Floor) : TArrayView<const FRuntimeBuildableInstanceData>())
		{
			count += record.IsValid() && condition(record);
		}
		return count;
	}
	static bool IsSeen(const FRuntimeBuildableInstanceData& record) { return !record.Handles[0]->IsHidden(); }
	static bool IsThere(const FRuntimeBuildableInstanceData&) { return true; }

	/** Builds a floor as the build gun does. */
	void Build(const FVector& location, AActor* builder)
	{
		AQPBuildable* const floor = AQPBuildableSubsystem::Get(Bench.Server)->BeginSpawnBuildable(Floor, FTransform(location));
		floor->SetBuiltWithRecipe(Recipe);
		floor->PlayBuildEffectActor(builder);
		floor->FinishSpawning(floor->GetActorTransform());
	}
	void Paint(int32 index, float green)
	{
		AQPBuildable* const temporary = Get(Bench.Server).FindOrSpawnBuildableForRuntimeData(Floor, index);
		FFactoryCustomizationData paint;
		paint.SwatchDesc = OwnColors;
		paint.OverrideColorData.PrimaryColor = FLinearColor(1, green, 0);
		temporary->SetTemporaryHasModifiedCustomizationData();
		temporary->SetCustomizationData_Native(paint, false);
	}
	/** Describes the first record that differs between the client and the server. Empty if all are equal. */
	FString FindDifference(const FNetMachine& client)
	{
		const auto theirs = Get(client).GetRecords(Floor);
		const auto ours = Get(Bench.Server).GetRecords(Floor);
		for (int32 index = 0; index < FMath::Max(ours.Num(), theirs.Num()); ++index)
		{
			const bool isThere = ours.IsValidIndex(index) && ours[index].IsValid();
			if (isThere != (theirs.IsValidIndex(index) && theirs[index].IsValid()))
			{
				return FString::Printf(TEXT("%i is there only on one side"), index);
			}
			if (isThere && !(ours[index].Transform.Equals(theirs[index].Transform, 0) &&
							   ours[index].CustomizationData == theirs[index].CustomizationData &&
							   ours[index].BuiltWithRecipe == theirs[index].BuiltWithRecipe &&
							   ours[index].Handles[0]->GetCustomData()[1] == theirs[index].Handles[0]->GetCustomData()[1]))
			{
				return FString::Printf(TEXT("%i looks different"), index);
			}
		}
		return Get(client).IsAwaitingBuildings() ? TEXT("something is left waiting") : TEXT("");
	}
	bool IsEverythingSent()
	{
		for (const AQPLightweightBuildableRepProxy* const proxy : TActorRange<AQPLightweightBuildableRepProxy>(Bench.Server))
		{
			if (!proxy->IsUpToDate())
			{
				return false;
			}
		}
		return true;
	}

	const TSubclassOf<AQPBuildable> Floor = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
	const TSubclassOf<UQPRecipe> Recipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	const TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> OwnColors =
		LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Own"));
};

TEST_F(FReplicatedLightweightBuildables, AppearOnAllClientsWithoutActors)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& bob = Join(TEXT("Bob"));
	AActor* const builder = FindOnServer(TEXT("Ann"))->GetPawn();
	for (int32 index = 0; index < 3; ++index)
	{
		Build(FVector(800 * index, 5000, 0), builder);
	}
	UWorld* const machines[] = {Bench.Server, ann, bob};
	for (UWorld* const machine : machines)
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return Count(machine, IsThere) == 3; }));
		EXPECT_EQ(Count(machine, IsSeen), 0) << "the effect plays";
	}
	for (UWorld* const machine : machines)
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return Count(machine, IsSeen) == 3; }));
		EXPECT_FALSE(TActorIterator<AQPBuildable>(machine, Floor));
	}

	Paint(1, 0.5f);
	Get(Bench.Server).RemoveByInstanceIndex(Floor, 2);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindDifference(ann).IsEmpty() && FindDifference(bob).IsEmpty(); }));
	EXPECT_EQ(FindDifference(bob), TEXT(""));
	EXPECT_EQ(Count(bob, IsThere), 2);

	Bench.RemoveClient(bob);
	Paint(1, 0.25f);
	EXPECT_TRUE(Bench.StepUntil([&] { return IsEverythingSent(); }, 60.f)) << "nothing is kept for those who have left";
}

/** Players change the color of a slot. A floor, a wall and a truck that were painted with this slot take the new color. */
TEST_F(FReplicatedLightweightBuildables, AreRepaintedWhenTheirColorSlotChanges)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TSubclassOf<AQPBuildable> wall = LoadSample<AQPBuildable>(TEXT("Building/Build_HallWall"));
	FFactoryCustomizationData red;
	red.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Red"));
	for (const TSubclassOf<AQPBuildable>& type : {Floor, wall})
	{
		AQPBuildable* const built = AQPBuildableSubsystem::Get(Bench.Server)->BeginSpawnBuildable(type, FTransform::Identity);
		built->SetBuiltWithRecipe(Recipe);
		built->SetCustomizationData_Native(red, false);
		built->FinishSpawning(FTransform::Identity);
	}
	AQPVehicle* const truck = Bench.Server->SpawnActor<AQPVehicle>(LoadSample<AQPVehicle>(TEXT("Vehicles/Build_Truck")));
	IQPColorInterface::Execute_SetCustomizationData(truck, red);

	// Returns the share of green in the colors of all three, or -1 if one of them is missing.
	const auto findGreen = [&](const FNetMachine& machine)
	{
		AQPVehicle* const copy = &machine == &Bench.Server ? truck : Bench.FindCopy(machine, truck);
		const auto floors = Get(machine).GetRecords(Floor);
		const auto walls = Get(machine).GetRecords(wall);
		if (!copy || floors.IsEmpty() || walls.IsEmpty() || !floors[0].IsValid() || !walls[0].IsValid())
		{
			return -1.f;
		}
		const float green = copy->GetCustomizationData_Native().Data[1];
		return green == floors[0].Handles[0]->GetCustomData()[1] && green == walls[0].Handles[0]->GetCustomData()[1] ? green
																													 : -1.f;
	};
	const float before = findGreen(Bench.Server);
	EXPECT_TRUE(before >= 0 && before < 1) << before;
	EXPECT_TRUE(Bench.StepUntil([&] { return findGreen(ann) == before; }));
	Bench.Server->GetGameState<AQPGameState>()->Server_SetBuildingColorDataForSlot(
		uint8(UQPFactoryCustomizationDescriptor::GetID(red.SwatchDesc)), {FLinearColor::Green, FLinearColor::Black});
	EXPECT_TRUE(Bench.StepUntil([&] { return findGreen(Bench.Server) == 1 && findGreen(ann) == 1; }));
}

TEST_F(FReplicatedLightweightBuildables, AreUpdatedCompletelyDespitePacketLoss)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	for (int32 index = 0; index < 6; ++index)
	{
		Build(FVector(800 * index, 5000, 0), nullptr);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return Count(ann, IsThere) == 6 && IsEverythingSent(); }));
	for (const bool isPainted : {false, true})
	{
		// While the client's confirmation is missing, the server adds all changes to the same bundle.
		Bench.HoldCalls(
			ann, isPainted ? TEXT("Server_NotifyCustomizationBundleReplicated") : TEXT("Server_NotifyRemovalBundleReplicated"));
		for (int32 index = 0; index < 3; ++index)
		{
			isPainted ? Paint(3 + index, 0.5f) : Get(Bench.Server).RemoveByInstanceIndex(Floor, index);
			Bench.Network.SetConditions({.Loss = index == 1 ? 1.f : 0.f});
			Bench.Step(index == 0 ? Bench.Second : 1);
		}
		Bench.ReleaseCalls(ann);
		EXPECT_TRUE(Bench.StepUntil([&] { return IsEverythingSent() && FindDifference(ann).IsEmpty(); }));
		EXPECT_EQ(FindDifference(ann), TEXT(""));
	}
}

TEST_F(FReplicatedLightweightBuildables, OfOneBlueprintAppearTogether)
{
	const TSubclassOf<AQPBuildable> machine = LoadSample<AQPBuildable>(TEXT("Machines/Build_SmallSmelter"));
	FNetMachine& ann = Join(TEXT("Ann"));
	UWorld* const machines[] = {Bench.Server, ann};
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(Bench.Server);
	int32 numFloors = 0;
	// One building of the second blueprint never arrives.
	for (const int32 numMissing : {0, 1})
	{
		FBlueprintBuildEffectData effect;
		effect.ID = blueprints->GetUniqueBlueprintBuildEffectID();
		effect.Instigator = FindOnServer(TEXT("Ann"))->GetPawn();
		effect.NumBuildables = 3 + numMissing;
		for (const TSubclassOf<AQPBuildable>& type : {Floor, Floor, machine})
		{
			const FTransform place(FVector(800 * numFloors, 5000 + 2000 * numMissing, 0));
			AQPBuildable* const piece = AQPBuildableSubsystem::Get(Bench.Server)->BeginSpawnBuildable(type, place);
			piece->SetBuiltWithRecipe(Recipe);
			piece->PostSerializedFromBlueprint();
			piece->SetBlueprintBuildEffectID(effect.ID);
			piece->FinishSpawning(place);
			numFloors += type == Floor;
		}
		blueprints->Multicast_AddBlueprintBuildEffectData(effect);
		const auto isAllSeen = [&](UWorld* world)
		{
			int32 numMachines = 0;
			for (const AQPBuildable* const built : TActorRange<AQPBuildable>(world, machine))
			{
				numMachines += !built->IsHidden();
			}
			return Count(world, IsSeen) == numFloors && numMachines == 1 + numMissing;
		};
		EXPECT_TRUE(Bench.StepUntil([&] { return Count(ann, IsThere) == numFloors; }));
		for (UWorld* const world : machines)
		{
			EXPECT_FALSE(isAllSeen(world)) << "the effect plays, or waits";
		}
		// The effect waits up to 10 s for the missing building.
		for (UWorld* const world : machines)
		{
			EXPECT_TRUE(Bench.StepUntil([&] { return isAllSeen(world); }, numMissing > 0 ? 20.f : 8.f));
		}
	}
}

TEST_F(FReplicatedLightweightBuildables, ChangesReachPlayersWhoAreStillJoining)
{
	constexpr int32 count = 20000;
	FNetMachine& ann = Join(TEXT("Ann"));
	FRuntimeBuildableInstanceData record;
	record.BuiltWithRecipe = Recipe;
	record.Transform = FTransform(FRotator(0, 90, 0), FVector::ZeroVector, FVector(1, 1, 2));
	FFactoryCustomizationData& look = record.CustomizationData;
	look.SwatchDesc = OwnColors;
	look.OverrideColorData = {FLinearColor::Red, FLinearColor::Blue};
	look.OverrideColorData.PaintFinish = LoadSample<UQPFactoryCustomizationDescriptor_PaintFinish>(TEXT("Building/Finish_Matt"));
	look.PatternDesc = LoadSample<UQPFactoryCustomizationDescriptor_Pattern>(TEXT("Building/Pattern_Stripes"));
	look.PatternRotation = 3;
	for (int32 index = 0; index < count; ++index)
	{
		record.Transform.SetLocation(FVector(800 * (index % 150), 800 * (index / 150), 0));
		Get(Bench.Server).AddFromBuildableInstanceData(Floor, record);
	}
	Bench.Network.SetConditions({.Delay = 0.04f, .Loss = 0.01f});
	FNetMachine& bob = Bench.StartClient(TEXT("?Name=Bob"));
	FRandomStream random(1);
	int32 changes = 0;
	const auto change = [&]
	{
		const int32 index = random.RandHelper(Get(Bench.Server).GetRecords(Floor).Num());
		if (!Get(Bench.Server).GetRecords(Floor)[index].IsValid())
		{
			return;
		}
		switch (changes++ % 3)
		{
		case 0:
			Paint(index, random.FRand());
			break;
		case 1:
			Get(Bench.Server).RemoveByInstanceIndex(Floor, index);
			break;
		default:
			Build(FVector(800 * changes, -5000, 0), FindOnServer(TEXT("Ann"))->GetPawn());
		}
	};
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			change();
			return Count(bob, IsThere) > count / 2;
		},
		120.f));
	EXPECT_GT(changes, 100);
	EXPECT_TRUE(Bench.StepUntil([&] { return IsEverythingSent(); }, 120.f));
	Bench.Step(10);
	Bench.StepUntil([&] { return FindDifference(ann).IsEmpty() && FindDifference(bob).IsEmpty(); });
	EXPECT_EQ(FindDifference(ann), TEXT(""));
	EXPECT_EQ(FindDifference(bob), TEXT(""));
}

/** An actor can take the place of a destroyed component in the object table before the server has noticed that the component is gone. */
TEST_F(FReplicatedLightweightBuildables, HaveTemporaryActorsInPlaceOfReplicatedComponents)
{
	constexpr int32 count = 50;
	const FNetMachine& ann = Join(TEXT("Ann"));
	TArray<AActor*> containers;
	for (int32 index = 0; index < count; ++index)
	{
		containers.Add(Bench.Server->SpawnActor<AActor>(
			LoadSample<AActor>(TEXT("Machines/Build_SmallContainer")), FVector(2000, 800 * index, 0), FRotator::ZeroRotator));
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, containers.Last()) != nullptr; }));
	for (const AActor* const container : containers)
	{
		container->FindComponentByClass<UQPInventoryComponent>()->DestroyComponent();
	}
	CollectGarbage();
	// No other test replicates actors of this class.
	const TSubclassOf<AQPBuildable> walkway = LoadSample<AQPBuildable>(TEXT("Building/Build_RisingWalkway"));
	FRuntimeBuildableInstanceData record;
	record.BuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_RisingWalkway"));
	for (int32 index = 0; index < count; ++index)
	{
		record.Transform.SetLocation(FVector(-2000, 800 * index, 0));
		Get(Bench.Server).AddFromBuildableInstanceData(walkway, record);
		EXPECT_TRUE(Get(Bench.Server).FindOrSpawnBuildableForRuntimeData(walkway, index));
	}
}

TEST_F(FReplicatedLightweightBuildables, CannotFillTheMemoryOfClients)
{
	// A malicious server can send any index.
	const FNetMachine& ann = Join(TEXT("Ann"));
	for (const int32 index : {-1, 1 << 30, TNumericLimits<int32>::Max()})
	{
		FLightweightBuildableReplicationItem item;
		item.Index = index;
		Get(ann).AddFromReplicatedData(Floor, item, 1, nullptr, 0);
	}
	EXPECT_TRUE(Get(ann).GetRecords(Floor).IsEmpty());
}
