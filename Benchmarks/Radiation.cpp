// Computing the radiation that eight players receive, compared with adding up all emitters for each player.

#include "BenchedReceiver.h"
#include "BenchWorld.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Math/RandomStream.h"

#include <benchmark/benchmark.h>

namespace
{
	constexpr int32 NumPlayers = 8;
	constexpr float Frame = 1.f / 60;
	// The same values as in the game
	constexpr float Falloff = 0.05f;
	constexpr float LeastDistance = 1.f;
	constexpr float Threshold = 0.01f;
	constexpr float Most = 1e6f;

	/** Factory of 2 by 2 km in which every tenth emitter moves. */
	struct FFactory : FBenchWorld
	{
		struct FEmitter
		{
			AActor* Owner;
			FVector Place;
			int32 Amount;
		};

		AQPRadioactivitySubsystem* Subsystem;
		TArray<FEmitter> Emitters;
		TArray<ABenchedReceiver*> Players;

		explicit FFactory(int32 count)
		{
			UQPRadiationSettings* const settings = GetMutableDefault<UQPRadiationSettings>();
			settings->mRadiationFalloffByDistance = Falloff;
			settings->mMinDistanceToSource = LeastDistance;
			settings->mMinRadiationThreshold = Threshold;
			settings->mMaxIntensity = Most;
			Subsystem = World->SpawnActor<AQPRadioactivitySubsystem>();
			Subsystem->SetActorTickEnabled(false);
			const FRandomStream random(1);
			const auto draw = [&random]
			{ return FVector(random.FRandRange(-1e5, 1e5), random.FRandRange(-1e5, 1e5), random.FRandRange(0., 2000.)); };
			for (int32 index = 0; index < count; ++index)
			{
				ABenchedEmitter* const owner = World->SpawnActor<ABenchedEmitter>(draw(), FRotator::ZeroRotator);
				const bool moves = index % 10 == 0;
				owner->GetRootComponent()->SetMobility(moves ? EComponentMobility::Movable : EComponentMobility::Static);
				const int32 amount = random.RandRange(1, 200);
				Subsystem->SetEmitter(owner, owner->GetRootComponent(), FVector::ZeroVector, float(amount), 0);
				Emitters.Add({owner, owner->GetActorLocation(), amount});
			}
			for (int32 index = 0; index < NumPlayers; ++index)
			{
				Players.Add(World->SpawnActor<ABenchedReceiver>(draw(), FRotator::ZeroRotator));
			}
		}
		void Move()
		{
			for (int32 index = 0; index < Emitters.Num(); index += 10)
			{
				Emitters[index].Owner->AddActorWorldOffset(FVector(5, 0, 0));
			}
		}
		/** Adds up all emitters for each player. */
		void AddUp(float (&intensities)[NumPlayers])
		{
			for (int32 index = 0; index < Emitters.Num(); index += 10)
			{
				Emitters[index].Place = Emitters[index].Owner->GetActorLocation();
			}
			for (int32 player = 0; player < NumPlayers; ++player)
			{
				const FVector place = Players[player]->GetActorLocation();
				intensities[player] = 0.f;
				for (const FEmitter& emitter : Emitters)
				{
					const float distance = FMath::Max(float(FVector::Dist(place, emitter.Place)) * 0.01f, LeastDistance);
					intensities[player] +=
						AQPRadioactivitySubsystem::calculateIntensity(1, float(emitter.Amount), distance, Falloff);
				}
			}
		}
	};

	void Expose(benchmark::State& state)
	{
		FFactory factory(int32(state.range(0)));
		for (auto _ : state)
		{
			state.PauseTiming();
			factory.Move();
			state.ResumeTiming();
			factory.Subsystem->Tick(Frame);
		}
		float expected[NumPlayers];
		factory.AddUp(expected);
		factory.Subsystem->Tick(Frame);
		double worst = 0;
		for (int32 player = 0; player < NumPlayers; ++player)
		{
			if (expected[player] > Threshold)
			{
				worst = FMath::Max(worst, FMath::Abs(double(factory.Players[player]->Amount) * Most / expected[player] - 1));
			}
		}
		state.counters["WorstErrorPercent"] = worst * 100;
	}
	BENCHMARK(Expose)->Arg(100000)->Unit(benchmark::kMicrosecond);

	void PlainDoubleLoop(benchmark::State& state)
	{
		FFactory factory(int32(state.range(0)));
		float intensities[NumPlayers];
		for (auto _ : state)
		{
			state.PauseTiming();
			factory.Move();
			state.ResumeTiming();
			factory.AddUp(intensities);
			benchmark::DoNotOptimize(intensities);
		}
	}
	BENCHMARK(PlainDoubleLoop)->Arg(100000)->Unit(benchmark::kMicrosecond);
}

BENCHMARK_MAIN();
