#include "Blueprints/QPBlueprintHologram.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Components/BoxComponent.h"
#include "ContentBench.h"
#include "Framework/CollisionChannels.h"
#include "Holograms/Logistics/QPRailroadVehicleHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "LinesBench.h"
#include "RailwayBench.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "UObject/GarbageCollection.h"

#include <gtest/gtest.h>

namespace
{
	/** A player builds railways with previews. The server builds them from the data that the client sends. */
	class RailwayPreviews : public testing::Test
	{
	protected:
		AQPHologram* Aim(const TCHAR* recipe, const TArray<FVector>& clicks, AActor* actor = nullptr)
		{
			AQPHologram* const hologram = Bench.HoldRecipe(*(FString(TEXT("/Game/Railways/Recipe_Build")) + recipe));
			for (int32 index = 0; index < clicks.Num(); ++index)
			{
				Bench.AimAt(*hologram, clicks[index], actor);
				if (index < clicks.Num() - 1)
				{
					EXPECT_FALSE(Bench.Click(*hologram));
					EXPECT_TRUE(hologram->IsChanged()) << "the right mouse button cancels this building first";
				}
			}
			return hologram;
		}
		/** Builds and returns all new actors. The main one comes first. */
		TArray<AActor*> Build(AQPHologram* hologram)
		{
			EXPECT_TRUE(Bench.Click(*hologram));
			TArray<AActor*> built;
			AActor* const main = Bench.Construct<AActor>(*hologram, built);
			built.Insert(main, 0);
			Bench.World.Step(1.f / 64, 3);
			return built;
		}
		AQPBuildableRailroadTrack* Lay(const FVector& from, const FVector& to)
		{
			AQPHologram* const hologram = Aim(TEXT("Track"), {from, to});
			EXPECT_EQ(Bench.GetReasons(*hologram), "");
			const int32 price = hologram->GetBaseCostMultiplier() * UQPRecipe::GetIngredients(hologram->GetRecipe())[0].Amount;
			AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(Build(hologram)[0]);
			TArray<FInventoryStack> refund;
			IQPDismantleInterface::Execute_GetDismantleRefund(track, refund, false);
			EXPECT_EQ(refund[0].NumItems, price);
			for (const int32 end : {0, 1})
			{
				const UQPRailroadTrackConnectionComponent* const own = track->GetConnection(end);
				for (const UQPRailroadTrackConnectionComponent* const partner : own->GetConnections())
				{
					EXPECT_LT(own->GetForwardVector() | partner->GetForwardVector(), -0.99) << "a kink at end " << end;
				}
			}
			return track;
		}

		FLinesBench Bench;
		FRailwayBench Railway{Bench.World};
	};
}

TEST_F(RailwayPreviews, JoinTracksAndBringLeversWhereTheyBranch)
{
	AQPBuildableRailroadTrack* const trunk = Lay({0, 0, 0}, {4000, 0, 0});
	ASSERT_TRUE(trunk);
	EXPECT_NEAR(trunk->GetLength(), 4000, 1);
	// A track that is aimed near an end begins exactly there.
	const TArray<AActor*> ahead = Build(Aim(TEXT("Track"), {{4200, 100, 0}, {9000, 0, 0}}));
	EXPECT_EQ(ahead.Num(), 1) << "no lever without a switch";
	const TArray<AActor*> branch = Build(Aim(TEXT("Track"), {{4200, 100, 0}, {9000, 2000, 0}}));
	ASSERT_EQ(branch.Num(), 2);
	const UQPRailroadTrackConnectionComponent* const end = trunk->GetConnection(1);
	EXPECT_EQ(end->GetNumSwitchPositions(), 2);
	EXPECT_EQ(end->GetSwitchControl(), branch[1]);
	EXPECT_EQ(Cast<AQPBuildableRailroadTrack>(branch[0])->GetConnection(0)->GetConnection(), end);
	EXPECT_EQ(Railway.Subsystem->GetTrackGraphs().Num(), 1);
	// A third branch uses the same lever.
	EXPECT_EQ(Build(Aim(TEXT("Track"), {{4200, 100, 0}, {9000, -2000, 0}})).Num(), 1);
	EXPECT_EQ(end->GetNumSwitchPositions(), 3);

	// The player can also draw the branch toward the joint.
	const TArray<AActor*> merging = Build(Aim(TEXT("Track"), {{13000, 2000, 0}, {9000, 0, 0}}));
	EXPECT_EQ(merging.Num(), 1);
	const UQPRailroadTrackConnectionComponent* const far = Cast<AQPBuildableRailroadTrack>(ahead[0])->GetConnection(1);
	EXPECT_EQ(far->GetNumSwitchPositions(), 1);
	const TArray<AActor*> second = Build(Aim(TEXT("Track"), {{13000, -2000, 0}, {9000, 0, 0}}));
	ASSERT_EQ(second.Num(), 2);
	EXPECT_EQ(far->GetNumSwitchPositions(), 2);
	EXPECT_EQ(far->GetSwitchControl(), second[1]);

	// The host aims exactly beside a joint, where the ends of both tracks are equally near.
	Railway.Lay({{-4000, -9000, 0}, {0, -9000, 0}, {4000, -9000, 0}});
	TArray<AActor*> lever;
	const AActor* const beside = Aim(TEXT("Track"), {{0, -8800, 0}, {5000, -7000, 0}})->Construct(lever, FNetConstructionID());
	EXPECT_EQ(Cast<AQPBuildableRailroadTrack>(beside)->GetConnection(0)->GetConnections().Num(), 1);

	// The host begins at a free end, but somebody else finishes a track from there first.
	AQPHologram* const hosts = Aim(TEXT("Track"), {{4200, -9000, 0}, {9000, -9000, 0}});
	Build(Aim(TEXT("Track"), {{4200, -9000, 0}, {9000, -11000, 0}}));
	Bench.AimAt(*hosts, {9000, -9000, 0});
	lever.Reset();
	hosts->Construct(lever, FNetConstructionID());
	EXPECT_EQ(lever.Num(), 1);

	// Somebody replaces the track at whose end the host has just begun, while the host still aims there.
	const auto lay = [&] { return Railway.Lay({{-9000, 0, 0}, {-9000, 4000, 0}})[0]; };
	AQPBuildableRailroadTrack* const old = lay();
	const FVector start(-9000, 4200, 0);
	AQPHologram* const next = Aim(TEXT("Track"), {start, start});
	IQPDismantleInterface::Execute_Dismantle(old);
	const AQPBuildableRailroadTrack* const renewed = lay();
	Bench.AimAt(*next, start);
	Bench.AimAt(*next, {-8000, 9000, 0});
	const AActor* const bend = next->Construct(lever, FNetConstructionID());
	EXPECT_EQ(Cast<AQPBuildableRailroadTrack>(bend)->GetConnection(0)->GetConnection(), renewed->GetConnection(1));
}

