#include "Components/BoxComponent.h"
#include "GameFramework/Character.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PlayerController.h"
#include "Engine/NetConnection.h"
#include "NetBench.h"

#include <gtest/gtest.h>

namespace
{
	/** Ground, and a wall ahead, on one machine. */
	void AddGround(UWorld* world)
	{
		AActor* const actor = world->SpawnActor<AActor>();
		for (const FVector& place : {FVector(0, 0, -50), FVector(11000, 0, 0)})
		{
			UBoxComponent* const box = NewObject<UBoxComponent>(actor);
			box->InitBoxExtent(FVector(10000, 10000, place.X > 0 ? 500 : 50));
			box->SetCollisionProfileName(TEXT("BlockAll"));
			box->SetWorldLocation(place);
			box->RegisterComponent();
		}
	}
}

TEST(CharacterMoves, ReachServerAndOnlookersOverABadLine)
{
	FNetBench bench;
	FNetMachine& player = bench.AddClient();
	FNetMachine& onlooker = bench.AddClient();
	for (UWorld* world : {bench.Server.GetWorld(), player.GetWorld(), onlooker.GetWorld()})
	{
		AddGround(world);
	}
	ACharacter* const character = bench.Server->SpawnActor<ACharacter>(FVector(0, 0, 100), FRotator::ZeroRotator);
	bench.GetConnection(player)->PlayerController->Possess(character);
	ASSERT_TRUE(bench.StepUntil([&] { return bench.FindCopy(onlooker, character) && player.GetController()->GetPawn(); }, 2));
	ACharacter* const own = Cast<ACharacter>(player.GetController()->GetPawn());
	ACharacter* const seen = bench.FindCopy(onlooker, character);
	ASSERT_EQ(own->GetLocalRole(), ROLE_AutonomousProxy);
	ASSERT_EQ(seen->GetLocalRole(), ROLE_SimulatedProxy);

	bench.Network.SetConditions({0.05f, 0.02f, 0.05f});
	const auto move = [&](const FVector& direction, int32 frames)
	{
		for (; frames > 0; --frames)
		{
			own->AddMovementInput(direction);
			bench.Step(1, 1.f / 60);
		}
	};
	move(FVector(1, 0, 0), 60);
	EXPECT_GT(own->GetActorLocation().X, 500);
	EXPECT_GT(character->GetActorLocation().X, 400);
	EXPECT_GT(seen->GetActorLocation().X, 300);
	own->Jump();
	move(FVector(1, 0, 0), 20);
	EXPECT_TRUE(own->GetCharacterMovement()->IsFalling());
	EXPECT_TRUE(character->GetCharacterMovement()->IsFalling());
	EXPECT_TRUE(seen->GetCharacterMovement()->IsFalling());

	// A cheat on the server reaches the player, who then flies on both sides
	move(FVector(0, 1, 0), 60);
	character->ClientCheatFly();
	move(FVector(0, 0, 1), 60);
	EXPECT_TRUE(own->GetCharacterMovement()->IsFlying());
	EXPECT_GT(own->GetActorLocation().Z, 300);
	move(FVector::ZeroVector, 60);
	for (const ACharacter* const other : {character, seen})
	{
		EXPECT_LT(FVector::Dist(other->GetActorLocation(), own->GetActorLocation()), 3);
		EXPECT_TRUE(other->GetCharacterMovement()->IsFlying());
	}
}
