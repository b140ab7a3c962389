#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/StaticMesh.h"
#include "EngineUtils.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "FactoryTick/QPSignificanceManager.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPSplitterRuleDescriptors.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "ProxmeshInstanceData.h"
#include "SampleContent.h"
#include "SaveArchives.h"
#include "Storage/QPBuildableStorage.h"
#include "TestConveyors.h"
#include "TestWorld.h"

#include <gtest/gtest.h>
#include <limits>

namespace
{
	class Conveyors : public testing::Test
	{
	protected:
		using FItemClass = TSubclassOf<UQPItemDescriptor>;

		Conveyors() : World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))}) {}
		AQPBuildableStorage* AddContainer() { return ::AddContainer(World); }
		template <typename T = ATestConveyorBelt>
		T* AddBelt(AActor* from, AActor* to, double length, const FVector& location = FVector::ZeroVector)
		{
			return ::AddBelt<T>(World, from, to, length, location);
		}
		static int32 Count(const AQPBuildableStorage* container, FItemClass item = nullptr)
		{
			return container->GetStorageInventory()->GetNumItems(item);
		}
		static TArray<float> GetOffsets(const AQPBuildableConveyorBase* conveyor)
		{
			TArray<float> offsets;
			for (const FConveyorBeltItem& item : conveyor->GetItems())
			{
				offsets.Add(item.Offset);
			}
			return offsets;
		}

		static constexpr float Frame = 1.f / 16;

		const FTestGoods Content;
		FTestWorld World;
		const FItemClass Ore = Content.Ore;
		const FItemClass Bar = Content.Bar;
		const FItemClass Gem = Content.Gem;
	};
}

TEST_F(Conveyors, CarryAsMuchAtEveryFrameRate)
{
	for (const float frame : {1.f / 16, 1.f / 60})
	{
		AQPBuildableStorage* const source = AddContainer();
		AQPBuildableStorage* const target = AddContainer();
		ATestFastBelt* const last = AddBelt<ATestFastBelt>(nullptr, target, 700);
		ATestFastBelt* const middle = AddBelt<ATestFastBelt>(nullptr, last, 1100);
		AddBelt<ATestFastBelt>(source, middle, 500);
		source->GetStorageInventory()->AddStack(FInventoryStack(400, Ore));
		World.Step(frame, FMath::RoundToInt(22 / frame));
		EXPECT_NEAR(200, Count(target), 4) << "ten a second, after two on the way, in steps of " << frame;
	}
}

TEST_F(Conveyors, CarryItemsOnVeryShortAndVeryLongBelts)
{
	TArray<AQPBuildableStorage*> targets;
	for (const double length : {40, 100, 119, 120, 121})
	{
		AQPBuildableStorage* const source = AddContainer();
		targets.Add(AddContainer());
		source->GetStorageInventory()->AddStack(FInventoryStack(20, Ore));
		AddBelt(source, targets.Last(), length);
	}
	// Offsets far from the start of a belt are less precise.
	ATestSlowBelt* const longest = AddBelt<ATestSlowBelt>(nullptr, nullptr, 1'500'000);
	const TArray<float> starts = {1'400'000, 700'000, 1'000};
	longest->SetItems({{FInventoryItem(Ore), starts[0]}, {FInventoryItem(Ore), starts[1]}, {FInventoryItem(Ore), starts[2]}});
	World.Step(1.f / 144, 1440);
	for (const AQPBuildableStorage* const target : targets)
	{
		EXPECT_EQ(20, Count(target));
	}
	ASSERT_EQ(3, longest->GetItems().Num());
	for (int32 item = 0; item < 3; ++item)
	{
		EXPECT_NEAR(1200, GetOffsets(longest)[item] - starts[item], 1) << "from " << starts[item];
	}
}