TEST_F(RailwayPreviews, AddASwitchWhereTwoTracksEndTogether)
{
	for (const bool isLaidThere : {false, true})
	{
		const FVector joint(0, isLaidThere ? 9000 : 0, 0);
		const AQPBuildableRailroadTrack* const ways[] = {
			Railway.LayCurve(joint, {1, 0, 0}, joint + FVector(5000, 1000, 0), {1, 0, 0}),
			Railway.LayCurve(joint, {1, 0, 0}, joint + FVector(5000, -1000, 0), {1, 0, 0})};
		Bench.World.Step(1.f / 64, 3);
		const FVector start = joint - FVector(4000, 0, 0);
		const TArray<AActor*> trunk = Build(Aim(TEXT("Track"), {isLaidThere ? start : joint, isLaidThere ? joint : start}));
		ASSERT_EQ(trunk.Num(), 2) << isLaidThere;
		const UQPRailroadTrackConnectionComponent* const end =
			Cast<AQPBuildableRailroadTrack>(trunk[0])->GetConnection(isLaidThere ? 1 : 0);
		EXPECT_EQ(end->GetNumSwitchPositions(), 2) << isLaidThere;
		EXPECT_EQ(end->GetSwitchControl(), trunk[1]) << isLaidThere;
		for (const AQPBuildableRailroadTrack* const way : ways)
		{
			EXPECT_EQ(way->GetConnection(0)->GetConnection(), end) << isLaidThere;
		}
	}
}

TEST_F(RailwayPreviews, SayWhyATrackCannotLieThere)
{
	using FReason = TSubclassOf<UQPConstructDisqualifier>;
	Railway.Lay({{0, 0, 0}, {4000, 0, 0}});
	Railway.Lay({{4000, 0, 0}, {8000, -2000, 0}});
	Railway.Lay({{4000, 0, 0}, {8000, 0, 0}});
	Railway.Lay({{4000, 0, 0}, {8000, 2000, 0}});
	Railway.Lay({{0, -8000, 0}, {4000, -8000, 0}});
	Railway.Lay({{0, 6000, 0}, {2000, 6000, 0}, {6000, 6000, 0}, {8000, 6000, 0}});
	Bench.World.Step(1.f / 64, 3);
	const struct
	{
		const TCHAR* What;
		FVector From;
		FVector To;
		FReason Reason;
	} cases[] = {
		{TEXT("as short as can be"), {0, 9000, 0}, {801, 9000, 0}, nullptr},
		{TEXT("shorter"), {0, 9000, 0}, {790, 9000, 0}, UQPCDTrackTooShort::StaticClass()},
		{TEXT("as long as can be"), {0, 9000, 0}, {9999, 9000, 0}, nullptr},
		{TEXT("longer"), {0, 9000, 0}, {10010, 9000, 0}, UQPCDTrackTooLong::StaticClass()},
		{TEXT("a wide bend"), {4000, -8000, 0}, {8000, -7000, 0}, nullptr},
		{TEXT("a sharp one"), {4000, -8000, 0}, {5500, -6500, 0}, UQPCDTrackTrunToSharp::StaticClass()},
		{TEXT("three ways are taken"), {4010, 0, 0}, {8000, 4000, 0}, UQPCDTooManySwitchPositions::StaticClass()},
		{TEXT("over another one"), {2010, 6000, 0}, {5990, 6000, 0}, UQPCDIdenticalOverlappingBuildable::StaticClass()},
		{TEXT("over it backwards"), {5990, 6000, 0}, {2010, 6000, 0}, UQPCDIdenticalOverlappingBuildable::StaticClass()},
		{TEXT("right behind a switch"), {3990, 0, 0}, {0, 3000, 0}, UQPCDInvalidDoubleSwitch::StaticClass()},
		{TEXT("it ends there"), {0, 3000, 0}, {3990, 0, 0}, UQPCDInvalidDoubleSwitch::StaticClass()},
		{TEXT("up a hill"), {0, 15000, 3000}, {4000, 15000, 4000}, nullptr},
		{TEXT("up a wall"), {0, 15000, 3000}, {4000, 15000, 5000}, UQPCDTrackTooSteep::StaticClass()},
		{TEXT("down a hill"), {0, 15000, 3000}, {4000, 15000, 2000}, nullptr},
		{TEXT("down a wall"), {0, 15000, 3000}, {4000, 15000, 1000}, UQPCDTrackTooSteep::StaticClass()},
	};
	for (const auto& [what, from, to, reason] : cases)
	{
		AQPHologram* const hologram = Bench.HoldRecipe(TEXT("/Game/Railways/Recipe_BuildTrack"));
		Bench.AimAt(*hologram, from);
		hologram->DoMultiStepPlacement(false);
		Bench.AimAt(*hologram, to);
		// The server has to come to the same result, whatever the client sends.
		AQPHologram* const servers = Bench.Read(Bench.Write(*hologram), hologram->GetRecipe());
		for (const AQPHologram* const preview : {hologram, servers})
		{
			TArray<FReason> reasons;
			preview->GetConstructDisqualifiers(reasons);
			EXPECT_EQ(preview->CanConstruct(), !reason) << FString(what) << ": " << Bench.GetReasons(*preview);
			EXPECT_TRUE(!reason || reasons.Contains(reason)) << FString(what) << ": " << Bench.GetReasons(*preview);
		}
		hologram->Destroy();
		servers->Destroy();
	}
}

