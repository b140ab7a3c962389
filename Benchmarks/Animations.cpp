#include "Animation/AnimInstance.h"
#include "BenchGame.h"
#include "Character/QPCharacterBase.h"
#include "Components/SkeletalMeshComponent.h"
#include "ContentBench.h"
#include "GameFramework/CharacterMovementComponent.h"

// Animation updates of 100 players and 100 creatures that walk. A footstep may allocate memory, a frame without one must not.

extern "C" void* __libc_malloc(size_t size);
extern "C" void* __libc_realloc(void* block, size_t size);

static int64 NumAllocations = 0;

// Exported, so that allocations of the shared libraries are counted too.
extern "C" __attribute__((visibility("default"))) void* malloc(size_t size)
{
	++NumAllocations;
	return __libc_malloc(size);
}

extern "C" __attribute__((visibility("default"))) void* realloc(void* block, size_t size)
{
	++NumAllocations;
	return __libc_realloc(block, size);
}

namespace
{
	struct FCrowd : FBenchGame
	{
		FCrowd()
		{
			Content.Write(TEXT("Crowd.json"), R"({
				"Walker": { "parent": "QPCreature", "components": { "CharacterMesh0": {
					"SkeletalMesh": "/Game/Players/Mesh_PlayerBody.Mesh_PlayerBody", "AnimClass": "Anim_Walker" } } },
				"Anim_Walker": { "parent": "QPCharacterAnimInstance", "mUseTurnInPlace": true, "mUsePreLand": true }
			})");
			for (const TCHAR* type : {TEXT("/Game/Players/BP_Player.BP_Player_C"), TEXT("/Crowd/Walker.Walker_C")})
			{
				for (int32 index = 0; index < 100; ++index)
				{
					Bodies.Add(Bench.Server->SpawnActor<AQPCharacterBase>(LoadClass<AQPCharacterBase>(nullptr, type),
						FVector(index % 10 * 300, index / 10 * 300 + (Bodies.Num() >= 100) * 5000, 100), FRotator::ZeroRotator));
					Bodies.Last()->GetCharacterMovement()->bRunPhysicsWithNoController = true;
					Bodies.Last()->GetCharacterMovement()->SetMovementMode(MOVE_Falling);
				}
			}
		}
		void Walk()
		{
			for (AQPCharacterBase* const body : Bodies)
			{
				body->AddMovementInput(FVector::ForwardVector);
			}
			Frame();
		}

		const FContentFolder Content{TEXT("/Crowd/")};
		TArray<AQPCharacterBase*> Bodies;
	};

	void Animate(benchmark::State& state)
	{
		FCrowd crowd;
		for (int32 frame = 0; frame < 60; ++frame)
		{
			crowd.Walk();
		}
		TArray<UAnimInstance*> animations;
		for (const AQPCharacterBase* const body : crowd.Bodies)
		{
			animations.Add(body->GetMainMesh()->GetAnimInstance());
		}
		const int64 before = NumAllocations;
		for (auto _ : state)
		{
			for (UAnimInstance* const animation : animations)
			{
				animation->UpdateAnimation(1.f / 60);
			}
		}
		state.SetItemsProcessed(state.iterations() * animations.Num());
		state.counters["allocations"] = double(NumAllocations - before) / double(state.iterations());
	}
	BENCHMARK(Animate)->Unit(benchmark::kMicrosecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