TEST_F(Conveyors, DeliverItemsWithInvalidSavedPositions)
{
	AQPBuildableStorage* const target = AddContainer();
	AQPBuildableConveyorBelt* const belt = AddBelt(nullptr, target, 1000);
	belt->SetItems({{FInventoryItem(Ore), 900}, {FInventoryItem(Ore), std::numeric_limits<float>::quiet_NaN()},
		{FInventoryItem(Ore), -1e30f}, {FInventoryItem(Ore), 100}, {FInventoryItem(Ore), 1e30f}});
	EXPECT_TRUE(World.StepUntil([&] { return Count(target) == 5; }, 5));
}

TEST_F(Conveyors, GiveTheSameResultWithAnyNumberOfThreads)
{
	// Each container feeds two belts, which end in the same merger.
	const auto run = [this](const TCHAR* variable)
	{
		IConsoleVariable* const parallel = variable ? IConsoleManager::Get().FindConsoleVariable(variable) : nullptr;
		if (parallel)
		{
			parallel->Set(0);
		}
		TArray<AQPBuildableConveyorBelt*> belts;
		TArray<AQPBuildableStorage*> containers;
		for (int32 index = 0; index < 40; ++index)
		{
			AQPBuildableStorage* const source = AddContainer();
			AQPBuildableStorage* const target = AddContainer();
			ATestMerger* const merger = World.Spawn<ATestMerger>();
			belts.Append({AddBelt<ATestFastBelt>(source, merger, 300 + index * 7), AddBelt(source, merger, 500 + index * 3),
				AddBelt(merger, target, 600)});
			containers.Append({source, target});
			source->GetStorageInventory()->AddStack(FInventoryStack(60 + index, index % 2 ? Ore : Bar));
		}
		World.Step(Frame, 16 * 7);
		TArray<float> result;
		for (const AQPBuildableConveyorBelt* const belt : belts)
		{
			result.Append(GetOffsets(belt));
		}
		for (AQPBuildableStorage* const container : containers)
		{
			result.Add(float(Count(container)));
		}
		if (parallel)
		{
			parallel->Set(1);
		}
		return result;
	};
	const TArray<float> expected = run(nullptr);
	EXPECT_GT(expected.Num(), 300);
	EXPECT_TRUE(expected == run(TEXT("t.UseParallelTick")));
	EXPECT_TRUE(expected == run(TEXT("t.UseGroupedParallelConveyorsTick")));
}

TEST_F(Conveyors, SplittersAndMergersLoseNoItems)
{
	AQPBuildableStorage* const source = AddContainer();
	AQPBuildableStorage* const target = AddContainer();
	AQPBuildableStorage* const aside = AddContainer();
	ATestSplitter* const splitter = World.Spawn<ATestSplitter>();
	ATestMerger* const merger = World.Spawn<ATestMerger>();
	AddBelt<ATestFastBelt>(source, splitter, 500);
	AddBelt(splitter, merger, 400);
	AddBelt(splitter, merger, 900);
	AddBelt(splitter, aside, 300);
	AddBelt<ATestFastBelt>(merger, target, 300);
	source->GetStorageInventory()->AddStack(FInventoryStack(300, Ore));
	World.Step(Frame, 16 * 40);
	EXPECT_EQ(0, Count(source));
	EXPECT_EQ(200, Count(target));
	EXPECT_EQ(100, Count(aside));
}

TEST_F(Conveyors, CollectFromAllBeltsInTurn)
{
	AQPBuildableStorage* const target = AddContainer();
	ATestMerger* const merger = World.Spawn<ATestMerger>();
	for (const FItemClass item : {Ore, Bar})
	{
		AQPBuildableStorage* const source = AddContainer();
		source->GetStorageInventory()->AddStack(FInventoryStack(200, item));
		AddBelt<ATestFastBelt>(source, merger, 300);
	}
	AddBelt(merger, target, 300);
	World.Step(Frame, 16 * 20);
	EXPECT_GT(Count(target), 20);
	EXPECT_NEAR(Count(target, Ore), Count(target, Bar), 1);
}