TEST_F(RailwayPreviews, LieLevelIfContentAllowsNoSlopes)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Level.json"), R"({
		"Holo_Level": { "parent": "/Game/Railways/Holo_Track", "mMaxGrade": 0 },
		"Build_Level": { "parent": "/Game/Railways/Build_Track", "mHologramClass": "Holo_Level" },
		"Desc_Level": { "parent": "/Game/Railways/Desc_Track", "mBuildableClass": "Build_Level" },
		"Recipe_Level": { "parent": "/Game/Railways/Recipe_BuildTrack", "mProduct": [{ "ItemClass": "Desc_Level", "Amount": 1 }] }
	})");
	AQPHologram* const hologram = Bench.HoldRecipe(TEXT("/Test/Recipe_Level"));
	Bench.AimAt(*hologram, {0, 9000, 0});
	EXPECT_FALSE(Bench.Click(*hologram));
	Bench.AimAt(*hologram, {4000, 9000, 0});
	EXPECT_EQ(Bench.GetReasons(*hologram), "");
	Bench.AimAt(*hologram, {4000, 9000, 50});
	EXPECT_FALSE(hologram->CanConstruct());
	hologram->Destroy();
}

/** Bridges and roads have no clearance. Without this check, two players could build the same one at the same time. */
TEST_F(RailwayPreviews, BuildTheSameBridgeOrRoadOnlyOnce)
{
	for (const double x : {0., 4000.})
	{
		Bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(x, 0, 0)));
	}
	for (const TCHAR* const recipe : {TEXT("/Game/Railways/Recipe_BuildTrackBridge"), TEXT("/Game/Building/Recipe_Road")})
	{
		const auto aim = [&](const FVector& from, const FVector& to)
		{
			AQPHologram* const hologram = Bench.HoldRecipe(recipe);
			Bench.AimAt(*hologram, from);
			EXPECT_FALSE(Bench.Click(*hologram));
			Bench.AimAt(*hologram, to);
			return hologram;
		};
		const FVector ends[] = {{0, 0, 50}, {4000, 0, 50}};
		AQPHologram* const anns = aim(ends[0], ends[1]);
		AQPHologram* const bens = aim(ends[0], ends[1]);
		AQPHologram* const back = aim(ends[1], ends[0]);
		AQPHologram* const beside = aim(ends[0] + FVector(0, 200, 0), ends[1]);
		TArray<AActor*> parts;
		ASSERT_TRUE(Bench.Construct<AQPBuildable>(*anns, parts)) << FString(recipe);
		for (AQPHologram* const hologram : {bens, back, beside})
		{
			AQPHologram* const servers = Bench.Read(Bench.Write(*hologram), hologram->GetRecipe());
			EXPECT_EQ(servers->CanConstruct(), hologram == beside) << FString(recipe) << " " << Bench.GetReasons(*servers);
			servers->Destroy();
			hologram->Destroy();
		}
	}
}

/** Tracks do not branch at platforms. */
TEST_F(RailwayPreviews, ConnectEachPlatformEndOnlyOnce)
{
	double y = -10000;
	for (const bool isTrackFirst : {false, true})
	{
		for (const bool isTrackSecond : {false, true})
		{
			y += 4000;
			Build(Aim(TEXT("Station"), {{0, y, 0}}));
			const auto aim = [&](bool isTrack) {
				return isTrack ? Aim(TEXT("Track"), {{900, y, 0}, {5000, y, 0}})
							   : Aim(TEXT("EmptyPlatform"), {{1500, y + 300, 0}});
			};
			AQPHologram* const anns = aim(isTrackFirst);
			AQPHologram* const bens = aim(isTrackSecond);
			EXPECT_TRUE(bens->CanConstruct()) << Bench.GetReasons(*bens);
			Build(anns);
			EXPECT_FALSE(Bench.Read(Bench.Write(*bens), bens->GetRecipe())->CanConstruct()) << isTrackFirst << isTrackSecond;
		}
	}
}

TEST_F(RailwayPreviews, LeadBridgesFromFloorToFloor)
{
	for (const double x : {0., 4000.})
	{
		Bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(x, 0, 0)));
	}
	const struct
	{
		FVector From;
		FVector To;
		bool IsPossible;
	} cases[] = {{{0, 0, 50}, {4000, 0, 50}, true}, {{0, 0, 50}, {2000, 0, 50}, false}, {{2000, 0, 50}, {4000, 0, 50}, false},
		{{0, 0, 50}, {80, 0, 50}, false}};
	for (const auto& [from, to, isPossible] : cases)
	{
		AQPHologram* const hologram = Bench.HoldRecipe(TEXT("/Game/Railways/Recipe_BuildTrackBridge"));
		Bench.AimAt(*hologram, from);
		hologram->DoMultiStepPlacement(false);
		Bench.AimAt(*hologram, to);
		EXPECT_EQ(Bench.CanStand(*hologram), isPossible) << from << to << Bench.GetReasons(*hologram);
		hologram->Destroy();
	}
}

TEST_F(RailwayPreviews, LetTracksEndOnBridges)
{
	for (const double x : {0., 4000.})
	{
		Bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(x, 0, 1000)));
	}
	constexpr double Top = 1050;
	AActor* const bridge = Build(Aim(TEXT("TrackBridge"), {{300, 0, Top}, {3700, 0, Top}}))[0];
	const auto aimFromAbove = [&](AQPHologram* hologram, double x)
	{
		FHitResult hit;
		const FVector from(x, 0, 2000);
		Bench.World->LineTraceSingleByChannel(hit, from, from - FVector(0, 0, 3000), BuildGunChannel);
		Bench.Aim(*hologram, hit);
		return hit;
	};
	AQPHologram* const first = Bench.HoldRecipe(TEXT("/Game/Railways/Recipe_BuildTrack"));
	aimFromAbove(first, -300);
	EXPECT_FALSE(Bench.Click(*first));
	const FHitResult end = aimFromAbove(first, 2100);
	EXPECT_EQ(end.GetActor(), bridge);
	EXPECT_NEAR(end.Location.Z, Top, 6) << "nearly as high as the floors";
	const AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(Build(first)[0]);
	AQPHologram* const second = Bench.HoldRecipe(TEXT("/Game/Railways/Recipe_BuildTrack"));
	aimFromAbove(second, 2300);
	EXPECT_FALSE(Bench.Click(*second));
	aimFromAbove(second, 4300);
	Build(second);
	ASSERT_TRUE(track);
	EXPECT_TRUE(track->GetConnection(1)->IsConnected());
}

