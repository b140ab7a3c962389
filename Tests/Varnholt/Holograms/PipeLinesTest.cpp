#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "LinesBench.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeConnectionFactory.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "SampleContent.h"

#include <gmock/gmock.h>

namespace
{
	class FPipeLinesBench : public FLinesBench
	{
	public:
		UQPPipeConnectionComponent* FindEnd(const AActor* building, const TCHAR* name)
		{
			UQPPipeConnectionComponent* found = nullptr;
			building->ForEachComponent<UQPPipeConnectionComponent>(false,
				[&](UQPPipeConnectionComponent* connection) { found = connection->GetName() == name ? connection : found; });
			return found;
		}
		/** Runs one frame of the preview. The player looks straight at a face of the actor, or at the ground if it is null. */
		void AimAtFace(AQPHologram& hologram, const FVector& location, const FVector& normal, AActor* actor)
		{
			FHitResult hit(actor, nullptr, location, normal);
			hit.bBlockingHit = true;
			hit.TraceStart = location + normal * 400 - FVector(100, 0, 0);
			hit.TraceEnd = location - normal * 400 + FVector(100, 0, 0);
			Aim(hologram, hit);
		}
		/** Builds a floor whose center is at `place`, and a hole for pipes in its middle. */
		AQPBuildablePassthrough* AddHole(const FVector& place)
		{
			AQPBuildable* const floor =
				FHologramBench::Build(TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"), FTransform(place));
			AQPHologram* const hologram = HoldRecipe(TEXT("/Game/Building/Recipe_PipeHole"));
			AimAt(*hologram, place + FVector(0, 0, 50), floor);
			TArray<AActor*> children;
			return Construct<AQPBuildablePassthrough>(*hologram, children);
		}
		/** Builds a pipe from one connection to another. */
		AQPBuildablePipeline* Lay(
			const TCHAR* recipe, const UQPPipeConnectionComponent* from, const UQPPipeConnectionComponent* to)
		{
			AQPHologram* const hologram = HoldRecipe(recipe);
			AimAt(*hologram, from->GetConnectorLocation(), from->GetOwner());
			EXPECT_FALSE(Click(*hologram));
			AimAt(*hologram, to->GetConnectorLocation(), to->GetOwner());
			EXPECT_TRUE(Click(*hologram));
			TArray<AActor*> children;
			AQPBuildablePipeline* const pipe = Construct<AQPBuildablePipeline>(*hologram, children);
			EXPECT_TRUE(children.IsEmpty());
			return pipe;
		}
	};
}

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
			AQPBuildable* const upper = bench.FHologramBench::Build(
				TEXT("/Game/Pipes/Recipe_BuildTank.Recipe_BuildTank_C"), FTransform(FRotator(0, yaw, 0), place));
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

TEST(PipeLines, PipesAreUpgradedAndCutWithoutLosingMoreThanTheCutPipe)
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
	int32 price = whole->GetDismantleRefundReturnsMultiplier();
	for (const AQPBuildablePipeline* const part :
		AQPBuildablePipeline::Split(const_cast<AQPBuildablePipeline*>(whole), 960, true, nullptr))
	{
		price -= part->GetDismantleRefundReturnsMultiplier();
	}
	EXPECT_EQ(price, 0);
}

TEST(PipeLines, ValvesAtAMachineLeaveWhatItsPortHolds)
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
}

TEST(PipeLines, PumpSnapsToWhereTheOneBeforeItLiftsNoFurther)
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
			const AQPBuildable* const high = bench.FHologramBench::Build(
				TEXT("/Game/Pipes/Recipe_BuildTank.Recipe_BuildTank_C"), FTransform(FVector(4500, 0, 3000)));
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
			// Near a free end of the pipe, the pump snaps to that end.
			for (float distance = 50; distance < pipe->GetLength() - 50; distance += 50)
			{
				const FVector place =
					pipe->GetSplineComponent()->GetLocationAtDistanceAlongSpline(distance, ESplineCoordinateSpace::World);
				AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeBooster"));
				bench.AimAt(*hologram, place, pipe);
				numSnapped += FMath::Abs(place.Z - wanted) < 50 && FMath::Abs(hologram->GetActorLocation().Z - wanted) < 1;
				EXPECT_TRUE(FMath::Abs(place.Z - wanted) < 300 || hologram->GetActorLocation().Equals(place, 1)) << place.Z;
				hologram->Destroy();
			}
			EXPECT_GE(numSnapped, 2);
		}
	}
}

