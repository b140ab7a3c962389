#include "ContentBench.h"
#include "Engine/StaticMesh.h"
#include "LinesBench.h"
#include "Power/QPBuildablePowerPole.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "SampleContent.h"

#include <gmock/gmock.h>

// Poles, sockets and masts that are built with a wire or into a wire

namespace
{
	const TCHAR* const WireRecipe = TEXT("/Game/Recipes/Recipe_BuildPowerLine");
	const TCHAR* const LowPoleRecipe = TEXT("/Game/Recipes/Recipe_BuildLowPole");
	const TCHAR* const MastRecipe = TEXT("/Game/Recipes/Recipe_BuildPowerMast");
	const TCHAR* const SocketRecipe = TEXT("/Game/Recipes/Recipe_BuildWallSocket");

	class PowerPoles : public testing::Test
	{
	protected:
		AQPBuildablePowerPole* Place(const TCHAR* recipe, const FVector& place, double yaw = 0)
		{
			return CastChecked<AQPBuildablePowerPole>(Bench.Place(recipe, FTransform(FRotator(0, yaw, 0), place)));
		}
		static UQPPowerConnectionComponent* FindPort(const AQPBuildablePowerPole* pole, EPowerConnectionType type)
		{
			for (UQPPowerConnectionComponent* const port : pole->GetPowerConnections())
			{
				if (port->GetPowerConnectionType() == type)
				{
					return port;
				}
			}
			return pole->GetPowerConnection(0);
		}
		/** Builds a wire between two poles, or between the tops of two masts. */
		AQPBuildableWire* Join(const AQPBuildablePowerPole* first, const AQPBuildablePowerPole* second)
		{
			AQPBuildableWire* const wire = CastChecked<AQPBuildableWire>(Bench.Place(WireRecipe, first->GetActorTransform()));
			EXPECT_TRUE(wire->Connect(
				FindPort(first, EPowerConnectionType::PCT_PowerTower), FindPort(second, EPowerConnectionType::PCT_PowerTower)));
			return wire;
		}
		static FVector GetMiddle(const AQPBuildableWire* wire)
		{
			return (wire->GetConnectionLocation(0) + wire->GetConnectionLocation(1)) / 2;
		}

		struct FShownWires
		{
			int32 Count = 0;
			double Length = 0;
		};
		/** Returns the number of strands that the preview shows, and the length of the space that they fill. */
		static FShownWires GetShownWires(const AQPHologram& hologram)
		{
			FShownWires shown;
			FBox box(ForceInit);
			hologram.ForEachComponent<UStaticMeshComponent>(false,
				[&](const UStaticMeshComponent* mesh)
				{
					if (mesh->IsVisible() && mesh->GetStaticMesh() && mesh->GetStaticMesh()->GetName() == TEXT("Mesh_Wire"))
					{
						++shown.Count;
						box += mesh->Bounds.GetBox();
					}
				});
			shown.Length = box.IsValid ? box.GetSize().Size2D() : 0;
			return shown;
		}

		FLinesBench Bench;
		TArray<AActor*> Children;
	};
}

