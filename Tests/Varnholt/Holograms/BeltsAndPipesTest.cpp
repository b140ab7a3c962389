#include "Components/SplineComponent.h"
#include "ContentBench.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPBuildablePole.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/Logistics/QPPowerTowerHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "LinesBench.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Power/QPBuildablePowerPole.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "UObject/Property.h"

#include <gmock/gmock.h>

TEST(BeltsAndPipes, BeltRunsFromAMachineToAPoleAndOnToTheNext)
{
	FLinesBench bench;
	const AQPBuildable* const first = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
	const AQPBuildable* const second = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector(3000, 1500, 0));
	UQPFactoryConnectionComponent* const output = FindConnection(first, EFactoryConnectionDirection::FCD_OUTPUT);
	UQPFactoryConnectionComponent* const input = FindConnection(second, EFactoryConnectionDirection::FCD_INPUT);

	// The first belt ends on a pole, which is built together with it.
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
	bench.AimAt(*hologram, output->GetConnectorLocation(), output->GetOwner());
	EXPECT_FALSE(bench.Click(*hologram));
	const FVector corner(1500, 300, 0);
	bench.AimAt(*hologram, corner);
	EXPECT_FALSE(bench.Click(*hologram)) << "the height of the pole";
	bench.AimAt(*hologram, corner);
	EXPECT_TRUE(bench.Click(*hologram));
	TArray<AActor*> poles;
	const AQPBuildableConveyorBelt* const belt = bench.Construct<AQPBuildableConveyorBelt>(*hologram, poles);
	ASSERT_TRUE(belt);
	EXPECT_EQ(output->GetConnection(), belt->GetSplineConnection0());
	ASSERT_EQ(poles.Num(), 1);
	const AQPBuildablePole* const pole = Cast<AQPBuildablePole>(poles[0]);
	ASSERT_TRUE(pole);
	EXPECT_TRUE(
		pole->GetSnapConnection()->GetConnectorLocation().Equals(belt->GetSplineConnection1()->GetComponentLocation(), 1));

	// The second belt leads backwards, from the machine to the first belt.
	AQPHologram* const slower = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
	bench.AimAt(*slower, input->GetConnectorLocation(), input->GetOwner());
	EXPECT_FALSE(bench.Click(*slower));
	// The player chooses a faster belt before it is finished.
	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildFastBelt"));
	hologram->ReplaceHologram(slower, true);
	slower->Destroy();
	bench.AimAt(*hologram, belt->GetSplineConnection1()->GetComponentLocation(), const_cast<AQPBuildableConveyorBelt*>(belt));
	EXPECT_TRUE(bench.Click(*hologram));
	poles.Empty();
	const AQPBuildableConveyorBelt* const next = bench.Construct<AQPBuildableConveyorBelt>(*hologram, poles);
	ASSERT_TRUE(next);
	EXPECT_TRUE(poles.IsEmpty());
	EXPECT_EQ(input->GetConnection(), next->GetSplineConnection1());
	EXPECT_EQ(Cast<UQPFactoryConnectionComponent>(next->GetSplineConnection0())->GetConnection(), belt->GetSplineConnection1());
	EXPECT_TRUE(next->GetSplineComponent()
					->GetLocationAtSplinePoint(0, ESplineCoordinateSpace::World)
					.Equals(belt->GetSplineConnection1()->GetComponentLocation(), 1));
}

TEST(BeltsAndPipes, BeltHangsBelowACeiling)
{
	FLinesBench bench;
	const AQPBuildable* const smelter = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
	const UQPFactoryConnectionComponent* const output = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT);
	AQPBuildable* const ceiling = bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(1500, 0, 600)));
	const FVector underside = ceiling->GetActorLocation() - FVector(0, 0, 50);

	AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
	bench.AimAt(*hologram, output->GetConnectorLocation(), output->GetOwner());
	EXPECT_FALSE(bench.Click(*hologram));
	bench.AimAtSide(*hologram, {underside, ceiling, FVector::DownVector});
	EXPECT_TRUE(bench.Click(*hologram));
	TArray<AActor*> hangers;
	const AQPBuildableConveyorBelt* const belt = bench.Construct<AQPBuildableConveyorBelt>(*hologram, hangers);
	ASSERT_TRUE(belt);
	ASSERT_EQ(hangers.Num(), 1);
	const FVector end = belt->GetSplineConnection1()->GetComponentLocation();
	EXPECT_TRUE(end.Equals(underside - FVector(0, 0, 150), 1)) << end;
	EXPECT_TRUE(hangers[0]->GetActorLocation().Equals(underside, 1)) << hangers[0]->GetActorLocation();
}

TEST(BeltsAndPipes, BeltsLeadThroughWallsFromEitherSide)
{
	FLinesBench bench;
	AActor* walls[2];
	for (const int32 end : {0, 1})
	{
		walls[end] = bench.Place(TEXT("/Game/Building/Recipe_HallWall"), FTransform(FVector(end * 2000, 0, 0)));
	}
	for (const double side : {1., -1.})
	{
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
		for (AActor* const wall : walls)
		{
			bench.AimAtSide(*hologram, {wall->GetActorLocation() + FVector(side * 10, 0, 200), wall, FVector(side, 0, 0)});
			bench.Click(*hologram);
		}
		EXPECT_NEAR(hologram->FindComponentByClass<USplineComponent>()->GetSplineLength(), 2000, 20) << side;
		EXPECT_EQ(bench.GetReasons(*hologram), "");
		hologram->Destroy();
	}
}

TEST(BeltsAndPipes, BeltsCutCornersOnlyIfTheirModeSaysSo)
{
	FLinesBench bench;
	const AQPBuildable* const smelter = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
	const UQPFactoryConnectionComponent* const output = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT);
	float lengths[2];
	for (const int32 mode : {0, 1})
	{
		bench.ChooseMode(mode ? TEXT("Conveyors/Mode_BeltCorners") : TEXT("Conveyors/Mode_BeltCurved"));
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
		bench.AimAt(*hologram, output->GetConnectorLocation(), output->GetOwner());
		EXPECT_FALSE(bench.Click(*hologram));
		bench.AimAt(*hologram, FVector(2000, 1500, 0));
		EXPECT_TRUE(bench.CanStand(*hologram)) << bench.GetReasons(*hologram);
		const USplineComponent* const course = hologram->FindComponentByClass<USplineComponent>();
		lengths[mode] = course->GetSplineLength();
		const FVector arrival = course->GetDirectionAtDistanceAlongSpline(lengths[mode], ESplineCoordinateSpace::World);
		EXPECT_EQ(arrival.GetAbsMax() > 0.999, mode == 1) << arrival;
		hologram->Destroy();
	}
	EXPECT_GT(lengths[1], lengths[0] + 300);

	// There is no room for both corners, so the belt ends beside the aim. The pole stays there while the player adjusts its height, and
	// returns there when the player tries the other mode.
	AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
	bench.AimAt(*hologram, output->GetConnectorLocation(), output->GetOwner());
	EXPECT_FALSE(bench.Click(*hologram));
	const FVector aim = output->GetConnectorLocation() * FVector(1, 1, 0) + FVector(1000, 240, 0);
	bench.AimAt(*hologram, aim);
	const AQPHologram* const pole = hologram->FindChildHologramByName(TEXT("Pole1"));
	const FVector place = pole->GetActorLocation();
	EXPECT_FALSE(bench.Click(*hologram));
	for (int32 frame = 0; frame < 8; ++frame)
	{
		bench.ChooseMode(frame / 2 % 2 ? TEXT("Conveyors/Mode_BeltCorners") : TEXT("Conveyors/Mode_BeltCurved"));
		bench.AimAt(*hologram, aim);
	}
	EXPECT_TRUE(pole->GetActorLocation().Equals(place, 1)) << pole->GetActorLocation() - place;
}

