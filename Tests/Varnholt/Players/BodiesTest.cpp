#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SceneComponent.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponent.h"
#include "NetBench.h"
#include "Player/QPPlayerState.h"
#include "PlayersGame.h"
#include "SampleContent.h"
#include "SaveArchives.h"
#include "Saving/QPSaveSystem.h"
#include "Storage/QPCrate.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(Flying, WorksForClientsOnlyIfAllowed)
{
	FNetBench bench{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	const FNetMachine& ann = bench.AddClient();
	AController* const controller = bench.GetConnection(ann)->PlayerController;
	AQPCharacterPlayer* const body = CastChecked<AQPCharacterPlayer>(controller->GetPawn());
	AQPPlayerState* const player = body->GetControllingPlayerState();
	ASSERT_TRUE(bench.StepUntil([&] { return bench.FindCopy(ann, body) && ann.GetController()->GetPawn(); }));
	AQPCharacterPlayer* const own = bench.FindCopy(ann, body);
	const auto fly = [&](bool flies)
	{
		return bench.StepUntil([&]
			{ return body->GetCharacterMovement()->IsFlying() == flies && own->GetCharacterMovement()->IsFlying() == flies; },
			3.f);
	};

	// High in the air, because a flight ends as soon as the player is on the ground.
	body->TeleportTo(FVector(0, 0, 20000), FRotator::ZeroRotator);
	ASSERT_TRUE(bench.StepUntil([&] { return own->GetActorLocation().Z > 2000; }));
	own->Cheat_ToggleFly();
	own->Server_CheatFly();
	bench.Settle(8);
	EXPECT_FALSE(body->GetCharacterMovement()->IsFlying());

	player->SetFlightMode(true);
	ASSERT_TRUE(bench.StepUntil([&] { return own->IsFlyingToggleable(); }));
	const auto jumpTwice = [&]
	{
		for (int32 count = 0; count < 2; ++count)
		{
			ann.GetScreen().Press(EKeys::SpaceBar);
			bench.Step(2);
			ann.GetScreen().Release(EKeys::SpaceBar);
			bench.Step();
		}
		// Waits, because a third press would count as the second half of another double press.
		bench.Step(8);
	};
	jumpTwice();
	EXPECT_TRUE(fly(true));
	jumpTwice();
	EXPECT_TRUE(fly(false));
	EXPECT_LE(own->GetVelocity().Z, 0) << "the same key lifts, and nobody is to be thrown up by it";
	own->Cheat_ToggleFly();
	EXPECT_TRUE(fly(true));

	// The flight continues when a save is loaded that was made in midair.
	IQPSaveInterface::Execute_PreSaveGame(body, 46, 0);
	const TArray<uint8> saved = SaveObject(body);
	FSaveReader reader(saved);
	AQPCharacterPlayer* const loaded =
		bench.Server->SpawnActor<AQPCharacterPlayer>(body->GetClass(), FVector(0, 0, 20000), FRotator::ZeroRotator);
	loaded->Serialize(reader);
	controller->Possess(loaded);
	EXPECT_TRUE(loaded->GetCharacterMovement()->IsFlying());
	controller->Possess(body);
	loaded->Destroy();
	EXPECT_TRUE(fly(true));

	// The flight continues when the player returns to the body.
	controller->UnPossess();
	body->GetCharacterMovement()->SetMovementMode(MOVE_Walking);
	controller->Possess(body);
	EXPECT_TRUE(fly(true));
	// A player in a seat does not begin to fly.
	AActor* const seat = bench.Server->SpawnActor<AActor>();
	seat->SetRootComponent(NewObject<USceneComponent>(seat));
	body->AttachToActor(seat, FAttachmentTransformRules::KeepWorldTransform);
	body->UpdateMovementModeOnRespawn(true);
	body->UpdateMovementModeOnRespawn(false);
	EXPECT_EQ(body->GetCharacterMovement()->MovementMode, MOVE_None);
	body->DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
	body->UpdateMovementModeOnRespawn(false);
	EXPECT_TRUE(fly(true));
	player->SetFlightMode(false);
	EXPECT_TRUE(fly(false));
}

TEST(Flying, WorksForHostsOnlyIfAllowed)
{
	FTestWorld world{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	const FTestPlayer player{world};
	AQPCharacterPlayer* const body = CastChecked<AQPCharacterPlayer>(player->GetPawn());
	body->TeleportTo(FVector(0, 0, 5000), FRotator::ZeroRotator);
	for (const bool isAllowed : {false, true})
	{
		body->GetControllingPlayerState()->SetFlightMode(isAllowed);
		body->Cheat_ToggleFly();
		EXPECT_EQ(body->GetCharacterMovement()->IsFlying(), isAllowed);
	}
	body->Cheat_ToggleFly();
	EXPECT_TRUE(body->GetCharacterMovement()->IsFalling());
}

TEST(DeadPlayers, AreNotRestoredFromSaves)
{
	FTestWorld world{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	const FTestPlayer player{world};
	AQPPlayerState* const ann = player->GetPlayerState<AQPPlayerState>();
	const TSubclassOf<UQPItemDescriptor> stone = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"));
	UClass* const type = player->GetPawn()->GetClass();
	const auto load = [&](bool isDead, bool isAnns, EPlayerKeepInventoryMode mode)
	{
		const TWeakObjectPtr<AQPCharacterPlayer> body =
			world->SpawnActor<AQPCharacterPlayer>(type, FVector(300, 0, 100), FRotator(40, 90, 10));
		if (isDead)
		{
			body->GetHealthComponent()->Kill();
		}
		body->GetInventory()->AddStack(FInventoryStack(10, stone));
		ann->SetOwnedPawn(isAnns ? body.Get() : nullptr);
		ann->SetKeepInventory(mode);
		IQPSaveInterface::Execute_PostLoadGame(body.Get(), 46, 0);
		return body;
	};
	const auto takeCrates = [&]
	{
		int32 count = 0;
		for (AQPCrate* const crate : TActorRange<AQPCrate>(world))
		{
			count += crate->GetInventory()->GetNumItems(stone);
			crate->Destroy();
		}
		return count;
	};

	EXPECT_FALSE(load(true, true, EPlayerKeepInventoryMode::Keep_Everything).IsValid());
	EXPECT_EQ(takeCrates(), 0);
	EXPECT_FALSE(ann->mInventoryToRespawnWith.mInventoryStacks.IsEmpty());
	EXPECT_FALSE(load(true, true, EPlayerKeepInventoryMode::Keep_Nothing).IsValid());
	EXPECT_EQ(takeCrates(), 10);
	// The owner of this body is unknown, so nothing is kept for a respawn.
	EXPECT_FALSE(load(true, false, EPlayerKeepInventoryMode::Keep_Everything).IsValid());
	EXPECT_EQ(takeCrates(), 10);

	const TWeakObjectPtr<AQPCharacterPlayer> living = load(false, true, EPlayerKeepInventoryMode::Keep_Nothing);
	ASSERT_TRUE(living.IsValid());
	EXPECT_TRUE(living->GetActorRotation().Equals(FRotator(0, 90, 0)));
	EXPECT_EQ(living->GetInventory()->GetNumItems(stone), 10);

	const auto expectSaved = [&](bool isSaved, const char* why)
	{
		EXPECT_EQ(IQPSaveInterface::Execute_ShouldSave(living.Get()), isSaved) << why;
		EXPECT_EQ(IQPSaveInterface::Execute_ShouldSave(living->GetBuildGun()), isSaved) << why;
		const TArray<uint8> bytes = SaveObject(ann);
		FSaveReader reader(bytes);
		AQPPlayerState* const loaded = world->SpawnActor<AQPPlayerState>(ann->GetClass());
		loaded->Serialize(reader);
		EXPECT_EQ(loaded->GetOwnedPawn(), isSaved ? living.Get() : nullptr) << why;
	};
	expectSaved(true, "somebody's body");
	{
		const auto guard = UQPSaveSystem::UseBundledSavesMeanwhile();
		expectSaved(false, "others begin their games with this save");
	}
	living->LeaveBehind();
	expectSaved(false, "what the player gets back is saved with the player");
}

TEST(AbsentPlayers, FallWithoutAFloorButDoNotAllSearchForItInEachFrame)
{
	FTestWorld world{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	UClass* const type = FTestPlayer(world)->GetPawn()->GetClass();
	TArray<AQPCharacterPlayer*> bodies;
	for (int32 index = 0; index < 10; ++index)
	{
		bodies.Add(world->SpawnActor<AQPCharacterPlayer>(type, FVector(300 * index, 0, 5000), FRotator::ZeroRotator));
		bodies.Last()->GetCharacterMovement()->SetMovementMode(MOVE_Walking);
	}
	const auto countFalling = [&bodies]
	{
		return bodies.FilterByPredicate([](const AQPCharacterPlayer* body) { return body->GetCharacterMovement()->IsFalling(); })
			.Num();
	};
	world.Step();
	EXPECT_LT(countFalling(), bodies.Num());
	world.Step(1.f / 64, 32);
	EXPECT_EQ(countFalling(), bodies.Num());
}
