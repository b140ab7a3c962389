#include "Blueprints/QPBlueprintProxy.h"
#include "Engine/NetDriver.h"
#include "EngineUtils.h"
#include "GameFramework/GameModeBase.h"
#include "Holograms/Logistics/QPPipelineHologram.h"
#include "JoinedPlayers.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Net/NetInterference.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPPipeBuilder.h"
#include "Pipes/QPPipeBuilderTrail.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "SampleContent.h"
#include "TestWorld.h"

namespace
{
	/** Ann drives a pipe builder over a bad connection. Ben watches. */
	class PipeBuilder : public FJoinedPlayersTest
	{
	protected:
		void SetUp() override
		{
			Ann = &Join(TEXT("Ann"));
			Ben = &Join(TEXT("Ben"));
			// The invisible box around a blueprint does not stop the aim.
			AQPBlueprintProxy* const house =
				Bench.Server->SpawnActorDeferred<AQPBlueprintProxy>(AQPBlueprintProxy::StaticClass(), FTransform::Identity);
			house->Setup(FText(), FBox(FVector(-9000), FVector(9000)));
			house->FinishSpawning(FTransform::Identity);
			Builder = Bench.Server->SpawnActor<AQPPipeBuilder>(
				LoadSample<AQPPipeBuilder>(TEXT("Vehicles/Build_PipeLayer")), FVector(2000, 0, 10), FRotator::ZeroRotator);
			ASSERT_TRUE(Bench.StepUntil([&] { return Own() && Bench.FindCopy(*Ben, Builder); }));
			Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
			ASSERT_TRUE(Builder->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
			ASSERT_TRUE(Bench.StepUntil([&] { return GetController(*Ann)->GetPawn() == Own(); }));
		}

		AQPPipeBuilder* Own() const { return Bench.FindCopy(*Ann, Builder); }
		void Aim(double yaw)
		{
			GetController(*Ann)->SetControlRotation(FRotator(-25, yaw, 0));
			Bench.Step(Second / 2);
		}
		template <typename T>
		static TArray<T*> FindAll(const UWorld* world)
		{
			TArray<T*> found;
			for (T* const actor : TActorRange<T>(world))
			{
				found.Add(actor);
			}
			return found;
		}

		FNetMachine* Ann = nullptr;
		FNetMachine* Ben = nullptr;
		AQPPipeBuilder* Builder = nullptr;
	};
}

TEST_F(PipeBuilder, BuildsOnePipeThatAllPlayersSee)
{
	const auto* const mark = AQPActorRepresentationManager::Get(Builder)->FindActorRepresentation(Builder->GetDriver());
	EXPECT_TRUE(mark && mark->GetShouldShowOnMap()) << "The builder has no mark of its own";
	Own()->OnPrimaryFirePressed();
	Bench.Step(Second / 2);
	EXPECT_TRUE(FindAll<AQPBuildablePipeline>(Bench.Server).IsEmpty()) << "It was not ready";

	Ann->GetScreen().Tap(EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return Own()->IsReadyToBuild(); }));
	for (const double yaw : {0., 30., -20.})
	{
		Aim(yaw);
		EXPECT_NEAR(Own()->GetActorRotation().Yaw, yaw, 10);
		EXPECT_TRUE(FindAll<AQPPipelineHologram>(Ann->GetWorld())
						.ContainsByPredicate([](const AQPPipelineHologram* preview) { return !preview->IsHidden(); }))
			<< "Ann sees what she would get";
		const FVector before = Own()->GetActorLocation();
		Ann->GetScreen().Tap(EKeys::LeftMouseButton);
		Bench.Step(4);
		EXPECT_GT(FVector::Dist2D(before, Own()->GetActorLocation()), 50) << "Ann waits for the server";
		Bench.Step(128);
		for (const FNetMachine* const machine : {Ann, Ben})
		{
			const AQPPipeBuilder* const seen = Bench.FindCopy(*machine, Builder);
			EXPECT_TRUE(
				Bench.StepUntil([&] { return FVector::Dist(Builder->GetActorLocation(), seen->GetActorLocation()) < 20; }));
		}
	}

	const TArray<AQPBuildablePipeline*> pipes = FindAll<AQPBuildablePipeline>(Bench.Server);
	ASSERT_EQ(pipes.Num(), 3);
	EXPECT_EQ(FindAll<AQPBuildablePipelineSupport>(Bench.Server).Num(), 4) << "One for each end";
	EXPECT_EQ(pipes[0]->GetConnection1()->GetConnection(), pipes[1]->GetConnection0());
	EXPECT_EQ(pipes[1]->GetConnection1()->GetConnection(), pipes[2]->GetConnection0());
	EXPECT_LT(FVector::Dist2D(
				  Builder->GetPipeSupportLocation()->GetComponentLocation(), pipes[2]->GetConnection1()->GetConnectorLocation()),
		150)
		<< "It stands where it can go on";
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			return !pipes.ContainsByPredicate(
				[&](AQPBuildablePipeline* pipe)
				{
					const AQPBuildablePipeline* const seen = Bench.FindCopy(*Ben, pipe);
					return pipe->IsHidden() || !seen || seen->IsHidden();
				});
		},
		30));
}