TEST_F(Conveyors, SmartSplittersObeyTheirSortRules)
{
	AQPBuildableStorage* const source = AddContainer();
	AQPBuildableStorage* const targets[] = {AddContainer(), AddContainer(), AddContainer()};
	ATestSmartSplitter* const splitter = World.Spawn<ATestSmartSplitter>();
	AddBelt(source, splitter, 500);
	for (AQPBuildableStorage* const target : targets)
	{
		AddBelt(splitter, target, 500);
	}
	splitter->SetSortRules({{Ore, 0}, {Bar, 1}, {Bar, 2}, {UQPAnyUndefinedDescriptor::StaticClass(), 2}});
	for (const FItemClass item : {Ore, Bar, Gem})
	{
		source->GetStorageInventory()->AddStack(FInventoryStack(30, item));
	}
	World.Step(Frame, 16 * 40);
	EXPECT_EQ(30, Count(targets[0], Ore));
	EXPECT_EQ(15, Count(targets[1], Bar));
	EXPECT_EQ(15, Count(targets[2], Bar));
	EXPECT_EQ(30, Count(targets[2], Gem));

	// Items that no rule accepts stay, and block the belt.
	splitter->SetSortRules({{Ore, 0}});
	source->GetStorageInventory()->AddStack(FInventoryStack(100, Bar));
	World.Step(Frame, 16 * 40);
	EXPECT_EQ(100 - 9 - 5, Count(source)) << "nine in the splitter, five on the belt";
	// An altered client can join the nine to one stack. They must still leave one by one.
	splitter->FindComponentByClass<UQPInventoryComponent>()->SortInventory();
	splitter->SetSortRules({{Ore, 0}, {UQPOverflowDescriptor::StaticClass(), 1}});
	World.Step(Frame, 16 * 40);
	EXPECT_EQ(0, Count(source));
	EXPECT_EQ(15 + 100 - 3, Count(targets[1], Bar)) << "until the buffer is less than half full";
}

TEST_F(Conveyors, OverflowRuleWorksWhenABeltIsJustFull)
{
	AQPBuildableStorage* const source = AddContainer();
	AQPBuildableStorage* const aside = AddContainer();
	ATestSmartSplitter* const splitter = World.Spawn<ATestSmartSplitter>();
	AddBelt(source, splitter, 500);
	// The last item rests exactly at the minimum distance from the start, where no other item fits behind it.
	AddBelt(splitter, nullptr, 235)->SetItems({{FInventoryItem(Ore), 240}, {FInventoryItem(Ore), 120}});
	AddBelt(splitter, aside, 500);
	splitter->SetSortRules({{Ore, 0}, {UQPOverflowDescriptor::StaticClass(), 1}});
	source->GetStorageInventory()->AddStack(FInventoryStack(30, Ore));
	World.Step(Frame, 16 * 20);
	EXPECT_EQ(30 - 3, Count(aside)) << "until the buffer is less than half full";
}

