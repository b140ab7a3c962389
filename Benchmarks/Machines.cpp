// One step of 100,000 working smelters in one power circuit, including the circuit's balance; and cutting a wire among as many
// connections. Both run on one thread, and each is compared with a plain loop that does the same work on objects of the same size.

#include "BenchGame.h"
#include "BenchSmelter.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerInfoComponent.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "TestWorld.h"

ABenchSmelter::ABenchSmelter(const FObjectInitializer& initializer) : Super(initializer)
{
	Power = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("PowerInput"));
	CreateDefaultSubobject<UQPFactoryConnectionComponent>(TEXT("Input0"));
	CreateDefaultSubobject<UQPFactoryConnectionComponent>(TEXT("Output0"))->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
	mPowerConsumption = 4;
	mMinimumStoppedTime = 0;
}

namespace
{
	constexpr int32 NumMachines = 100'000;
	constexpr float Step = 1.f / 60;

	/** Smelters in rows of 100. Wires join the smelters of a row, and the first ones of neighboring rows. */
	class FSmelters
	{
	public:
		FSmelters() : World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
		{
			const TSubclassOf<UQPItemDescriptor> ore = LoadSample(TEXT("Items/Desc_IronOre"));
			const TSubclassOf<UQPRecipe> smelt = LoadSample(TEXT("Recipes/Recipe_SmeltIron"));
			for (int32 index = 0; index < NumMachines; ++index)
			{
				ABenchSmelter* const smelter = World.Spawn<ABenchSmelter>(FVector(index % 300 * 800, index / 300 * 800, 0));
				smelter->SetRecipe(smelt);
				smelter->GetInputInventory()->AddStack(FInventoryStack(100, ore));
				if (index > 0)
				{
					smelter->Power->AddHiddenConnection(Smelters[index % RowLength == 0 ? index - RowLength : index - 1]->Power);
				}
				Smelters.Add(smelter);
			}
			Smelters[0]->GetPowerInfo()->SetBaseProduction(10 * NumMachines);
			IConsoleManager::Get().FindConsoleVariable(TEXT("t.UseParallelTick"))->Set(false, ECVF_SetByConsole);
			Circuits = AQPCircuitSubsystem::Get(World);
			Factory = AQPBuildableSubsystem::Get(World);
			// All smelters start together, so none finishes a cycle during the measurement.
			World.Step(Step, 3);
		}
		static FSmelters& Get()
		{
			static FSmelters* const smelters = new FSmelters;
			return *smelters;
		}

		static constexpr int32 RowLength = 100;
		FTestWorld World;
		TArray<ABenchSmelter*> Smelters;
		AQPCircuitSubsystem* Circuits;
		AQPBuildableSubsystem* Factory;
	};

	void Smelt(benchmark::State& state)
	{
		FSmelters& smelters = FSmelters::Get();
		for (auto _ : state)
		{
			smelters.Circuits->Tick(Step);
			smelters.Factory->TickFactory(Step, LEVELTICK_All);
		}
		state.SetItemsProcessed(state.iterations() * NumMachines);
		for (const ABenchSmelter* const smelter : smelters.Smelters)
		{
			state.counters["working"] += smelter->IsProducing();
		}
	}

	struct FPlainPower
	{
		char Component[sizeof(UActorComponent)];
		float TargetConsumption = 4, MaximumConsumption = 4, BaseProduction = 10, DynamicProduction = 0, Boost = 0;
		bool IsFullBlast = false, HasPower = true, IsFuseTriggered = false;
		void* Battery = nullptr;
		float ActualConsumption = 0, Demand = 0, ActualBoost = 0;
		char Rest[sizeof(UQPPowerInfoComponent) - sizeof(UActorComponent) - 48];
	};

	struct FPlainRecipe
	{
		float Duration = 2;
	};

	struct FPlainInventory
	{
		char Component[sizeof(UQPInventoryComponent)];
		TArray<FInventoryStack> Stacks;
	};

	struct FPlainSmelter
	{
		virtual ~FPlainSmelter() = default;
		virtual void Tick(float dt);

		char Building[sizeof(AQPBuildable) - sizeof(void*)];
		FPlainPower* Power = nullptr;
		float TimeSinceStartStop = 0, Potential = 1, PendingPotential = 1, WindowLength = 300;
		float LastWindow = 300, LastProduced = 300, Window = 0, Produced = 0;
		bool IsPaused = false, IsProducing = true, HasPower = true, DoesProduce = false;
		uint8 Productivity = 255;
		char FactoryRest[sizeof(AQPBuildableFactory) - sizeof(AQPBuildable) - 48];
		const FPlainRecipe* Recipe = nullptr;
		FPlainInventory* Input = nullptr;
		FPlainInventory* Output = nullptr;
		float Speed = 1, Progress = 0;
		bool HasIngredients = true, HasSpace = true;
		char Rest[sizeof(ABenchSmelter) - sizeof(AQPBuildableFactory) - 40];
	};

