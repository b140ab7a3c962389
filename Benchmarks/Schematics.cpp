#include "Async/TaskGraphInterfaces.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Modules/ModuleManager.h"
#include "Progression/QPSchematicManager.h"
#include "TemporaryFolder.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <benchmark/benchmark.h>

#include <string>

// Grants, saves and loads many schematics, each with a recipe of its own. The time should grow linearly with their number.

namespace
{
	constexpr int32 MostSchematics = 1000;

	std::string DeclareSchematics()
	{
		std::string json = R"({ "Unlock": { "parent": "QPUnlockRecipe" })";
		for (int32 index = 0; index < MostSchematics; ++index)
		{
			const std::string number = std::to_string(index);
			json += R"(, "Recipe_)" + number + R"(": { "parent": "QPRecipe", "mProducedIn": ["QPBuildGun"] })";
			json += R"(, "Schematic_)" + number + R"(": { "parent": "QPSchematic", "mType": "EST_Cheat", "mUnlocks": [)" +
					R"({ "class": "Unlock", "mRecipes": ["Recipe_)" + number + R"("] }] })";
		}
		return json + "}";
	}

	class FGame : public FTestWorld
	{
	public:
		explicit FGame(const TCHAR* options = TEXT(""))
			: FTestWorld({.Map = TEXT("FlatGround"), .Options = options, .GameInstance = UQPGameInstance::StaticClass()})
		{
		}

		void Give(int32 count)
		{
			AQPSchematicManager* const manager = AQPSchematicManager::Get(static_cast<UWorld*>(*this));
			TArray<TSubclassOf<UQPSchematic>> schematics;
			manager->GetAllSchematicsOfType(ESchematicType::EST_Cheat, schematics);
			schematics.SetNum(count);
			manager->GiveAccessToSchematics(schematics, nullptr);
		}
		void Save()
		{
			(*this)->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Bench"));
			WaitForBackgroundTasks();
		}
	};

	void Give(benchmark::State& state)
	{
		for (auto _ : state)
		{
			state.PauseTiming();
			{
				FGame game;
				const FTestPlayer player(game);
				state.ResumeTiming();
				game.Give(int32(state.range(0)));
				state.PauseTiming();
			}
			state.ResumeTiming();
		}
	}

	void Save(benchmark::State& state)
	{
		FGame game;
		game.Give(int32(state.range(0)));
		for (auto _ : state)
		{
			game.Save();
		}
	}

	void Load(benchmark::State& state)
	{
		{
			FGame game;
			game.Give(int32(state.range(0)));
			game.Save();
		}
		for (auto _ : state)
		{
			TUniquePtr<FGame> game = MakeUnique<FGame>(TEXT("?loadgame=Bench"));
			state.PauseTiming();
			game.Reset();
			state.ResumeTiming();
		}
	}
}

BENCHMARK(Give)->Arg(MostSchematics / 2)->Arg(MostSchematics)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Save)->Arg(MostSchematics / 2)->Arg(MostSchematics)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Load)->Arg(MostSchematics / 2)->Arg(MostSchematics)->Unit(benchmark::kMillisecond)->UseRealTime();

int main(int argc, char** argv)
{
	ProcessNewlyLoadedUObjects();
	const FTemporarySavedDir saved;
	TestHooks::SetUserFolder(saved.GetPath());
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const FContentFolder content(TEXT("/Bench/"));
	content.Write(TEXT("Schematics.json"), DeclareSchematics().c_str());
	benchmark::Initialize(&argc, argv);
	benchmark::RunSpecifiedBenchmarks();
	return 0;
}
