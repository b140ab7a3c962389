// One step of 100,000 pipes in 1,000 networks, on one thread and on all, with a machine at each network that adds or takes water; and
// cutting a network of 20,000 pipes in two. Each is compared with a plain loop: one moves fluid between as many boxes in an array by the
// same rules (except for the pressure between full pipes), the other walks over the pipes from end to end.

#include "BenchGame.h"
#include "BenchPlant.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelineJunction.h"
#include "Pipes/QPPipeNetwork.h"
#include "Pipes/QPPipeSubsystem.h"
#include "SampleContent.h"
#include "TestWorld.h"

ABenchPlant::ABenchPlant(const FObjectInitializer& initializer) : Super(initializer)
{
	Port = CreateDefaultSubobject<UQPPipeConnectionFactory>(TEXT("Port"));
	Port->SetupAttachment(RootComponent);
}

namespace
{
	constexpr int32 NumPlants = 1'000;
	constexpr int32 NumPipesEach = 100;
	constexpr int32 NumPipes = NumPlants * NumPipesEach;
	constexpr int32 NumPipesToCut = 20'000;
	constexpr int32 LitersAtOnce = 50;
	constexpr float Step = 1.f / 60;

	/** `numPipesEach` pipes in a row for each machine. If isOneNetwork, pipe crosses join all rows. */
	class FPipework
	{
	public:
		FPipework(int32 numPipesEach, bool isOneNetwork, bool isParallel)
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Subsystem(AQPPipeSubsystem::Get(World))
			, Water(FInventoryStack(LitersAtOnce, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water"))))
		{
			UClass* const crossClass = LoadSample<AActor>(TEXT("Pipes/Build_PipeCross"));
			UQPPipeConnectionComponentBase* last = nullptr;
			for (int32 index = 0; index < NumPlants; ++index)
			{
				const FVector place(index % 30 * 30000, index / 30 * 3000, 0);
				ABenchPlant* const plant = World.SpawnDeferred<ABenchPlant>();
				plant->Port->SetPipeConnectionType(
					index % 2 ? EPipeConnectionType::PCT_CONSUMER : EPipeConnectionType::PCT_PRODUCER);
				Plants.Add(plant->Port);
				UQPPipeConnectionComponentBase* end = plant->Port;
				if (isOneNetwork)
				{
					const AActor* const cross = World->SpawnActor(crossClass, &place);
					TArray<UQPPipeConnectionComponentBase*> ports;
					cross->GetComponents(ports);
					end->SetConnection(ports[0]);
					if (last)
					{
						ports[1]->SetConnection(last);
					}
					end = ports[2];
				}
				plant->FinishSpawning(FTransform(place));
				for (int32 count = 0; count < numPipesEach; ++count)
				{
					AQPBuildablePipeline* const pipe = World.SpawnDeferred<AQPBuildablePipeline>();
					const FVector course(2000, 0, count % 3 * 100 - 100);
					*pipe->GetMutableSplinePointData() = {{FVector::ZeroVector, course, course}, {course, course, course}};
					pipe->GetPipeConnection0()->SetConnection(end);
					pipe->FinishSpawning(FTransform(place + FVector(count * 2000, 0, 0)));
					pipe->GetFluidBox()->Content = float(count % 4) / 4 * pipe->GetFluidBox()->MaxContent;
					end = pipe->GetPipeConnection1();
					Pipes.Add(pipe);
				}
				last = end;
			}
			Subsystem->Tick(Step);
			for (const UQPPipeConnectionFactory* const port : Plants)
			{
				Subsystem->TrySetNetworkFluidDescriptor(port->GetPipeNetworkID(), Water.Item.GetItemClass());
			}
			IConsoleManager::Get().FindConsoleVariable(TEXT("t.UseParallelPipeSimulation"))->Set(isParallel, ECVF_SetByConsole);
			Run();
		}

		void Run()
		{
			Subsystem->Tick(Step);
			for (int32 index = 0; index < NumPlants; ++index)
			{
				FInventoryStack taken;
				index % 2 ? Plants[index]->Factory_PullPipeInput(Step, taken, Water.Item.GetItemClass(), LitersAtOnce)
						  : bool(Plants[index]->Factory_PushPipeOutput(Step, Water));
			}
		}

		/** Cuts the pipes in the middle, as when a piece is dismantled. Includes the step in which the subsystem splits the network. */
		void Cut()
		{
			UQPPipeConnectionComponent* const end = Pipes[Pipes.Num() / 2]->GetPipeConnection0();
			Cutting = end->GetPipeConnection();
			end->ClearConnection();
			Subsystem->FindPipeNetwork(end->GetPipeNetworkID())->MarkForFullRebuild();
			Subsystem->Tick(0);
		}
		void Mend()
		{
			UQPPipeConnectionComponent* const end = Pipes[Pipes.Num() / 2]->GetPipeConnection0();
			check(end->GetPipeNetworkID() != Cutting->GetPipeNetworkID());
			end->SetConnection(Cutting);
			Subsystem->FindPipeNetwork(end->GetPipeNetworkID())
				->MergeNetworks(Subsystem->FindPipeNetwork(Cutting->GetPipeNetworkID()));
		}

		/** Counts the connected pipes with a plain graph search. */
		int32 Walk() const
		{
			TSet<const AActor*> found;
			TArray<const AActor*> open{Pipes[0]};
			found.Add(Pipes[0]);
			while (!open.IsEmpty())
			{
				const AActor* const piece = open.Pop(false);
				piece->ForEachComponent<UQPPipeConnectionComponentBase>(false,
					[&](const UQPPipeConnectionComponentBase* end)
					{
						const UQPPipeConnectionComponentBase* const other = end->GetConnection();
						bool isKnown = true;
						if (other)
						{
							found.Add(other->GetOwner(), &isKnown);
						}
						if (!isKnown)
						{
							open.Add(other->GetOwner());
						}
					});
			}
			return found.Num();
		}

	private:
		FTestWorld World;
		AQPPipeSubsystem* Subsystem;
		const FInventoryStack Water;
		TArray<UQPPipeConnectionFactory*> Plants;
		TArray<AQPBuildablePipeline*> Pipes;
		UQPPipeConnectionComponent* Cutting = nullptr;
	};

	void Flow(benchmark::State& state, bool isParallel)
	{
		FPipework pipework(NumPipesEach, false, isParallel);
		for (auto _ : state)
		{
			pipework.Run();
		}
		state.SetItemsProcessed(state.iterations() * NumPipes);
	}

	void CutInTwo(benchmark::State& state)
	{
		FPipework pipework(NumPipesToCut / NumPlants, true, false);
		for (auto _ : state)
		{
			pipework.Cut();
			state.PauseTiming();
			pipework.Mend();
			state.ResumeTiming();
		}
	}

	void PlainWalk(benchmark::State& state)
	{
		const FPipework pipework(NumPipesToCut / NumPlants, true, false);
		for (auto _ : state)
		{
			benchmark::DoNotOptimize(pipework.Walk());
		}
	}

	/** The values of a pipe and of a junction that the plain loop needs. */
	struct FPlainBox
	{
		void AddContent(float volume)
		{
			const float added = volume + ContentBelowPrecision;
			const float sum = Content + added;
			ContentBelowPrecision = added - (sum - Content);
			Content = sum;
		}

		float Content = 0;
		float ContentBelowPrecision = 0;
		float MaxContent = 5;
		float Height = 1;
		float FlowHeight = 1;
		float FlowLimit = 10;
		float Pressure = 0;
		float FlowThrough = 0;
		float FlowFill = 0;
		float FlowDrain = 0;
	};
	struct FPlainJunction
	{
		FPlainBox* PreviousBox;
		FPlainBox* CurrentBox;
		float PreviousPortHeight = 0;
		float CurrentPortHeight = 0;
		float Flow = 0;
		float StepVolume = 0;
	};

	void PlainLoop(benchmark::State& state)
	{
		TArray<FPlainBox> pipes;
		pipes.SetNum(NumPipes + NumPlants);
		TArray<FPlainJunction> junctions;
		for (int32 index = 0; index < NumPipes + NumPlants; ++index)
		{
			FPlainBox& box = pipes[index];
			box.Content = float(index % 4) / 4 * box.MaxContent;
			if (index > 0)
			{
				junctions.Add({.PreviousBox = &pipes[index - 1], .CurrentBox = &box});
			}
		}
		for (auto _ : state)
		{
			for (FPlainBox& box : pipes)
			{
				box.Pressure = box.Content / box.MaxContent * box.Height;
				box.FlowThrough = box.FlowFill = box.FlowDrain = 0;
			}
			for (FPlainJunction& junction : junctions)
			{
				FPlainBox& previous = *junction.PreviousBox;
				FPlainBox& current = *junction.CurrentBox;
				const float pressure = FMath::Max(previous.Pressure - junction.PreviousPortHeight, 0.f) -
									   FMath::Max(current.Pressure - junction.CurrentPortHeight, 0.f);
				const float push = 5.6f * pressure + 0.285f * junction.Flow * FMath::Abs(junction.Flow);
				const float wanted = (push * Step + junction.Flow) * (1 - Step * 0.1f);
				const FPlainBox& drained = wanted > 0 ? previous : current;
				const FPlainBox& filled = wanted > 0 ? current : previous;
				const float openness =
					FMath::Clamp(drained.Content / drained.MaxContent * drained.Height / drained.FlowHeight, 0.f, 1.f);
				const float limit = FMath::Min(previous.FlowLimit, current.FlowLimit) * openness;
				const float most =
					FMath::Min(drained.Content * 0.25f, FMath::Max(1.4f * filled.MaxContent - filled.Content, 0.f));
				junction.StepVolume = FMath::Clamp(FMath::Clamp(wanted, -limit, limit) * Step, -most, most);
				junction.Flow = junction.StepVolume / Step;
				previous.FlowThrough += junction.Flow * 0.5f;
				current.FlowThrough += junction.Flow * 0.5f;
				(junction.Flow >= 0 ? current : previous).FlowFill += FMath::Abs(junction.Flow);
				(junction.Flow >= 0 ? previous : current).FlowDrain += FMath::Abs(junction.Flow);
			}
			for (const FPlainJunction& junction : junctions)
			{
				junction.PreviousBox->AddContent(-junction.StepVolume);
				junction.CurrentBox->AddContent(junction.StepVolume);
			}
			for (int32 index = 0; index < NumPlants; ++index)
			{
				pipes[index * (NumPipesEach + 1)].AddContent(index % 2 ? -0.001f : 0.001f);
			}
			benchmark::ClobberMemory();
		}
		state.SetItemsProcessed(state.iterations() * NumPipes);
	}
}

BENCHMARK(PlainLoop)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Flow, OnOneThread, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Flow, OnAllThreads, true)->UseRealTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(PlainWalk)->Unit(benchmark::kMicrosecond);
BENCHMARK(CutInTwo)->Unit(benchmark::kMicrosecond);

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
