#include "Components/SplineMeshComponent.h"
#include "ContentBench.h"
#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "Materials/MaterialInterface.h"
#include "PipeLinesBench.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPPipeConnectionFactory.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "SampleContent.h"

#include <gmock/gmock.h>

TEST(PipeLines, PipeFindsAWayInEveryModeAndNeverBendsTooTightly)
{
	FPipeLinesBench bench;
	const AQPBuildable* const tank = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	UQPPipeConnectionComponent* const outlet = bench.FindEnd(tank, TEXT("PipeOut"));
	int32 numLaid = 0;
	TMap<FString, float> lengths;
	for (const TCHAR* const mode :
		{TEXT("Mode_PipeBends"), TEXT("Mode_PipeLevel"), TEXT("Mode_PipeSoft"), TEXT("Mode_PipeRisers")})
	{
		bench.ChooseMode(*(FString(TEXT("Pipes/")) + mode));
		const bool isLevel = FString(mode) == TEXT("Mode_PipeLevel");
		for (const FVector& end : {FVector(1500, 0, 0), FVector(1500, 900, 0), FVector(900, -1500, 0), FVector(1200, 1200, 1100),
				 FVector(2500, 300, 1800), FVector(700, 500, 900), FVector(-1500, 1500, 0)})
		{
			if (isLevel && end.Z > 0)
			{
				continue;
			}
			const std::string where = testing::PrintToString(FString(mode)) + " to " + testing::PrintToString(end.ToString());
			AActor* const ground = end.Z > 0 ? bench.AddGround(end, 200) : nullptr;
			AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
			bench.AimAt(*hologram, outlet->GetConnectorLocation(), outlet->GetOwner());
			EXPECT_FALSE(bench.Click(*hologram)) << where;
			bench.AimAt(*hologram, end, ground);
			EXPECT_FALSE(bench.Click(*hologram)) << where;
			bench.AimAt(*hologram, end, ground);
			EXPECT_TRUE(bench.Click(*hologram)) << where;
			TArray<AActor*> children;
			AQPBuildablePipeline* const pipe = bench.Construct<AQPBuildablePipeline>(*hologram, children);
			ASSERT_TRUE(pipe && children.Num() == 1) << where;
			const AQPBuildablePipelineSupport* const stand = Cast<AQPBuildablePipelineSupport>(children[0]);
			ASSERT_TRUE(stand);
			EXPECT_TRUE(
				stand->GetSnapConnection()->GetComponentLocation().Equals(pipe->GetConnection1()->GetComponentLocation(), 1))
				<< where;
			EXPECT_TRUE(pipe->GetConnection0()->GetComponentLocation().Equals(outlet->GetConnectorLocation(), 1)) << where;
			EXPECT_EQ(pipe->GetConnection0()->GetConnection(), outlet) << where;

			double steepest = 0;
			constexpr float Step = 20;
			for (float distance = 0; distance + Step < pipe->GetLength(); distance += Step)
			{
				const auto getDirection = [&](float at)
				{ return pipe->GetSplineComponent()->GetDirectionAtDistanceAlongSpline(at, ESplineCoordinateSpace::World); };
				const double turn = FMath::Acos(FMath::Clamp(getDirection(distance) | getDirection(distance + Step), -1., 1.));
				ASSERT_LT(turn, Step / 70) << where << " after " << distance << " of " << pipe->GetLength();
				steepest = FMath::Max(steepest, getDirection(distance).Z);
			}
			EXPECT_EQ(steepest > 0.99, FString(mode) == TEXT("Mode_PipeRisers") && end.Z > 0) << where << ": " << steepest;
			++numLaid;
			lengths.Add(mode, pipe->GetLength());
			children[0]->Destroy();
			outlet->ClearConnection();
			pipe->Destroy();
			if (ground)
			{
				ground->Destroy();
			}
		}
	}
	EXPECT_EQ(numLaid, 25);
	EXPECT_GT(FMath::Abs(lengths[TEXT("Mode_PipeSoft")] - lengths[TEXT("Mode_PipeBends")]), 10);
}

/** Returns the length of the parts that lead straight up or down, in cm. */
static float GetVerticalLength(const USplineComponent& spline)
{
	constexpr float Step = 20;
	float length = 0;
	for (float distance = 0; distance < spline.GetSplineLength(); distance += Step)
	{
		const FVector direction = spline.GetDirectionAtDistanceAlongSpline(distance, ESplineCoordinateSpace::World);
		length += FMath::Abs(direction.Z) > 0.99 ? Step : 0;
	}
	return length;
}