TEST_F(Conveyors, KeepTheirItemsWhenTheyAreCutJoinedAndReplaced)
{
	ATestConveyorBelt* const belt = AddBelt(nullptr, nullptr, 1000, FVector(500, 0, 0));
	belt->SetItems({{FInventoryItem(Ore), 900}, {FInventoryItem(Bar), 500}, {FInventoryItem(Ore), 100}});
	EXPECT_TRUE(AQPBuildableConveyorBelt::Split(belt, 1001, true).IsEmpty());
	const TArray<AQPBuildableConveyorBelt*> parts = AQPBuildableConveyorBelt::Split(belt, 400, true);
	ASSERT_EQ(2, parts.Num());
	EXPECT_NEAR(400, parts[0]->GetLength(), 1);
	EXPECT_NEAR(600, parts[1]->GetLength(), 1);
	EXPECT_NEAR(900, parts[1]->GetActorLocation().X, 0.1);
	EXPECT_EQ((TArray<float>{100}), GetOffsets(parts[0]));
	EXPECT_EQ((TArray<float>{500, 100}), GetOffsets(parts[1]));
	EXPECT_EQ(parts[1], parts[0]->GetConnection1()->GetConnection()->GetOuterBuildable());

	AQPBuildableConveyorBelt* const whole = AQPBuildableConveyorBelt::Merge(parts);
	ASSERT_TRUE(whole);
	EXPECT_NEAR(1000, whole->GetLength(), 1);
	EXPECT_EQ(2, whole->GetSplinePointData().Num()) << "the cut has left no trace";
	ASSERT_EQ(3, whole->GetItems().Num());
	EXPECT_NEAR(500, whole->GetItems()[1].Offset, 0.1);
	EXPECT_EQ(Bar, whole->GetItems()[1].Item.GetItemClass());

	TArray<FInventoryStack> refund;
	IQPDismantleInterface::Execute_GetDismantleRefund(whole, refund, false);
	EXPECT_EQ(2, refund.Num());
	ATestFastBelt* const fast = AddBelt<ATestFastBelt>(nullptr, nullptr, 1000);
	IQPDismantleInterface::Execute_Upgrade(whole, fast);
	EXPECT_EQ(3, fast->GetItems().Num());
	EXPECT_TRUE(whole->GetItems().IsEmpty());

	// In the middle of a line, the new belt moves its items at its own speed.
	AQPBuildableConveyorBelt* const last = AddBelt(nullptr, nullptr, 1000);
	AQPBuildableConveyorBelt* const slow = AddBelt(nullptr, last, 1000);
	AQPBuildableConveyorBelt* const first = AddBelt(nullptr, slow, 1000);
	slow->SetItems({{FInventoryItem(Ore), 100}});
	World.Step(Frame);
	slow->GetConnection0()->ClearConnection();
	slow->GetConnection1()->ClearConnection();
	ATestFastBelt* const faster = AddBelt<ATestFastBelt>(first, last, 1000);
	IQPDismantleInterface::Execute_Upgrade(slow, faster);
	const float start = GetOffsets(faster)[0];
	World.Step(Frame, 8);
	EXPECT_NEAR(1200 * Frame * 8, GetOffsets(faster)[0] - start, 1);

	// A save contains the items of the belt, whichever actor moves them.
	ASSERT_TRUE(fast->GetConveyorChainActor());
	TArray<uint8> bytes;
	FSaveWriter writer(bytes);
	fast->Serialize(writer);
	fast->TakeItems();
	FSaveReader reader(bytes);
	fast->Serialize(reader);
	EXPECT_EQ(3, fast->GetItems().Num());
}

/** The collision of the items has to match their look, on slopes and in bends, too. */
TEST_F(Conveyors, CollisionMatchesTheVisibleItems)
{
	const FTransform place(FVector(0, 0, 200));
	AQPBuildableConveyorBelt* const belt = World->SpawnActorDeferred<ATestConveyorBelt>(ATestConveyorBelt::StaticClass(), place);
	const FVector level(600, 0, 0);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, level, level}, {FVector(1400, 0, 850), level, level},
		{FVector(1700, 300, 850), {0, 500, 0}, {0, 500, 0}}};
	belt->FinishSpawning(place);
	World.Step(Frame);
	for (float offset = 50; offset < belt->GetLength(); offset += 50)
	{
		FVector center;
		FVector direction;
		belt->GetLocationAndDirectionAtOffset(offset, center, direction);
		const FVector above(0, 0, 200);
		FHitResult hit;
		EXPECT_TRUE(World->LineTraceSingleByChannel(hit, center + above, center - above, ECC_Visibility)) << offset;
		EXPECT_NEAR(hit.ImpactPoint.Z, center.Z + 15, 30) << offset;
	}
}

