#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Containers/StringConv.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "DrawnFactory.h"
#include "Framework/QPGameMode.h"
#include "LargeFactory.h"
#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "SampleContent.h"
#include "TestWorld.h"

// Server frames in which one thing changes among 100,000 buildings. "worst" is the longest frame in ms, including the change and its
// consequences; "idle" is the median frame without a change. Only saving and joining may take over 10 ms longer than "idle". Joining is
// measured in LargeFactory.cpp.

namespace
{
	using FClock = std::chrono::steady_clock;

	FLargeFactory& GetFactory()
	{
		static FLargeFactory* const factory = new FLargeFactory;
		return *factory;
	}

	double GetIdleFrame()
	{
		static const double median = []
		{
			TArray<double> frames;
			// The replication driver registers 1,000 new buildings per frame.
			for (int32 frame = 0; frame < FLargeFactory::NumBuildings / 1000 + 50; ++frame)
			{
				GetFactory().Frame(true);
			}
			for (int32 frame = 0; frame < 100; ++frame)
			{
				frames.Add(GetFactory().Frame(true));
			}
			frames.Sort();
			return frames[frames.Num() / 2];
		}();
		return median;
	}

	/** Returns the longest of the frame with the change and the frames after it, in ms. */
	double MeasureChange(TFunctionRef<void()> change)
	{
		constexpr int32 FramesBehind = 8;
		const FClock::time_point start = FClock::now();
		change();
		double worst = std::chrono::duration<double, std::milli>(FClock::now() - start).count() + GetFactory().Frame(true);
		for (int32 frame = 0; frame < FramesBehind; ++frame)
		{
			worst = FMath::Max(worst, GetFactory().Frame(true));
		}
		return worst;
	}

	/** Makes and undoes the change in each iteration. */
	void Repeat(benchmark::State& state, TFunctionRef<void()> change, TFunctionRef<void()> undo)
	{
		state.counters["idle"] = GetIdleFrame();
		double worst = 0;
		double worstUndone = 0;
		for (auto _ : state)
		{
			worst = FMath::Max(worst, MeasureChange(change));
			worstUndone = FMath::Max(worstUndone, MeasureChange(undo));
		}
		state.counters["worst"] = worst;
		state.counters["worstUndone"] = worstUndone;
	}

	template <typename T>
	T* FindFreeEnd(const AQPBuildable* building, TFunctionRef<bool(const T*)> isWanted)
	{
		T* found = nullptr;
		building->ForEachComponent<T>(
			false, [&](T* end) { found = !found && !end->IsConnected() && isWanted(end) ? end : found; });
		return found;
	}

	// Builds and dismantles one building of each of these classes.

	const TCHAR* const Kinds[] = {TEXT("Machines/Build_SmallContainer"), TEXT("Machines/Build_SmallSmelter"),
		TEXT("Machines/Build_MixingPlant"), TEXT("Machines/Build_CraftingBench"), TEXT("Power/Build_WoodBurner"),
		TEXT("Power/Build_LowPole"), TEXT("Power/Build_PowerSwitch"), TEXT("Power/Build_Battery"),
		TEXT("Lights/Build_CeilingLamp"), TEXT("Conveyors/Build_Splitter"), TEXT("Conveyors/Build_Sorter"),
		TEXT("Conveyors/Build_BeltPole"), TEXT("Pipes/Build_Tank"), TEXT("Pipes/Build_PipeCross"),
		TEXT("Building/Build_HallFloor"), TEXT("Building/Build_HallWall"), TEXT("Building/Build_SlidingDoor"),
		TEXT("Signs/Build_SmallSign"), TEXT("Railways/Build_Station")};

	void BuildThing(benchmark::State& state)
	{
		FLargeFactory& factory = GetFactory();
		const TCHAR* const kind = Kinds[state.range(0)];
		UClass* const type = LoadSample<AQPBuildable>(kind);
		state.SetLabel(TCHAR_TO_UTF8(kind));
		AQPBuildable* built = nullptr;
		Repeat(
			state, [&] { built = factory.Build(type, FVector(400, 400, 20000)); },
			[&] { IQPDismantleInterface::Execute_Dismantle(built); });
	}
	BENCHMARK(BuildThing)->DenseRange(0, std::size(Kinds) - 1)->Iterations(5)->Unit(benchmark::kMillisecond);

	/** Builds and dismantles a line between two buildings, which joins and splits their networks. */
	template <typename EndType>
	void BuildLine(benchmark::State& state, const TCHAR* lineType, const TCHAR* endType,
		TFunctionRef<bool(const EndType*)> isBegin, TFunctionRef<bool(const EndType*)> isEnd)
	{
		FLargeFactory& factory = GetFactory();
		AQPBuildable* const from = factory.Build(LoadSample<AQPBuildable>(endType), FVector(0, 0, 20000));
		AQPBuildable* const to = factory.Build(LoadSample<AQPBuildable>(endType), FVector(3000, 0, 20000));
		const TSubclassOf<AQPBuildable> type = LoadSample<AQPBuildable>(lineType);
		AQPBuildable* line = nullptr;
		Repeat(
			state,
			[&]
			{
				line = UQPTestBlueprintFunctionLibrary::SpawnSplineBuildable(
					type, FindFreeEnd<EndType>(from, isBegin), FindFreeEnd<EndType>(to, isEnd));
			},
			[&] { IQPDismantleInterface::Execute_Dismantle(line); });
		IQPDismantleInterface::Execute_Dismantle(from);
		IQPDismantleInterface::Execute_Dismantle(to);
	}