TEST(PipeLines, PipesRiseStraightUpToMachinesOnOtherFloors)
{
	constexpr double Height = 1200;
	constexpr double BothBends = 340;
	FPipeLinesBench bench;
	bench.ChooseMode(TEXT("Pipes/Mode_PipeRisers"));
	const AQPBuildable* const tank = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	UQPPipeConnectionComponent* const outlet = bench.FindEnd(tank, TEXT("PipeOut"));
	for (const FVector& place : {FVector(1000, 0, Height), FVector(1500, 1500, Height), FVector(-1500, 0, Height)})
	{
		for (const double yaw : {0., 90., 180., 270.})
		{
			AQPBuildable* const upper = bench.Place(TEXT("/Game/Pipes/Recipe_BuildTank"), FTransform(FRotator(0, yaw, 0), place));
			const UQPPipeConnectionComponent* const inlet = bench.FindEnd(upper, TEXT("PipeIn"));
			for (const bool isLaidDown : {false, true})
			{
				if (isLaidDown && place.X == 1000)
				{
					// Too close for a pipe that turns back twice.
					continue;
				}
				SCOPED_TRACE(testing::Message() << place << " turned " << yaw << (isLaidDown ? " laid down" : " laid up"));
				AQPBuildablePipeline* const pipe =
					bench.Lay(TEXT("/Game/Pipes/Recipe_BuildPipe"), isLaidDown ? inlet : outlet, isLaidDown ? outlet : inlet);
				ASSERT_TRUE(pipe);
				EXPECT_NEAR(GetVerticalLength(*pipe->GetSplineComponent()), Height - BothBends, 100);
				const FVector way = (inlet->GetConnectorLocation() - outlet->GetConnectorLocation()).GetAbs();
				EXPECT_LT(pipe->GetLength(), way.X + way.Y + way.Z + 1350);
				outlet->ClearConnection();
				pipe->Destroy();
			}
			upper->Destroy();
		}
	}
}

/** The second message still names the first old pipe, because the client does not know yet that this pipe was replaced. */
TEST(PipeLines, ConnectedPipesCanBeUpgradedInQuickSuccession)
{
	const TCHAR* const widePipe = TEXT("/Game/Pipes/Recipe_BuildWidePipe");
	FPipeLinesBench bench;
	AQPBuildable* before = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	FVector start = bench.FindEnd(before, TEXT("PipeOut"))->GetConnectorLocation();
	TArray<AActor*> children;
	AQPBuildablePipeline* pipes[2];
	TArray<uint8> messages[2];
	for (const int32 index : {0, 1})
	{
		const FVector end((index + 1) * 2000, 0, 0);
		pipes[index] = bench.Construct<AQPBuildablePipeline>(
			*bench.Draw(TEXT("/Game/Pipes/Recipe_BuildPipe"), {{start, before}, {end}, {end}}), children);
		ASSERT_TRUE(pipes[index]);
		messages[index] = FHologramBench::Write(*bench.Draw(widePipe, {{start + FVector(700, 0, 0), pipes[index]}}));
		before = pipes[index];
		start = pipes[index]->GetConnection1()->GetConnectorLocation();
	}
	for (const int32 index : {0, 1})
	{
		AQPHologram* const servers = bench.Read(messages[index], FLinesBench::LoadRecipe(widePipe));
		EXPECT_EQ(bench.GetReasons(*servers), "") << index;
		AQPBuildablePipeline* const narrow = pipes[index];
		pipes[index] = CastChecked<AQPBuildablePipeline>(servers->Construct(children, FNetConstructionID()));
		IQPDismantleInterface::Execute_Upgrade(narrow, pipes[index]);
		IQPDismantleInterface::Execute_Dismantle(narrow);
	}
	EXPECT_EQ(pipes[1]->GetConnection0()->GetConnection(), pipes[0]->GetConnection1());
}