TEST_F(RailwayPreviews, PutSignalsWhereTracksMeetOrCutThem)
{
	const TArray<AQPBuildableRailroadTrack*> line = Railway.Lay({{0, 0, 0}, {4000, 0, 0}, {8000, 0, 0}});
	const auto build = [&](const TCHAR* recipe, const FVector& place, AActor* at, int32 turns = 0)
	{
		AQPHologram* const hologram = Aim(recipe, {place}, at);
		for (int32 turn = 0; turn < turns; ++turn)
		{
			hologram->Scroll(1);
			Bench.AimAt(*hologram, place, at);
		}
		return Cast<AQPBuildableRailroadSignal>(Build(hologram)[0]);
	};
	const AQPBuildableRailroadSignal* const atJoint = build(TEXT("BlockSignal"), {3800, 0, 30}, line[0]);
	ASSERT_TRUE(atJoint);
	EXPECT_EQ(line[0]->GetConnection(1)->GetFacingSignal(), atJoint);

	AQPHologram* refused = Aim(TEXT("BlockSignal"), {{3800, 0, 30}}, line[0]);
	EXPECT_FALSE(refused->CanConstruct()) << "one stands there";
	refused->Destroy();
	refused = Aim(TEXT("BlockSignal"), {{100, 0, 30}}, line[0]);
	EXPECT_FALSE(refused->CanConstruct()) << "the end of the line";
	refused->Destroy();

	// At the same joint, for trains that come from the other track
	const AQPBuildableRailroadSignal* const back = build(TEXT("BlockSignal"), {4200, 0, 30}, line[1]);
	EXPECT_TRUE(back->GetActorLocation().Equals({4000, 0, 0}, 1)) << back->GetActorLocation();
	EXPECT_LT(back->GetGuardedConnections()[0]->GetForwardVector().X, 0);

	// The player locks the preview and looks elsewhere.
	AQPHologram* const locked = Aim(TEXT("PathSignal"), {{6000, 0, 30}}, line[1]);
	EXPECT_FALSE(Bench.Nudge(*locked, FVector::ZeroVector));
	EXPECT_TRUE(locked->CanConstruct()) << Bench.GetReasons(*locked);

	// Somebody begins a bend at the end of the track that the next signal cuts.
	AQPHologram* const bend = Aim(TEXT("Track"), {{8100, 0, 0}, {12000, 1500, 0}});

	// In the middle of a track, for trains in the other direction
	AQPBuildableRailroadSignal* const along = build(TEXT("PathSignal"), {6000, 0, 30}, line[1], 1);
	ASSERT_TRUE(along && along->GetGuardedConnections().Num() == 1);
	Bench.Nudge(*locked, FVector::ZeroVector);
	EXPECT_FALSE(locked->CanConstruct()) << "the new signal has cut the track";
	locked->Destroy();
	const UQPRailroadTrackConnectionComponent* const guarded = along->GetGuardedConnections()[0];
	EXPECT_TRUE(guarded->GetComponentLocation().Equals({6000, 0, 0}, 1)) << guarded->GetComponentLocation().ToString();
	EXPECT_LT(guarded->GetForwardVector().X, 0);
	EXPECT_LT(along->GetActorForwardVector().X, 0);
	EXPECT_EQ(Railway.GetTracks().Num(), 3);

	// Long enough until the old track no longer exists
	for (int32 frame = 0; frame < 180; ++frame)
	{
		Bench.World.Step(1.f / 64);
		Bench.AimAt(*bend, {12000, 1500, 0});
	}
	const UQPRailroadTrackConnectionComponent* const begin = Cast<AQPBuildableRailroadTrack>(Build(bend)[0])->GetConnection(0);
	ASSERT_TRUE(begin->IsConnected());
	EXPECT_LT(begin->GetForwardVector() | begin->GetConnection()->GetForwardVector(), -0.999) << "a kink";

	// Another step of the mouse wheel turns the signal back.
	const AQPBuildableRailroadSignal* const ahead = build(TEXT("BlockSignal"), {2000, 0, 30}, line[0], 2);
	EXPECT_GT(ahead->GetActorForwardVector().X, 0);
	EXPECT_GT(ahead->GetGuardedConnections()[0]->GetForwardVector().X, 0);

	// Signals of other types replace this one.
	AQPBuildableRailroadSignal* old = along;
	const auto replace = [&](const TCHAR* recipe)
	{
		AQPHologram* const upgrade = Aim(recipe, {{6000, 0, 100}}, old);
		EXPECT_EQ(upgrade->GetUpgradedActor(), old);
		EXPECT_TRUE(upgrade->CanConstruct()) << Bench.GetReasons(*upgrade);
		AQPBuildableRailroadSignal* const next = Cast<AQPBuildableRailroadSignal>(Build(upgrade)[0]);
		ASSERT_TRUE(next);
		IQPDismantleInterface::Execute_Upgrade(old, next);
		IQPDismantleInterface::Execute_Dismantle(old);
		old = next;
	};
	for (const TCHAR* const recipe : {TEXT("BlockSignal"), TEXT("PathSignal"), TEXT("TallBlockSignal")})
	{
		replace(recipe);
		EXPECT_EQ(old->GetGuardedConnections(),
			TArray<UQPRailroadTrackConnectionComponent*>{const_cast<UQPRailroadTrackConnectionComponent*>(guarded)})
			<< FString(recipe);
		EXPECT_EQ(guarded->GetFacingSignal(), old) << FString(recipe);
	}

	// The guarded track is dismantled, and built again after another replacement.
	IQPDismantleInterface::Execute_Dismantle(guarded->GetTrack());
	Bench.World.Step();
	replace(TEXT("BlockSignal"));
	const AQPBuildableRailroadTrack* const anew = Railway.LayOne({6000, 0, 0}, {8000, 0, 0});
	Bench.World.Step();
	EXPECT_EQ(anew->GetConnection(0)->GetFacingSignal(), old);

	// The tracks on both sides are dismantled, and no longer exist when the signal is replaced.
	for (AQPBuildableRailroadTrack* const track : Railway.GetTracks())
	{
		IQPDismantleInterface::Execute_Dismantle(track);
	}
	Bench.World.Step(1.f);
	Bench.World.Step(1.f);
	CollectGarbage();
	replace(TEXT("PathSignal"));
	const AQPBuildableRailroadTrack* const last = Railway.LayOne({6000, 0, 0}, {8000, 0, 0});
	Bench.World.Step();
	EXPECT_EQ(last->GetConnection(0)->GetFacingSignal(), old);
}

