#include "Core/TestHooks.h"
#include "GameFramework/GameModeBase.h"
#include "Railways/QPLocomotive.h"
#include "RailwayBench.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class Trains : public testing::Test
	{
	protected:
		Trains()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Railway(World)
		{
		}
		~Trains() override { TestHooks::ResetAll(); }

		/** One beside the other, 4000 long each. */
		TArray<FVector> GetLine(const FVector& begin, int32 numTracks) const
		{
			TArray<FVector> points;
			for (int32 index = 0; index <= numTracks; ++index)
			{
				points.Add(begin + FVector(4000 * index, 0, 0));
			}
			return points;
		}

		FTestWorld World;
		FRailwayBench Railway;
	};
}

TEST_F(Trains, GoFromStationToStation)
{
	const TArray<AQPBuildableRailroadTrack*> line = Railway.Lay(GetLine({0, 0, 0}, 10));
	AQPBuildableRailroadStation* const near = Railway.AddStation({41600, 0, 0}, {1, 0, 0});
	AQPTrain* const train = Railway.AddTrain(line[1], 1000, 2);
	Railway.Schedule(train, {near});
	for (int32 index = 0; index < 40; ++index)
	{
		World.Step(1.f / 30, 30);
		printf("%3d state %d err %d power %d v %.0f target %.0f next %.0f throttle x %.0f y %.0f\n", index, int(train->GetSelfDrivingData().State),
			int(train->GetSelfDrivingError()), Cast<AQPLocomotive>(train->GetFirstVehicle())->HasPower(), train->GetSimulationData().Velocity, train->GetAtcData().TargetSpeed,
			train->GetAtcData().NextRestrictiveSignal.Distance, train->GetFirstVehicle()->GetActorLocation().X,
			train->GetLastVehicle()->GetActorLocation().X);
	}
}