TEST(PipeLines, PipesKeepTheirFluidWhenUpgradedOrCut)
{
	FPipeLinesBench bench;
	const AQPBuildable* const first = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	const AQPBuildable* const second = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector(3000, 0, 0));
	UQPPipeConnectionComponent* const outlet = bench.FindEnd(first, TEXT("PipeOut"));
	UQPPipeConnectionComponent* const inlet = bench.FindEnd(second, TEXT("PipeIn"));
	AQPBuildablePipeline* const narrow = bench.Lay(TEXT("/Game/Pipes/Recipe_BuildPipe"), outlet, inlet);
	ASSERT_TRUE(narrow);
	EXPECT_EQ(outlet->GetConnection(), narrow->GetConnection0());
	EXPECT_EQ(inlet->GetConnection(), narrow->GetConnection1());
	narrow->GetFluidBox()->Content = 3;

	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildWidePipe"));
	bench.AimAt(*hologram, narrow->GetActorLocation() + FVector(700, 0, 0), narrow);
	EXPECT_EQ(hologram->GetUpgradedActor(), narrow);
	EXPECT_TRUE(bench.Click(*hologram));
	TArray<AActor*> children;
	AQPBuildablePipeline* const wide = bench.Construct<AQPBuildablePipeline>(*hologram, children);
	ASSERT_TRUE(wide);
	EXPECT_TRUE(wide->GetFlowIndicator()) << "where the old pipe still lies";
	IQPDismantleInterface::Execute_Upgrade(narrow, wide);
	IQPDismantleInterface::Execute_Dismantle(narrow);
	EXPECT_EQ(wide->GetFluidBox()->Content, 3);
	EXPECT_EQ(outlet->GetConnection(), wide->GetConnection0());
	EXPECT_EQ(inlet->GetConnection(), wide->GetConnection1());

	// The player turns the valve around.
	hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeValve"));
	const FVector middle = wide->GetActorLocation() + FVector(1000, 0, 0);
	hologram->SetScrollRotateValue(180);
	bench.AimAt(*hologram, middle, wide);
	EXPECT_FALSE(bench.Click(*hologram)) << "how it is turned around the pipe";
	hologram->Scroll(9);
	EXPECT_EQ(hologram->GetScrollRotateValue(), 180) << "for the next building";
	bench.AimAt(*hologram, middle, wide);
	EXPECT_TRUE(bench.Click(*hologram));
	AQPBuildablePipelinePump* const valve = bench.Construct<AQPBuildablePipelinePump>(*hologram, children);
	ASSERT_TRUE(valve);
	EXPECT_LT(valve->GetActorForwardVector().X, -0.9);
	EXPECT_NEAR(valve->GetActorUpVector().Z, 0, 0.01);
	const auto findPipe = [&](const TCHAR* name)
	{
		const UQPPipeConnectionComponent* const partner = bench.FindEnd(valve, name)->GetPipeConnection();
		return partner ? Cast<AQPBuildablePipeline>(partner->GetOwner()) : nullptr;
	};
	ASSERT_TRUE(findPipe(TEXT("Connection0")) && findPipe(TEXT("Connection1")));
	EXPECT_EQ(findPipe(TEXT("Connection1"))->GetConnection0()->GetConnection(), outlet);
	EXPECT_EQ(findPipe(TEXT("Connection0"))->GetConnection1()->GetConnection(), inlet);
	EXPECT_NEAR(findPipe(TEXT("Connection1"))->GetLength(), 1000, 1);
	findPipe(TEXT("Connection1"))->GetFluidBox()->Content = 1;
	findPipe(TEXT("Connection0"))->GetFluidBox()->Content = 2;

	IQPDismantleInterface::Execute_Dismantle(valve);
	const AQPBuildablePipeline* const whole = Cast<AQPBuildablePipeline>(outlet->GetConnection()->GetOwner());
	ASSERT_TRUE(whole);
	EXPECT_EQ(whole->GetConnection1()->GetConnection(), inlet);
	EXPECT_EQ(const_cast<AQPBuildablePipeline*>(whole)->GetFluidBox()->Content, 3);

	// The parts of a pipe give back as much as the whole pipe.
	const UQPPipeConnectionComponent* const end = whole->GetPipeConnection0();
	AQPPipeSubsystem::Get(bench.World)
		->TrySetNetworkFluidDescriptor(
			end->GetPipeNetworkID(), LoadClass<UQPItemDescriptor>(nullptr, TEXT("/Game/Items/Desc_Water.Desc_Water_C")));
	bench.World.Step();
	float fluid = const_cast<AQPBuildablePipeline*>(whole)->GetFluidBox()->Content;
	int32 price = whole->GetDismantleRefundReturnsMultiplier();
	TArray<AQPBuildablePipeline*> parts =
		AQPBuildablePipeline::Split(const_cast<AQPBuildablePipeline*>(whole), 960, true, nullptr);
	// Another player cuts the first part in the same frame.
	parts.Append(AQPBuildablePipeline::Split(parts[0], 480, true, nullptr));
	parts.RemoveAt(0);
	for (AQPBuildablePipeline* const part : parts)
	{
		price -= part->GetDismantleRefundReturnsMultiplier();
		fluid -= part->GetFluidBox()->Content;
	}
	EXPECT_EQ(price, 0);
	EXPECT_NEAR(fluid, 0, 0.01);
}