/** The player holds the key that turns on the guidelines. */
TEST_F(RailwayPreviews, LineUpWithTracksAndFloors)
{
	Lay({0, 0, 0}, {4000, 0, 0});
	AQPHologram* const track = Bench.HoldRecipe(TEXT("/Game/Railways/Recipe_BuildTrack"));
	track->SetSnapToGuideLines(true);
	Bench.AimAt(*track, {4100, 50, 0});
	EXPECT_FALSE(Bench.Click(*track));
	Bench.AimAt(*track, {8000, 400, 0});
	EXPECT_TRUE(
		Cast<AQPBuildableRailroadTrack>(Build(track)[0])->GetConnection(1)->GetComponentLocation().Equals({8000, 0, 0}, 1));

	AQPHologram* const signal = Bench.HoldRecipe(TEXT("/Game/Railways/Recipe_BuildBlockSignal"));
	signal->SetSnapToGuideLines(true);
	Bench.AimAt(*signal, {2040, 0, 30}, Railway.GetTracks()[0]);
	EXPECT_TRUE(signal->GetActorLocation().Equals({2000, 0, 0}, 1)) << signal->GetActorLocation();

	// Tracks always begin on the grid of a floor.
	AQPBuildable* const floor = Bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(0, 5000, 0)));
	AQPHologram* const onFloor = Aim(TEXT("Track"), {{30, 5020, 50}}, floor);
	EXPECT_TRUE(onFloor->GetActorLocation().Equals({0, 5000, 50}, 1)) << onFloor->GetActorLocation();
}

TEST_F(RailwayPreviews, RotatedPlatformsLineUpWithOthers)
{
	AQPBuildableRailroadStation* const station = Cast<AQPBuildableRailroadStation>(Build(Aim(TEXT("Station"), {{0, 0, 0}}))[0]);
	ASSERT_TRUE(station && station->GetRailroadTrack());
	// Trains stop at this end, and platforms are added at the other one.
	const UQPRailroadTrackConnectionComponent* const exit = station->GetRailroadTrack()->GetConnection(1);
	EXPECT_EQ(exit->GetStation(), station);
	EXPECT_TRUE(exit->GetConnectorLocation().Equals({800, 0, 0}, 1)) << exit->GetConnectorLocation().ToString();
	const auto buildPlatform = [&](const FVector& aim, bool isTurned = false)
	{
		AQPHologram* const hologram = Aim(TEXT("EmptyPlatform"), {aim});
		if (isTurned)
		{
			hologram->Scroll(1);
			Bench.AimAt(*hologram, aim);
		}
		return Cast<AQPBuildableTrainPlatform>(Build(hologram)[0]);
	};
	// If the player aims somewhere near, each platform is added to the end of the row.
	AQPBuildableTrainPlatform* const first = buildPlatform({-1500, 300, 0});
	AQPBuildableTrainPlatform* const second = buildPlatform({-3100, -200, 0}, true);
	// The next two platforms begin a separate row. The last one closes the gap between both rows.
	AQPBuildableTrainPlatform* const far = buildPlatform({-8000, 0, 0});
	AQPBuildableTrainPlatform* const farther = buildPlatform({-9500, 0, 0}, true);
	AQPBuildableTrainPlatform* const between = buildPlatform({-4800, 0, 0});
	AQPBuildableTrainPlatform* const last = buildPlatform({-6400, 0, 0});
	const TArray<AQPBuildableTrainPlatform*> row = {first, second, between, last, far, farther};
	const uint8 direction = station->GetStationOutputConnection()->GetComponentDirection();
	const AQPBuildableTrainPlatform* platform = station;
	for (int32 index = 0; index < row.Num(); ++index)
	{
		ASSERT_TRUE(row[index]) << index;
		EXPECT_TRUE(row[index]->GetActorLocation().Equals({-1600. * (index + 1), 0, 0}, 1))
			<< row[index]->GetActorLocation().ToString();
		EXPECT_EQ(row[index]->IsOrientationReversed(), row[index]->GetActorForwardVector().X < 0) << index;
		platform = platform->GetConnectedPlatformInDirectionOf(direction);
		ASSERT_EQ(platform, row[index]) << index;
		for (UQPTrainPlatformConnection* const end : platform->GetPlatformConnections())
		{
			const UQPTrainPlatformConnection* const neighbour = end->GetConnectedTo();
			EXPECT_TRUE(!neighbour || neighbour->GetComponentLocation().Equals(end->GetComponentLocation(), 1)) << index;
		}
	}
	EXPECT_EQ(platform->GetConnectedPlatformInDirectionOf(direction), nullptr);
	EXPECT_EQ(Railway.Subsystem->GetTrackGraphs().Num(), 1) << "their tracks are joined as well";
	EXPECT_EQ(station->GetStationIdentifier()->GetTrackGraphID(), farther->GetTrackGraphID());

	// Players can also aim at a platform itself: the next one joins the nearer end.
	AQPBuildableTrainPlatform* const alone = buildPlatform({0, -9000, 0});
	for (const double side : {-1., 1.})
	{
		AQPHologram* const next = Aim(TEXT("EmptyPlatform"), {{500 * side, -8700, 100}}, alone);
		EXPECT_TRUE(next->GetActorLocation().Equals({1600 * side, -9000, 0}, 1)) << next->GetActorLocation();
		EXPECT_TRUE(next->CanConstruct()) << Bench.GetReasons(*next);
		next->Destroy();
	}

	// The track continues after the station. The second station gets another name.
	EXPECT_TRUE(Lay({900, 0, 0}, {4000, 0, 0})->GetConnection(0)->IsConnected());
	const AQPBuildableRailroadStation* const other =
		Cast<AQPBuildableRailroadStation>(Build(Aim(TEXT("Station"), {{0, 9000, 0}}))[0]);
	ASSERT_TRUE(other);
	EXPECT_FALSE(other->GetStationIdentifier()->GetStationName().EqualTo(station->GetStationIdentifier()->GetStationName()));

	// A signal aimed at the middle of a station goes to one of its ends, because a platform needs an undivided track.
	AQPHologram* const signal = Aim(TEXT("BlockSignal"), {{0, 0, 30}}, station->GetRailroadTrack());
	EXPECT_NEAR(FMath::Abs(signal->GetActorLocation().X), 800, 1);
	signal->Destroy();

	IQPDismantleInterface::Execute_Dismantle(second);
	EXPECT_EQ(first->GetConnectedPlatformInDirectionOf(direction), nullptr);
}

