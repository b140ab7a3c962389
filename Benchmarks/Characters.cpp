#include "BenchWorld.h"
#include "Components/BoxComponent.h"
#include "GameFramework/Character.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Math/RandomStream.h"

#include <benchmark/benchmark.h>

namespace
{
	/** Factory floor of 10,000 boxes: foundations side by side, with steps and walls on every third one. */
	struct FFactoryFloor
	{
		static constexpr int32 TilesPerSide = 87;
		static constexpr double TileSize = 800;

		FBenchWorld World;
		FRandomStream Random{1};
		TArray<ACharacter*> Characters;
		TArray<FVector> Directions;

		FFactoryFloor()
		{
			for (int32 x = 0; x < TilesPerSide; ++x)
			{
				for (int32 y = 0; y < TilesPerSide; ++y)
				{
					const FVector tile(x * TileSize, y * TileSize, -50);
					AddBox(tile, FVector(TileSize / 2, TileSize / 2, 50));
					if ((x + y) % 3 == 0)
					{
						const bool isStep = x % 2 == 0;
						AddBox(tile + FVector(0, 0, 50), isStep ? FVector(200, 200, 30) : FVector(200, 20, 200));
					}
				}
			}
		}
		void AddBox(const FVector& center, const FVector& extent)
		{
			AActor* const actor = World.World->SpawnActor<AActor>();
			UBoxComponent* const box = NewObject<UBoxComponent>(actor);
			box->InitBoxExtent(extent);
			box->SetCollisionProfileName(TEXT("BlockAll"));
			box->SetWorldLocation(center);
			box->SetMobility(EComponentMobility::Static);
			box->SetGenerateOverlapEvents(false);
			actor->SetRootComponent(box);
			box->RegisterComponent();
		}
		void AddCharacters(int64 count)
		{
			const double side = (TilesPerSide - 1) * TileSize;
			for (int64 index = 0; index < count; ++index)
			{
				const FVector place(Random.FRandRange(0., side), Random.FRandRange(0., side), 400);
				ACharacter* const character = World.World->SpawnActor<ACharacter>(place, FRotator::ZeroRotator);
				character->GetCharacterMovement()->bRunPhysicsWithNoController = true;
				character->GetCharacterMovement()->SetMovementMode(MOVE_Falling);
				Characters.Add(character);
				Directions.Add(FVector::ZeroVector);
			}
		}
		void Frame()
		{
			for (int32 index = 0; index < Characters.Num(); ++index)
			{
				// A character that has reached a wall or the end of the world turns around
				if (Characters[index]->GetVelocity().SizeSquared2D() < 10000)
				{
					Directions[index] = Random.VRand().GetSafeNormal2D();
				}
				Characters[index]->AddMovementInput(Directions[index]);
			}
			World.Frame();
		}
	};

	/** Measures a frame in which all characters walk. */
	void Walk(benchmark::State& state)
	{
		FFactoryFloor floor;
		floor.AddCharacters(state.range(0));
		for (int32 frame = 0; frame < 120; ++frame)
		{
			floor.Frame();
		}
		for (auto _ : state)
		{
			floor.Frame();
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}
	BENCHMARK(Walk)->Arg(500)->Unit(benchmark::kMillisecond);
}

BENCHMARK_MAIN();