	void FPlainSmelter::Tick(float dt)
	{
		TimeSinceStartStop += dt;
		HasPower = Power->HasPower && !Power->IsFuseTriggered;
		DoesProduce = HasPower && !IsPaused && IsProducing && Recipe && HasIngredients && HasSpace;
		if (DoesProduce)
		{
			Progress += dt / (Recipe->Duration / Speed / Potential);
			if (Progress >= 1)
			{
				Progress -= 1;
				Potential = PendingPotential;
				HasIngredients = --Input->Stacks[0].NumItems > 0;
				HasSpace = ++Output->Stacks[0].NumItems < 100;
			}
		}
		Produced += DoesProduce ? dt : 0;
		Window += dt;
		const float weight = Window / WindowLength;
		Productivity = uint8((LastProduced / LastWindow * (1 - weight) + Produced / WindowLength) * 255);
	}

	void PlainLoop(benchmark::State& state)
	{
		const FPlainRecipe recipe;
		TArray<FPlainSmelter*> smelters;
		TArray<FPlainPower*> powers;
		for (int32 index = 0; index < NumMachines; ++index)
		{
			smelters.Add(new FPlainSmelter);
			powers.Add(new FPlainPower);
			smelters.Last()->Power = powers.Last();
			smelters.Last()->Recipe = &recipe;
			smelters.Last()->Input = new FPlainInventory;
			smelters.Last()->Input->Stacks.Emplace(100, nullptr);
			smelters.Last()->Output = new FPlainInventory;
			smelters.Last()->Output->Stacks.Emplace(1, nullptr);
		}
		for (auto _ : state)
		{
			float consumption = 0, maximum = 0, base = 0, dynamic = 0, boost = 0;
			int32 batteries = 0;
			for (const FPlainPower* const power : powers)
			{
				consumption += power->TargetConsumption;
				maximum += power->MaximumConsumption;
				base += power->BaseProduction;
				(power->IsFullBlast ? base : dynamic) += power->DynamicProduction;
				boost += power->Boost;
				batteries += power->Battery != nullptr;
			}
			benchmark::DoNotOptimize(maximum + boost + float(batteries));
			const bool isEnough = base + dynamic >= consumption;
			for (FPlainPower* const power : powers)
			{
				power->ActualConsumption = isEnough ? power->TargetConsumption : 0;
				power->Demand = 0;
				power->ActualBoost = 0;
				power->IsFuseTriggered = !isEnough;
				power->HasPower = isEnough;
			}
			for (FPlainSmelter* const smelter : smelters)
			{
				smelter->Tick(Step);
			}
			benchmark::ClobberMemory();
		}
		state.SetItemsProcessed(state.iterations() * NumMachines);
	}

	/** Cuts and restores the wire between the two halves of the circuit. */
	void CutWire(benchmark::State& state)
	{
		FSmelters& smelters = FSmelters::Get();
		UQPPowerConnectionComponent* const upper = smelters.Smelters[NumMachines / 2 - FSmelters::RowLength]->Power;
		UQPPowerConnectionComponent* const lower = smelters.Smelters[NumMachines / 2]->Power;
		for (auto _ : state)
		{
			upper->RemoveHiddenConnection(lower);
			smelters.Circuits->Tick(Step);
			state.PauseTiming();
			upper->AddHiddenConnection(lower);
			smelters.Circuits->Tick(Step);
			state.ResumeTiming();
		}
	}

	/** Walks over the same connections from neighbor to neighbor and does nothing else. */
	void PlainWalk(benchmark::State& state)
	{
		FSmelters& smelters = FSmelters::Get();
		uint32 highest = 0;
		for (const ABenchSmelter* const smelter : smelters.Smelters)
		{
			highest = FMath::Max(highest, smelter->Power->GetUniqueID());
		}
		TArray<int32> lastWalks;
		lastWalks.SetNumZeroed(int32(highest) + 1);
		TArray<UQPCircuitConnectionComponent*> found;
		TArray<UQPCircuitConnectionComponent*> neighbours;
		int32 walk = 0;
		for (auto _ : state)
		{
			++walk;
			found.Reset();
			found.Add(smelters.Smelters[0]->Power);
			for (int32 index = 0; index < found.Num(); ++index)
			{
				neighbours.Reset();
				found[index]->GetHiddenConnections(neighbours);
				for (UQPCircuitConnectionComponent* const neighbour : neighbours)
				{
					if (Exchange(lastWalks[neighbour->GetUniqueID()], walk) != walk)
					{
						found.Add(neighbour);
					}
				}
			}
			benchmark::DoNotOptimize(found.Num());
		}
		state.counters["found"] = found.Num();
	}
}

BENCHMARK(PlainLoop)->Unit(benchmark::kMillisecond);
BENCHMARK(Smelt)->Unit(benchmark::kMillisecond);
BENCHMARK(PlainWalk)->Unit(benchmark::kMillisecond);
BENCHMARK(CutWire)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