TEST_F(Conveyors, LiftsWorkInBothDirections)
{
	AQPBuildableConveyorLift* const up = World.SpawnDeferred<AQPBuildableConveyorLift>(FTransform(FVector(0, 0, 100)));
	up->SetTopTransform(FTransform(FVector(0, 0, 850)));
	AQPBuildablePassthrough* const hole =
		World->SpawnActor<AQPBuildablePassthrough>(LoadSample<AActor>(TEXT("Building/Build_LiftHole")), FTransform::Identity);
	up->SetSnappedPassthroughs(hole, nullptr);
	up->FinishSpawning(FTransform(FVector(0, 0, 100)));
	EXPECT_FLOAT_EQ(850, up->GetLength());
	FVector location;
	FVector direction;
	up->GetLocationAndDirectionAtOffset(50, location, direction);
	EXPECT_EQ(FVector(0, 0, 150), location);
	EXPECT_EQ(FVector::UpVector, direction);
	EXPECT_FLOAT_EQ(500, up->FindOffsetClosestToLocation(FVector(30, 0, 600)));

	AQPBuildableConveyorLift* const down = World.SpawnDeferred<AQPBuildableConveyorLift>();
	down->SetTopTransform(FTransform(FVector(0, 0, 400)));
	down->SetIsReversed(true);
	down->FinishSpawning(FTransform::Identity);
	EXPECT_EQ(FVector(0, 0, 400), down->GetConnection0()->GetRelativeLocation());
	down->GetLocationAndDirectionAtOffset(100, location, direction);
	EXPECT_EQ(FVector(0, 0, 300), location);

	up->SetItems({{FInventoryItem(Ore), 300}});
	IQPDismantleInterface::Execute_Upgrade(up, down);
	EXPECT_TRUE(up->GetItems().IsEmpty());
	EXPECT_EQ((TArray<float>{300}), GetOffsets(down));
	EXPECT_EQ(hole, down->GetSnappedPassthroughs()[0]) << "also a faster lift goes through the floor";

	const FBox room =
		AQPBuildableConveyorLift::FitClearance(400, 200, FVector2D(100, 100), FVector::ZeroVector, false, false, false);
	EXPECT_EQ(FVector(-100, -100, -70), room.Min);
	EXPECT_EQ(FVector(100, 100, 570), room.Max);
}

TEST_F(Conveyors, LiftMeshesHaveNoGapsAndReachFloorHoles)
{
	constexpr float FloorThickness = 100;
	const struct
	{
		double Height;
		bool HasHole[2];
	} cases[] = {{600, {false, false}}, {600, {true, false}}, {600, {false, true}}, {600, {true, true}}, {-600, {false, false}},
		{-600, {true, false}}, {-700, {true, true}}};
	for (const auto& [height, hasHole] : cases)
	{
		SCOPED_TRACE(FString::Printf(TEXT("%.0f high, with holes: %d %d"), height, hasHole[0], hasHole[1]));
		AQPBuildablePassthrough* holes[2] = {};
		for (const int32 end : {0, 1})
		{
			if (hasHole[end])
			{
				const FTransform place(FVector(0, 0, end * height));
				holes[end] = World->SpawnActorDeferred<AQPBuildablePassthrough>(
					LoadSample<AActor>(TEXT("Building/Build_LiftHole")), place);
				holes[end]->SetSnappedBuildingThickness_BeforeBeginPlay(FloorThickness);
				holes[end]->FinishSpawning(place);
			}
		}
		auto* const lift = World->SpawnActorDeferred<AQPBuildableConveyorLift>(
			LoadSample<AActor>(TEXT("Conveyors/Build_Lift")), FTransform::Identity);
		lift->SetTopTransform(FTransform(FVector(0, 0, height)));
		lift->SetSnappedPassthroughs(holes[0], holes[1]);
		lift->FinishSpawning(FTransform::Identity);

		TArray<FBox> pieces;
		for (const FInstanceData& piece : lift->GetActorLightweightInstanceData_Implementation())
		{
			pieces.Add(piece.Mesh->GetBoundingBox().TransformBy(piece.RelativeTransform));
		}
		pieces.Sort([](const FBox& one, const FBox& other) { return one.Min.Z < other.Min.Z; });
		ASSERT_FALSE(pieces.IsEmpty());
		FBox shaft = pieces[0];
		for (const FBox& piece : pieces)
		{
			EXPECT_LE(piece.Min.Z, shaft.Max.Z) << "a gap";
			shaft += piece;
		}
		const double ends[] = {height > 0 ? shaft.Min.Z : shaft.Max.Z, height > 0 ? shaft.Max.Z : shaft.Min.Z};
		for (const int32 end : {0, 1})
		{
			EXPECT_LE(FMath::Abs(ends[end] - end * height), hasHole[end] ? FloorThickness / 2 : 150) << "end " << end;
		}
	}
}