	void BuildBelt(benchmark::State& state)
	{
		BuildLine<UQPFactoryConnectionComponent>(
			state, TEXT("Conveyors/Build_SlowBelt"), TEXT("Machines/Build_SmallContainer"),
			[](const auto* end) { return end->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT; },
			[](const auto* end) { return end->GetDirection() == EFactoryConnectionDirection::FCD_INPUT; });
	}
	BENCHMARK(BuildBelt)->Iterations(20)->Unit(benchmark::kMillisecond);

	void BuildPipe(benchmark::State& state)
	{
		const auto isAny = [](const UQPPipeConnectionComponent*) { return true; };
		BuildLine<UQPPipeConnectionComponent>(state, TEXT("Pipes/Build_Pipe"), TEXT("Pipes/Build_Tank"), isAny, isAny);
	}
	BENCHMARK(BuildPipe)->Iterations(20)->Unit(benchmark::kMillisecond);

	/** Places a blueprint of 100 pieces in one frame. */
	void PlaceBlueprint(benchmark::State& state)
	{
		FLargeFactory& factory = GetFactory();
		UWorld* const world = factory.Bench.Server;
		UQPBlueprintDescriptor* const descriptor = StorePieces(world, TEXT("Hundred"), 100);
		TArray<AQPBuildable*> pieces;
		const auto place = [&]
		{
			pieces.Reset();
			const FTransform at(FVector(0, 0, 30000));
			AQPBlueprintProxy* const proxy = world->SpawnActor<AQPBlueprintProxy>(AQPBlueprintProxy::StaticClass(), at);
			if (!AQPBlueprintSubsystem::Get(world)->LoadStoredBlueprint(
					descriptor, at, pieces, false, nullptr, nullptr, {}, proxy))
			{
				state.SkipWithError("nothing was placed");
			}
		};
		const auto takeDown = [&]
		{
			for (AQPBuildable* const piece : pieces)
			{
				if (IsValid(piece))
				{
					IQPDismantleInterface::Execute_Dismantle(piece);
				}
			}
		};
		Repeat(state, place, takeDown);
	}
	BENCHMARK(PlaceBlueprint)->Iterations(5)->Unit(benchmark::kMillisecond);

	/** 4,000 machines of one circuit lose their power at the same time. */
	void LosePower(benchmark::State& state)
	{
		constexpr int32 NumMachines = 4000;
		constexpr float Enough = 1e6f;
		FLargeFactory& factory = GetFactory();
		static const TArray<AQPBuildableFactory*> machines = [&factory]
		{
			TArray<AQPBuildableFactory*> found;
			UQPPowerConnectionComponent* last = nullptr;
			for (AQPBuildable* const building : factory.Buildings)
			{
				AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(building);
				UQPPowerConnectionComponent* const line =
					machine ? machine->FindComponentByClass<UQPPowerConnectionComponent>() : nullptr;
				if (line && found.Num() < NumMachines)
				{
					found.Add(machine);
					if (last)
					{
						line->AddHiddenConnection(last);
					}
					last = line;
				}
			}
			return found;
		}();
		const auto setPower = [](float power)
		{
			machines[0]->GetPowerInfo()->SetBaseProduction(power);
			UQPPowerCircuit* const grid = machines[0]->FindComponentByClass<UQPPowerConnectionComponent>()->GetPowerCircuit();
			if (grid && power > 0)
			{
				grid->ResetFuse(nullptr);
			}
		};
		setPower(Enough);
		for (int32 frame = 0; frame < 30; ++frame)
		{
			factory.Frame(true);
			setPower(Enough);
		}
		Repeat(
			state, [&] { setPower(0); }, [&] { setPower(Enough); });
		state.counters["machines"] = machines.Num();
		state.counters["withPower"] = int32(std::count_if(
			machines.begin(), machines.end(), [](const AQPBuildableFactory* machine) { return machine->HasPower(); }));
	}
	BENCHMARK(LosePower)->Iterations(10)->Unit(benchmark::kMillisecond);

	/** "worst" is the longest frame while saving. It may exceed the limit for other changes. */
	void SaveGame(benchmark::State& state)
	{
		AQPGameMode* const gameMode = GetFactory().Bench.Server->GetAuthGameMode<AQPGameMode>();
		Repeat(
			state, [&] { gameMode->TriggerWorldSave(TEXT("Changes")); }, [] { WaitForBackgroundTasks(); });
	}
	BENCHMARK(SaveGame)->Iterations(3)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
