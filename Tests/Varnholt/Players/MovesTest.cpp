#include "Buildables/QPLadderComponent.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/PlayerState.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "Player/QPPlayerController.h"

#include <gtest/gtest.h>

// How players move, on their own machine, on the server and for those who watch.

namespace
{
	class Moves : public testing::Test
	{
	protected:
		static constexpr float Frame = 1.f / 60;
		static constexpr double LadderHeight = 600;

		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }

		void SetUp() override
		{
			Ann = &Bench.AddClient(TEXT("?Name=Ann"));
			Ben = &Bench.AddClient(TEXT("?Name=Ben"));
			const auto hasBody = [](const FNetMachine& client)
			{
				const AQPPlayerController* const controller = Cast<AQPPlayerController>(client.GetController());
				return controller && controller->GetPawn() && !controller->IsRespawning();
			};
			ASSERT_TRUE(Bench.StepUntil([&] { return hasBody(*Ann) && hasBody(*Ben); }));
			Own = Ann->GetController()->GetPawn<AQPCharacterPlayer>();
			for (APlayerState* const player : Bench.Server->GetGameState()->PlayerArray)
			{
				OnServer = player->GetPlayerName() == TEXT("Ann") ? player->GetPawn<AQPCharacterPlayer>() : OnServer;
			}
			ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ben, OnServer); }));
			Seen = Bench.FindCopy(*Ben, OnServer);
			Bench.Step(32);
			Bench.CountCalls(Bench.Server, TEXT("ClientAdjustPosition"), Corrections);
		}

		/** The same thing on every machine. */
		template <typename Function>
		void Build(Function&& build)
		{
			for (UWorld* const world : {Bench.Server.GetWorld(), Ann->GetWorld(), Ben->GetWorld()})
			{
				AActor* const actor = world->SpawnActor<AActor>();
				build(actor);
			}
		}
		static void AddBox(AActor* actor, const FVector& place, const FVector& extent)
		{
			UBoxComponent* const box = NewObject<UBoxComponent>(actor);
			box->InitBoxExtent(extent);
			box->SetCollisionProfileName(TEXT("BlockAll"));
			box->SetWorldLocation(place);
			box->RegisterComponent();
		}

		/** On a block, with its foot at that place. */
		void BuildLadder(const FVector& place)
		{
			Build(
				[&place](AActor* actor)
				{
					AddBox(actor, FVector(place.X + 1000, place.Y, LadderHeight / 2), FVector(980, 500, LadderHeight / 2));
					UQPLadderComponent* const ladder = NewObject<UQPLadderComponent>(actor);
					ladder->InitBoxExtent(FVector(20, 50, LadderHeight / 2));
					ladder->SetWorldLocation(FVector(place.X, place.Y, LadderHeight / 2));
					ladder->RegisterComponent();
				});
		}
		void Go(float seconds, const FVector& direction = FVector::ForwardVector)
		{
			for (float time = 0; time < seconds; time += Frame)
			{
				Own->AddMovementInput(direction);
				Bench.Step(1, Frame);
			}
		}
		FNetBench Bench{{.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()}};
		FNetMachine* Ann = nullptr;
		FNetMachine* Ben = nullptr;
		AQPCharacterPlayer* Own = nullptr;
		AQPCharacterPlayer* OnServer = nullptr;
		AQPCharacterPlayer* Seen = nullptr;
		int32 Corrections = 0;
	};
}

TEST_F(Moves, AreTheSameOnBothMachines)
{
	Bench.Network.SetConditions({.Delay = 0.05f});
	UQPCharacterMovementComponent* const own = Own->GetQPMovementComponent();
	UQPCharacterMovementComponent* const onServer = OnServer->GetQPMovementComponent();
	own->SetWantsToSprintAndHoldSprint(true, true, false);
	Go(1);
	EXPECT_NEAR(OnServer->GetVelocity().X, 900, 1);
	Own->Crouch();
	Go(0.5f);
	EXPECT_TRUE(OnServer->IsSliding() && Seen->IsSliding());
	EXPECT_LT(OnServer->GetCapsuleComponent()->GetScaledCapsuleHalfHeight(), onServer->GetCrouchedHalfHeight());
	const double slide = Own->GetVelocity().X;
	Own->Jump();
	Go(Frame);
	EXPECT_NEAR(Own->GetVelocity().X, slide * 1.3, 1);
	EXPECT_GT(Own->GetVelocity().Z, 1.4 * own->JumpZVelocity);
	Own->UnCrouch();
	Go(2);
	EXPECT_TRUE(onServer->IsWalking());

	BuildLadder(Own->GetActorLocation() + FVector(500, 0, 0));
	Go(1);
	EXPECT_TRUE(onServer->IsClimbingOnLadder() && Seen->GetQPMovementComponent()->IsClimbingOnLadder());
	EXPECT_NEAR(OnServer->GetVelocity().Z, 500, 1);
	Go(2);
	EXPECT_EQ(Corrections, 0);
	Go(1, FVector::ZeroVector);
	EXPECT_TRUE(onServer->IsWalking());
	EXPECT_GT(OnServer->GetActorLocation().Z, LadderHeight);
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Own->GetActorLocation()), 1);
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Seen->GetActorLocation()), 1);
}

TEST_F(Moves, ComeTogetherAgainAfterTrouble)
{
	Bench.Network.SetConditions({.Delay = 0.05f, .Jitter = 0.03f, .Loss = 0.1f});
	BuildLadder(Own->GetActorLocation() + FVector(8000, 0, 0));
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	for (int32 round = 0; round < 4; ++round)
	{
		Go(1);
		Own->Crouch();
		Go(0.5f);
		Own->Jump();
		Own->UnCrouch();
		Go(0.5f);
	}
	Go(4);
	Go(0.5f, FVector::ZeroVector);
	const int32 before = Corrections;
	Go(0.5f, FVector::ZeroVector);
	EXPECT_GT(Own->GetActorLocation().Z, LadderHeight);
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Own->GetActorLocation()), 3);
	EXPECT_EQ(Corrections, before);
}