TEST(PipeLines, ValvesAtAMachineKeepTheFluidInItsPort)
{
	FPipeLinesBench bench;
	const AQPBuildable* const plant = bench.Build(TEXT("/Game/Recipes/Recipe_BuildMixingPlant"), FVector::ZeroVector);
	const AQPBuildable* const tank = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector(3000, 0, 0));
	UQPPipeConnectionFactory* const port = Cast<UQPPipeConnectionFactory>(bench.FindEnd(plant, TEXT("PipeOutput0")));
	ASSERT_TRUE(port);
	UQPPipeConnectionComponent* const inlet = bench.FindEnd(tank, TEXT("PipeIn"));
	AQPBuildablePipeline* const pipe = bench.Lay(TEXT("/Game/Pipes/Recipe_BuildPipe"), port, inlet);
	ASSERT_TRUE(pipe);
	port->GetFluidBox()->Content = 4;
	for (const UQPPipeConnectionComponent* const end : std::initializer_list<UQPPipeConnectionComponent*>{port, inlet})
	{
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeValve"));
		const FVector beside = end->GetComponentLocation() + end->GetForwardVector() * 20;
		bench.AimAt(*hologram, beside, pipe);
		bench.Click(*hologram);
		bench.AimAt(*hologram, beside, pipe);
		EXPECT_TRUE(bench.Click(*hologram));
		TArray<AActor*> children;
		const AActor* const valve = bench.Construct<AQPBuildablePipelinePump>(*hologram, children);
		ASSERT_TRUE(valve && end->GetConnection());
		EXPECT_EQ(valve, end->GetConnection()->GetOwner());
	}
	EXPECT_EQ(4, port->GetFluidBox()->Content);
}

TEST(PipeLines, PipeDoesNotJoinTwoFluids)
{
	FPipeLinesBench bench;
	const AQPBuildable* const first = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	const AQPBuildable* const second = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector(3000, 0, 0));
	UQPPipeConnectionComponent* const outlet = bench.FindEnd(first, TEXT("PipeOut"));
	UQPPipeConnectionComponent* const inlet = bench.FindEnd(second, TEXT("PipeIn"));
	AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
	bench.AimAt(*hologram, outlet->GetConnectorLocation(), outlet->GetOwner());
	bench.Click(*hologram);
	const auto fill = [&](const UQPPipeConnectionComponent* end, const TCHAR* fluid)
	{
		AQPPipeSubsystem::Get(bench.World)
			->TrySetNetworkFluidDescriptor(end->GetPipeNetworkID(), LoadClass<UQPItemDescriptor>(nullptr, fluid));
		bench.World.Step();
		bench.AimAt(*hologram, inlet->GetConnectorLocation(), inlet->GetOwner());
	};
	fill(outlet, TEXT("/Game/Items/Desc_Water.Desc_Water_C"));
	EXPECT_TRUE(hologram->CanConstruct()) << FLinesBench::GetReasons(*hologram);
	fill(inlet, TEXT("/Game/Items/Desc_RawOil.Desc_RawOil_C"));
	EXPECT_FALSE(hologram->CanConstruct());

	// Somebody else could connect another fluid in the same frame.
	const FVector aside(1500, 1500, 0);
	TArray<AActor*> stands;
	const AQPBuildablePipeline* const pipe =
		bench.Construct<AQPBuildablePipeline>(*bench.Draw(TEXT("/Game/Pipes/Recipe_BuildPipe"),
												  {{outlet->GetConnectorLocation(), outlet->GetOwner()}, {aside}, {aside}}),
			stands);
	ASSERT_TRUE(pipe);
	EXPECT_EQ(pipe->GetFluidDescriptor(), outlet->GetFluidDescriptor());
}

