#include "Character/QPCharacterMovementComponent.h"
#include "Components/BoxComponent.h"
#include "Core/TestHooks.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/DamageEvents.h"
#include "Engine/Engine.h"
#include "Engine/LocalPlayer.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Framework/QPPlayerStartTradingPost.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/GameSession.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Misc/App.h"
#include "Online/QPChatManager.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "Storage/QPCrate.h"
#include "TestPlayer.h"
#include "TestWorld.h"

namespace
{
	class Joining : public FJoinedPlayersTest
	{
	protected:
		static FString ReadChat(const UWorld* world)
		{
			TArray<FChatMessageStruct> messages;
			AQPChatManager::Get(world)->GetReceivedChatMessages(messages);
			FString text;
			for (const FChatMessageStruct& message : messages)
			{
				text += AQPChatManager::GetChatMessageName(message) + TEXT(" ") + message.MessageString + TEXT("\n");
			}
			return text;
		}
		/** Returns true if the server refuses a player because of the name. */
		bool IsRefused(const TCHAR* name)
		{
			FString reason;
			const FDelegateHandle handle = GEngine->OnNetworkFailure().AddLambda(
				[&reason](UWorld*, UNetDriver*, ENetworkFailure::Type, const FString& text) { reason = text; });
			FNetMachine& client = Bench.StartClient(FString(TEXT("?Name=")) + name);
			EXPECT_TRUE(Bench.StepUntil([&] { return !reason.IsEmpty(); }));
			GEngine->OnNetworkFailure().Remove(handle);
			Bench.RemoveClient(client);
			return reason.Contains(TEXT("your name belongs to a player on another computer"));
		}
		static TArray<FString> FindServices(const UWorld* world)
		{
			TArray<FString> names;
			for (TActorIterator<AQPSubsystem> it(world); it; ++it)
			{
				names.Add(it->GetName());
			}
			return names;
		}
	};
}

TEST_F(Joining, ReplicatesSubsystemsToTheClient)
{
	const TArray<FString> server = FindServices(Bench.Server);
	for (const TCHAR* name : {TEXT("FoliageRemovalSubsystem"), TEXT("AudioVolumeSubsystem"), TEXT("BuildableSubsystem"),
			 TEXT("LightweightBuildableSubsystem"), TEXT("TimeSubsystem"), TEXT("CircuitSubsystem"), TEXT("RecipeManager"),
			 TEXT("ChatManager"), TEXT("ConveyorChainSubsystem")})
	{
		EXPECT_TRUE(server.Contains(name)) << FString(name);
	}
	EXPECT_LT(server.Find(TEXT("BuildableSubsystem")), server.Find(TEXT("TimeSubsystem")));
	EXPECT_LT(server.Find(TEXT("CircuitSubsystem")), server.Find(TEXT("RecipeManager")));

	// The client is notified once, after all subsystems have arrived.
	FNetMachine& ann = Bench.StartClient(TEXT("?Name=Ann"));
	int32 calls = 0;
	AQPGameState* state = nullptr;
	const auto listen = [&](AActor* actor)
	{
		if (AQPGameState* const arrived = Cast<AQPGameState>(actor))
		{
			state = arrived;
			state->mOnClientSubsystemsValid.AddLambda([&] { ++calls; });
		}
	};
	// Listens from the start, because all subsystems may arrive in one frame.
	ASSERT_TRUE(Bench.StepUntil([&] { return ann.GetWorld() && ann->GetNetMode() == NM_Client; }));
	ann->AddOnActorSpawnedHandler(UWorld::FOnActorSpawnedDelegate::CreateLambda(listen));
	EXPECT_TRUE(Bench.StepUntil([&] { return calls > 0; }));
	Bench.Step(64);
	EXPECT_EQ(calls, 1);
	EXPECT_EQ(state->GetRecipeManager(), Bench.FindCopy(ann, Bench.Server->GetGameState<AQPGameState>()->GetRecipeManager()));
	EXPECT_TRUE(state->GetCurrentSwatchForSwatchGroup(UQPSwatchGroup_ConcreteWall::StaticClass())) << "what new walls look like";
	const TArray<FString> client = FindServices(ann);
	EXPECT_TRUE(client.Contains(TEXT("BuildableSubsystem")));
	EXPECT_TRUE(client.Contains(TEXT("TimeSubsystem")));
}

