// A million plants, half of which are removed.

#include "BenchGame.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/Level.h"
#include "Engine/LevelStreamingDynamic.h"
#include "Engine/NetConnection.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Framework/QPGameState.h"
#include "InstancedFoliageActor.h"
#include "Math/RandomStream.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerController.h"

#include <string>

namespace
{
	using FClock = std::chrono::steady_clock;

	/** Eight by eight cells. Each is a level of its own with two kinds of plants. */
	class FWilderness
	{
	public:
		static constexpr int32 Side = 8;
		static constexpr int32 InRow = 125;
		static constexpr double Cell = AInstancedFoliageActor::CellSize;
		static constexpr int32 NumPlants = Side * Side * InRow * InRow;

		FWilderness()
		{
			std::string plants[2];
			for (int32 index = 0; index < InRow * InRow; ++index)
			{
				plants[index % 2] += (plants[index % 2].empty() ? "[" : ",[") + std::to_string(index % InRow * 204 + 50) + "," +
									 std::to_string(index / InRow * 204 + 50) + ",0]";
			}
			Content.Write(TEXT("Cell.json"), (R"({ "Cell": { "type": "Map", "foliage": { "Foliage_BerryBush": [)" + plants[0] +
												 R"(], "Foliage_Fern": [)" + plants[1] + "] } } }")
												 .c_str());
		}

		static void PlantAll(UWorld* world)
		{
			for (int32 index = 0; index < Side * Side; ++index)
			{
				ULevelStreaming* const level = NewObject<ULevelStreamingDynamic>(world);
				level->SetWorldAsset(TSoftObjectPtr<UWorld>(FSoftObjectPath(TEXT("/Wilderness/Cell"))));
				level->LevelTransform = FTransform(FVector(index % Side - Side / 2, index / Side - Side / 2, 0) * Cell);
				level->SetShouldBeLoaded(true);
				level->SetShouldBeVisible(true);
				world->AddStreamingLevel(level);
			}
		}
		/** Removes every second plant. */
		static void CutHalf(UWorld* world)
		{
			AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(world);
			for (const ULevel* const level : world->GetLevels())
			{
				for (AActor* const actor : level->Actors)
				{
					AInstancedFoliageActor* const plants = Cast<AInstancedFoliageActor>(actor);
					if (!plants)
					{
						continue;
					}
					plants->ForEachFoliageInfo(
						[foliage](UFoliageType*, FFoliageInfo& info)
						{
							TArray<int32> half;
							for (int32 index = 0; index < info.GetComponent()->GetInstanceCount(); index += 2)
							{
								half.Add(index);
							}
							return foliage->RemoveFoliageInstances(nullptr, info.GetComponent(), half);
						});
				}
			}
		}

	private:
		const FContentFolder Content{TEXT("/Wilderness/")};
	};

	int32 CountChat(UWorld* world)
	{
		TArray<FChatMessageStruct> messages;
		const AQPGameState* const state = AQPGameState::Find(world);
		if (state && state->GetChatManager())
		{
			state->GetChatManager()->GetReceivedChatMessages(messages);
		}
		return messages.Num();
	}

	void Say(UWorld* world)
	{
		FChatMessageStruct message;
		message.MessageString = TEXT("Hello");
		AQPGameState::Find(world)->GetChatManager()->Multicast_BroadcastChatMessage(message);
	}

	/** Measures joining with 40 ms delay and 1 % packet loss. */
	void Join(benchmark::State& state, bool withPlants)
	{
		const FWilderness wilderness;
		for (auto _ : state)
		{
			FBenchGame game;
			if (withPlants)
			{
				FWilderness::PlantAll(game.Bench.Server);
				game.Frame();
				game.Frame();
				FWilderness::CutHalf(game.Bench.Server);
			}
			game.Bench.Network.SetConditions({.Delay = 0.04f, .Loss = 0.01f});
			FNetMachine& ann = game.Bench.StartClient(TEXT("?Name=Ann"));
			double seconds = 0;
			double longest = 0;
			double slowestChat = 0;
			const auto playUntil = [&](auto&& condition)
			{
				for (const double end = seconds + 120; !condition() && seconds < end; seconds += FBenchGame::FrameSeconds)
				{
					longest = FMath::Max(longest, game.Frame());
				}
			};
			// Sends the next chat message as soon as the last one has arrived
			int32 numHeard = 0;
			double said = -1;
			const auto chatUntil = [&](auto&& condition)
			{
				playUntil(
					[&]
					{
						if (said < 0 || CountChat(ann) > numHeard)
						{
							slowestChat = said < 0 ? 0 : FMath::Max(slowestChat, seconds - said);
							numHeard = CountChat(ann);
							said = seconds;
							Say(game.Bench.Server);
						}
						return condition();
					});
			};
			// Sends the plants, or a random text for comparison, once the client has joined.
			const auto isIn = [&] { return ann.GetController() && ann.GetController()->GetPawn() && AQPGameState::Find(ann); };
			playUntil(isIn);
			if (withPlants)
			{
				FWilderness::PlantAll(ann);
				const double start = seconds;
				longest = 0;
				const auto hasAll = [&]
				{
					const AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(ann.GetWorld());
					return foliage->Stat_NumRemovedInstances() >= FWilderness::NumPlants / 2;
				};
				chatUntil(hasAll);
				state.SetIterationTime(seconds - start);
			}
			else
			{
				playUntil([start = seconds + 5, &seconds] { return seconds >= start; });
				FRandomStream random(1);
				FString noise;
				for (int32 index = 0; index < 1'000'000; ++index)
				{
					noise += TCHAR(0x1000 + random.RandHelper(0xC000));
				}
				const double start = seconds;
				game.Bench.GetConnection(ann)->PlayerController->ClientMessage(noise);
				chatUntil([&] { return slowestChat > 0; });
				state.SetIterationTime(seconds - start);
			}
			state.counters["longest server frame, ms"] = longest;
			state.counters["slowest chat, s"] = slowestChat;
		}
	}

	/** Searches, in one frame, the plants that eight players look at. */
	void Search(benchmark::State& state)
	{
		const FWilderness wilderness;
		FBenchGame game;
		FWilderness::PlantAll(game.Bench.Server);
		game.Frame();
		game.Frame();
		const AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(game.Bench.Server.GetWorld());
		FRandomStream random(1);
		const double edge = FWilderness::Side / 2 * FWilderness::Cell;
		int32 numFound = 0;
		for (auto _ : state)
		{
			for (int32 player = 0; player < 8; ++player)
			{
				const FVector eyes(random.FRandRange(-edge, edge), random.FRandRange(-edge, edge), 160);
				const FVector way = FRotator(-30, random.FRandRange(0., 360.), 0).Vector() * 450;
				UHierarchicalInstancedStaticMeshComponent* component = nullptr;
				int32 instance = INDEX_NONE;
				FVector place;
				numFound += foliage->GetLookAtFoliage(
					eyes, eyes + way, UQPFoliageIdentifier_Pickupable::StaticClass(), component, instance, place);
			}
		}
		state.counters["found"] = benchmark::Counter(numFound, benchmark::Counter::kAvgIterations);
	}
}

BENCHMARK_CAPTURE(Join, Noise, false)->UseManualTime()->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Join, Plants, true)->UseManualTime()->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(Search)->Unit(benchmark::kMicrosecond);

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