TEST_F(Conveyors, RadioactiveItemsRadiateOnlyNearPlayers)
{
	// The belt reaches from far away to the viewer.
	ATestConveyorBelt* const belt = AddBelt(nullptr, nullptr, 20'000, FVector(-20'000, 0, 0));
	belt->SetItems({{FInventoryItem(Gem), 600}, {FInventoryItem(Ore), 300}, {FInventoryItem(Gem), 100}});
	AQPBuildableConveyorLift* const lift = World.SpawnDeferred<AQPBuildableConveyorLift>(FTransform(FVector(0, 500, 0)));
	lift->SetTopTransform(FTransform(FVector(0, 0, 600)));
	lift->FinishSpawning(FTransform(FVector(0, 500, 0)));
	lift->SetItems({{FInventoryItem(Gem), 200}});
	const auto countEmitters = [&](AActor* conveyor)
	{
		World.Step(Frame);
		// The subsystem registers changes in its next tick.
		AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(World);
		radioactivity->Tick(0.f);
		const FRadioactiveSource* const source = radioactivity->FindSource(conveyor);
		return source ? source->Emitters.Num() : 0;
	};
	EXPECT_EQ(0, countEmitters(belt));
	const FTransform viewer;
	UQPBlueprintFunctionLibrary::GetSignificanceManager(World)->Update(MakeArrayView(&viewer, 1));
	EXPECT_EQ(2, countEmitters(belt));
	EXPECT_EQ(1, countEmitters(lift));
	AddBelt(belt, nullptr, 1000);
	belt->Factory_RemoveItemAt(2);
	EXPECT_EQ(1, countEmitters(belt)) << "also when the line has changed";
}

TEST_F(Conveyors, FreeEndsAreFoundByPreviews)
{
	ATestConveyorBelt* const belt = AddBelt(nullptr, nullptr, 1000);
	ATestConveyorBelt* const next = AddBelt(belt, nullptr, 1000, FVector(1000, 0, 0));
	using EDirection = EFactoryConnectionDirection;
	const auto find = [&](double x, EDirection direction, const AActor* aimedAt = nullptr)
	{
		return UQPFactoryConnectionComponent::FindOverlappingConnections(
			World, FVector(x, 100, 0), aimedAt, 300, EFactoryConnectionConnector::FCC_CONVEYOR, direction);
	};
	EXPECT_EQ(belt->GetConnection0(), find(50, EDirection::FCD_INPUT));
	EXPECT_EQ(nullptr, find(50, EDirection::FCD_OUTPUT));
	EXPECT_EQ(nullptr, find(1000, EDirection::FCD_ANY)) << "both are taken";
	EXPECT_EQ(next->GetConnection1(), find(1500, EDirection::FCD_OUTPUT, next)) << "that is what the player means";

	// A connection that only supports belts is preferred if it is clearly nearer. Otherwise the end of a belt is preferred.
	UQPFactoryConnectionComponent* const rest = NewObject<UQPFactoryConnectionComponent>(next);
	rest->SetupAttachment(next->GetRootComponent());
	rest->SetDirection(EDirection::FCD_SNAP_ONLY);
	rest->SetConnectorClearance(0);
	rest->SetRelativeLocation(FVector(900, 0, 0));
	rest->RegisterComponent();
	EXPECT_EQ(rest, find(1850, EDirection::FCD_OUTPUT));
	EXPECT_TRUE(rest->CanSnapTo(belt->GetConnection0()));
	rest->SetRelativeLocation(FVector(980, 0, 0));
	EXPECT_EQ(next->GetConnection1(), find(1850, EDirection::FCD_OUTPUT));
	TArray<UQPFactoryConnectionComponent*> all;
	EXPECT_EQ(2, UQPFactoryConnectionComponent::FindAllOverlappingConnections(
					 all, World, FVector(1000, 0, 0), 300, EFactoryConnectionConnector::FCC_CONVEYOR, EDirection::FCD_ANY));
}