TEST_F(Joining, NewPlayersCanWalkAndAreAnnouncedInTheChat)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	EXPECT_TRUE(Bench.StepUntil([&] { return ReadChat(ann).Contains(TEXT("Ben joined the game")); })) << ReadChat(ann);
	EXPECT_FALSE(ReadChat(ann).Contains(TEXT("Ann joined")));

	EXPECT_NE(GetState(ann)->GetSlotData().PingColor, FLinearColor::Transparent);
	EXPECT_NE(GetState(ann)->GetSlotData().PingColor, GetState(ben)->GetSlotData().PingColor);
	EXPECT_NE(GetState(ann)->GetSlotNum(), GetState(ben)->GetSlotNum());

	const FVector start = GetBody(ann)->GetActorLocation();
	for (int32 frame = 0; frame < 64; ++frame)
	{
		GetBody(ann)->AddMovementInput(FVector::ForwardVector);
		Bench.Step();
	}
	Bench.Settle(32);
	const AActor* const onServer = FindOnServer(TEXT("Ann"))->GetPawn();
	EXPECT_GT(onServer->GetActorLocation().X, start.X + 300);
	EXPECT_NEAR(onServer->GetActorLocation().X, GetBody(ann)->GetActorLocation().X, 1);
	EXPECT_NEAR(
		onServer->GetActorLocation().X, Bench.FindCopy(ben, FindOnServer(TEXT("Ann")))->GetPawn()->GetActorLocation().X, 10);
}

TEST_F(Joining, NewPlayersCanSprintSlideAndJump)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const AQPCharacterPlayer* const onServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	AQPCharacterPlayer* const body = GetBody(ann);
	const auto run = [&](int32 frames)
	{
		for (int32 frame = 0; frame < frames; ++frame)
		{
			body->AddMovementInput(body->GetActorForwardVector());
			Bench.Step();
		}
	};
	body->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	run(48);
	EXPECT_TRUE(onServer->GetQPMovementComponent()->GetIsSprinting());
	EXPECT_NEAR(onServer->GetVelocity().Size2D(), 900, 1);
	body->Crouch();
	run(12);
	EXPECT_TRUE(onServer->GetQPMovementComponent()->IsSliding());
	body->Jump();
	for (int32 frame = 0; frame < 16 && onServer->GetVelocity().Z <= 0; ++frame)
	{
		run(1);
	}
	EXPECT_GT(onServer->GetVelocity().Z, 0);
	EXPECT_TRUE(Bench.StepUntil([&] { return onServer->GetVelocity().IsZero() && body->GetVelocity().IsZero(); }));
	EXPECT_NEAR(onServer->GetActorLocation().X, body->GetActorLocation().X, 1);
}

TEST_F(Joining, ReturningPlayersGetTheirCharacterBack)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const AQPPlayerState* const state = FindOnServer(TEXT("Ann"));
	const AQPCharacterPlayer* const body = state->GetPawn<AQPCharacterPlayer>();
	EXPECT_FALSE(body->GetInventory()->IsEmpty());
	body->GetInventory()->Empty();
	Bench.RemoveClient(ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	ASSERT_TRUE(IsValid(body));
	EXPECT_FALSE(body->IsPossessed());

	Join(TEXT("Ben"));
	EXPECT_NE(FindOnServer(TEXT("Ben")), state);
	EXPECT_NE(FindOnServer(TEXT("Ben"))->GetPawn(), body);

	FNetMachine& again = Join(TEXT("Ann"));
	EXPECT_EQ(FindOnServer(TEXT("Ann")), state);
	EXPECT_EQ(FindOnServer(TEXT("Ann"))->GetPawn(), body);
	EXPECT_TRUE(body->IsPossessed());

	// Her game loses its connection. She starts it again while the server still waits for the first one.
	Bench.SetUnplugged(again, true);
	Join(TEXT("Ann"));
	EXPECT_EQ(FindOnServer(TEXT("Ann"))->GetPawn(), body);
	EXPECT_EQ(Bench.Server->GetNumPlayerControllers(), 2);
}