/** Applies to a single station and to one in a blueprint. */
TEST_F(RailwayPreviews, StationsCannotBeBuiltOnATrack)
{
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(Bench.World);
	AQPBuildableRailroadStation* const drawn = Railway.AddStation(FVector(800, -15000, 0), FVector::ForwardVector);
	FBlueprintRecord record;
	record.BlueprintName = TEXT("Station");
	UQPBlueprintDescriptor* const blueprint = blueprints->StoreBlueprintDescriptor(
		record, blueprints->WriteBlueprintToArchive(record, FTransform(FVector(0, -15000, 0)), {drawn}, FIntVector(4, 4, 4)));
	ASSERT_TRUE(blueprint);
	Railway.Lay({{-4000, 0, 0}, {4000, 0, 0}});
	Railway.Lay({{-4000, 6000, 0}, {-800, 6000, 0}});
	Railway.Lay({{800, 6000, 0}, {4000, 6000, 0}});
	Bench.World.Step(1.f / 64, 3);
	const struct
	{
		const TCHAR* What;
		FVector Place;
		bool IsPossible;
	} cases[] = {
		{TEXT("on a track"), {0, 0, 0}, false},
		{TEXT("half on it"), {0, -200, 0}, false},
		{TEXT("beside it"), {0, -1000, 0}, true},
		{TEXT("between two that end there"), {0, 6000, 0}, true},
	};
	for (const auto& [what, place, isPossible] : cases)
	{
		AQPHologram* const plain = Aim(TEXT("Station"), {place});
		EXPECT_EQ(plain->CanConstruct(), isPossible) << FString(what) << ": " << Bench.GetReasons(*plain);
		plain->Destroy();
		AQPBlueprintHologram* const ofBlueprint =
			CastChecked<AQPBlueprintHologram>(Bench.HoldRecipe(TEXT("/Game/Blueprints/Recipe_PlaceBlueprint")));
		ofBlueprint->SetBlueprintDescriptor(blueprint);
		blueprints->OnBlueprintDescriptorUpdated.Broadcast(blueprint);
		// The origin of the blueprint lies between the hall and the track.
		Bench.AimAt(*ofBlueprint, place + FVector(0, 300, 0));
		EXPECT_EQ(ofBlueprint->CanConstruct(), isPossible) << FString(what) << ": " << Bench.GetReasons(*ofBlueprint);
		ofBlueprint->Destroy();
	}
}

TEST_F(RailwayPreviews, TracksContinueAroundBends)
{
	Lay({0, 0, 0}, {4000, 0, 0});
	FVector begin(4000, 0, 0);
	const struct
	{
		FVector End;
		FVector Direction;
	} bends[] = {{{7600, -3600, 0}, {0, -1, 0}}, {{4000, -7200, 0}, {-1, 0, 0}}, {{400, -3600, 0}, {0, 1, 0}}};
	for (const auto& [end, direction] : bends)
	{
		const AQPBuildableRailroadTrack* const bend = Lay(begin, end);
		ASSERT_TRUE(bend);
		EXPECT_TRUE(bend->GetConnection(0)->IsConnected());
		EXPECT_TRUE(bend->GetConnection(1)->GetForwardVector().Equals(direction, 0.01))
			<< bend->GetConnection(1)->GetForwardVector().ToString();
		begin = end;
	}
	// The last bends end at the start of another track.
	Lay({0, 9000, 0}, {4000, 9000, 0});
	Lay({9000, 10000, 0}, {13000, 10000, 0});
	EXPECT_TRUE(Lay({4000, 9000, 0}, {9000, 10000, 0})->GetConnection(1)->IsConnected());
	EXPECT_TRUE(Lay({-4000, 8000, 0}, {0, 9000, 0})->GetConnection(1)->IsConnected());
}

TEST_F(RailwayPreviews, LieFlatOnSlopes)
{
	const FVector normals[] = {FVector(-0.2, 0, 1).GetSafeNormal(), FVector(0.1, 0, 1).GetSafeNormal()};
	const FVector places[] = {{0, 0, 3000}, {6000, 0, 3300}};
	AQPHologram* const hologram = Bench.HoldRecipe(TEXT("/Game/Railways/Recipe_BuildTrack"));
	for (const int32 end : {0, 1})
	{
		FHitResult hit(nullptr, nullptr, places[end], normals[end]);
		hit.Normal = normals[end];
		hit.bBlockingHit = true;
		hit.TraceStart = places[end] + FVector(-100, 0, 500);
		hit.TraceEnd = places[end] + FVector(100, 0, -500);
		Bench.Aim(*hologram, hit);
		if (end == 0)
		{
			EXPECT_FALSE(Bench.Click(*hologram));
		}
	}
	const AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(Build(hologram)[0]);
	ASSERT_TRUE(track);
	for (const int32 end : {0, 1})
	{
		EXPECT_NEAR(track->GetConnection(end)->GetForwardVector() | normals[end], 0, 0.01) << end;
	}
}

