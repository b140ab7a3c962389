// What players use the things in Content/Railways for

#include "RailwayBench.h"
#include "Railways/QPFreightWagon.h"
#include "TypingPlayers.h"

namespace
{
	struct FRailwayJob
	{
		const char* Name;
		/** Type of the platforms, in Content/Railways. */
		const TCHAR* Platforms;
		TArray<FTyped> Commands;
	};
	void PrintTo(const FRailwayJob& job, std::ostream* out)
	{
		*out << job.Name;
	}

	const FRailwayJob Jobs[] = {
		{"SwitchLeadsWhereDriversWant", TEXT("Build_EmptyPlatform"),
			{{"Turn 90 -6"}, {"N Track"}, {"Click"}, {"Turn 65 -3"}, {"Click"}, {"Wait 2"}, {"Q"},
				{"WalkTo Switch Lever", "Switch Lever: leads trains to the left"}, {"E", "leads trains to the right"},
				{"WalkTo Engine Car"}, {"E", "the next switch leads to the right"}, {"A", "the next switch leads to the left"}}},
	};

	/** Two stations, 200 m apart, and a train with an engine at each end. Ann appears beside the middle of the line. */
	class Railways : public FTypingPlayersTest, public testing::WithParamInterface<FRailwayJob>
	{
	protected:
		void SetUp() override
		{
			const FRailwayBench railway(Bench.Server);
			constexpr double Half = 10000;
			constexpr double Station = 3200;
			const FVector middle = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 1500, 0);
			const FVector way(1, 0, 0);
			const TArray<AQPBuildableRailroadTrack*> line = railway.Lay({middle - way * Half, middle, middle + way * Half});
			UClass* const platforms = LoadSample<AActor>(TEXT("Railways"), GetParam().Platforms);
			railway.AddStation(middle + way * (Half + Station), way, 1, platforms);
			railway.AddStation(middle - way * (Half + Station), -way, 1, platforms);
			railway.AddTrain(line[1], 9000, 1, true);
			Bench.Step(Second);
		}
	};
}

TEST_P(Railways, DoTheirJob)
{
	Play(GetParam().Commands);
}
INSTANTIATE_TEST_SUITE_P(Jobs, Railways, testing::ValuesIn(Jobs), [](const auto& info) { return std::string(info.param.Name); });
