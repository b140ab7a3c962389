#include "Animation/AnimSequence.h"
#include "Animation/AnimSingleNodeInstance.h"
#include "Animation/Skeleton.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/SkeletalMesh.h"
#include "LevelSequenceActor.h"
#include "LevelSequencePlayer.h"
#include "Rooted.h"
#include "TestMeshes.h"
#include "TestWorld.h"
#include "VisualTypes.h"

#include <gtest/gtest.h>

namespace
{
	struct Animation : testing::Test
	{
		FTestWorld World;
		USkeletalMesh* Mesh = MakeTestSkeletalMesh({{TEXT("Root"), NAME_None, FTransform::Identity}});

		Animation() { TakeVisualEvents(); }

		USkeletalMeshComponent* Make()
		{
			USkeletalMeshComponent* const component = NewObject<USkeletalMeshComponent>(World.Spawn<AActor>());
			component->SetSkeletalMesh(Mesh);
			component->SetAnimInstanceClass(UCountingAnimInstance::StaticClass());
			component->RegisterComponent();
			return component;
		}
		template <typename T>
		T* MakeAnimation(float length)
		{
			T* const animation = NewObject<T>();
			animation->SequenceLength = length;
			animation->SetSkeleton(Mesh->GetSkeleton());
			return animation;
		}
		template <typename T>
		static void AddNotify(UAnimSequenceBase* animation, const TCHAR* name, float time, float duration = 0.f)
		{
			FAnimNotifyEvent event;
			event.Time = time;
			event.Duration = duration;
			if constexpr (std::is_base_of_v<UAnimNotify, T>)
			{
				event.Notify = NewObject<T>(animation, name);
			}
			else
			{
				event.NotifyStateClass = NewObject<T>(animation, name);
			}
			animation->AddNotify(event);
		}
	};
}

TEST_F(Animation, MontagesRunInTheWorldsTimeAndEnd)
{
	USkeletalMeshComponent* const mesh = Make();
	UCountingAnimInstance* const instance = CastChecked<UCountingAnimInstance>(mesh->GetAnimInstance());
	instance->OnMontageEnded.AddDynamic(instance, &UCountingAnimInstance::HandleMontageEnded);
	const TRooted<UAnimMontage> montage(MakeAnimation<UAnimMontage>(2.f));
	AddNotify<UEventNotify>(montage, TEXT("Late"), 1.5f);
	AddNotify<UNamedNotify>(montage, TEXT("First"), 0.f);
	AddNotify<UNamedNotifyState>(montage, TEXT("Swing"), 0.5f, 0.75f);
	AddNotify<UNamedNotify>(montage, TEXT("Last"), 2.f);
	TakeVisualEvents();

	EXPECT_EQ(instance->Montage_Play(montage, 2.f, EMontagePlayReturnType::Duration), 1.f);
	mesh->SetVisibility(false);
	World.Step(0.25f, 2);
	EXPECT_EQ(instance->Montage_GetPosition(montage), 1.f);
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("First"), TEXT("Swing+")}));
	EXPECT_EQ(instance->ProxyMember.Computed, 0.5f);
	mesh->bPauseAnims = true;
	World.Step(0.25f, 2);
	EXPECT_EQ(instance->Montage_GetPosition(montage), 1.f);
	mesh->bPauseAnims = false;

	// Continues on another mesh from the current position
	USkeletalMeshComponent* const other = Make();
	other->GetAnimInstance()->Montage_Play(
		montage, 2.f, EMontagePlayReturnType::MontageLength, instance->Montage_GetPosition(montage));
	TakeVisualEvents();
	instance->Montage_Stop(0.25f, montage);
	EXPECT_TRUE(instance->IsAnyMontagePlaying());
	EXPECT_FALSE(instance->Montage_IsPlaying(montage));
	EXPECT_TRUE(TakeVisualEvents().IsEmpty()) << "it blends out";
	instance->Montage_Stop(0.f);
	EXPECT_FALSE(instance->IsAnyMontagePlaying());
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("Swing-"), TEXT("Interrupted")}));
	instance->Montage_Play(montage);
	instance->Montage_Stop(0.1f);
	World.Step(0.125f);
	EXPECT_FALSE(instance->IsAnyMontagePlaying());
	TakeVisualEvents();
	EXPECT_TRUE(World.StepUntil([&] { return !other->GetAnimInstance()->IsAnyMontagePlaying(); }, 0.6f));
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("At 1.5"), TEXT("Last")}));

	montage->SetSkeleton(NewObject<USkeleton>());
	EXPECT_EQ(instance->Montage_Play(montage), 0.f);
	EXPECT_EQ(instance->Montage_Play(nullptr), 0.f);
	mesh->SetAnimInstanceClass(nullptr);
	EXPECT_FALSE(mesh->GetAnimInstance());
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("Uninitialized")}));
}