TEST_F(PowerPoles, CanSplitWiresBetweenPolesOfTheirType)
{
	// The ends stand on hills, and the player has a build gun with a limited range.
	constexpr double Hill = 150;
	Bench.ChooseMode(TEXT("Building/Mode_One"));
	AQPBuildable* const wall = Bench.Place(TEXT("/Game/Building/Recipe_HallWall"), FTransform(FVector(1000, 300, 0)));
	const struct
	{
		const TCHAR* Ends;
		const TCHAR* New;
		FLinesBench::FAim Aim;
		double Distance;
		bool LinesUp;
		FVector Place;
	} cases[] = {{LowPoleRecipe, LowPoleRecipe, {{1100, 300, 0}}, 2000, false, {1100, 300, 0}},
		// Below the wire, if the player holds the key for guidelines
		{LowPoleRecipe, LowPoleRecipe, {{1100, 300, 0}}, 2000, true, {1100, 0, 0}},
		{LowPoleRecipe, SocketRecipe, {{990, 300, 200}, wall, {-1, 0, 0}}, 2000, false, {1000, 300, 200}},
		{MastRecipe, MastRecipe, {{9000, 2000, 0}}, 20000, false, {9000, 2000, 0}}};
	for (const auto& test : cases)
	{
		SCOPED_TRACE(testing::Message() << FString(test.New) << test.LinesUp);
		AQPBuildablePowerPole* const ends[] = {
			Place(test.Ends, FVector(0, 0, Hill)), Place(test.Ends, FVector(test.Distance, 0, Hill))};
		AQPBuildableWire* const wire = Join(ends[0], ends[1]);
		AQPHologram* const hologram = Bench.HoldRecipe(test.New);
		Bench.AimAt(*hologram, GetMiddle(wire), wire);
		EXPECT_FALSE(Bench.Click(*hologram));
		EXPECT_EQ(hologram->GetBuildGunRangeOverride(), test.New == MastRecipe ? 30000 : -1);
		// The player looks at the sky for a moment.
		hologram->OnInvalidHitResult();
		hologram->SetSnapToGuideLines(test.LinesUp);
		Bench.AimAtSide(*hologram, test.Aim);
		EXPECT_TRUE(Bench.Click(*hologram));
		Children.Empty();
		AQPBuildablePowerPole* const pole = Bench.Construct<AQPBuildablePowerPole>(*hologram, Children);
		ASSERT_TRUE(pole);
		EXPECT_TRUE(pole->GetActorLocation().Equals(test.Place, 1)) << pole->GetActorLocation();
		EXPECT_TRUE(pole->GetActorForwardVector().Equals(FVector(-1, 0, 0), 0.01)) << "along the wire, or out of the wall";
		TArray<UQPCircuitConnectionComponent*> partners;
		FindPort(pole, EPowerConnectionType::PCT_PowerTower)->GetConnections(partners);
		EXPECT_THAT(std::vector(partners.begin(), partners.end()),
			testing::UnorderedElementsAre(FindPort(ends[0], EPowerConnectionType::PCT_PowerTower),
				FindPort(ends[1], EPowerConnectionType::PCT_PowerTower)));
		for (AActor* const child : Children)
		{
			IQPDismantleInterface::Execute_Dismantle(child);
		}
		for (AQPBuildablePowerPole* const old : {pole, ends[0], ends[1]})
		{
			old->Destroy();
		}
	}

	AQPBuildableWire* const far = Join(Place(MastRecipe, FVector(0, 5000, 0)), Place(MastRecipe, FVector(3000, 5000, 0)));
	AQPHologram* const low = Bench.HoldRecipe(LowPoleRecipe);
	Bench.AimAt(*low, GetMiddle(far), far);
	EXPECT_FALSE(Bench.CanStand(*low)) << "a low pole cannot hold the wires of masts";
	AQPBuildable* const pole = Place(LowPoleRecipe, FVector(0, 8000, 0));
	AQPHologram* const mast = Bench.HoldRecipe(MastRecipe);
	Bench.AimAt(*mast, pole->GetActorLocation(), pole);
	EXPECT_FALSE(mast->GetUpgradedActor()) << "a mast cannot hold the wires of poles";
}

/** The content may lack a recipe for the new wires. Altered clients may send fewer or more parts than the two wires. */
TEST_F(PowerPoles, ReplaceAWireOnlyByTwoNewOnes)
{
	const FContentFolder content(TEXT("/Poles/"));
	content.Write(TEXT("Poles.json"), R"({
		"Build_Plain": { "parent": "/Game/Power/Build_LowPole", "mHologramClass": "QPPowerPoleHologram" },
		"Desc_Plain": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_Plain" },
		"Recipe_Plain": { "parent": "/Game/Recipes/Recipe_Build", "mProduct": [{ "ItemClass": "Desc_Plain", "Amount": 1 }] }
	})");
	AQPBuildableWire* const wire = Join(Place(LowPoleRecipe, FVector::ZeroVector), Place(LowPoleRecipe, FVector(2000, 0, 0)));
	AQPHologram* const plain = Bench.HoldRecipe(TEXT("/Poles/Recipe_Plain"));
	Bench.AimAt(*plain, GetMiddle(wire), wire);
	EXPECT_FALSE(Bench.CanStand(*plain));
	plain->Destroy();

	for (const int32 numParts : {1, 2, 3})
	{
		AQPHologram* const hologram = Bench.HoldRecipe(LowPoleRecipe);
		Bench.AimAt(*hologram, GetMiddle(wire), wire);
		EXPECT_FALSE(Bench.Click(*hologram));
		Bench.AimAt(*hologram, FVector(1000, 0, 0));
		hologram->GetHologramChildren()[0]->SetDisabled(numParts == 1);
		if (numParts == 3)
		{
			AQPHologram::SpawnChildHologramFromRecipe(
				hologram, TEXT("More"), FLinesBench::LoadRecipe(LowPoleRecipe), Bench.Holder, FVector(0, 3000, 0));
		}
		const AQPHologram* const servers = Bench.Read(Bench.Write(*hologram), hologram->GetRecipe());
		ASSERT_TRUE(servers);
		EXPECT_EQ(Bench.CanStand(*servers), numParts == 2) << numParts << Bench.GetReasons(*servers);
	}
}