TEST_F(PipeBuilder, DoesNotLeadPipesToFalsePlaces)
{
	FHitResult aim;
	int32 numAims = 0;
	UNetDriver& driver = *(*Ann)->GetNetDriver();
	driver.Interference = MakeUnique<FNetInterference>();
	driver.Interference->ChangeCall = [&](UObject&, UFunction& function, void* arguments)
	{
		if (function.GetFName() != TEXT("Server_UpdateHitResult"))
		{
			return arguments;
		}
		// An altered client aims at a place in reach, but claims that the trace ended elsewhere.
		aim = *static_cast<const FHitResult*>(arguments);
		aim.Location = FVector(1e30, 0, 0);
		++numAims;
		return static_cast<void*>(&aim);
	};
	Ann->GetScreen().Tap(EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return Own()->IsReadyToBuild(); }));
	Aim(30);
	EXPECT_GT(numAims, 0);
	for (const AQPPipelineHologram* const preview : FindAll<AQPPipelineHologram>(Bench.Server))
	{
		EXPECT_LT(preview->GetComponentsBoundingBox(true).GetSize().Size(), 60000);
	}
	driver.Interference->ChangeCall = nullptr;
}

TEST_F(PipeBuilder, MouseWheelSelectsThePipeTypeNotTheHotbar)
{
	const int32 hotbar = GetState(*Ann)->GetActiveHotbarIndex();
	Ann->GetScreen().TurnWheel(1);
	EXPECT_TRUE(Bench.StepUntil([&] { return Builder->GetRecipeIndex() == 1; }));
	EXPECT_EQ(GetState(*Ann)->GetActiveHotbarIndex(), hotbar);
}

TEST(PipeBuilderTrail, ShowsPipesOneAfterTheOther)
{
	FTestWorld world{{.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))}};
	AQPPipeBuilderTrail* const trail = world->SpawnActor<AQPPipeBuilderTrail>();
	AQPBuildablePipeline* pipes[3];
	for (int32 index = 0; index < 3; ++index)
	{
		const FTransform place(FVector(0, index * 500, 100));
		const FVector way(400, 0, 0);
		pipes[index] =
			world->SpawnActorDeferred<AQPBuildablePipeline>(LoadSample<AQPBuildablePipeline>(TEXT("Pipes/Build_Pipe")), place);
		*pipes[index]->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
		pipes[index]->FinishSpawning(place);
		trail->AddPipeline(pipes[index]);
	}
	world.Step(0.05f, 3);
	EXPECT_TRUE(pipes[0]->IsPlayingBuildEffect());
	EXPECT_TRUE(pipes[1]->IsHidden() && pipes[2]->IsHidden());
	world.Step(0.05f, 400);
	for (const AQPBuildablePipeline* const pipe : pipes)
	{
		EXPECT_FALSE(pipe->IsPlayingBuildEffect() || pipe->IsHidden());
	}
}