TEST(BeltsAndPipes, BeltIsNotConnectedToADistantPort)
{
	FLinesBench bench;
	const AQPBuildable* const near = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
	const AQPBuildable* const far = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector(0, 9000, 0));
	const UQPFactoryConnectionComponent* const output = FindConnection(near, EFactoryConnectionDirection::FCD_OUTPUT);
	UQPFactoryConnectionComponent* const input = FindConnection(far, EFactoryConnectionDirection::FCD_INPUT);
	AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
	bench.AimAt(*hologram, output->GetConnectorLocation(), output->GetOwner());
	bench.Click(*hologram);
	bench.AimAt(*hologram, FVector(1500, 0, 0));
	bench.Click(*hologram);
	EXPECT_TRUE(bench.Click(*hologram));

	// An altered client claims this connection.
	const FObjectProperty* const partners =
		FindFProperty<FObjectProperty>(hologram->GetClass(), TEXT("mSnappedConnectionComponents"));
	partners->SetObjectPropertyValue(partners->ContainerPtrToValuePtr<void>(hologram, 1), input);
	TArray<AActor*> poles;
	EXPECT_TRUE(bench.Construct<AQPBuildableConveyorBelt>(*hologram, poles));
	EXPECT_TRUE(output->IsConnected());
	EXPECT_FALSE(input->IsConnected());
}