TEST_F(Joining, KeepsNoDataOfPlayersWhoChangedNothing)
{
	// Ann comes first, because the first player gets things that the world gives only once, and may be waited for.
	Join(TEXT("Ann"));
	const auto countBodies = [&]
	{
		int32 count = 0;
		for (TActorIterator<AQPCharacterPlayer> it(Bench.Server); it; ++it)
		{
			++count;
		}
		return count;
	};
	const int32 before = countBodies();
	FNetMachine& guest = Join(TEXT("Guest"));
	EXPECT_EQ(countBodies(), before + 1);
	Bench.RemoveClient(guest);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Guest")); }, 200));
	EXPECT_EQ(countBodies(), before);
	EXPECT_TRUE(Bench.Server->GetAuthGameMode<AQPGameMode>()->InactivePlayerArray.IsEmpty());

	// A player who has left something of their own gets it back. Until then, their body is not in the way of others.
	FNetMachine& planner = Join(TEXT("Planner"));
	GetState(planner)->SetPrivateTodoList(TEXT("Build a tower"));
	Bench.Step(8);
	Bench.RemoveClient(planner);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Planner")); }, 200));
	EXPECT_EQ(countBodies(), before);
	EXPECT_EQ(GetState(Join(TEXT("Planner")))->GetPrivateTodoList(), TEXT("Build a tower"));
	EXPECT_FALSE(FindOnServer(TEXT("Planner"))->GetPawn<AQPCharacterPlayer>()->GetInventory()->IsEmpty());

	// The server also keeps the data of a player who has only changed her hotbar.
	FNetMachine& sorter = Join(TEXT("Sorter"));
	ASSERT_TRUE(FindOnServer(TEXT("Sorter"))->GetHotbarAtIndex(0)->GetShortcutAtIndex(0));
	GetController(sorter)->RemoveShortcutAtIndex(0);
	Bench.Settle(8);
	Bench.RemoveClient(sorter);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Sorter")); }, 200));
	Join(TEXT("Sorter"));
	EXPECT_FALSE(FindOnServer(TEXT("Sorter"))->GetHotbarAtIndex(0)->GetShortcutAtIndex(0));
}

TEST_F(Joining, ReturningPlayersFindRoomBesideBuildingsAndOthers)
{
	FNetMachine* ben = &Join(TEXT("Ben"));
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ben"))->GetPawn<AQPCharacterPlayer>();
	body->GetInventory()->Empty();
	Bench.RemoveClient(*ben);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ben")); }, 200));
	TArray<FQPClearanceData> clearance;
	IQPClearanceInterface::Execute_GetClearanceData(body, clearance);
	EXPECT_TRUE(clearance.IsEmpty()) << "nobody can build there";

	// Ann walks through Ben's body.
	FNetMachine& ann = Join(TEXT("Ann"));
	APawn* const walker = FindOnServer(TEXT("Ann"))->GetPawn();
	const FVector place = body->GetActorLocation();
	walker->TeleportTo(place - FVector(300, 0, 0), FRotator::ZeroRotator, false, true);
	Bench.Step(32);
	GetController(ann)->SetControlRotation(FRotator::ZeroRotator);
	for (int32 frame = 0; frame < 48; ++frame)
	{
		GetBody(ann)->AddMovementInput(FVector::ForwardVector);
		Bench.Step();
	}
	EXPECT_GT(walker->GetActorLocation().X, place.X + 100);
	EXPECT_LT(FMath::Abs(walker->GetActorLocation().Y - place.Y), 20);

	// Somebody has built a house there that is far larger than Ben.
	AActor* const house = Bench.Server->SpawnActor<AActor>(AActor::StaticClass(), place, FRotator::ZeroRotator);
	UBoxComponent* const walls = NewObject<UBoxComponent>(house);
	walls->SetBoxExtent(FVector(500, 500, 500));
	walls->SetCollisionProfileName(TEXT("BlockAll"));
	house->SetRootComponent(walls);
	walls->RegisterComponent();
	house->SetActorLocation(place);
	ben = &Join(TEXT("Ben"));
	EXPECT_EQ(FindOnServer(TEXT("Ben"))->GetPawn(), body);
	Bench.Step(32);
	EXPECT_FALSE(Bench.Server->EncroachingBlockingGeometry(body, body->GetActorLocation(), body->GetActorRotation()));
	EXPECT_GT((body->GetActorLocation() - place).GetAbsMax(), 500);
	EXPECT_LT(FVector::Dist(GetBody(*ben)->GetActorLocation(), body->GetActorLocation()), 30);

	// A new player joins where a tower now stands.
	walls->SetBoxExtent(FVector(600, 600, 1500));
	house->SetActorLocation(FVector(0, 0, 1500));
	Join(TEXT("Cleo"));
	const APawn* const newBody = FindOnServer(TEXT("Cleo"))->GetPawn();
	EXPECT_FALSE(Bench.Server->EncroachingBlockingGeometry(newBody, newBody->GetActorLocation(), newBody->GetActorRotation()));
	EXPECT_LT(FVector::Dist(newBody->GetActorLocation(), place), 2000);
}

