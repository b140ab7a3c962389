#include "EngineUtils.h"
#include "JoinedPlayers.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "SampleRound.h"

namespace
{
	class FluidReplication : public FJoinedPlayersTest
	{
	protected:
		FluidReplication() : FJoinedPlayersTest(TEXT("Camp")) {}

		/** Returns the values of gauges and the settings of valves. */
		static TArray<float> Read(const AQPBuildable& building)
		{
			if (const AQPBuildablePipelinePump* const pump = Cast<AQPBuildablePipelinePump>(&building))
			{
				return {pump->GetIndicatorFlow(), pump->GetIndicatorHeadLift(), pump->GetFlowLimit(), float(pump->IsProducing())};
			}
			if (const AQPBuildablePipeReservoir* const tank = Cast<AQPBuildablePipeReservoir>(&building))
			{
				return {tank->GetFluidContent() / 100, tank->GetFlowDrain(), float(tank->GetFluidDescriptor() != nullptr)};
			}
			return {};
		}
		/** Returns the differences between the two clients. Empty if both show the same. */
		FString FindDifference(const FNetMachine& ann, const FNetMachine& ben) const
		{
			constexpr float Tolerance = 0.2f;
			FString difference;
			for (AQPBuildable* const building : TActorRange<AQPBuildable>(Bench.Server))
			{
				const AQPBuildable* const copies[] = {Bench.FindCopy(ann, building), Bench.FindCopy(ben, building)};
				const TArray<float> there = Read(*building);
				for (int32 index = 0; index < there.Num(); ++index)
				{
					const float seen[] = {copies[0] ? Read(*copies[0])[index] : -1, copies[1] ? Read(*copies[1])[index] : -1};
					if (!FMath::IsNearlyEqual(there[index], seen[0], Tolerance) ||
						!FMath::IsNearlyEqual(there[index], seen[1], Tolerance))
					{
						difference += FString::Printf(TEXT("%s, reading %d: %f at the server, but %f and %f\n"),
							*building->GetClass()->GetName(), index, there[index], seen[0], seen[1]);
					}
				}
			}
			return difference;
		}
	};
}

TEST_F(FluidReplication, OtherPlayersSeeTheSameAfterEachStepOfARound)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	const TUniquePtr<FSampleRound> round = FSampleRound::Make(TEXT("PlayWaterRound"), GetController(ben));
	for (int32 done = 0; !round->IsOver();)
	{
		Bench.Step();
		ben.Do([&] { round->Tick(1.f / 32); });
		if (round->GetNumStepsDone() != done)
		{
			done = round->GetNumStepsDone();
			EXPECT_TRUE(Bench.StepUntil([&] { return FindDifference(ann, ben).IsEmpty(); }, 30))
				<< "after step " << done << ": " << FindDifference(ann, ben);
		}
	}
	EXPECT_TRUE(round->GetFailure().IsEmpty()) << round->GetFailure();
}