TEST_F(PowerPoles, StayConnectedWhenTheWireTypeChanges)
{
	AQPBuildablePowerPole* const ends[] = {Place(LowPoleRecipe, FVector::ZeroVector), Place(LowPoleRecipe, FVector(2000, 0, 0))};
	AQPBuildableWire* const wire = Join(ends[0], ends[1]);
	AQPHologram* const hologram = Bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildBlackPowerLine"));
	Bench.AimAt(*hologram, GetMiddle(wire), wire);
	EXPECT_EQ(hologram->GetUpgradedActor(), wire);
	EXPECT_NEAR(GetShownWires(*hologram).Length, 2000, 20);
	Bench.AimAt(*hologram, FVector(0, 3000, 0));
	EXPECT_FALSE(hologram->GetUpgradedActor());
	EXPECT_EQ(GetShownWires(*hologram).Count, 0);
	EXPECT_FALSE(Bench.CanStand(*hologram)) << "there is nothing to connect";
	Bench.AimAt(*hologram, GetMiddle(wire), wire);
	EXPECT_TRUE(Bench.Click(*hologram));
	AQPBuildableWire* const black = Bench.Construct<AQPBuildableWire>(*hologram, Children);
	ASSERT_TRUE(black);
	EXPECT_TRUE(Children.IsEmpty());
	EXPECT_EQ(black->GetConnection(0), ends[0]->GetPowerConnection(0));
	EXPECT_EQ(black->GetConnection(1), ends[1]->GetPowerConnection(0));
}

/** Ann has fastened the first end of a wire. Meanwhile, Bob replaces this pole by a higher one. */
TEST_F(PowerPoles, ReplacingOneKeepsAnotherPlayersUnfinishedWire)
{
	AQPBuildablePowerPole* const old = Place(LowPoleRecipe, FVector::ZeroVector);
	AQPBuildablePowerPole* const other = Place(LowPoleRecipe, FVector(1000, 0, 0));
	const FVector top(0, 0, 400);
	AQPHologram* const wire = Bench.HoldRecipe(WireRecipe);
	Bench.AimAt(*wire, top, old);
	EXPECT_FALSE(Bench.Click(*wire));
	AQPHologram* const higher = Bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildHighPole"));
	Bench.AimAt(*higher, top, old);
	EXPECT_TRUE(Bench.Click(*higher));
	AQPBuildablePowerPole* const replacement = Bench.Construct<AQPBuildablePowerPole>(*higher, Children);
	IQPDismantleInterface::Execute_Upgrade(old, replacement);
	IQPDismantleInterface::Execute_Dismantle(old);
	Bench.AimAt(*wire, other->GetActorLocation() + top, other);
	EXPECT_TRUE(Bench.CanStand(*wire)) << Bench.GetReasons(*wire);
	const AQPBuildableWire* const built = Bench.Construct<AQPBuildableWire>(*wire, Children);
	ASSERT_TRUE(built && built->GetConnection(0));
	EXPECT_EQ(built->GetConnection(0)->GetOwner(), replacement);
}