TEST(PipeLines, BoosterTakesThePlaceOfAPieceOfATube)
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
TEST(PipeLines, JoinTheSideOfAPumpThatIsAimedAt)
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
	AQPBuildable* const floor = bench.FHologramBench::Build(
		TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"), FTransform(FVector(1200, 0, 1000)));
	const FVector middle = floor->GetActorLocation();
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Building/Recipe_PipeHole"));
	bench.AimAt(*hologram, middle + FVector(0, 0, 50), floor);
	EXPECT_TRUE(bench.Click(*hologram));
	TArray<AActor*> children;
	AQPBuildablePassthrough* const hole = bench.Construct<AQPBuildablePassthrough>(*hologram, children);
	ASSERT_TRUE(hole);

	// A new pipe above the floor starts at the hole.
	hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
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

namespace
{
	/** Kinds of places where a pipe begins or ends */
	enum class EPipeEnd
	{
		Machine,
		Stand,
		Bracket,
		AboveFloor,
		BelowFloor
	};
	constexpr EPipeEnd PipeEnds[] = {
		EPipeEnd::Machine, EPipeEnd::Stand, EPipeEnd::Bracket, EPipeEnd::AboveFloor, EPipeEnd::BelowFloor};

	/** One end of a pipe: where the player aims, and what the pipe has to do there */
	struct FPipeEndCase
	{
		AActor* Actor = nullptr;
		FVector Aim;
		FVector FaceNormal = FVector::UpVector;
		FVector Location;
		/** Direction from the end into the pipe */
		FVector IntoPipe;
		/** Hole or connection to which the pipe is joined, or null */
		AQPBuildablePassthrough* Hole = nullptr;
		UQPPipeConnectionComponent* Partner = nullptr;
	};

	/** Prepares a place for the end of a pipe that leads along `way`. */
	FPipeEndCase AddPipeEnd(FPipeLinesBench& bench, EPipeEnd kind, const FVector& place, const FVector& way)
	{
		FPipeEndCase end;
		end.IntoPipe = way;
		switch (kind)
		{
		case EPipeEnd::Machine:
			end.Actor = bench.FHologramBench::Build(
				TEXT("/Game/Pipes/Recipe_BuildTank.Recipe_BuildTank_C"), FTransform(way.Rotation(), place));
			end.Partner = bench.FindEnd(end.Actor, TEXT("PipeOut"));
			end.Aim = end.Location = end.Partner->GetConnectorLocation();
			break;
		case EPipeEnd::Stand:
			end.Aim = place;
			end.Location = place + FVector(0, 0, 100);
			break;
		case EPipeEnd::Bracket:
			end.FaceNormal = FVector::RightVector;
			end.Actor = bench.FHologramBench::Build(
				TEXT("/Game/Building/Recipe_HallWall.Recipe_HallWall_C"), FTransform(end.FaceNormal.Rotation(), place));
			end.Aim = place + FVector(0, 10, 100);
			end.Location = place + FVector(0, 100, 100);
			break;
		default:
			end.FaceNormal = end.IntoPipe = kind == EPipeEnd::AboveFloor ? FVector::UpVector : FVector::DownVector;
			end.Actor = end.Hole = bench.AddHole(place + FVector(0, 0, 1000));
			end.Aim = end.Hole->GetActorLocation() + end.FaceNormal * 60;
			end.Location = end.Hole->GetActorLocation();
		}
		return end;
	}

	void ExpectEnds(const AQPBuildablePipeline* pipe, const FPipeEndCase (&ends)[2])
	{
		ASSERT_TRUE(pipe);
		for (const int32 index : {0, 1})
		{
			SCOPED_TRACE(testing::Message() << "end " << index);
			const auto& [actor, aim, faceNormal, location, intoPipe, hole, partner] = ends[index];
			const UQPPipeConnectionComponentBase* const own = index ? pipe->GetConnection1() : pipe->GetConnection0();
			EXPECT_TRUE(own->GetComponentLocation().Equals(location, 1)) << own->GetComponentLocation() << location;
			EXPECT_GT(-own->GetForwardVector() | intoPipe, 0.8) << own->GetForwardVector();
			EXPECT_EQ(own->GetConnection(), partner);
			if (hole)
			{
				EXPECT_EQ(hole->GetTopSnappedConnection(), intoPipe.Z > 0 ? own : nullptr);
				EXPECT_EQ(hole->GetBottomSnappedConnection(), intoPipe.Z > 0 ? nullptr : own);
			}
		}
	}
}

TEST(PipeLines, LeadFromEachKindOfEndToEachOtherInEveryMode)
{
	FPipeLinesBench bench;
	AQPBuildablePassthrough* const passed = bench.AddHole(FVector(-3000, 0, 1000));
	double y = -18000;
	for (const EPipeEnd from : PipeEnds)
	{
		for (const EPipeEnd to : PipeEnds)
		{
			y += 1400;
			const FPipeEndCase ends[] = {AddPipeEnd(bench, from, FVector(0, y, 0), FVector::ForwardVector),
				AddPipeEnd(bench, to, FVector(2500, y, 0), FVector::BackwardVector)};
			for (const TCHAR* const mode : {TEXT("Bends"), TEXT("Soft"), TEXT("Risers"), TEXT("Level")})
			{
				SCOPED_TRACE(testing::Message() << int(from) << " to " << int(to) << " in mode " << FString(mode));
				bench.ChooseMode(*(FString(TEXT("Pipes/Mode_Pipe")) + mode));
				AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
				TArray<TSubclassOf<UQPHologramBuildModeDescriptor>> modes;
				hologram->GetSupportedBuildModes(modes);
				EXPECT_TRUE(
					modes.Contains(LoadSample<UQPHologramBuildModeDescriptor>(*(FString(TEXT("Pipes/Mode_Pipe")) + mode))));
				const bool isWide = FString(mode) == TEXT("Bends");
				for (const FPipeEndCase& end : ends)
				{
					if (isWide && &end == &ends[1])
					{
						// The player chooses another pipe before it is finished.
						AQPHologram* const narrow = hologram;
						hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildWidePipe"));
						hologram->ReplaceHologram(narrow, true);
						narrow->Destroy();
					}
					// On the way there, the player looks at a hole.
					bench.AimAtFace(*hologram, passed->GetActorLocation() + FVector(0, 0, 60), FVector::UpVector, passed);
					bench.AimAtFace(*hologram, end.Aim, end.FaceNormal, end.Actor);
					if (!end.Actor)
					{
						// A pipe that begins on a stand leaves it in the direction that the player has chosen with the wheel.
						hologram->Scroll(&end == &ends[0] ? 18 : 0);
						bench.AimAtFace(*hologram, end.Aim, end.FaceNormal, end.Actor);
						hologram->DoMultiStepPlacement(false);
					}
					hologram->DoMultiStepPlacement(false);
					EXPECT_TRUE(hologram->IsChanged()) << "the right mouse button gives up only this pipe";
				}
				const bool isLevel = !ends[0].Hole && !ends[1].Hole;
				const bool isPossible = isLevel || FString(mode) != TEXT("Level");
				EXPECT_EQ(bench.GetReasons(*hologram).empty(), isPossible) << bench.GetReasons(*hologram);
				if (!isPossible)
				{
					hologram->Destroy();
					continue;
				}
				TArray<AActor*> parts;
				AQPBuildablePipeline* pipe = bench.Construct<AQPBuildablePipeline>(*hologram, parts);
				EXPECT_EQ(parts.Num(), int32(!ends[0].Partner && !ends[0].Hole) + int32(!ends[1].Partner && !ends[1].Hole));
				ExpectEnds(pipe, ends);
				for (const AActor* const support : parts)
				{
					const auto* const holder = support->FindComponentByClass<UQPPipeConnectionComponentBase>();
					const bool isAtStart =
						holder->GetComponentLocation().Equals(pipe->GetConnection0()->GetComponentLocation(), 1);
					const auto* const held = isAtStart ? pipe->GetConnection0() : pipe->GetConnection1();
					EXPECT_TRUE(holder->GetComponentLocation().Equals(held->GetComponentLocation(), 1)) << support->GetName();
					EXPECT_GT(FMath::Abs(holder->GetForwardVector() | held->GetForwardVector()), 0.99) << support->GetName();
				}

				// The other kind of pipe replaces this one.
				FVector middle;
				FVector direction;
				pipe->GetLocationAndDirectionAtOffset(pipe->GetLength() / 2, middle, direction);
				hologram =
					bench.HoldRecipe(isWide ? TEXT("/Game/Pipes/Recipe_BuildPipe") : TEXT("/Game/Pipes/Recipe_BuildWidePipe"));
				bench.AimAt(*hologram, middle, pipe);
				EXPECT_EQ(bench.GetReasons(*hologram), "");
				EXPECT_TRUE(bench.Click(*hologram));
				AQPBuildablePipeline* const other = bench.Construct<AQPBuildablePipeline>(*hologram, parts);
				IQPDismantleInterface::Execute_Upgrade(pipe, other);
				IQPDismantleInterface::Execute_Dismantle(pipe);
				ExpectEnds(other, ends);
				parts.Add(other);
				for (AActor* const part : parts)
				{
					IQPDismantleInterface::Execute_Dismantle(part);
				}
			}
		}
	}
}

/** Attachments can also be built without a pipe. */
TEST(PipeLines, AttachmentsStandOnEachSideOfFloorsAndWalls)
{
	FPipeLinesBench bench;
	AQPBuildable* const wall =
		bench.FHologramBench::Build(TEXT("/Game/Building/Recipe_HallWall.Recipe_HallWall_C"), FTransform(FVector::ZeroVector));
	AQPBuildable* const floor = bench.FHologramBench::Build(
		TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"), FTransform(FVector(3000, 0, 1000)));
	AQPHologram* const line = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
	for (const double x : {0., 0., -2000., -2000.})
	{
		bench.AimAt(*line, FVector(x, -3000, 0));
		bench.Click(*line);
	}
	TArray<AActor*> stands;
	AQPBuildablePipeline* const passed = bench.Construct<AQPBuildablePipeline>(*line, stands);
	ASSERT_TRUE(passed);
	const struct
	{
		AActor* Actor;
		FVector Aim;
		FVector Normal;
		FVector Forward;
		/** Angle by which each step of the mouse wheel turns the attachment, in degrees */
		double Step = 45;
	} cases[] = {{wall, {10, 0, 200}, {1, 0, 0}, {0, 0, 1}}, {wall, {-10, 0, 200}, {-1, 0, 0}, {0, 0, 1}},
		{floor, {3000, 0, 1050}, {0, 0, 1}, {1, 0, 0}}, {floor, {3000, 0, 950}, {0, 0, -1}, {1, 0, 0}},
		{floor, {3400, 0, 1000}, {1, 0, 0}, {0, 0, 1}}, {nullptr, {0, 3000, 0}, {0, 0, 1}, {1, 0, 0}, 10}};
	for (const TCHAR* const recipe : {TEXT("PipeValve"), TEXT("PipeCross"), TEXT("TubeBooster")})
	{
		for (const auto& [actor, aim, normal, forward, step] : cases)
		{
			SCOPED_TRACE(testing::Message() << FString(recipe) << aim);
			AQPHologram* const hologram = bench.HoldRecipe(*(FString(TEXT("/Game/Pipes/Recipe_Build")) + recipe));
			// On the way there, the player looks at a pipe.
			bench.AimAt(*hologram, FVector(-1000, -3000, 100), passed);
			for (const int32 turns : {0, 1, -2})
			{
				hologram->Scroll(turns);
				bench.AimAtFace(*hologram, aim, normal, actor);
				EXPECT_TRUE(bench.CanStand(*hologram)) << bench.GetReasons(*hologram);
				EXPECT_TRUE(hologram->GetActorUpVector().Equals(normal, 0.01)) << hologram->GetActorUpVector();
				const FVector turned = forward.RotateAngleAxis(FMath::Sign(turns) * step, normal);
				EXPECT_TRUE(hologram->GetActorForwardVector().Equals(turned, 0.01))
					<< hologram->GetActorForwardVector() << turned;
				EXPECT_NEAR((hologram->GetActorLocation() - aim) | normal, 180, 10) << hologram->GetActorLocation();
			}
			hologram->LockHologramPosition(true);
			EXPECT_TRUE(hologram->CanNudgeHologram());
			hologram->Destroy();
		}
	}
}

TEST(PipeLines, TanksAreStackedIfTheyAreFlat)
{
	FPipeLinesBench bench;
	const FTransform place(FRotator(0, 90, 0), FVector(500, 0, 0));
	const auto hold = [&](const TCHAR* recipe, AActor* below)
	{
		AQPHologram* const hologram = bench.HoldRecipe(recipe);
		bench.AimAt(*hologram, place.GetLocation() + FVector(50, 0, 300), below);
		return hologram;
	};
	AQPBuildable* const tank = bench.FHologramBench::Build(TEXT("/Game/Pipes/Recipe_BuildTank.Recipe_BuildTank_C"), place);
	AQPHologram* const second = hold(TEXT("/Game/Pipes/Recipe_BuildTank"), tank);
	EXPECT_TRUE(bench.CanStand(*second)) << bench.GetReasons(*second);
	const double height = Cast<AQPBuildablePipeReservoir>(tank)->GetStackingHeight();
	EXPECT_TRUE(second->GetActorLocation().Equals(place.GetLocation() + FVector(0, 0, height), 1)) << second->GetActorLocation();
	EXPECT_TRUE(second->GetActorForwardVector().Equals(FVector::RightVector, 0.01)) << "as the lower tank";
	second->Scroll(1);
	bench.AimAt(*second, place.GetLocation() + FVector(50, 0, 300), tank);
	EXPECT_TRUE(second->GetActorForwardVector().Equals(FVector::BackwardVector, 0.01)) << second->GetActorForwardVector();
	EXPECT_FALSE(bench.CanStand(*hold(TEXT("/Game/Pipes/Recipe_BuildRoundTank"), tank)));
	tank->Destroy();
	AQPBuildable* const round =
		bench.FHologramBench::Build(TEXT("/Game/Pipes/Recipe_BuildRoundTank.Recipe_BuildRoundTank_C"), place);
	EXPECT_FALSE(bench.CanStand(*hold(TEXT("/Game/Pipes/Recipe_BuildTank"), round)));
}

TEST(PipeLines, SayWhyAPipeCannotLieThere)
{
	FPipeLinesBench bench;
	const AQPBuildable* const tank = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	const UQPPipeConnectionComponent* const outlet = bench.FindEnd(tank, TEXT("PipeOut"));
	// Its inlet is 90 cm from the outlet.
	AQPBuildable* const next =
		bench.FHologramBench::Build(TEXT("/Game/Pipes/Recipe_BuildTank.Recipe_BuildTank_C"), FTransform(FVector(490, 0, 0)));
	const struct
	{
		const char* What;
		AActor* Actor;
		FVector End;
		UClass* Reason;
	} cases[] = {
		{"shorter than a piece", next, {290, 0, 100}, UQPCDPipeTooShort::StaticClass()},
		{"too close for a bend", nullptr, {330, 130, 0}, UQPCDPipeInvalidShape::StaticClass()},
		{"as long as can be", nullptr, {5790, 0, 0}, nullptr},
		{"longer", nullptr, {5810, 0, 0}, UQPCDPipeTooLong::StaticClass()},
	};
	for (const auto& [what, actor, end, reason] : cases)
	{
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
		bench.AimAt(*hologram, outlet->GetConnectorLocation(), outlet->GetOwner());
		EXPECT_FALSE(bench.Click(*hologram));
		bench.AimAt(*hologram, end, actor);
		TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
		hologram->GetConstructDisqualifiers(reasons);
		EXPECT_EQ(bench.CanStand(*hologram), !reason) << what << ": " << bench.GetReasons(*hologram);
		EXPECT_TRUE(!reason || reasons.Contains(reason)) << what << ": " << bench.GetReasons(*hologram);
		if (!actor && reason)
		{
			// After two clicks there, the player can choose another end.
			for (const FVector& place : {end, FVector(2000, 0, 0), FVector(2000, 0, 0)})
			{
				EXPECT_FALSE(hologram->DoMultiStepPlacement(false)) << what;
				bench.AimAt(*hologram, place);
			}
			EXPECT_TRUE(bench.Click(*hologram)) << what;
		}
		hologram->Destroy();
		if (actor)
		{
			actor->Destroy();
		}
	}
}

/** The server decides, because the players' computers do not know it yet. */
TEST(PipeLines, AreNotBuiltWhereSomebodyElseWasFaster)
{
	FPipeLinesBench bench;
	AQPRecipeManager::Get(bench.World)->AddAvailableRecipe(FLinesBench::LoadRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeStand")));
	/** Where the player aims. Without an actor, this is free ground. */
	struct FAim
	{
		FVector Place = FVector::ZeroVector;
		AActor* Actor = nullptr;
	};
	double y = -14500;
	const auto hold = [&](const TCHAR* recipe, const TArray<FAim>& clicks)
	{
		AQPHologram* const hologram = bench.HoldRecipe(*(FString(TEXT("/Game/Pipes/Recipe_Build")) + recipe));
		// Ends that are closer than 3 m would snap to each other.
		y += 350;
		for (int32 index = 0; index < clicks.Num(); ++index)
		{
			const auto& [place, actor] = clicks[index];
			// A stand needs another click for its height.
			for (int32 click = 0; click < (actor ? 1 : 2); ++click)
			{
				bench.AimAt(*hologram, actor ? place : FVector(index * -2000, y, 0), actor);
				bench.Click(*hologram);
			}
		}
		return hologram;
	};
	TArray<AActor*> children;
	const auto lay = [&](const TCHAR* recipe) {
		return bench.Construct<AQPBuildablePipeBase>(*hold(recipe, {{}, {}}), children);
	};
	AQPBuildable* const tank = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector(0, -15000, 0));
	const FAim inlet = {bench.FindEnd(tank, TEXT("PipeIn"))->GetConnectorLocation(), tank};
	const FAim outlet = {bench.FindEnd(tank, TEXT("PipeOut"))->GetConnectorLocation(), tank};
	AQPBuildablePassthrough* const hole = bench.AddHole(FVector(-3000, -13000, 1000));
	const FAim below = {hole->GetActorLocation() - FVector(0, 0, 60), hole};
	AQPBuildablePipeBase* const pipe = lay(TEXT("Pipe"));
	AQPBuildablePipeBase* const tube = lay(TEXT("Tube"));
	const FAim endOfPipe = {pipe->GetConnection1()->GetConnectorLocation(), pipe};
	const FAim endOfTube = {tube->GetConnection1()->GetConnectorLocation(), tube};
	const struct
	{
		const char* What;
		const TCHAR* Recipe;
		TArray<FAim> Clicks;
	} cases[] = {
		{"start of a pipe", TEXT("Pipe"), {inlet, {}}},
		{"end of a pipe", TEXT("Pipe"), {{}, outlet}},
		{"the same side of a hole", TEXT("Pipe"), {{}, below}},
		{"valve at the end of a pipe", TEXT("PipeValve"), {endOfPipe}},
		{"entrance at the end of a tube", TEXT("TubeEntrance"), {endOfTube}},
	};
	for (const auto& [what, recipe, clicks] : cases)
	{
		AQPHologram* const slow = hold(recipe, clicks);
		const TArray<uint8> message = FHologramBench::Write(*slow);
		EXPECT_TRUE(bench.Construct<AActor>(*hold(recipe, clicks), children)) << what;
		const AQPHologram* const servers = bench.Read(message, slow->GetRecipe());
		ASSERT_TRUE(servers) << what;
		EXPECT_NE(bench.GetReasons(*servers).find("InvalidPlacement"), std::string::npos) << what << bench.GetReasons(*servers);
	}
}

TEST(PipeLines, ValvesLineUpWithTheirPipe)
{
	FPipeLinesBench bench;
	bench.ChooseMode(TEXT("Pipes/Mode_PipeRisers"));
	const AQPBuildable* const low = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	const AQPBuildable* const high =
		bench.FHologramBench::Build(TEXT("/Game/Pipes/Recipe_BuildTank.Recipe_BuildTank_C"), FTransform(FVector(2000, 0, 1200)));
	AQPBuildablePipeline* const pipe =
		bench.Lay(TEXT("/Game/Pipes/Recipe_BuildPipe"), bench.FindEnd(low, TEXT("PipeOut")), bench.FindEnd(high, TEXT("PipeIn")));
	ASSERT_TRUE(pipe);
	int32 numLevel = 0, numUpright = 0, numRefused = 0;
	for (float distance = 150; distance < pipe->GetLength() - 150; distance += 150)
	{
		FVector place;
		FVector direction;
		pipe->GetLocationAndDirectionAtOffset(distance, place, direction);
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeValve"));
		bench.AimAt(*hologram, place, pipe);
		EXPECT_GT(hologram->GetActorForwardVector() | direction, 0.99) << distance;
		if (bench.CanStand(*hologram))
		{
			(FMath::Abs(direction.Z) > 0.99 ? numUpright : numLevel) += 1;
			EXPECT_LT(FMath::Min(FMath::Abs(direction.Z), 1 - FMath::Abs(direction.Z)), 0.05) << "in a bend: " << distance;
			bench.Click(*hologram);
			// Each step of the wheel turns the valve around the pipe.
			const FVector up = hologram->GetActorUpVector();
			hologram->Scroll(-9);
			bench.AimAt(*hologram, place, pipe);
			EXPECT_TRUE(hologram->GetActorUpVector().Equals(up.RotateAngleAxis(-90, direction), 0.02)) << distance;
			hologram->LockHologramPosition(true);
			EXPECT_FALSE(hologram->CanNudgeHologram()) << "off the pipe";
		}
		else
		{
			++numRefused;
		}
		hologram->Destroy();
	}
	EXPECT_GT(numLevel, 2);
	EXPECT_GT(numUpright, 2);
	EXPECT_GT(numRefused, 2);
}

TEST(PipeLines, StandsTurnAndTiltInBothDirections)
{
	FPipeLinesBench bench;
	FVector start(0, -9000, 0);
	for (const int32 steps : {2, -2})
	{
		// Each stand needs two clicks: for its place and for its height. The player turns the wheel before one of the clicks.
		for (const int32 turned : {0, 1, 2, 3})
		{
			SCOPED_TRACE(testing::Message() << steps << " steps before click " << turned);
			start.Y += 1000;
			AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
			for (int32 click = 0; click < 4; ++click)
			{
				const FVector aim = start + FVector(click / 2 * -2000, 0, click % 2 ? 190 : 0);
				if (click == 2)
				{
					AQPHologram* const narrow = hologram;
					hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildWidePipe"));
					hologram->ReplaceHologram(narrow, true);
					narrow->Destroy();
				}
				bench.AimAt(*hologram, aim);
				if (click == turned)
				{
					hologram->Scroll(steps);
					bench.AimAt(*hologram, aim);
				}
				EXPECT_EQ(bench.Click(*hologram), click == 3);
			}
			TArray<AActor*> stands;
			const AQPBuildablePipeline* const pipe = bench.Construct<AQPBuildablePipeline>(*hologram, stands);
			ASSERT_TRUE(pipe && stands.Num() == 2);
			for (const int32 end : {0, 1})
			{
				const AQPBuildablePipelineSupport* const stand = Cast<AQPBuildablePipelineSupport>(stands[end]);
				const bool isTurned = turned / 2 == end;
				const float yaw = isTurned && turned % 2 == 0 ? 10 * steps : 0;
				EXPECT_NEAR(FMath::Abs(FRotator::NormalizeAxis(stand->GetActorRotation().Yaw - yaw)), end ? 180 : 0, 6) << end;
				EXPECT_EQ(stand->GetVerticalAngle(), isTurned && turned % 2 ? 22.5f * steps : 0) << end;
				EXPECT_EQ(stand->GetSupportLength(), 200) << end;
				const UQPPipeConnectionComponentBase* const held = end ? pipe->GetConnection1() : pipe->GetConnection0();
				EXPECT_TRUE(held->GetComponentLocation().Equals(stand->GetSnapConnection()->GetComponentLocation(), 1)) << end;
				EXPECT_GT(FMath::Abs(held->GetForwardVector() | stand->GetSnapConnection()->GetForwardVector()), 0.99) << end;
			}
		}
	}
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

TEST(PipeLines, TubesLeadThroughBoostersForksAndHoles)
{
	FPipeLinesBench bench;
	AQPRecipeManager::Get(bench.World)->AddAvailableRecipe(FLinesBench::LoadRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeStand")));
	TArray<AActor*> children;
	const auto hold = [&](const TCHAR* recipe, const FVector& place, AActor* actor, int32 turns = 0)
	{
		AQPHologram* const hologram = bench.HoldRecipe(*(FString(TEXT("/Game/Pipes/Recipe_Build")) + recipe));
		bench.AimAt(*hologram, place, actor);
		for (int32 turn = 0; turn < turns; ++turn)
		{
			hologram->Scroll(1);
			bench.AimAt(*hologram, place, actor);
		}
		return hologram;
	};
	AQPHologram* const line = hold(TEXT("Tube"), FVector::ZeroVector, nullptr);
	for (const double x : {0., 0., -4000., -4000.})
	{
		bench.AimAt(*line, FVector(x, 0, 0));
		bench.Click(*line);
	}
	AQPBuildablePipeBase* const tube = bench.Construct<AQPBuildablePipeBase>(*line, children);
	ASSERT_TRUE(tube);
	const auto getPlace = [&](float distance)
	{
		FVector place;
		FVector direction;
		tube->GetLocationAndDirectionAtOffset(distance, place, direction);
		return place;
	};
	// The booster replaces 3 m of the tube. At least 1 m has to remain on each side.
	const TPair<float, bool> places[] = {
		{200.f, false}, {300.f, true}, {tube->GetLength() - 300, true}, {tube->GetLength() - 200, false}};
	for (const auto& [distance, isPossible] : places)
	{
		AQPHologram* const hologram = hold(TEXT("TubeBooster"), getPlace(distance), tube);
		EXPECT_EQ(bench.CanStand(*hologram), isPossible) << distance << bench.GetReasons(*hologram);
		hologram->Destroy();
	}

	// An entrance joins the end of a tube, and stays there when it is locked. It also fits onto both sides of a stand.
	const UQPPipeConnectionComponentBase* const end = tube->GetConnection1();
	AQPHologram* const entrance = hold(TEXT("TubeEntrance"), end->GetConnectorLocation(), tube);
	EXPECT_EQ(bench.GetReasons(*entrance), "");
	EXPECT_LT(entrance->GetActorForwardVector() | end->GetForwardVector(), -0.9);
	entrance->LockHologramPosition(true);
	EXPECT_FALSE(entrance->CanNudgeHologram());
	entrance->Destroy();
	const AQPBuildable* const stand = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTubeStand"), FVector(0, 3000, 0));
	const FVector top = stand->FindComponentByClass<UQPPipeConnectionComponentBase>()->GetComponentLocation();
	for (const double side : {-1., 1.})
	{
		AQPHologram* const hologram =
			hold(TEXT("TubeEntrance"), top + FVector(20 * side, 0, 0), const_cast<AQPBuildable*>(stand));
		EXPECT_EQ(bench.GetReasons(*hologram), "");
		EXPECT_LT(hologram->GetActorForwardVector().X * side, -0.9) << hologram->GetActorForwardVector();
		hologram->Destroy();
	}

	// Each step of the mouse wheel joins another end of the fork.
	for (const int32 turns : {0, 1, 2, 3})
	{
		AQPBuildable* const fork =
			bench.Construct<AQPBuildable>(*hold(TEXT("TubeFork"), end->GetConnectorLocation(), tube, turns), children);
		ASSERT_TRUE(fork && end->GetConnection()) << turns;
		EXPECT_EQ(end->GetConnection()->GetOwner(), fork);
		EXPECT_EQ(end->GetConnection()->GetName(), FString::Printf(TEXT("Connection%d"), turns));
		IQPDismantleInterface::Execute_Dismantle(fork);
	}

	// A booster that is turned around joins both parts of the tube. If it is dismantled, another one can close the gap.
	const FVector middle = getPlace(2000);
	AActor* aimed = tube;
	for (const int32 turns : {1, 0})
	{
		AQPHologram* const hologram =
			hold(TEXT("TubeBooster"), aimed == tube ? middle : middle + FVector(140, 0, 0), aimed, turns);
		bench.Click(*hologram);
		AQPBuildablePipeHyperAttachment* const booster = bench.Construct<AQPBuildablePipeHyperAttachment>(*hologram, children);
		ASSERT_TRUE(booster);
		EXPECT_TRUE(booster->GetActorLocation().Equals(middle, 1)) << booster->GetActorLocation();
		for (const UQPPipeConnectionComponentBase* const own :
			std::initializer_list<const UQPPipeConnectionComponentBase*>{booster->GetConnection0(), booster->GetConnection1()})
		{
			ASSERT_TRUE(own->GetConnection()) << turns;
			EXPECT_TRUE(own->GetConnection()->GetComponentLocation().Equals(own->GetComponentLocation(), 1)) << turns;
			EXPECT_TRUE(own->GetConnection()->GetOwner()->IsA<AQPBuildablePipeBase>());
		}
		aimed = booster->GetConnection0()->GetConnection()->GetOwner();
		IQPDismantleInterface::Execute_Dismantle(booster);
		bench.World.Step(0.1f, 30);
	}
}

TEST(PipeLines, EndsAreNudgedInAllDirections)
{
	FPipeLinesBench bench;
	AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
	const FVector places[] = {{0, 0, 0}, {-2000, 0, 0}};
	for (const int32 end : {0, 1})
	{
		bench.AimAt(*hologram, places[end]);
		hologram->LockHologramPosition(true);
		FVector expected = hologram->GetNudgeHologramTarget()->GetActorLocation();
		for (const FVector& way : {FVector::ForwardVector, FVector::RightVector, FVector::BackwardVector, FVector::LeftVector})
		{
			EXPECT_EQ(hologram->GetNudgeHologramTarget()->NudgeTowardsWorldDirection(way), ENudgeFailReason::NFR_Success);
			hologram->ResetConstructDisqualifiers();
			hologram->PreHologramPlacement(FHitResult());
			hologram->SetHologramNudgeLocation();
			hologram->PostHologramPlacement(FHitResult());
			expected += way * 100;
			const AActor* const stand = hologram->GetNudgeHologramTarget();
			EXPECT_TRUE(stand->GetActorLocation().Equals(expected, 1)) << end << way << stand->GetActorLocation() << expected;
			const USplineComponent* const spline = hologram->FindComponentByClass<USplineComponent>();
			const FVector place =
				spline->GetLocationAtDistanceAlongSpline(end ? spline->GetSplineLength() : 0, ESplineCoordinateSpace::World);
			EXPECT_TRUE(place.Equals(expected + FVector(0, 0, 100), 1)) << end << way << place;
		}
		hologram->LockHologramPosition(false);
		bench.AimAt(*hologram, places[end]);
		bench.Click(*hologram);
		bench.AimAt(*hologram, places[end]);
		bench.Click(*hologram);
	}
}

TEST(PipeLines, TubesJoinBothSidesOfAHole)
{
	FPipeLinesBench bench;
	AQPRecipeManager::Get(bench.World)->AddAvailableRecipe(FLinesBench::LoadRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeStand")));
	AQPBuildable* const floor =
		bench.FHologramBench::Build(TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"), FTransform(FVector(0, 0, 1000)));
	TArray<AActor*> children;
	AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeHole"));
	bench.AimAt(*hologram, FVector(0, 0, 1050), floor);
	AQPBuildable* const hole = bench.Construct<AQPBuildable>(*hologram, children);
	ASSERT_TRUE(hole);
	for (const double side : {1., -1.})
	{
		auto* const tube = CastChecked<AQPSupportedSplineHologram>(bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildTube")));
		bench.AimAt(*tube, hole->GetActorLocation() + FVector(0, 0, 60 * side), hole);
		ASSERT_TRUE(tube->GetSnappedConnection(0)) << side;
		EXPECT_GT(tube->GetSnappedConnection(0)->GetForwardVector().Z * side, 0.9) << side;
		tube->Destroy();
	}
}

/** One hole goes through all three floors. */
TEST(PipeLines, PipesMeetInFloorsOnTopOfEachOther)
{
	FPipeLinesBench bench;
	for (const double height : {800., 900.})
	{
		bench.FHologramBench::Build(
			TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"), FTransform(FVector(0, 0, height)));
	}
	AQPBuildablePassthrough* const hole = bench.AddHole(FVector(0, 0, 1000));
	ASSERT_EQ(hole->GetSnappedBuildingThickness(), 300);
	const AQPBuildable* const tanks[] = {bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector(-1500, 0, 0)),
		bench.FHologramBench::Build(TEXT("/Game/Pipes/Recipe_BuildTank.Recipe_BuildTank_C"), FTransform(FVector(1500, 0, 1600)))};
	const AQPBuildablePipeline* pipes[2];
	for (const int32 isAbove : {0, 1})
	{
		const UQPPipeConnectionComponent* const port = bench.FindEnd(tanks[isAbove], isAbove ? TEXT("PipeIn") : TEXT("PipeOut"));
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
		bench.AimAt(*hologram, port->GetConnectorLocation(), port->GetOwner());
		EXPECT_FALSE(bench.Click(*hologram));
		bench.AimAt(*hologram, hole->GetActorLocation() + FVector(0, 0, isAbove ? 160 : -160), hole);
		EXPECT_TRUE(bench.Click(*hologram));
		TArray<AActor*> children;
		pipes[isAbove] = bench.Construct<AQPBuildablePipeline>(*hologram, children);
		ASSERT_TRUE(pipes[isAbove]);
		const USplineComponent* const spline = pipes[isAbove]->GetSplineComponent();
		const FVector end = spline->GetLocationAtDistanceAlongSpline(spline->GetSplineLength(), ESplineCoordinateSpace::World);
		EXPECT_NEAR(end.Z, hole->GetActorLocation().Z + (isAbove ? 125 : -125), 1) << "the rest belongs to the hole";
	}
	EXPECT_EQ(pipes[0]->GetConnection1()->GetConnection(), pipes[1]->GetConnection1());
}

/** Some players hold the button while they build, and release it at the end. */
TEST(PipeLines, AreFinishedWhereTheButtonIsReleased)
{
	FPipeLinesBench bench;
	AQPBuildable* const first = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	AQPBuildable* const second = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector(3000, 0, 0));
	const FVector outlet = bench.FindEnd(first, TEXT("PipeOut"))->GetConnectorLocation();
	const FVector inlet = bench.FindEnd(second, TEXT("PipeIn"))->GetConnectorLocation();
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
	bench.AimAt(*hologram, outlet, first);
	EXPECT_FALSE(hologram->DoMultiStepPlacement(false));
	bench.AimAt(*hologram, FVector(1500, 0, 0));
	EXPECT_FALSE(hologram->DoMultiStepPlacement(true)) << "a stand needs a click";
	bench.AimAt(*hologram, inlet, second);
	EXPECT_TRUE(hologram->DoMultiStepPlacement(true));
	TArray<AActor*> children;
	AQPBuildablePipeline* const pipe = bench.Construct<AQPBuildablePipeline>(*hologram, children);
	ASSERT_TRUE(pipe && children.IsEmpty());

	hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeValve"));
	bench.AimAt(*hologram, (outlet + inlet) / 2, pipe);
	EXPECT_FALSE(hologram->DoMultiStepPlacement(false));
	EXPECT_FALSE(hologram->DoMultiStepPlacement(true)) << "the player still turns it";
	EXPECT_TRUE(hologram->DoMultiStepPlacement(false));

	hologram = bench.HoldRecipe(TEXT("/Game/Railways/Recipe_BuildTrack"));
	bench.AimAt(*hologram, FVector(0, 3000, 0));
	EXPECT_FALSE(hologram->DoMultiStepPlacement(false));
	EXPECT_FALSE(hologram->DoMultiStepPlacement(true)) << "only the start is chosen";
	bench.AimAt(*hologram, FVector(3000, 3000, 0));
	EXPECT_TRUE(hologram->DoMultiStepPlacement(false));
}

/** A blueprint would lose what is connected outside. */
TEST(PipeLines, NoLinesLeadOutOfDraftingRooms)
{
	FPipeLinesBench bench;
	AQPBuildable* const room = bench.FHologramBench::Build(
		TEXT("/Game/Blueprints/Recipe_BuildDraftingRoom.Recipe_BuildDraftingRoom_C"), FTransform(FVector::ZeroVector));
	const struct
	{
		double From;
		double To;
		bool IsPossible;
	} cases[] = {{1100, -1100, true}, {1100, -3000, false}, {3500, 1100, false}, {-3000, -5000, true}};
	for (const TCHAR* const recipe : {TEXT("/Game/Pipes/Recipe_BuildPipe"), TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"),
			 TEXT("/Game/Railways/Recipe_BuildTrack")})
	{
		for (const auto& [from, to, isPossible] : cases)
		{
			AQPHologram* const hologram = bench.HoldRecipe(recipe);
			const auto aim = [&](double x)
			{
				const bool isInside = FMath::Abs(x) < 1600;
				bench.AimAt(*hologram, FVector(x, 500, isInside ? 100 : 0), isInside ? room : nullptr);
			};
			aim(from);
			hologram->DoMultiStepPlacement(false);
			if (!FString(recipe).Contains(TEXT("Track")))
			{
				// The height of the stand or pole
				aim(from);
				hologram->DoMultiStepPlacement(false);
			}
			aim(to);
			TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
			hologram->GetConstructDisqualifiers(reasons);
			EXPECT_EQ(!reasons.Contains(UQPCDDesignerWorldCommingling::StaticClass()), isPossible)
				<< FString(recipe) << from << to;
			hologram->Destroy();
		}
	}
}

TEST(PipeLines, PlayersAreWarnedOfMachinesInTheWay)
{
	FPipeLinesBench bench;
	bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	for (const auto& [recipe, numClicks] : {TPair<const TCHAR*, int32>(TEXT("/Game/Pipes/Recipe_BuildPipe"), 2),
			 {TEXT("/Game/Pipes/Recipe_BuildTube"), 2}, {TEXT("/Game/Railways/Recipe_BuildTrack"), 1}})
	{
		for (const double aside : {0., 1000.})
		{
			AQPHologram* const hologram = bench.HoldRecipe(recipe);
			for (int32 click = 0; click < numClicks; ++click)
			{
				bench.AimAt(*hologram, FVector(2000, aside, 0));
				EXPECT_FALSE(bench.Click(*hologram));
			}
			for (const double x : {-1900., -2000.})
			{
				bench.AimAt(*hologram, FVector(x, aside, 0));
			}
			EXPECT_EQ(bench.GetReasons(*hologram), aside == 0 ? "\"QPCDEncroachingSoftClearance\" " : "") << FString(recipe);
			hologram->Destroy();
		}
	}
}