TEST_F(Joining, RefusesTheNameOfAPlayerOnAnotherComputer)
{
	TGuardValue<FString> machine(FProcessFacts::Get().LoginSecret, TEXT("Desk"));
	FNetMachine* ann = &Join(TEXT("Ann"));
	const AQPPlayerState* const state = FindOnServer(TEXT("Ann"));
	AQPCharacterPlayer* const body = state->GetPawn<AQPCharacterPlayer>();
	body->GetInventory()->Empty();
	Bench.Server->GetAuthGameMode()->GameSession->MaxPlayers = 1;
	const auto isRefusedFromLaptop = [&]
	{
		const TGuardValue<FString> laptop(FProcessFacts::Get().LoginSecret, TEXT("Laptop"));
		return IsRefused(TEXT("Ann"));
	};

	// While Ann's connection is interrupted, nobody else can join as Ann. She goes on playing once it works again.
	Bench.SetUnplugged(*ann, true);
	Bench.Step(120, 0.25f);
	EXPECT_TRUE(isRefusedFromLaptop());
	Bench.SetUnplugged(*ann, false);
	Bench.Step(64);
	const FVector before = body->GetActorLocation();
	for (int32 frame = 0; frame < 64; ++frame)
	{
		GetBody(*ann)->AddMovementInput(FVector::ForwardVector);
		Bench.Step();
	}
	EXPECT_GT(FVector::Dist(before, body->GetActorLocation()), 300);

	// Ann's program crashes. From the same computer she can return at once, although the server is full and still waits for her.
	Bench.RemoveClient(*ann);
	ann = &Join(TEXT("Ann"));
	EXPECT_EQ(FindOnServer(TEXT("Ann")), state);
	EXPECT_EQ(state->GetPawn(), body);

	// The name remains hers after she has left.
	Bench.RemoveClient(*ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	EXPECT_TRUE(isRefusedFromLaptop());
	Join(TEXT("Ann"));
	EXPECT_EQ(FindOnServer(TEXT("Ann")), state);
}

TEST_F(Joining, RespawnsPlayersAndPutsTheirItemsInACrate)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	const int32 carried = body->GetInventory()->GetNumItems(nullptr);
	EXPECT_GT(carried, 0);
	EXPECT_TRUE(Bench.StepUntil([&] { return body->ShouldTakeDamage(1, FDamageEvent(), nullptr, nullptr); }));

	// A living player keeps everything, and does not become invulnerable by asking for a respawn.
	GetController(ann)->StartRespawn();
	Bench.HoldCalls(ann, TEXT("Server_ClientDoneRespawning"));
	FLogCapture output;
	for (const TCHAR* const call : {TEXT("Server_Respawn"), TEXT("Server_FinishRespawn")})
	{
		GetController(ann)->CallFunctionByNameWithArguments(call, output, nullptr, true);
		Bench.Settle(8);
		EXPECT_TRUE(body->ShouldTakeDamage(1, FDamageEvent(), nullptr, nullptr)) << FString(call);
	}
	Bench.ReleaseCalls(ann);
	EXPECT_EQ(FindOnServer(TEXT("Ann"))->GetPawn(), body);

	body->GetHealthComponent()->Kill();
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(ann)->IsAliveAndWell(); }));
	GetController(ann)->StartRespawn();
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const AQPCharacterPlayer* const copy = GetBody(ann);
			return copy && copy->IsAliveAndWell() && !GetController(ann)->IsRespawning();
		}));
	const AQPCharacterPlayer* const next = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	EXPECT_NE(next, body);
	EXPECT_TRUE(next->GetInventory()->IsEmpty());
	Bench.Step(4 * 32);
	EXPECT_FALSE(next->ShouldTakeDamage(1, FDamageEvent(), nullptr, nullptr)) << "whoever killed her may still be there";
	EXPECT_TRUE(Bench.StepUntil([&] { return next->ShouldTakeDamage(1, FDamageEvent(), nullptr, nullptr); }));

	int32 inCrates = 0;
	for (TActorIterator<AQPCrate> it(Bench.Server); it; ++it)
	{
		inCrates += it->GetInventory()->GetNumItems(nullptr);
	}
	EXPECT_EQ(inCrates, carried);
}