TEST(SampleCamp, SortsScrewsAndWood)
{
	FTestWorld world({.Map = TEXT("Camp")});
	world.Step(1.f / 8, 8 * 90);
	// The container where the wood arrives comes first.
	const FVector place(8400, 6000, 0);
	for (AQPBuildableStorage* const storage : TActorRange<AQPBuildableStorage>(world))
	{
		if (FVector::Dist(storage->GetActorLocation(), place) < 1)
		{
			TArray<FInventoryStack> stacks;
			storage->GetStorageInventory()->GetInventoryStacks(stacks);
			ASSERT_EQ(1, stacks.Num());
			EXPECT_EQ(TEXT("Desc_DryWood_C"), stacks[0].Item.GetItemClass()->GetName());
			EXPECT_GT(stacks[0].NumItems, 20);
			return;
		}
	}
	ADD_FAILURE() << "there is no container";
}

TEST_F(Conveyors, ReconnectWhenASplitterIsDismantled)
{
	// A splitter between a building and its belt. Without the splitter, both are connected directly.
	AQPBuildableStorage* const source = AddContainer();
	UQPFactoryConnectionComponent* const output = FindFreeEnd(source, EFactoryConnectionDirection::FCD_OUTPUT);
	ATestSplitter* const splitter = World.Spawn<ATestSplitter>();
	ATestConveyorBelt* const belt = AddBelt(splitter, nullptr, 500, output->GetComponentLocation());
	output->SetConnection(FindFreeEnd(splitter, EFactoryConnectionDirection::FCD_INPUT));
	IQPDismantleInterface::Execute_Dismantle(splitter);
	EXPECT_EQ(belt->GetConnection0(), output->GetConnection());

	// A splitter between belts of different speed. Without the splitter, one chain actor moves the items of both.
	ATestSplitter* const between = World.Spawn<ATestSplitter>();
	ATestConveyorBelt* const slow = AddBelt(nullptr, between, 500);
	ATestFastBelt* const fast = AddBelt<ATestFastBelt>(between, nullptr, 500, FVector(500, 0, 0));
	slow->SetItems({{FInventoryItem(Ore), 100}});
	World.Step(Frame);
	ASSERT_NE(slow->GetConveyorChainActor(), fast->GetConveyorChainActor());
	IQPDismantleInterface::Execute_Dismantle(between);
	World.Step(Frame, 16);
	EXPECT_EQ(slow->GetConveyorChainActor(), fast->GetConveyorChainActor());
	EXPECT_EQ(1, fast->GetItems().Num());
}

TEST_F(Conveyors, SortIntoMachinesThatTouchTheSorter)
{
	AQPBuildableStorage* const source = AddContainer();
	AQPBuildableStorage* const target = AddContainer();
	AQPBuildableStorage* const aside = AddContainer();
	ATestSmartSplitter* const sorter = World.Spawn<ATestSmartSplitter>();
	AddBelt(source, sorter, 500);
	for (AQPBuildableStorage* const container : {target, aside})
	{
		FindFreeEnd(sorter, EFactoryConnectionDirection::FCD_OUTPUT)
			->SetConnection(FindFreeEnd(container, EFactoryConnectionDirection::FCD_INPUT));
	}
	sorter->SetSortRules({{Ore, 0}, {UQPOverflowDescriptor::StaticClass(), 1}});
	source->GetStorageInventory()->AddStack(FInventoryStack(30, Ore));
	World.Step(Frame, 16 * 20);
	EXPECT_EQ(30, Count(target));

	// The full container refuses items, and the others pass it.
	UQPInventoryComponent* const full = target->GetStorageInventory();
	while (full->AddStack(FInventoryStack(1000, Bar), true) > 0)
	{
	}
	source->GetStorageInventory()->AddStack(FInventoryStack(800, Ore));
	World.Step(Frame, 16 * 200);
	EXPECT_GT(Count(aside, Ore), 0);
}