TEST(BeltsAndPipes, BeltReplacesASlowerOneAndExplainsRefusals)
{
	FLinesBench bench;
	const AQPBuildable* const smelter = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
	UQPFactoryConnectionComponent* const output = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT);
	const auto layTo = [&](const TCHAR* recipe, const FVector& end)
	{
		AQPHologram* const hologram = bench.HoldRecipe(recipe);
		bench.AimAt(*hologram, output->GetConnectorLocation(), output->GetOwner());
		EXPECT_FALSE(bench.Click(*hologram));
		bench.AimAt(*hologram, end);
		return hologram;
	};
	const struct
	{
		FVector End;
		UClass* Reason;
	} refused[] = {
		{FVector(6500, 0, 0), UQPCDConveyorTooLong::StaticClass()},
		{FVector(290, 0, 0), UQPCDConveyorTooShort::StaticClass()},
		{FVector(1000, 0, 1500), UQPCDConveyorTooSteep::StaticClass()},
		{FVector(1000, 0, -1500), UQPCDConveyorTooSteep::StaticClass()},
	};
	for (const auto& [end, reason] : refused)
	{
		AQPHologram* const hologram = layTo(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"), end);
		EXPECT_FALSE(hologram->CanConstruct());
		EXPECT_NE(FLinesBench::GetReasons(*hologram).find(testing::PrintToString(reason->GetName())), std::string::npos)
			<< FLinesBench::GetReasons(*hologram);
		hologram->Destroy();
	}

	AQPHologram* hologram = layTo(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"), FVector(2000, 0, 0));
	bench.Click(*hologram);
	EXPECT_TRUE(bench.Click(*hologram));
	TArray<AActor*> poles;
	AQPBuildableConveyorBelt* const slow = bench.Construct<AQPBuildableConveyorBelt>(*hologram, poles);
	ASSERT_TRUE(slow);

	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
	bench.AimAt(*hologram, slow->GetActorLocation() + FVector(700, 0, 0), slow);
	EXPECT_FALSE(hologram->IsUpgrade()) << "of the same kind";
	hologram->Destroy();
	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildFastBelt"));
	bench.AimAt(*hologram, slow->GetActorLocation() + FVector(700, 0, 0), slow);
	EXPECT_EQ(hologram->GetUpgradedActor(), slow);
	EXPECT_TRUE(bench.Click(*hologram));
	const AQPBuildableConveyorBelt* const fast = bench.Construct<AQPBuildableConveyorBelt>(*hologram, poles);
	ASSERT_TRUE(fast);
	EXPECT_EQ(output->GetConnection(), fast->GetSplineConnection0());
	EXPECT_NEAR(fast->GetLength(), slow->GetLength(), 1);

	// A splitter continues the belt at its free end.
	slow->Destroy();
	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSplitter"));
	bench.AimAt(*hologram, fast->GetConnection1()->GetConnectorLocation() + FVector(20, 0, 0));
	EXPECT_TRUE(bench.Click(*hologram));
	const AQPBuildable* const splitter = bench.Construct<AQPBuildable>(*hologram, poles);
	ASSERT_TRUE(splitter && fast->GetConnection1()->GetConnection());
	EXPECT_EQ(fast->GetConnection1()->GetConnection()->GetOwner(), splitter);
}

TEST(BeltsAndPipes, AreNotBuiltWhereSomebodyElseWasFaster)
{
	for (int32 kind = 0; kind < 7; ++kind)
	{
		FLinesBench bench;
		TArray<AActor*> built;
		const auto build = [&](const TCHAR* recipe, const FVector& place)
		{ return bench.Build(*FString::Printf(TEXT("/Game/%s"), recipe), place); };
		const auto hold = [&](const TCHAR* recipe, const TArray<FLinesBench::FAim>& clicks)
		{ return bench.Draw(*FString::Printf(TEXT("/Game/%s"), recipe), clicks); };
		AQPBuildable* const first = build(TEXT("Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
		AQPBuildable* const second = build(TEXT("Recipes/Recipe_BuildSmallSmelter"), FVector(3000, 0, 0));
		const FVector output = FindConnection(first, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation();
		const FVector input = FindConnection(second, EFactoryConnectionDirection::FCD_INPUT)->GetConnectorLocation();
		const FVector top(0, 0, 300);
		const auto holdBelt = [&] { return hold(TEXT("Conveyors/Recipe_BuildSlowBelt"), {{output, first}, {input, second}}); };
		const auto holdWire = [&] {
			return hold(TEXT("Recipes/Recipe_BuildPowerLine"), {{top, first}, {second->GetActorLocation() + top, second}});
		};
		AActor* const belt = kind == 2 ? bench.Construct<AActor>(*holdBelt(), built) : nullptr;
		const FVector freeEnd = output + FVector(1000, 0, 0);
		AQPBuildable* const pole = build(TEXT("Conveyors/Recipe_BuildBeltPole"), FVector(0, 3000, 0));
		if (kind == 5)
		{
			const FVector foot = freeEnd * FVector(1, 1, 0);
			bench.Construct<AActor>(*hold(TEXT("Conveyors/Recipe_BuildSlowBelt"), {{output, first}, {foot}, {foot}}), built);
		}
		AQPBuildableWire* const wire = kind == 4 ? bench.Construct<AQPBuildableWire>(*holdWire(), built) : nullptr;
		const auto holdOne = [&]
		{
			switch (kind)
			{
			case 0:
				return holdBelt();
			case 1:
				return hold(TEXT("Conveyors/Recipe_BuildLift"), {{output, first}, {output + FVector(0, 0, 800)}});
			case 2:
				return hold(TEXT("Conveyors/Recipe_BuildSplitter"), {{(output + input) / 2, belt}});
			case 3:
				return holdWire();
			case 5:
				return hold(TEXT("Conveyors/Recipe_BuildSplitter"), {{freeEnd + FVector(20, 0, 0)}});
			case 6:
				// Both belts begin on the same side of the pole.
				return hold(TEXT("Conveyors/Recipe_BuildSlowBelt"),
					{{FVector(20, 3000, 100), pole}, {FVector(2000, 3000, 0)}, {FVector(2000, 3000, 0)}});
			default:
				const FVector middle = (wire->GetConnectionLocation(0) + wire->GetConnectionLocation(1)) / 2;
				return hold(TEXT("Recipes/Recipe_BuildLowPole"), {{middle, wire}, {FVector(middle.X, 500, 0)}});
			}
		};
		AQPHologram* const slow = holdOne();
		const TArray<uint8> message = FHologramBench::Write(*slow);
		EXPECT_TRUE(bench.Construct<AActor>(*holdOne(), built)) << kind;
		const AQPHologram* const servers = bench.Read(message, slow->GetRecipe());
		const std::string reasons = servers ? FLinesBench::GetReasons(*servers) : "none";
		EXPECT_NE(reasons.find(kind == 3 ? "WireTooManyConnections" : "InvalidPlacement"), std::string::npos) << kind << reasons;
	}
}

TEST(BeltsAndPipes, AreNotBuiltToWhatSomebodyElseHasJustDismantled)
{
	FLinesBench bench;
	AQPBuildable* const machine = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
	AQPBuildable* const pole = bench.Build(TEXT("/Game/Conveyors/Recipe_BuildBeltPole"), FVector(0, 3000, 0));
	AQPBuildable* const hole = bench.AddHole(FVector(0, 6000, 1000), TEXT("/Game/Building/Recipe_LiftHole"));
	const FVector output = FindConnection(machine, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation();
	const FVector far(2000, 0, 0);
	const struct
	{
		const TCHAR* Recipe;
		AQPBuildable* Gone;
		TArray<FLinesBench::FAim> Clicks;
	} cases[] = {
		{TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"), machine, {{output, machine}, {far}, {far}}},
		{TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"), pole, {{FVector(20, 3000, 100), pole}, {far}, {far}}},
		{TEXT("/Game/Conveyors/Recipe_BuildLift"), hole,
			{{hole->GetActorLocation() + FVector(0, 0, 60), hole}, {hole->GetActorLocation() + FVector(0, 0, 800)}}},
	};
	for (const auto& [recipe, gone, clicks] : cases)
	{
		AQPHologram* const slow = bench.Draw(recipe, clicks);
		const TArray<uint8> message = FHologramBench::Write(*slow);
		IQPDismantleInterface::Execute_Dismantle(gone);
		EXPECT_TRUE(IsRefusedFor(*bench.Read(message, slow->GetRecipe()), UQPCDInvalidPlacement::StaticClass()))
			<< gone->GetName();
	}
}

/** Returns true if one end of the belt, lift, pipe or tube is connected to the other building. */
static bool IsJoined(const AActor& line, const AActor* other)
{
	bool isJoined = false;
	const auto check = [&](const auto* connection)
	{ isJoined |= connection->GetConnection() && connection->GetConnection()->GetOwner() == other; };
	line.ForEachComponent<UQPFactoryConnectionComponent>(false, check);
	line.ForEachComponent<UQPPipeConnectionComponentBase>(false, check);
	return isJoined;
}

/** Two players build to the same support or hole. The second line may be in progress, or already on its way to the server. */
TEST(BeltsAndPipes, AreJoinedToThoseThatOthersBuildToTheSamePlace)
{
	const struct
	{
		const TCHAR* Line;
		const TCHAR* Support;
		/** Offset of the player's aim from the middle between the two lines */
		FVector Side;
		FVector Middle;
		FVector End;
	} cases[] = {
		{TEXT("Conveyors/Recipe_BuildSlowBelt"), TEXT("Conveyors/Recipe_BuildBeltPole"), {-20, 0, 0}, {0, 0, 100}, {-2000, 0, 0}},
		{TEXT("Pipes/Recipe_BuildPipe"), TEXT("Pipes/Recipe_BuildPipeStand"), {-20, 0, 0}, {0, 0, 175}, {-2000, 0, 0}},
		{TEXT("Pipes/Recipe_BuildTube"), TEXT("Pipes/Recipe_BuildTubeStand"), {-20, 0, 0}, {0, 0, 175}, {-2000, 0, 0}},
		{TEXT("Pipes/Recipe_BuildPipe"), nullptr, {0, 0, 60}, {0, 0, 1000}, {-2000, 0, 1050}},
	};
	for (const auto& place : cases)
	{
		for (const bool isOnItsWay : {false, true})
		{
			SCOPED_TRACE(testing::Message() << FString(place.Line) << (place.Support ? " at a support" : " in a hole")
											<< (isOnItsWay ? ", on its way" : ""));
			FLinesBench bench;
			const FString recipe = FString(TEXT("/Game/")) + place.Line;
			AQPBuildable* const between = place.Support ? bench.Place(*(FString(TEXT("/Game/")) + place.Support), FTransform())
														: bench.AddHole(place.Middle);
			bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(-2000, 0, 1000)));
			TArray<AActor*> poles;
			const AActor* other = nullptr;
			const auto buildOther = [&]
			{
				const FVector start(2000, 0, 0);
				other = bench.Construct<AActor>(
					*bench.Draw(*recipe, {{start}, {start}, {place.Middle - place.Side, between}}), poles);
			};
			AQPHologram* const own = bench.HoldRecipe(*recipe);
			for (const FLinesBench::FAim& aim : {FLinesBench::FAim{place.Middle + place.Side, between}, {place.End}, {place.End}})
			{
				bench.AimAtSide(*own, aim);
				bench.Click(*own);
				if (!other && !isOnItsWay)
				{
					buildOther();
				}
			}
			const TArray<uint8> message = FHologramBench::Write(*own);
			if (isOnItsWay)
			{
				buildOther();
			}
			AQPHologram* const servers = bench.Read(message, own->GetRecipe());
			EXPECT_EQ(bench.GetReasons(*servers), "");
			const AActor* const built = servers->Construct(poles, FNetConstructionID());
			EXPECT_TRUE(IsJoined(*built, other));
		}
	}
}

/** A player has begun at the free end of a line, and another player replaces this line. */
TEST(BeltsAndPipes, ConnectToALineThatAnotherPlayerReplaces)
{
	const struct
	{
		const TCHAR* Line;
		const TCHAR* Better;
		const TCHAR* Next;
		FVector End;
	} cases[] = {
		{TEXT("Conveyors/Recipe_BuildSlowBelt"), TEXT("Conveyors/Recipe_BuildFastBelt"), TEXT("Conveyors/Recipe_BuildSlowBelt"),
			{-1500, 0, 0}},
		{TEXT("Conveyors/Recipe_BuildSlowBelt"), TEXT("Conveyors/Recipe_BuildFastBelt"), TEXT("Conveyors/Recipe_BuildLift"),
			{0, 0, 900}},
		{TEXT("Pipes/Recipe_BuildPipe"), TEXT("Pipes/Recipe_BuildWidePipe"), TEXT("Pipes/Recipe_BuildPipe"), {-1500, 0, 0}},
	};
	for (const auto& [line, better, next, farEnd] : cases)
	{
		SCOPED_TRACE(testing::Message() << FString(next) << " at " << FString(line));
		FLinesBench bench;
		const auto hold = [&bench](const TCHAR* recipe) { return bench.HoldRecipe(*(FString(TEXT("/Game/")) + recipe)); };
		TArray<AActor*> poles;
		const FVector start(2000, 0, 0);
		AActor* const old = bench.Construct<AActor>(
			*bench.Draw(*(FString(TEXT("/Game/")) + line), {{start}, {start}, {FVector::ZeroVector}, {FVector::ZeroVector}}),
			poles);
		const USplineComponent* const course = old->FindComponentByClass<USplineComponent>();
		const FVector end = course->GetLocationAtDistanceAlongSpline(course->GetSplineLength(), ESplineCoordinateSpace::World);

		AQPHologram* const own = hold(next);
		bench.AimAt(*own, end, old);
		EXPECT_FALSE(bench.Click(*own));
		AQPHologram* const others = hold(better);
		bench.AimAt(*others, end + FVector(1000, 0, 0), old);
		EXPECT_TRUE(bench.Click(*others));
		AActor* const replacement = bench.Construct<AActor>(*others, poles);
		IQPDismantleInterface::Execute_Upgrade(old, replacement);
		IQPDismantleInterface::Execute_Dismantle(old);
		if (farEnd.Z == 0)
		{
			// The player looks into the sky until the old line no longer exists. Only previews of lifts are not hidden then.
			const TWeakObjectPtr<AActor> gone = old;
			EXPECT_TRUE(bench.World.StepUntil(
				[&]
				{
					own->OnInvalidHitResult();
					return !gone.IsValid();
				}));
		}

		bench.AimAt(*own, farEnd);
		EXPECT_TRUE(bench.CanStand(*own)) << bench.GetReasons(*own);
		const AActor* const built = bench.Construct<AActor>(*own, poles);
		ASSERT_TRUE(built);
		EXPECT_TRUE(IsJoined(*built, replacement));
	}
}

TEST(BeltsAndPipes, RefundExactlyWhatTheyCost)
{
	FLinesBench bench;
	const struct
	{
		const TCHAR* Recipe;
		TArray<FVector> Clicks;
	} lines[] = {
		{TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"), {{0, 0, 0}, {0, 0, 0}, {-2000, 0, 0}, {-2000, 0, 0}}},
		{TEXT("/Game/Pipes/Recipe_BuildPipe"), {{0, 2000, 0}, {0, 2000, 0}, {-2000, 2000, 0}, {-2000, 2000, 0}}},
		{TEXT("/Game/Conveyors/Recipe_BuildLift"), {{0, 4000, 0}, {0, 4000, 1200}}},
	};
	for (const auto& [recipe, clicks] : lines)
	{
		AQPHologram* const hologram = bench.HoldRecipe(recipe);
		bool isFinished = false;
		for (const FVector& place : clicks)
		{
			bench.AimAt(*hologram, place);
			isFinished = bench.Click(*hologram);
		}
		EXPECT_TRUE(isFinished);
		int32 price = 0;
		for (const FItemAmount& item : hologram->GetCost(false))
		{
			price += item.Amount;
		}
		TArray<AActor*> supports;
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(bench.Construct<AQPBuildable>(*hologram, supports), refund, false);
		EXPECT_GE(price, 5);
		for (const FInventoryStack& stack : refund)
		{
			price -= stack.NumItems;
		}
		EXPECT_EQ(price, 0) << testing::PrintToString(FString(recipe));
	}
}

TEST(BeltsAndPipes, PlayersAreToldWhyNothingCanBeJoinedThere)
{
	FLinesBench bench;
	const auto expectRefused =
		[&](const TCHAR* recipe, const TArray<AActor*>& aims, const TArray<FVector>& places, UClass* reason)
	{
		AQPHologram* const hologram = bench.HoldRecipe(recipe);
		for (int32 click = 0; click < aims.Num(); ++click)
		{
			bench.AimAt(*hologram, places[click], aims[click]);
			if (click + 1 < aims.Num())
			{
				bench.Click(*hologram);
			}
		}
		const std::string reasons = FLinesBench::GetReasons(*hologram);
		EXPECT_NE(reasons.find(testing::PrintToString(reason->GetName())), std::string::npos) << reason->GetName() << reasons;
		hologram->Destroy();
	};
	const TCHAR* const wire = TEXT("/Game/Recipes/Recipe_BuildPowerLine");
	AQPBuildable* const smelter = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
	AQPBuildable* const pole = bench.Build(TEXT("/Game/Recipes/Recipe_BuildLowPole"), FVector(1500, 0, 0));
	AQPBuildable* const next = bench.Build(TEXT("/Game/Recipes/Recipe_BuildLowPole"), FVector(1500, 1000, 0));
	AQPBuildable* const far = bench.Build(TEXT("/Game/Recipes/Recipe_BuildLowPole"), FVector(12000, 0, 0));
	const FVector top(0, 0, 300);
	const auto getTop = [&top](const AActor* building) { return building->GetActorLocation() + top; };
	for (AActor* const start : {smelter, next})
	{
		AQPHologram* const hologram = bench.HoldRecipe(wire);
		bench.AimAt(*hologram, getTop(start), start);
		bench.Click(*hologram);
		bench.AimAt(*hologram, getTop(pole), pole);
		EXPECT_TRUE(bench.Click(*hologram));
		TArray<AActor*> children;
		EXPECT_TRUE(bench.Construct<AQPBuildableWire>(*hologram, children));
	}
	expectRefused(wire, {smelter}, {getTop(smelter)}, UQPCDWireTooManyConnections::StaticClass());
	expectRefused(wire, {next, smelter}, {getTop(next), getTop(smelter)}, UQPCDWireTooManyConnections::StaticClass());
	expectRefused(wire, {next, pole}, {getTop(next), getTop(pole)}, UQPCDWireConnectionAlreadyExists::StaticClass());
	expectRefused(wire, {pole, far}, {getTop(pole), getTop(far)}, UQPCDWireTooLong::StaticClass());
	const FTransform ends[] = {FTransform(FVector(0, 5000, 0)), FTransform(FVector(31000, 5000, 0))};
	AQPBuildable* const masts[] = {bench.Place(TEXT("/Game/Recipes/Recipe_BuildPowerMast"), ends[0]),
		bench.Place(TEXT("/Game/Recipes/Recipe_BuildPowerMast"), ends[1])};
	expectRefused(wire, {masts[0], masts[1]}, {getTop(masts[0]) + top, getTop(masts[1]) + top}, UQPCDWireTooLong::StaticClass());

	// A splitter in the bend would need straight belts, and cut the corner.
	const UQPFactoryConnectionComponent* const output = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT);
	AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
	bench.AimAt(*hologram, output->GetConnectorLocation(), smelter);
	bench.Click(*hologram);
	bench.AimAt(*hologram, output->GetConnectorLocation() + FVector(600, -2000, -100));
	bench.Click(*hologram);
	EXPECT_TRUE(bench.Click(*hologram));
	TArray<AActor*> poles;
	AQPBuildableConveyorBelt* const belt = bench.Construct<AQPBuildableConveyorBelt>(*hologram, poles);
	ASSERT_TRUE(belt);
	FVector bend;
	FVector direction;
	belt->GetLocationAndDirectionAtOffset(300, bend, direction);
	expectRefused(
		TEXT("/Game/Conveyors/Recipe_BuildSplitter"), {belt}, {bend}, UQPCDConveyorAttachmentTooSharpTurn::StaticClass());
}

TEST(BeltsAndPipes, StraightOnesTakeAttachmentsThatAllowNoTurn)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Exact.json"), R"({
		"Holo_Exact": { "parent": "QPConveyorAttachmentHologram", "mMaxValidTurnAngle": 0 },
		"Build_Exact": { "parent": "/Game/Conveyors/Build_Splitter", "mHologramClass": "Holo_Exact" },
		"Desc_Exact": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_Exact" },
		"Recipe_Exact": { "parent": "/Game/Conveyors/Recipe_BuildSplitter", "mProduct": [{ "ItemClass": "Desc_Exact", "Amount": 1 }] },
		"Holo_ExactPipe": { "parent": "QPPipelineJunctionHologram", "mMaxValidTurnAngle": 0 },
		"Build_ExactPipe": { "parent": "/Game/Pipes/Build_PipeCross", "mHologramClass": "Holo_ExactPipe" },
		"Desc_ExactPipe": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_ExactPipe" },
		"Recipe_ExactPipe": { "parent": "/Game/Pipes/Recipe_BuildPipeCross", "mProduct": [{ "ItemClass": "Desc_ExactPipe", "Amount": 1 }] }
	})");
	FLinesBench bench;
	AQPBuildable* const smelter = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
	const FVector output = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation();
	// The first click on the ground places a pole, and the second one sets its height.
	const FVector beltEnd(2000, 0, 0);
	const FVector pipeEnds[] = {{0, 3000, 0}, {2000, 3000, 0}};
	const struct
	{
		const TCHAR* Line;
		TArray<FLinesBench::FAim> Clicks;
		const TCHAR* Attachment;
	} cases[] = {
		{TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"), {{output, smelter}, {beltEnd}, {beltEnd}}, TEXT("/Test/Recipe_Exact")},
		{TEXT("/Game/Pipes/Recipe_BuildPipe"), {{pipeEnds[0]}, {pipeEnds[0]}, {pipeEnds[1]}, {pipeEnds[1]}},
			TEXT("/Test/Recipe_ExactPipe")},
	};
	for (const auto& [line, clicks, attachment] : cases)
	{
		TArray<AActor*> poles;
		AQPBuildable* const built = bench.Construct<AQPBuildable>(*bench.Draw(line, clicks), poles);
		ASSERT_TRUE(built);
		AQPHologram* const hologram = bench.HoldRecipe(attachment);
		bench.AimAt(*hologram, FVector(1000, clicks.Last().Place.Y, 100), built);
		EXPECT_EQ(bench.GetReasons(*hologram), "");
		hologram->Destroy();
	}
}

TEST(BeltsAndPipes, WiresBuildTheirPoleAndCanBeSplitByAnother)
{
	FLinesBench bench;
	AQPBuildable* const smelter = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildPowerLine"));
	bench.AimAt(*hologram, smelter->GetActorLocation() + FVector(0, 0, 300), smelter);
	EXPECT_FALSE(bench.Click(*hologram));
	bench.AimAt(*hologram, smelter->GetActorLocation() + FVector(100, 100, 300), smelter);
	EXPECT_TRUE(bench.CanStand(*hologram)) << "on its own roof";
	bench.AimAt(*hologram, FVector(2000, 0, 0));
	EXPECT_TRUE(bench.Click(*hologram));
	EXPECT_EQ(hologram->GetBaseCostMultiplier(), 20);
	TArray<AActor*> built;
	AQPBuildableWire* const wire = bench.Construct<AQPBuildableWire>(*hologram, built);
	ASSERT_TRUE(wire);
	ASSERT_EQ(built.Num(), 1);
	AQPBuildablePowerPole* const far = Cast<AQPBuildablePowerPole>(built[0]);
	ASSERT_TRUE(far);
	EXPECT_TRUE(far->GetActorLocation().Equals(FVector(2000, 0, 0), 1));
	const UQPCircuitConnectionComponent* const start = wire->GetConnection(0);
	EXPECT_EQ(start->GetOwner(), smelter);
	EXPECT_EQ(wire->GetConnection(1), far->GetPowerConnection(0));

	// The pole goes into the middle of the wire, and from there to the ground beside it.
	hologram = bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildLowPole"));
	const FVector middle = (wire->GetConnectionLocation(0) + wire->GetConnectionLocation(1)) / 2;
	AQPHologram* const friends = bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildLowPole"));
	for (AQPHologram* const each : {hologram, friends})
	{
		bench.AimAt(*each, middle, wire);
		EXPECT_FALSE(bench.Click(*each));
	}
	AQPHologram* const canceled = bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildLowPole"));
	bench.AimAt(*canceled, middle, wire);
	bench.Click(*canceled);
	EXPECT_FALSE(wire->GetActorEnableCollision());
	canceled->Destroy();
	EXPECT_TRUE(wire->GetActorEnableCollision()) << "it can be aimed at again";
	bench.AimAt(*hologram, FVector(1000, 500, 0));
	EXPECT_TRUE(bench.Click(*hologram));
	built.Empty();
	AQPBuildablePowerPole* const pole = bench.Construct<AQPBuildablePowerPole>(*hologram, built);
	ASSERT_TRUE(pole);
	EXPECT_EQ(built.Num(), 2);
	TArray<UQPCircuitConnectionComponent*> partners;
	pole->GetPowerConnection(0)->GetConnections(partners);
	EXPECT_THAT(std::vector(partners.begin(), partners.end()), testing::UnorderedElementsAre(start, far->GetPowerConnection(0)));
	EXPECT_EQ(far->GetPowerConnection(0)->GetNumConnections(), 1);

	// A wire from the top of a mast adds another mast at its end, unless the mast's preview does not support wires.
	AQPBuildable* const mast = bench.Build(TEXT("/Game/Recipes/Recipe_BuildPowerMast"), FVector(0, 3000, 0));
	AQPBuildable* const defaults = mast->GetClass()->GetDefaultObject<AQPBuildable>();
	const auto findPole = [&](double height)
	{
		hologram = bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildPowerLine"));
		bench.AimAt(*hologram, mast->GetActorLocation() + FVector(0, 0, height), mast);
		EXPECT_FALSE(bench.Click(*hologram));
		return hologram->FindChildHologramByName(TEXT("Pole"))->GetBuildClass();
	};
	EXPECT_EQ(findPole(650), mast->GetClass());
	EXPECT_EQ(findPole(350), mast->GetClass()) << "players look at the middle of a mast";
	EXPECT_NE(findPole(100), mast->GetClass());
	const TGuardValue<TSubclassOf<AQPHologram>> preview(defaults->mHologramClass, AQPPowerTowerHologram::StaticClass());
	EXPECT_NE(findPole(650), mast->GetClass());

	// The first pole has divided the wire, which will be removed soon. The friend can still build the second pole.
	bench.AimAt(*friends, FVector(1000, -500, 0));
	EXPECT_TRUE(bench.CanStand(*friends));
}

TEST(BeltsAndPipes, AreTurnedByTheMouseWheelAtBothEnds)
{
	const TCHAR* const belt = TEXT("/Game/Conveyors/Recipe_BuildSlowBelt");
	const TCHAR* const pipe = TEXT("/Game/Pipes/Recipe_BuildPipe");
	const struct
	{
		const TCHAR* Recipe;
		/** Index of the click before which the player turns the wheel. Each end needs two clicks: for its place and for its height. */
		int32 Click;
		double Yaw;
		float Tilt;
	} cases[] = {{belt, 0, 30, 0}, {belt, 2, -150, 0}, {pipe, 0, 30, 0}, {pipe, 1, 0, 67.5f}, {pipe, 2, -150, 0}};
	FLinesBench bench;
	FVector start(0, 0, 0);
	for (const auto& test : cases)
	{
		SCOPED_TRACE(testing::PrintToString(FString(test.Recipe)) + " " + std::to_string(test.Click));
		start.Y += 1000;
		AQPHologram* const hologram = bench.HoldRecipe(test.Recipe);
		for (int32 click = 0; click < 4; ++click)
		{
			const FVector place = start - FVector(click / 2 * 2000, 0, 0);
			bench.AimAt(*hologram, place);
			if (click == test.Click)
			{
				hologram->Scroll(3);
				bench.AimAt(*hologram, place);
			}
			bench.Click(*hologram);
		}
		TArray<AActor*> supports;
		EXPECT_TRUE(bench.Construct<AQPBuildable>(*hologram, supports));
		ASSERT_EQ(supports.Num(), 2);
		const AActor* const turned = supports[test.Click / 2];
		EXPECT_NEAR(turned->GetActorRotation().Yaw, test.Yaw, 0.1);
		const AQPBuildablePipelineSupport* const stand = Cast<AQPBuildablePipelineSupport>(turned);
		EXPECT_EQ(stand ? stand->GetVerticalAngle() : 0, test.Tilt);
	}
}

TEST(BeltsAndPipes, PipeStandsTiltTowardTheAim)
{
	FLinesBench bench;
	FVector place(0, 0, 0);
	for (const double aside : {-40, 40})
	{
		place.Y += 1000;
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeStand"));
		bench.AimAt(*hologram, place);
		EXPECT_FALSE(bench.Click(*hologram));
		hologram->SetSnapToGuideLines(true);
		bench.AimAt(*hologram, place + FVector(0, aside, 0));
		TArray<AActor*> children;
		const AQPBuildablePipelineSupport* const stand = bench.Construct<AQPBuildablePipelineSupport>(*hologram, children);
		ASSERT_TRUE(stand);
		EXPECT_LT(stand->GetVerticalAngle() * aside, 0);
	}
}

TEST(BeltsAndPipes, LiftsConnectToMachinesAndAcceptSplitters)
{
	FLinesBench bench;
	const AQPBuildable* const smelter = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FVector::ZeroVector);
	UQPFactoryConnectionComponent* const output = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT);
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildLift"));
	bench.AimAt(*hologram, output->GetConnectorLocation(), output->GetOwner());
	EXPECT_FALSE(bench.Click(*hologram));
	// The upper end points away from the machine.
	hologram->SetScrollRotateValue(180);
	bench.AimAt(*hologram, hologram->GetActorLocation() + FVector(0, 0, 620));
	EXPECT_TRUE(bench.Click(*hologram));
	TArray<AActor*> children;
	AQPBuildableConveyorLift* const lift = bench.Construct<AQPBuildableConveyorLift>(*hologram, children);
	ASSERT_TRUE(lift);
	EXPECT_EQ(lift->GetTopTransform().GetTranslation().Z, 600);
	EXPECT_EQ(output->GetConnection(), lift->GetConnection0());
	EXPECT_FALSE(lift->GetIsReversed());

	// At the upper end, a belt with items continues the line.
	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
	bench.AimAt(*hologram, lift->GetConnection1()->GetConnectorLocation(), lift);
	EXPECT_FALSE(bench.Click(*hologram));
	const FVector end(3500, 0, lift->GetConnection1()->GetConnectorLocation().Z - 100);
	AQPBuildable* const floor = bench.Build(TEXT("/Game/Building/Recipe_HallFloor"), end - FVector(0, 0, 50));
	bench.AimAt(*hologram, end, floor);
	EXPECT_FALSE(bench.Click(*hologram));
	EXPECT_TRUE(bench.Click(*hologram));
	AQPBuildableConveyorBelt* const belt = bench.Construct<AQPBuildableConveyorBelt>(*hologram, children);
	ASSERT_TRUE(belt);
	EXPECT_EQ(lift->GetConnection1()->GetConnection(), belt->GetConnection0());
	TArray<FConveyorBeltItem> items;
	for (const float offset : {2000.f, 1500.f, 300.f})
	{
		items.Add_GetRef({}).Offset = offset;
	}
	belt->SetItems(items);

	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSplitter"));
	FVector middle;
	FVector direction;
	belt->GetLocationAndDirectionAtOffset(1000, middle, direction);
	bench.AimAt(*hologram, middle, belt);
	// The player locks the preview there and looks away.
	EXPECT_FALSE(bench.Nudge(*hologram, FVector(0, 0, 100))) << "off the belt";
	EXPECT_TRUE(bench.Click(*hologram));
	const AQPBuildable* const splitter = bench.Construct<AQPBuildable>(*hologram, children);
	ASSERT_TRUE(splitter);
	const auto findBelt = [splitter](const TCHAR* connection)
	{
		const UQPFactoryConnectionComponent* own = nullptr;
		splitter->ForEachComponent<UQPFactoryConnectionComponent>(
			false, [&](UQPFactoryConnectionComponent* component) { own = component->GetName() == connection ? component : own; });
		return own && own->GetConnection() ? Cast<AQPBuildableConveyorBelt>(own->GetConnection()->GetOwner()) : nullptr;
	};
	ASSERT_TRUE(findBelt(TEXT("Input1")) && findBelt(TEXT("Output1")));
	EXPECT_EQ(findBelt(TEXT("Input1"))->GetItems().Num(), 1);
	EXPECT_EQ(findBelt(TEXT("Output1"))->GetItems().Num(), 2);
	EXPECT_EQ(findBelt(TEXT("Input1"))->GetConnection0()->GetConnection(), lift->GetConnection1());

	// A splitter at their connection separates them, even before the next factory tick.
	AQPBuildableConveyorBelt* const upper = findBelt(TEXT("Input1"));
	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSplitter"));
	upper->GetLocationAndDirectionAtOffset(10, middle, direction);
	bench.AimAt(*hologram, middle, upper);
	EXPECT_EQ(lift->GetConveyorBucketID(), upper->GetConveyorBucketID());
	AQPBuildable* between = bench.Construct<AQPBuildable>(*hologram, children);
	EXPECT_EQ(upper->GetConnection0()->GetConnection()->GetOwner(), between);
	EXPECT_NE(lift->GetConveyorBucketID(), upper->GetConveyorBucketID());
	IQPDismantleInterface::Execute_Dismantle(between);
	EXPECT_EQ(upper->GetConnection0()->GetConnection(), lift->GetConnection1());
	EXPECT_EQ(lift->GetConveyorBucketID(), upper->GetConveyorBucketID());

	// A player can also aim at the belt before the connection.
	const TArray<AQPBuildableConveyorBelt*> belts = AQPBuildableConveyorBelt::Split(findBelt(TEXT("Output1")), 1000, true);
	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSplitter"));
	belts[0]->GetLocationAndDirectionAtOffset(990, middle, direction);
	bench.AimAt(*hologram, middle, belts[0]);
	between = bench.Construct<AQPBuildable>(*hologram, children);
	ASSERT_TRUE(belts[1]->GetConnection0()->IsConnected());
	EXPECT_EQ(belts[1]->GetConnection0()->GetConnection()->GetOwner(), between);
	ASSERT_TRUE(belts[0]->GetConnection1()->IsConnected());
	EXPECT_EQ(belts[0]->GetConnection1()->GetConnection()->GetOwner(), between);

	// Another lift replaces this one and takes its items.
	items.SetNum(2);
	lift->SetItems(items);
	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowLift"));
	bench.AimAt(*hologram, lift->GetActorLocation() + FVector(0, 0, 300), lift);
	EXPECT_EQ(hologram->GetUpgradedActor(), lift);
	EXPECT_TRUE(bench.Click(*hologram));
	AQPBuildableConveyorLift* const slow = bench.Construct<AQPBuildableConveyorLift>(*hologram, children);
	ASSERT_TRUE(slow);
	IQPDismantleInterface::Execute_Upgrade(lift, slow);
	IQPDismantleInterface::Execute_Dismantle(lift);
	EXPECT_EQ(slow->GetItems().Num(), 2);
	EXPECT_EQ(slow->GetTopTransform().GetTranslation().Z, 600);
	EXPECT_EQ(output->GetConnection(), slow->GetConnection0());
	EXPECT_EQ(findBelt(TEXT("Input1"))->GetConnection0()->GetConnection(), slow->GetConnection1());

	// A lift that was drawn from the input of a machine still leads down to the machine after another lift has replaced it.
	UQPFactoryConnectionComponent* const input = FindConnection(smelter, EFactoryConnectionDirection::FCD_INPUT);
	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildLift"));
	bench.AimAt(*hologram, input->GetConnectorLocation(), input->GetOwner());
	EXPECT_FALSE(bench.Click(*hologram));
	bench.AimAt(*hologram, hologram->GetActorLocation() + FVector(0, 0, 620));
	EXPECT_TRUE(bench.Click(*hologram));
	AQPBuildableConveyorLift* const feeder = bench.Construct<AQPBuildableConveyorLift>(*hologram, children);
	ASSERT_TRUE(feeder && feeder->GetIsReversed());
	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowLift"));
	bench.AimAt(*hologram, feeder->GetActorLocation() + FVector(0, 0, 300), feeder);
	EXPECT_TRUE(bench.Click(*hologram));
	const AQPBuildableConveyorLift* const slowFeeder = bench.Construct<AQPBuildableConveyorLift>(*hologram, children);
	EXPECT_TRUE(slowFeeder->GetIsReversed());
	EXPECT_EQ(input->GetConnection(), slowFeeder->GetConnection1());
}

/** If a lift could lead back through the lift below it, additional clicks would close a loop that no belt can enter. */
TEST(BeltsAndPipes, LiftsContinueOthersButNeverBackThroughThem)
{
	FLinesBench bench;
	TArray<AActor*> children;
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildLift"));
	const FVector foot(700, 0, 0);
	bench.AimAt(*hologram, foot);
	EXPECT_FALSE(bench.Click(*hologram));
	bench.AimAt(*hologram, foot + FVector(0, 0, 600));
	EXPECT_TRUE(bench.Click(*hologram));
	AQPBuildableConveyorLift* const lift = bench.Construct<AQPBuildableConveyorLift>(*hologram, children);
	ASSERT_TRUE(lift);
	hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildLift"));
	bench.AimAt(*hologram, foot + FVector(0, 0, 600), lift);
	EXPECT_FALSE(bench.Click(*hologram));
	for (const double height : {0., 200.})
	{
		bench.AimAt(*hologram, foot + FVector(0, 0, height), lift);
		EXPECT_FALSE(bench.CanStand(*hologram)) << height;
	}
	bench.AimAt(*hologram, foot + FVector(0, 0, 1200));
	EXPECT_TRUE(bench.CanStand(*hologram)) << bench.GetReasons(*hologram);
}

TEST(BeltsAndPipes, LiftsMeetInAHoleInTheFloor)
{
	FLinesBench bench;
	for (const bool startsAbove : {false, true})
	{
		const double x = startsAbove ? 3000 : 0;
		AQPBuildablePassthrough* const hole = bench.AddHole(FVector(x, 0, 1000), TEXT("/Game/Building/Recipe_LiftHole"));
		ASSERT_TRUE(hole);
		TArray<AActor*> children;
		AQPHologram* hologram = nullptr;

		const auto buildLower = [&]
		{
			hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildLift"));
			bench.AimAt(*hologram, FVector(hole->GetActorLocation().X, hole->GetActorLocation().Y, 0));
			EXPECT_FALSE(bench.Click(*hologram));
			bench.AimAt(*hologram, hole->GetActorLocation() - FVector(0, 0, 60), hole);
			EXPECT_TRUE(bench.Click(*hologram));
			return bench.Construct<AQPBuildableConveyorLift>(*hologram, children);
		};
		const auto buildUpper = [&]
		{
			hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildLift"));
			// The end of the lower lift sticks out of the floor.
			AActor* const aimed = hole->GetBottomSnappedConnection() ? hole->GetBottomSnappedConnection()->GetOwner() : hole;
			bench.AimAt(*hologram, hole->GetActorLocation() + FVector(0, 0, 60), aimed);
			EXPECT_FALSE(bench.Click(*hologram));
			bench.AimAt(*hologram, hole->GetActorLocation() + FVector(0, 0, 700));
			EXPECT_TRUE(bench.Click(*hologram));
			return bench.Construct<AQPBuildableConveyorLift>(*hologram, children);
		};
		const AQPBuildableConveyorLift* const first = startsAbove ? buildUpper() : buildLower();
		const AQPBuildableConveyorLift* const second = startsAbove ? buildLower() : buildUpper();
		ASSERT_TRUE(first && second);
		const AQPBuildableConveyorLift* const lower = startsAbove ? second : first;
		const AQPBuildableConveyorLift* const upper = startsAbove ? first : second;
		EXPECT_EQ(hole->GetBottomSnappedConnection(), lower->GetConnection1());
		EXPECT_EQ(hole->GetTopSnappedConnection(), upper->GetConnection0());
		EXPECT_EQ(lower->GetConnection1()->GetConnection(), upper->GetConnection0());
		EXPECT_NEAR(lower->GetConnection1()->GetComponentLocation().Z, hole->GetActorLocation().Z, 60);

		// The hole is free again when a lift is gone.
		IQPDismantleInterface::Execute_Dismantle(hole->GetTopSnappedConnection()->GetOwner());
		const AQPBuildableConveyorLift* const third = buildUpper();
		ASSERT_TRUE(third);
		EXPECT_EQ(lower->GetConnection1()->GetConnection(), third->GetConnection0());
	}
}

/** Players look at the ground to which the lift leads. If it ended there, no belt could be connected. */
TEST(BeltsAndPipes, LiftsLeadDownToTheGround)
{
	FLinesBench bench;
	AQPBuildable* const floor = bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(0, 0, 1050)));
	const FVector top = floor->GetActorLocation() + FVector(0, 0, 50);
	const AQPBuildable* const smelter = bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), top);
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Building/Recipe_LiftHole"));
	bench.AimAt(*hologram, top + FVector(-300, 0, 0), floor);
	EXPECT_TRUE(bench.Click(*hologram));
	TArray<AActor*> children;
	AQPBuildable* const hole = bench.Construct<AQPBuildable>(*hologram, children);
	ASSERT_TRUE(smelter && hole);
	const UQPFactoryConnectionComponent* const output = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT);
	const TPair<AActor*, FVector> starts[] = {
		{output->GetOwner(), output->GetConnectorLocation()}, {hole, hole->GetActorLocation() - FVector(0, 0, 60)}};
	for (const auto& [actor, start] : starts)
	{
		hologram = bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildLift"));
		bench.AimAt(*hologram, start, actor);
		EXPECT_FALSE(bench.Click(*hologram));
		bench.AimAt(*hologram, hologram->GetActorLocation() * FVector(1, 1, 0));
		EXPECT_TRUE(bench.Click(*hologram));
		EXPECT_GE(hologram->GetBaseCostMultiplier(), 5) << "as much as one that leads up";
		const AQPBuildableConveyorLift* const lift = bench.Construct<AQPBuildableConveyorLift>(*hologram, children);
		ASSERT_TRUE(lift);
		EXPECT_NEAR(lift->GetConnection1()->GetConnectorLocation().Z, 100, 1);
	}
}