TEST_F(Animation, NotifiesStopWhenTheMeshIsDestroyed)
{
	USkeletalMeshComponent* const mesh = Make();
	UAnimMontage* const montage = MakeAnimation<UAnimMontage>(1.f);
	AddNotify<UFatalNotify>(montage, TEXT("Explode"), 0.2f);
	AddNotify<UNamedNotify>(montage, TEXT("Bang"), 0.2f);
	TakeVisualEvents();
	mesh->GetAnimInstance()->Montage_Play(montage);
	World.Step(0.5f);
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>{TEXT("Uninitialized")});
}

TEST_F(Animation, SingleAnimationsLoop)
{
	USkeletalMeshComponent* const mesh = Make();
	UAnimSequence* const sequence = MakeAnimation<UAnimSequence>(1.f);
	AddNotify<UNamedNotify>(sequence, TEXT("Step"), 0.5f);
	mesh->PlayAnimation(sequence, true);
	TakeVisualEvents();
	World.Step(0.375f, 4);
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("Step")}));
	EXPECT_FLOAT_EQ(mesh->GetPosition(), 0.5f);
	mesh->SetPosition(0.75f, true);
	mesh->SetPosition(0.25f, false);
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("Step")}));
	mesh->Play(false);
	World.Step(0.375f, 3);
	EXPECT_FALSE(mesh->IsPlaying());
	EXPECT_EQ(mesh->GetPosition(), 1.f);
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("Step")}));
}

TEST_F(Animation, CutScenesCallTheirActorsAndFinishOnce)
{
	ULevelSequence* const sequence = NewObject<ULevelSequence>();
	sequence->Duration = 2.f;
	sequence->Cues = {
		{2.f, TEXT("Hero"), TEXT("Bow")}, {0.5f, TEXT("Hero"), TEXT("Enter")}, {1.f, TEXT("Villain"), TEXT("StopScene")}};
	ASceneActor* const actor = World.Spawn<ASceneActor>();
	const auto start = [&]
	{
		ALevelSequenceActor* owner = nullptr;
		ULevelSequencePlayer* const player =
			ULevelSequencePlayer::CreateLevelSequencePlayer(World, sequence, FMovieSceneSequencePlaybackSettings(), owner);
		owner->SetBindingByTag(TEXT("Hero"), {actor});
		player->OnFinished.AddDynamic(actor, &ASceneActor::HandleFinished);
		player->Play();
		actor->Player = player;
		return player;
	};
	ULevelSequencePlayer* player = start();
	World.Step(0.25f, 10);
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("Enter"), TEXT("Bow"), TEXT("Finished")}));
	EXPECT_FALSE(player->IsPlaying());

	// One of the cues stops the player. No further cue runs, and there is no "finished" event.
	player = start();
	CastChecked<ALevelSequenceActor>(player->GetOuter())->SetBindingByTag(TEXT("Villain"), {actor});
	World.Step(5.f, 2);
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("Enter"), TEXT("Stop")}));

	// A jump skips the cues in between.
	player = start();
	player->SetPlaybackPosition({1.5f, EUpdatePositionMethod::Jump});
	EXPECT_DOUBLE_EQ(player->GetCurrentTime().AsSeconds(), 1.5);
	World.Step(0.25f, 3);
	EXPECT_EQ(TakeVisualEvents(), TArray<FString>({TEXT("Bow"), TEXT("Finished")}));
}