TEST(PipeLines, PumpsSnapToTheEndOfThePreviousPumpsHeadLift)
{
	// Between the two pumps
	enum class EBetween
	{
		OnePipe,
		TwoPipes,
		Cross
	};
	for (const EBetween between : {EBetween::OnePipe, EBetween::TwoPipes, EBetween::Cross})
	{
		for (const bool isLaidDown : {false, true})
		{
			SCOPED_TRACE(testing::Message() << int(between) << (isLaidDown ? " laid down" : " laid up"));
			FPipeLinesBench bench;
			TArray<AActor*> children;
			// Up a slope, from one floor to another
			const AQPBuildable* const low = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
			const AQPBuildable* const high =
				bench.Place(TEXT("/Game/Pipes/Recipe_BuildTank"), FTransform(FVector(4500, 0, 3000)));
			const UQPPipeConnectionComponent* const ends[] = {
				bench.FindEnd(low, TEXT("PipeOut")), bench.FindEnd(high, TEXT("PipeIn"))};
			AQPBuildablePipeline* const slope =
				bench.Lay(TEXT("/Game/Pipes/Recipe_BuildPipe"), ends[isLaidDown], ends[!isLaidDown]);
			ASSERT_TRUE(slope);
			const auto insert = [&](const TCHAR* recipe, AQPBuildablePipeline* into, double share)
			{
				FVector place;
				FVector direction;
				into->GetLocationAndDirectionAtOffset(
					into->GetLength() * float(isLaidDown ? 1 - share : share), place, direction);
				AQPHologram* const hologram = bench.HoldRecipe(recipe);
				hologram->SetScrollRotateValue(isLaidDown ? 180 : 0);
				bench.AimAt(*hologram, place, into);
				bench.Click(*hologram);
				return bench.Construct<AQPBuildable>(*hologram, children);
			};
			const AQPBuildable* const pump = insert(TEXT("/Game/Pipes/Recipe_BuildPipeBooster"), slope, 0.2);
			ASSERT_TRUE(pump);
			EXPECT_GT(pump->GetActorForwardVector().Z, 0.3) << "it pumps up";
			const double wanted = pump->GetActorLocation().Z + 2000;
			const auto findUpperPipe = [&] { return Cast<AQPBuildablePipeline>(ends[1]->GetPipeConnection()->GetOwner()); };
			if (between == EBetween::TwoPipes)
			{
				AQPBuildablePipeline::Split(findUpperPipe(), findUpperPipe()->GetLength() / 2, true, nullptr);
			}
			else if (between == EBetween::Cross)
			{
				ASSERT_TRUE(insert(TEXT("/Game/Pipes/Recipe_BuildPipeCross"), findUpperPipe(), 0.4));
			}
			AQPBuildablePipeline* const pipe = findUpperPipe();
			int32 numSnapped = 0;
			FVector snapped = FVector::ZeroVector;
			// Near a free end of the pipe, the pump snaps to that end.
			for (float distance = 50; distance < pipe->GetLength() - 50; distance += 50)
			{
				const FVector place =
					pipe->GetSplineComponent()->GetLocationAtDistanceAlongSpline(distance, ESplineCoordinateSpace::World);
				AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeBooster"));
				bench.AimAt(*hologram, place, pipe);
				const bool hasSnapped =
					FMath::Abs(place.Z - wanted) < 50 && FMath::Abs(hologram->GetActorLocation().Z - wanted) < 1;
				numSnapped += hasSnapped;
				snapped = hasSnapped ? hologram->GetActorLocation() : snapped;
				EXPECT_TRUE(FMath::Abs(place.Z - wanted) < 300 || hologram->GetActorLocation().Equals(place, 1)) << place.Z;
				hologram->Destroy();
			}
			EXPECT_GE(numSnapped, 2);

			// The player has chosen this place, and turns the pump around the pipe. Meanwhile, another player cuts the pipe elsewhere.
			AQPHologram* const next = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeBooster"));
			bench.AimAt(*next, snapped, pipe);
			EXPECT_FALSE(bench.Click(*next));
			AQPBuildablePipeline::Split(pipe, 300, true, nullptr);
			bench.AimAt(*next, snapped);
			EXPECT_TRUE(bench.Construct<AActor>(*next, children));
		}
	}
}