TEST_F(RailwayPreviews, CoupleCarsToBothHalvesOfATrain)
{
	AQPBuildableRailroadTrack* const straight = Railway.LayOne({0, 0, 0}, {12000, 0, 0});
	AQPBuildableRailroadTrack* const bend = Railway.LayCurve({0, 20000, 0}, {1, 0, 0}, {6000, 26000, 0}, {0, 1, 0});
	const TPair<AQPBuildableRailroadTrack*, bool> rounds[] = {{straight, true}, {straight, false}, {bend, true}, {bend, false}};
	for (const auto& [line, isFirstScheduled] : rounds)
	{
		AQPTrain* const train = Railway.AddTrain(line, 8000, 3);
		Bench.World.Step(1.f / 64, 3);
		AQPRailroadVehicle* const engine = train->GetFirstVehicle();
		AQPRailroadVehicle* const last = train->GetLastVehicle();
		AQPRailroadVehicle* const car = train->GetConsist().Vehicles[1];
		const FVector place = car->GetActorLocation();
		car->Destroy();
		ASSERT_NE(engine->GetTrain(), last->GetTrain());
		const AQPRailroadTimeTable* const stops = (isFirstScheduled ? engine : last)->GetTrain()->NewTimeTable();
		for (AQPRailroadVehicle* const neighbour : {engine, last->GetVehicleAhead()})
		{
			// Makes the vehicle physical, as if a player was nearby.
			neighbour->SetSimulated(false);
		}
		ASSERT_TRUE(Cast<AQPRailroadVehicle>(Build(Aim(TEXT("GoodsCar"), {place}, line))[0]));
		EXPECT_EQ(engine->GetTrain(), last->GetTrain());
		EXPECT_EQ(engine->GetTrain()->GetConsist().Vehicles.Num(), 4);
		EXPECT_EQ(engine->GetTrain()->GetTimeTable(), stops);
		for (AQPRailroadVehicle* const vehicle : TArray<AQPRailroadVehicle*>(engine->GetTrain()->GetConsist().Vehicles))
		{
			vehicle->Destroy();
		}
	}
}

TEST_F(RailwayPreviews, JoinRowsOfPlatformsThatFaceEachOther)
{
	const auto buildPlatform = [&](double x, int32 turns)
	{
		AQPHologram* const hologram = Aim(TEXT("EmptyPlatform"), {{x, 0, 0}});
		hologram->Scroll(turns);
		Bench.AimAt(*hologram, {x, 0, 0});
		return Cast<AQPBuildableTrainPlatform>(Build(hologram)[0]);
	};
	AQPBuildableTrainPlatform* const first = buildPlatform(0, 0);
	AQPBuildableTrainPlatform* const last = buildPlatform(3200, 18);
	AQPBuildableTrainPlatform* const middle = buildPlatform(1600, 0);
	ASSERT_TRUE(first && middle && last);
	EXPECT_LT(last->GetActorForwardVector().X, -0.9);
	EXPECT_TRUE(last->GetActorLocation().Equals({3200, 0, 0}, 1)) << last->GetActorLocation();
	for (const uint8 direction : {0, 1})
	{
		const bool isAhead = middle->GetConnectedPlatformInDirectionOf(direction) == last;
		EXPECT_EQ(middle->GetConnectedPlatformInDirectionOf(direction), isAhead ? last : first) << int(direction);
		EXPECT_EQ((isAhead ? first : last)->GetConnectedPlatformInDirectionOf(direction), middle) << int(direction);
	}
}

/** An altered client adds a second track to the platform. */
TEST_F(RailwayPreviews, GivePlatformsOnlyOneTrack)
{
	const TSubclassOf<UQPRecipe> recipe = FLinesBench::LoadRecipe(TEXT("/Game/Railways/Recipe_BuildTrack"));
	AQPRecipeManager::Get(Bench.World)->AddAvailableRecipe(recipe);
	AQPHologram* const hologram = Aim(TEXT("EmptyPlatform"), {{0, 0, 0}});
	AQPHologram::SpawnChildHologramFromRecipe(hologram, TEXT("More"), recipe, Bench.Holder, FVector(0, 3000, 0));
	TArray<AActor*> parts;
	const auto* const platform = Cast<AQPBuildableTrainPlatform>(Bench.BuildOnServer(*hologram, parts));
	ASSERT_TRUE(platform && platform->GetRailroadTrack());
	EXPECT_NEAR(platform->GetRailroadTrack()->GetActorLocation().Y, 0, 1);
}

/** The player looks across a track that leads to the right. */
TEST_F(RailwayPreviews, PutCarsOntoTracksAndTrains)
{
	AQPBuildableRailroadTrack* const track = Railway.LayOne({0, 0, 0}, {0, 12000, 0});
	AQPTrain* const train = Railway.AddTrain(track, 7000, 2);
	Bench.World.Step(1.f / 64, 3);
	for (AQPRailroadVehicle* const vehicle : train->GetConsist().Vehicles)
	{
		// Makes the vehicle physical, as if a player was nearby.
		vehicle->SetSimulated(false);
	}
	const AQPRailroadVehicle* const engine = train->GetFirstVehicle();
	const AQPRailroadVehicle* const last = train->GetLastVehicle();
	const double half = engine->GetLength() / 2;
	const double gap = AQPRailroadSubsystem::GetCouplingDistance(engine->GetLength(), engine->GetLength());
	const double front = engine->GetActorLocation().Y;
	const double back = last->GetActorLocation().Y;
	const struct
	{
		const char* What;
		double Aim;
		double Place;
		bool IsPossible;
		const AQPRailroadVehicle* Neighbor = nullptr;
	} cases[] = {{"on its own", 2000, 2000, true}, {"at the first end", half + 20, half + 20, true},
		{"beyond the first end", half - 20, half - 20, false}, {"at the other end", 12000 - half - 20, 12000 - half - 20, true},
		{"beyond the other end", 12000 - half + 20, 12000 - half + 20, false},
		{"ahead of the train", front + gap + 100, front + gap, true, engine},
		{"behind it", back - gap - 100, back - gap, true, last}, {"in its middle", (front + back) / 2, 0, false}};
	for (const auto& [what, aim, place, isPossible, neighbor] : cases)
	{
		AQPHologram* const hologram = Aim(TEXT("GoodsCar"), {{0, aim, 50}}, track);
		EXPECT_EQ(Bench.CanStand(*hologram), isPossible) << what << " " << Bench.GetReasons(*hologram);
		if (isPossible)
		{
			for (const double facing : {-1., 1., -1.})
			{
				EXPECT_NEAR(hologram->GetActorLocation().Y, place, 1) << what;
				EXPECT_NEAR(hologram->GetActorForwardVector().Y, facing, 0.01) << what;
				EXPECT_EQ(CastChecked<AQPRailroadVehicleHologram>(hologram)->GetSnappedVehicle(), neighbor) << what;
				hologram->Scroll(1);
				Bench.AimAt(*hologram, {0, aim, 50}, track);
			}
		}
		hologram->Destroy();
	}
	// The train drives on before the server receives the request. The car stays where the player has seen it.
	AQPHologram* const late = Aim(TEXT("GoodsCar"), {{0, front + gap, 50}}, track);
	const TArray<uint8> request = Bench.Write(*late);
	const FRailroadTrackPosition before = engine->GetTrackPosition();
	FRailroadTrackPosition after = before;
	float moved = 0;
	AQPRailroadSubsystem::MoveTrackPosition(after, -300, moved);
	train->GetFirstVehicle()->SetTrackPosition(after);
	const auto* const onServer = CastChecked<AQPRailroadVehicleHologram>(Bench.Read(request, late->GetRecipe()));
	EXPECT_FALSE(onServer->GetSnappedVehicle());
	EXPECT_NEAR(onServer->GetActorLocation().Y, front + gap, 1);
	train->GetFirstVehicle()->SetTrackPosition(before);

	ASSERT_TRUE(Cast<AQPRailroadVehicle>(Build(Aim(TEXT("GoodsCar"), {{0, back - gap, 50}}, track))[0]));
	EXPECT_EQ(train->GetConsist().Vehicles.Num(), 4);

	train->NetMulticast_OnDerail(0);
	AQPHologram* const hologram = Aim(TEXT("GoodsCar"), {{0, front + gap + 100, 50}}, track);
	EXPECT_FALSE(CastChecked<AQPRailroadVehicleHologram>(hologram)->GetSnappedVehicle()) << "the train has to be put back first";
}