TEST(BeltsAndPipes, KeepTheirDirectionWhileTheirEndPoleIsRaised)
{
	const TCHAR* const kinds[][2] = {{TEXT("/Game/Conveyors/Recipe_BuildBeltPole"), TEXT("/Game/Conveyors/Recipe_BuildSlowBelt")},
		{TEXT("/Game/Pipes/Recipe_BuildPipeStand"), TEXT("/Game/Pipes/Recipe_BuildPipe")}};
	for (const auto& [pole, line] : kinds)
	{
		FLinesBench bench;
		AQPBuildable* const first = bench.Build(pole, FVector::ZeroVector);
		AQPHologram* const hologram = bench.HoldRecipe(line);
		bench.AimAt(*hologram, first->GetActorLocation() + FVector(0, 0, 100), first);
		EXPECT_FALSE(bench.Click(*hologram));
		bench.AimAt(*hologram, FVector(600, 0, 0));
		EXPECT_FALSE(bench.Click(*hologram));

		// The player stands beyond the new pole, and looks past it at the ground behind the first pole.
		FHitResult hit(nullptr, nullptr, FVector(-200, 0, 0), FVector::UpVector);
		hit.bBlockingHit = true;
		hit.TraceStart = FVector(900, 0, 170);
		hit.TraceEnd = FVector(-420, 0, -34);
		bench.Aim(*hologram, hit);
		EXPECT_TRUE(bench.CanStand(*hologram)) << bench.GetReasons(*hologram);
		EXPECT_LT(hologram->FindComponentByClass<USplineComponent>()->GetSplineLength(), 700) << FString(line);

		// Another line ends at a pole. While it is locked, the player may look at the other side of this pole.
		AQPHologram* const locked = bench.HoldRecipe(line);
		for (const double x : {-3000., -1000.})
		{
			AQPBuildable* const standing = bench.Build(pole, FVector(x, 3000, 0));
			bench.AimAt(*locked, standing->GetActorLocation() + FVector(x < -2000 ? 20 : -20, 0, 100), standing);
			if (x < -2000)
			{
				EXPECT_FALSE(bench.Click(*locked));
			}
		}
		bench.Nudge(*locked, FVector::ZeroVector);
		EXPECT_NEAR(locked->FindComponentByClass<USplineComponent>()->GetSplineLength(), 2000, 50) << FString(line);
	}
}
