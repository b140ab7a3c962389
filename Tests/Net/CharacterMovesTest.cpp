#include "Components/BoxComponent.h"
#include "Engine/NetConnection.h"
#include "Ferry.h"
#include "GameFramework/Character.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PlayerController.h"
#include "NetBench.h"

#include <gtest/gtest.h>

namespace
{
	/** Adds the ground and a wall ahead to one world. */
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

TEST(CharacterMoves, ReachServerAndOtherClientsDespiteLag)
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
	ASSERT_TRUE(bench.StepUntil(
		[&] { return bench.FindCopy(onlooker, character) && Cast<ACharacter>(player.GetController()->GetPawn()); }, 2));
	ACharacter* const own = bench.FindCopy(player, character);
	ACharacter* const seen = bench.FindCopy(onlooker, character);
	ASSERT_EQ(own->GetLocalRole(), ROLE_AutonomousProxy);
	ASSERT_EQ(seen->GetLocalRole(), ROLE_SimulatedProxy);

	// An altered server confirms a move that was never sent.
	character->ClientAckMove(1e9);
	bench.Step(8);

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

	// A cheat on the server reaches the client. The player then flies on both.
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

TEST(CharacterMoves, StayInSyncOnMovingPlatformsDespiteLag)
{
	FNetBench bench;
	FNetMachine& player = bench.AddClient();
	FNetMachine& onlooker = bench.AddClient();
	AFerry* const ferry = bench.Server->SpawnActor<AFerry>(FVector(0, 0, 500), FRotator::ZeroRotator);
	ACharacter* const character = bench.Server->SpawnActor<ACharacter>(FVector(0, 0, 650), FRotator::ZeroRotator);
	ASSERT_TRUE(bench.StepUntil([&]
		{ return bench.FindCopy(player, ferry) && bench.FindCopy(player, character) && bench.FindCopy(onlooker, character); },
		2));
	bench.GetConnection(player)->PlayerController->Possess(character);
	ACharacter* const own = bench.FindCopy(player, character);
	ASSERT_TRUE(bench.StepUntil([&] { return player.GetController()->GetPawn() == own; }, 2));

	// 20 m/s, and clients get each update 0.1 s late
	bench.Network.SetConditions({0.1f, 0.f, 0.f});
	const auto sail = [&](const FVector& input, int32 frames)
	{
		for (; frames > 0; --frames)
		{
			own->AddMovementInput(input);
			ferry->SetActorLocation(ferry->GetActorLocation() + FVector(2000. / 60, 0, 0));
			bench.Step(1, 1.f / 60);
		}
	};
	const auto getPlace = [](const ACharacter* passenger, const AFerry* below)
	{ return passenger->GetActorLocation() - below->GetActorLocation(); };
	sail(FVector::ZeroVector, 60);
	const FVector before = getPlace(own, bench.FindCopy(player, ferry));
	sail(FVector(0, 1, 0), 30);
	sail(FVector::ZeroVector, 60);
	const FVector after = getPlace(own, bench.FindCopy(player, ferry));
	EXPECT_GT(after.Y, before.Y + 200);
	EXPECT_NEAR(after.X, before.X, 5);
	EXPECT_LT(FVector::Dist(getPlace(character, ferry), after), 5);
	EXPECT_LT(FVector::Dist(getPlace(bench.FindCopy(onlooker, character), bench.FindCopy(onlooker, ferry)), after), 5);
	EXPECT_GT(FVector::Dist(own->GetActorLocation(), character->GetActorLocation()), 100);
}

TEST(CharacterMoves, SupportTeleportsOntoActorsNotYetReplicated)
{
	FNetBench bench;
	FNetMachine& player = bench.AddClient();
	AddGround(bench.Server.GetWorld());
	AddGround(player.GetWorld());
	ACharacter* const character = bench.Server->SpawnActor<ACharacter>(FVector(0, 0, 100), FRotator::ZeroRotator);
	bench.GetConnection(player)->PlayerController->Possess(character);
	ASSERT_TRUE(bench.StepUntil([&] { return player.GetController()->GetPawn() != nullptr; }, 2));
	AFerry* const ferry = bench.Server->SpawnActor<AFerry>(FVector(1'000'000, 0, 500), FRotator::ZeroRotator);
	ferry->bAlwaysRelevant = false;
	bench.Settle(60);
	ASSERT_EQ(bench.FindCopy(player, ferry), nullptr);

	character->SetActorLocation(FVector(1'000'000, 0, 650));
	bench.Settle(60);
	ASSERT_NE(bench.FindCopy(player, ferry), nullptr);
	EXPECT_LT(FVector::Dist(player.GetController()->GetPawn()->GetActorLocation(), character->GetActorLocation()), 3);
}