TEST(PipeLines, BoosterReplacesASectionOfATube)
{
	FPipeLinesBench bench;
	AQPRecipeManager::Get(bench.World)->AddAvailableRecipe(FLinesBench::LoadRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeStand")));
	const auto getEnd = [](const AActor* building) { return building->FindComponentByClass<UQPPipeConnectionComponentBase>(); };
	AQPBuildable* const entrance = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTubeEntrance"), FVector::ZeroVector);
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildTube"));
	bench.AimAt(*hologram, getEnd(entrance)->GetConnectorLocation(), entrance);
	EXPECT_FALSE(bench.Click(*hologram));
	bench.AimAt(*hologram, FVector(3000, 0, 0));
	bench.Click(*hologram);
	EXPECT_TRUE(bench.Click(*hologram));
	TArray<AActor*> children;
	AQPBuildablePipeBase* const tube = bench.Construct<AQPBuildablePipeBase>(*hologram, children);
	ASSERT_TRUE(tube);
	EXPECT_EQ(getEnd(entrance)->GetConnection(), tube->GetConnection0());
	const int32 price = tube->GetDismantleRefundReturnsMultiplier();

	hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeEntrance"));
	bench.AimAt(*hologram, tube->GetConnection1()->GetConnectorLocation(), tube);
	EXPECT_TRUE(bench.Click(*hologram));
	const AActor* const exit = bench.Construct<AActor>(*hologram, children);
	ASSERT_TRUE(exit);
	EXPECT_EQ(getEnd(exit)->GetConnection(), tube->GetConnection1()) << "players can leave the tube there";

	FVector middle;
	FVector direction;
	tube->GetLocationAndDirectionAtOffset(1500, middle, direction);
	hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeBooster"));
	bench.AimAt(*hologram, middle, tube);
	EXPECT_FALSE(bench.Click(*hologram)) << "how it is turned around the tube";
	EXPECT_TRUE(bench.Click(*hologram));
	AQPBuildablePipeHyperAttachment* const booster = bench.Construct<AQPBuildablePipeHyperAttachment>(*hologram, children);
	ASSERT_TRUE(booster);
	int32 priceOfAll = booster->GetBuiltWithPipelineCostMultiplier();
	for (const UQPPipeConnectionComponentBase* const end :
		std::initializer_list<const UQPPipeConnectionComponentBase*>{booster->GetConnection0(), booster->GetConnection1()})
	{
		ASSERT_TRUE(end->GetConnection());
		EXPECT_TRUE(end->GetComponentLocation().Equals(end->GetConnection()->GetComponentLocation(), 1));
		priceOfAll += CastChecked<AQPBuildablePipeBase>(end->GetConnection()->GetOwner())->GetDismantleRefundReturnsMultiplier();
	}
	EXPECT_EQ(priceOfAll, price);

	// Whoever dismantles the booster gets back the price of this piece, too.
	const auto countRefund = [booster]
	{
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(booster, refund, false);
		int32 numItems = 0;
		for (const FInventoryStack& stack : refund)
		{
			numItems += stack.NumItems;
		}
		return numItems;
	};
	const int32 withPiece = countRefund();
	const int32 numPieces = booster->GetBuiltWithPipelineCostMultiplier();
	booster->SetBuiltWithPipelineCostMultiplier(0);
	EXPECT_GT(numPieces, 0);
	EXPECT_GE(withPiece - countRefund(), numPieces);
}

/** If the pipe joined the other side, pumps that are older than their pipes would pump backwards. */
TEST(PipeLines, PipesConnectToTheAimedSideOfAPump)
{
	FLinesBench bench;
	const FVector place(800, 0, 175);
	AQPBuildable* const pump = bench.Build(TEXT("/Game/Pipes/Recipe_BuildPipeBooster"), place);
	auto* const pipe = CastChecked<AQPSupportedSplineHologram>(bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe")));
	for (const double side : {-1., 1.})
	{
		bench.AimAt(*pipe, place + FVector(90 * side, 0, 0), pump);
		ASSERT_TRUE(pipe->GetSnappedConnection(0));
		EXPECT_EQ(pipe->GetSnappedConnection(0)->GetForwardVector().X, side);
	}
	// The player holds the key for guidelines.
	const FVector front = place + FVector(90, 0, 0);
	pipe->SetSnapToGuideLines(true);
	bench.AimAt(*pipe, front, pump);
	EXPECT_FALSE(pipe->GetSnappedConnection(0));
	pipe->SetSnapToGuideLines(false);
	bench.AimAt(*pipe, front, pump);
	bench.Click(*pipe);
	bench.AimAt(*pipe, front, pump);
	EXPECT_TRUE(pipe->GetSnappedConnection(0));
	EXPECT_NE(pipe->GetSnappedConnection(1), pipe->GetSnappedConnection(0)) << "no pipe ends where it begins";
}

/** Pumps have another type of connection than pipes. If a pump did not snap to the end, the pipe would stick out of it. */
TEST(PipeLines, PumpsStandWhereAPipeEnds)
{
	FPipeLinesBench bench;
	const AQPBuildable* const tank = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	const UQPPipeConnectionComponent* const outlet = bench.FindEnd(tank, TEXT("PipeOut"));
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
	bench.AimAt(*hologram, outlet->GetConnectorLocation(), outlet->GetOwner());
	bench.Click(*hologram);
	bench.AimAt(*hologram, FVector(1500, 0, 0));
	bench.Click(*hologram);
	EXPECT_TRUE(bench.Click(*hologram));
	TArray<AActor*> children;
	AQPBuildablePipeline* const pipe = bench.Construct<AQPBuildablePipeline>(*hologram, children);
	ASSERT_TRUE(pipe);
	const FVector end = pipe->GetConnection1()->GetConnectorLocation();
	for (const TCHAR* const recipe : {TEXT("/Game/Pipes/Recipe_BuildPipeBooster"), TEXT("/Game/Pipes/Recipe_BuildPipeValve")})
	{
		hologram = bench.HoldRecipe(recipe);
		bench.AimAt(*hologram, end - FVector(30, 0, 0), pipe);
		EXPECT_TRUE(hologram->GetActorLocation().Equals(end, 1)) << hologram->GetActorLocation().X << " of " << end.X;
	}
	bench.Click(*hologram);
	const AActor* const valve = bench.Construct<AActor>(*hologram, children);
	ASSERT_TRUE(valve && pipe->GetConnection1()->GetConnection());
	EXPECT_EQ(pipe->GetConnection1()->GetConnection()->GetOwner(), valve);
}

TEST(PipeLines, PipesMeetInAHoleInTheFloor)
{
	FPipeLinesBench bench;
	const AQPBuildable* const tank = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	UQPPipeConnectionComponent* const outlet = bench.FindEnd(tank, TEXT("PipeOut"));
	AQPBuildablePassthrough* const hole = bench.AddHole(FVector(1200, 0, 1000));
	ASSERT_TRUE(hole);

	// A new pipe above the floor starts at the hole.
	TArray<AActor*> children;
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
	bench.AimAt(*hologram, hole->GetActorLocation() + FVector(0, 0, 60), hole);
	EXPECT_FALSE(bench.Click(*hologram));
	AQPBuildable* const roof = bench.Build(TEXT("/Game/Building/Recipe_HallFloor"), FVector(2400, 0, 1600));
	bench.AimAt(*hologram, roof->GetActorLocation() + FVector(0, 0, 50), roof);
	bench.Click(*hologram);
	EXPECT_TRUE(bench.Click(*hologram));
	AQPBuildablePipeline* const upper = bench.Construct<AQPBuildablePipeline>(*hologram, children);
	ASSERT_TRUE(upper);
	EXPECT_EQ(hole->GetTopSnappedConnection(), upper->GetConnection0());

	// Another pipe below the floor ends at the hole, and is connected to the first one.
	AQPBuildablePipeline* const lower = [&]
	{
		hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
		bench.AimAt(*hologram, outlet->GetConnectorLocation(), outlet->GetOwner());
		EXPECT_FALSE(bench.Click(*hologram));
		bench.AimAt(*hologram, hole->GetActorLocation() - FVector(0, 0, 60), hole);
		EXPECT_TRUE(bench.Click(*hologram));
		return bench.Construct<AQPBuildablePipeline>(*hologram, children);
	}();
	ASSERT_TRUE(lower);
	EXPECT_EQ(hole->GetBottomSnappedConnection(), lower->GetConnection1());
	EXPECT_EQ(lower->GetConnection1()->GetConnection(), upper->GetConnection0());

	// After aiming at a pipe that could be replaced, the player can still begin a new pipe elsewhere.
	hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildWidePipe"));
	bench.AimAt(*hologram, outlet->GetConnectorLocation(), lower);
	EXPECT_EQ(hologram->GetUpgradedActor(), lower);
	hologram->OnInvalidHitResult();
	EXPECT_FALSE(hologram->GetUpgradedActor()) << "she looks at the sky";
	bench.AimAt(*hologram, outlet->GetConnectorLocation(), lower);
	bench.AimAt(*hologram, FVector(-1500, 0, 0));
	EXPECT_FALSE(bench.Click(*hologram));
	hologram->Destroy();

	// Cutting the pipe and joining it again, as a valve does, leaves its end in the hole.
	const TArray<AQPBuildablePipeline*> parts = AQPBuildablePipeline::Split(lower, 200, true, nullptr);
	ASSERT_EQ(parts.Num(), 2);
	EXPECT_EQ(hole->GetBottomSnappedConnection(), parts[1]->GetConnection1());
	const AQPBuildablePipeline* const whole = AQPBuildablePipeline::Merge(parts, nullptr);
	ASSERT_TRUE(whole);
	EXPECT_EQ(hole->GetBottomSnappedConnection(), whole->GetConnection1());

	// Dismantling the upper pipe leaves room for another one.
	IQPDismantleInterface::Execute_Dismantle(upper);
	EXPECT_FALSE(hole->GetTopSnappedConnection());
	EXPECT_TRUE(hole->GetBottomSnappedConnection());
}

TEST(PipeLines, PipesRiseStraightUpFromHolesAndIntoThem)
{
	FPipeLinesBench bench;
	bench.ChooseMode(TEXT("Pipes/Mode_PipeRisers"));
	const AQPBuildable* const tank = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	const UQPPipeConnectionComponent* const outlet = bench.FindEnd(tank, TEXT("PipeOut"));
	for (const double distance : {600., 1500.})
	{
		AQPBuildablePassthrough* const hole = bench.AddHole(outlet->GetConnectorLocation() + FVector(distance, 0, 1200));
		const FVector below = hole->GetActorLocation() - FVector(0, 0, 60);
		for (const bool isLaidDown : {false, true})
		{
			AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
			bench.AimAt(*hologram, isLaidDown ? below : outlet->GetConnectorLocation(), isLaidDown ? hole : outlet->GetOwner());
			EXPECT_FALSE(bench.Click(*hologram));
			bench.AimAt(*hologram, isLaidDown ? outlet->GetConnectorLocation() : below, isLaidDown ? outlet->GetOwner() : hole);
			EXPECT_TRUE(bench.CanStand(*hologram)) << bench.GetReasons(*hologram);
			EXPECT_GT(GetVerticalLength(*hologram->FindComponentByClass<USplineComponent>()), 900) << distance << isLaidDown;
			hologram->Destroy();
		}
	}
}

TEST(PipeLines, PreviewHasTheMaterialOfThePipe)
{
	const FContentFolder folder(TEXT("/Shiny/"));
	folder.Write(TEXT("Pipe.json"), R"({
		"Mat_Shiny": { "type": "Material" },
		"Build_ShinyPipe": { "parent": "/Game/Pipes/Build_Pipe", "mSplineMeshMaterial": "Mat_Shiny" },
		"Desc_ShinyPipe": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_ShinyPipe" },
		"Recipe_ShinyPipe": { "parent": "/Game/Recipes/Recipe_Build", "mProduct": [{ "ItemClass": "Desc_ShinyPipe", "Amount": 1 }] }
	})");
	FPipeLinesBench bench;
	AQPHologram* const preview = bench.HoldRecipe(TEXT("/Shiny/Recipe_ShinyPipe"));
	bench.AimAt(*preview, FVector::ZeroVector);
	const USplineMeshComponent* const mesh = preview->FindComponentByClass<USplineMeshComponent>();
	ASSERT_TRUE(mesh && mesh->GetMaterial(0));
	EXPECT_EQ(mesh->GetMaterial(0)->GetName(), TEXT("Mat_Shiny"));
}