/** A wire that ends at a free place is built with a new pole. */
TEST_F(PowerPoles, NewPolesMatchTheFirstPoleOfTheirWire)
{
	Bench.ChooseMode(TEXT("Building/Mode_One"));
	AQPBuildable* const wall = Bench.Place(TEXT("/Game/Building/Recipe_HallWall"), FTransform(FVector(1000, 900, 0)));
	const FLinesBench::FAim onWall = {{990, 900, 200}, wall, {-1, 0, 0}};
	AQPBuildable* const beam = Bench.Place(TEXT("/Game/Building/Recipe_Beam"), FTransform(FVector(500, -600, 300)));
	const struct
	{
		const TCHAR* First;
		FLinesBench::FAim Aim;
		int32 Turns;
		const TCHAR* Second;
		double Yaw;
	} cases[] = {{LowPoleRecipe, {{1000, 0, 0}}, 0, LowPoleRecipe, 40}, {LowPoleRecipe, {{9000, 0, 0}}, 2, LowPoleRecipe, 60},
		{TEXT("/Game/Recipes/Recipe_BuildHighPole"), {{1000, 0, 0}}, 0, TEXT("/Game/Recipes/Recipe_BuildHighPole"), 40},
		{MastRecipe, {{20000, 0, 0}}, 0, MastRecipe, 40}, {LowPoleRecipe, onWall, 0, SocketRecipe, 180},
		{TEXT("/Game/Recipes/Recipe_BuildDoubleWallSocket"), onWall, 0, TEXT("/Game/Recipes/Recipe_BuildDoubleWallSocket"), 180},
		{SocketRecipe, {{1000, 0, 0}}, 0, LowPoleRecipe, 40},
		{LowPoleRecipe, {{700, -580, 300}, beam, {0, 1, 0}}, 0, SocketRecipe, 90}};
	for (const auto& test : cases)
	{
		SCOPED_TRACE(testing::Message() << FString(test.First) << " to " << FString(test.Second));
		AQPBuildablePowerPole* const first = Place(test.First, FVector::ZeroVector, 40);
		AQPHologram* const hologram = Bench.HoldRecipe(WireRecipe);
		Bench.AimAt(*hologram, first->GetActorLocation() + FVector(0, 0, 400), first);
		EXPECT_FALSE(Bench.Click(*hologram));
		EXPECT_EQ(hologram->GetBuildGunRangeOverride(), test.First == MastRecipe ? 30000 : -1);
		// The player changes her mind between the ground and the wall.
		Bench.AimAtSide(*hologram, test.Aim.Actor ? FLinesBench::FAim{{1000, 0, 0}} : onWall);
		Bench.AimAtSide(*hologram, test.Aim);
		hologram->Scroll(test.Turns);
		Bench.AimAtSide(*hologram, test.Aim);
		if (!test.Aim.Actor)
		{
			EXPECT_TRUE(Bench.Nudge(*hologram, FVector(0, 50, 0)));
			hologram->LockHologramPosition(false);
		}
		const FShownWires shown = GetShownWires(*hologram);
		EXPECT_TRUE(Bench.Click(*hologram));
		Children.Empty();
		AQPBuildableWire* const wire = Bench.Construct<AQPBuildableWire>(*hologram, Children);
		ASSERT_TRUE(wire && Children.Num() == 1);
		const AQPBuildablePowerPole* const second = CastChecked<AQPBuildablePowerPole>(Children[0]);
		EXPECT_EQ(shown.Count, test.First == MastRecipe ? 3 : 1);
		EXPECT_NEAR(shown.Length, FVector::Dist2D(first->GetActorLocation(), second->GetActorLocation()), 300);
		EXPECT_EQ(second->GetBuiltWithRecipe(), FLinesBench::LoadRecipe(test.Second));
		EXPECT_NEAR(FRotator::NormalizeAxis(second->GetActorRotation().Yaw - test.Yaw), 0, 0.1);
		EXPECT_EQ(wire->GetConnection(1), FindPort(second, EPowerConnectionType::PCT_PowerTower));
		IQPDismantleInterface::Execute_Dismantle(wire);
		Children[0]->Destroy();
		first->Destroy();
	}
}

TEST_F(PowerPoles, TurnInSmallerStepsThanMachinesOnAFloor)
{
	AQPBuildable* const floor = Bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(0, 0, 100)));
	const TPair<const TCHAR*, double> cases[] = {{TEXT("/Game/Conveyors/Recipe_BuildBeltPole"), 45},
		{TEXT("/Game/Recipes/Recipe_BuildPowerSwitch"), 45}, {TEXT("/Game/Conveyors/Recipe_BuildLift"), 90},
		{TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), 90}};
	for (const auto& [recipe, step] : cases)
	{
		AQPHologram* const hologram = Bench.HoldRecipe(recipe);
		Bench.AimAt(*hologram, FVector(0, 0, 150), floor);
		hologram->Scroll(1);
		Bench.AimAt(*hologram, FVector(0, 0, 150), floor);
		EXPECT_NEAR(hologram->GetActorRotation().Yaw, step, 0.1) << FString(recipe);
		hologram->Destroy();
	}
}