TEST_F(RailwayPreviews, ContinueRowsOfPlatformsAtAnyAngle)
{
	const FVector way = FRotator(0, 30, 0).Vector();
	const auto build = [&](const TCHAR* recipe, const FVector& place)
	{
		AQPHologram* const hologram = Bench.HoldRecipe(*(FString(TEXT("/Game/Railways/Recipe_Build")) + recipe));
		hologram->Scroll(3);
		Bench.AimAt(*hologram, place);
		EXPECT_EQ(Bench.GetReasons(*hologram), "") << place;
		return CastChecked<AQPBuildable>(Build(hologram)[0]);
	};
	EXPECT_TRUE(build(TEXT("Station"), FVector::ZeroVector)->GetActorForwardVector().Equals(way, 0.01));
	for (const int32 index : {1, 2})
	{
		const AQPBuildable* const platform = build(TEXT("EmptyPlatform"), way * (-1600 * index + 100));
		EXPECT_TRUE(platform->GetActorLocation().Equals(way * (-1600 * index), 1)) << platform->GetActorLocation();
		EXPECT_TRUE(platform->GetActorForwardVector().Equals(way, 0.01)) << platform->GetActorForwardVector();
	}
	EXPECT_EQ(Railway.Subsystem->GetTrackGraphs().Num(), 1);
}

/** Before the click, the preview has been connected to another track, signal, train or platform. */
TEST_F(RailwayPreviews, ForgetWhereThePlayerAimedBefore)
{
	const TArray<AQPBuildableRailroadTrack*> line = Railway.Lay({{0, 0, 0}, {4000, 0, 0}, {8000, 0, 0}, {14000, 0, 0}});
	AQPBuildableRailroadSignal* const signal = Railway.AddSignal(line[1], 1);
	AQPTrain* const train = Railway.AddTrain(line[0], 2000);
	Bench.World.Step(1.f / 64, 3);

	// Two tracks meet where this one seems to begin and to end.
	AQPHologram* hologram = Bench.HoldRecipe(TEXT("/Game/Railways/Recipe_BuildTrack"));
	for (const FVector& place : {FVector(0, 6000, 0), FVector(6000, 6000, 0)})
	{
		Bench.AimAt(*hologram, {4000, 0, 0});
		Bench.AimAt(*hologram, place);
		Bench.AimAt(*hologram, place);
		if (place.X == 0)
		{
			EXPECT_FALSE(Bench.Click(*hologram));
		}
	}
	const TArray<AActor*> built = Build(hologram);
	EXPECT_EQ(built.Num(), 1) << "no lever";
	for (const int32 end : {0, 1})
	{
		EXPECT_FALSE(Cast<AQPBuildableRailroadTrack>(built[0])->GetConnection(end)->IsConnected()) << end;
	}

	// After the first click, the player still aims at the start, and then directly at the end of the line.
	const FVector start(20000, 1000, 0);
	hologram = Aim(TEXT("Track"), {start, start});
	Bench.AimAt(*hologram, {14000, 0, 0});
	EXPECT_EQ(Bench.GetReasons(*hologram), "");
	hologram->Destroy();

	hologram = Aim(TEXT("PathSignal"), {{8000, 0, 100}}, signal);
	EXPECT_EQ(hologram->GetUpgradedActor(), signal);
	Bench.AimAt(*hologram, {4200, 0, 30}, line[1]);
	EXPECT_FALSE(hologram->GetUpgradedActor());
	Bench.AimAt(*hologram, {11000, 0, 30}, line[2]);
	const AQPBuildableRailroadSignal* const next = Cast<AQPBuildableRailroadSignal>(Build(hologram)[0]);
	ASSERT_TRUE(next && next->GetGuardedConnections().Num() == 1);
	EXPECT_TRUE(next->GetGuardedConnections()[0]->GetComponentLocation().Equals({11000, 0, 0}, 1));

	// Makes the engine physical, as if a player was nearby.
	train->GetFirstVehicle()->SetSimulated(false);
	hologram = Aim(TEXT("GoodsCar"), {{3650, 0, 50}}, line[0]);
	EXPECT_EQ(CastChecked<AQPRailroadVehicleHologram>(hologram)->GetSnappedVehicle(), train->GetFirstVehicle());
	Bench.AimAt(*hologram, {6000, 0, 50}, line[1]);
	EXPECT_FALSE(CastChecked<AQPRailroadVehicleHologram>(hologram)->GetSnappedVehicle());
	Build(hologram);
	EXPECT_EQ(train->GetConsist().Vehicles.Num(), 1);

	const AQPBuildableTrainPlatform* const platform =
		Cast<AQPBuildableTrainPlatform>(Build(Aim(TEXT("EmptyPlatform"), {{0, -9000, 0}}))[0]);
	hologram = Aim(TEXT("EmptyPlatform"), {{1600, -9000, 0}});
	Bench.AimAt(*hologram, {9000, -9000, 0});
	Build(hologram);
	for (const UQPTrainPlatformConnection* const end : platform->GetPlatformConnections())
	{
		EXPECT_FALSE(end->IsConnected());
	}
}