TEST(PlayerStarts, MatchTheChosenStartingLocation)
{
	FTestWorld world({.Map = TEXT("FlatGround"),
		.GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")),
		.Options = TEXT("?startloc=North")});
	world.Spawn<APlayerStart>({5000, 0, 100})->PlayerStartTag = TEXT("North");
	world.Spawn<APlayerStart>({-5000, 0, 100})->PlayerStartTag = TEXT("South");
	const FTestPlayer host(world);
	EXPECT_NEAR(5000, host->GetPawn()->GetActorLocation().X, 1) << "the map has one without an area, too";

	world.Spawn<AQPPlayerStartTradingPost>({9000, 0, 100});
	const FTestPlayer guest(world, {.Remote = true});
	EXPECT_NEAR(9000, guest->GetPawn()->GetActorLocation().X, 1);
}

TEST(PlayerStarts, StayNearAPostThatWasRemoved)
{
	FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))});
	world.Spawn<APlayerStart>({5000, 0, 100})->PlayerStartTag = TEXT("North");
	AQPPlayerStartTradingPost* const post = world.Spawn<AQPPlayerStartTradingPost>({6000, 0, 100});
	IConsoleVariable* const wanted = IConsoleManager::Get().FindConsoleVariable(TEXT("QPGameMode.PlayerStartOverride"));
	wanted->Set(*post->GetName());
	const FTestPlayer host(world);
	EXPECT_NEAR(6000, host->GetPawn()->GetActorLocation().X, 1);
	wanted->Set(TEXT(""));
	post->Destroy();
	for (int32 guest = 0; guest < 6; ++guest)
	{
		EXPECT_NEAR(5000, FTestPlayer(world, {.Remote = true})->GetPawn()->GetActorLocation().X, 600);
	}
}

TEST(PlayerStarts, PlayersWhoJoinAtOnceDoNotOverlap)
{
	FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))});
	TArray<TUniquePtr<FTestPlayer>> players;
	TArray<FVector> places;
	for (int32 count = 0; count < 12; ++count)
	{
		const FTestPlayer& player = *players.Add_GetRef(MakeUnique<FTestPlayer>(world, FTestPlayer::FOptions{.Remote = true}));
		const AActor* const body = player->GetPawn();
		for (const FVector& place : places)
		{
			EXPECT_GT(FVector::Dist2D(place, body->GetActorLocation()), 2 * body->GetSimpleCollisionRadius() - 1);
		}
		places.Add(body->GetActorLocation());
		EXPECT_LT(places.Last().Size2D(), 600);
	}
}
