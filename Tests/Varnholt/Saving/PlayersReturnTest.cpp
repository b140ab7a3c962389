#include "Async/TaskGraphInterfaces.h"
#include "Blueprints/QPBlueprintShortcut.h"
#include "Buildables/QPBuildable.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Containers/StringConv.h"
#include "Core/TestHooks.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/Engine.h"
#include "Engine/LocalPlayer.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Kismet/GameplayStatics.h"
#include "Misc/App.h"
#include "Misc/FileHelper.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Storage/QPCrate.h"
#include "TestPlayer.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace
{
	const FString Names[] = {TEXT("Ann"), TEXT("Ben")};

	/** A dedicated server of the sample game and the players who join it. */
	struct FGame
	{
		explicit FGame(const TCHAR* options = TEXT(""))
			: Bench({.Map = TEXT("Camp"), .Options = options, .GameInstance = UQPGameInstance::StaticClass()})
		{
		}

		/** Returns the player's body on the server, as soon as the client has it, too. */
		AQPCharacterPlayer* WaitForBody(const FNetMachine& client)
		{
			const auto getBody = [&]() -> AQPCharacterPlayer*
			{
				const UNetConnection* const connection = Bench.GetConnection(client);
				return connection && connection->PlayerController ? connection->PlayerController->GetPawn<AQPCharacterPlayer>()
																  : nullptr;
			};
			EXPECT_TRUE(Bench.StepUntil([&] { return getBody() && Bench.FindCopy(client, getBody()); }, 30));
			return getBody();
		}
		AQPCharacterPlayer* Join(const FString& name) { return WaitForBody(Bench.AddClient(TEXT("?Name=") + name)); }

		FNetBench Bench;
	};
}

TEST(PlayersReturn, ToTheirOwnCharacterAndItems)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	const TSubclassOf<UQPRecipe> container = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildSmallContainer"));
	FVector places[2];
	int32 numPlates[2];
	{
		FGame game;
		AQPCharacterPlayer* bodies[2];
		for (int32 index = 0; index < 2; ++index)
		{
			bodies[index] = game.Join(Names[index]);
			bodies[index]->SetActorLocation(FVector(2000 + index * 500, 1000, 100));
			bodies[index]->GetInventory()->AddStack(FInventoryStack(7 + index * 4, plate));
			bodies[index]->Server_SetFlashlightState(index == 0);
			AQPPlayerState* const player = bodies[index]->GetControllingPlayerState();
			player->GetHotbarAtIndex(1)->SetRecipeShortcutAtIndex(3 + index, container);
			player->SetHotbarIndex(2 + index);
			FPlayerCustomizationData suit;
			suit.PrimaryColor = FLinearColor(float(index), 0, 1);
			suit.SecondaryColor = FLinearColor::Green;
			player->SetPlayerCustomizationData(suit);
			bodies[index]->GetController<AQPPlayerController>()->SetBlueprintShortcutOnIndex(Names[index], 7);
		}
		// Ben flies.
		bodies[1]->GetControllingPlayerState()->SetFlightMode(true);
		bodies[1]->AddActorWorldOffset(FVector(0, 0, 900));
		bodies[1]->ClientCheatFly();
		game.Bench.Step(64);
		EXPECT_TRUE(bodies[1]->GetCharacterMovement()->IsFlying());
		for (int32 index = 0; index < 2; ++index)
		{
			places[index] = bodies[index]->GetActorLocation();
			numPlates[index] = bodies[index]->GetInventory()->GetNumItems(plate);
		}
		game.Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Two"));
		WaitForBackgroundTasks();
	}

	FGame game(TEXT("?loadgame=Two"));
	// In reverse order, and over bad connections
	game.Bench.Network.SetConditions({.Delay = 0.1f, .Jitter = 0.05f, .Loss = 0.2f});
	int32 numbers[2];
	for (const int32 index : {1, 0})
	{
		const FNetMachine& client = game.Bench.AddClient(TEXT("?Name=") + Names[index]);
		const AQPCharacterPlayer* const body = game.WaitForBody(client);
		ASSERT_TRUE(body);
		EXPECT_NEAR(0, FVector::Dist(places[index], body->GetActorLocation()), 5) << Names[index];
		EXPECT_EQ(numPlates[index], body->GetInventory()->GetNumItems(plate)) << Names[index];
		EXPECT_EQ(index == 0, body->IsFlashlightOn()) << Names[index];
		const AQPPlayerState* const player = body->GetControllingPlayerState();
		auto* const shortcut = Cast<UQPRecipeShortcut>(player->GetHotbarAtIndex(1)->GetShortcutAtIndex(3 + index));
		EXPECT_TRUE(shortcut && shortcut->GetRecipe() == container) << Names[index];
		EXPECT_TRUE(game.Bench.StepUntil([&] { return game.Bench.FindCopy(client, shortcut) != nullptr; })) << Names[index];
		EXPECT_EQ(2 + index, player->GetActiveHotbarIndex()) << Names[index];
		const FPlayerCustomizationData& suit = player->GetPlayerCustomizationData();
		EXPECT_EQ(suit.PrimaryColor, FLinearColor(float(index), 0, 1));
		EXPECT_EQ(suit.SecondaryColor, FLinearColor::Green);
		const UQPBlueprintShortcut* const blueprint =
			Cast<UQPBlueprintShortcut>(player->GetActiveHotbar()->GetShortcutAtIndex(7));
		ASSERT_TRUE(blueprint) << Names[index];
		EXPECT_EQ(blueprint->GetBlueprintName(), Names[index]);
		numbers[index] = player->GetPlayerId();
	}
	EXPECT_NE(numbers[0], numbers[1]) << "Who is who?";
}

TEST(PlayersReturn, ClientsSeeSavedPaintOnMapBuildings)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const auto findBench = [](UWorld* world)
	{
		for (AQPBuildable* const building : TActorRange<AQPBuildable>(world))
		{
			if (building->bNetStartup && building->GetClass()->GetName() == TEXT("Build_CraftingBench_C"))
			{
				return building;
			}
		}
		return static_cast<AQPBuildable*>(nullptr);
	};
	FFactoryCustomizationData paint;
	paint.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Blue"));
	{
		FGame game;
		game.Bench.Step(8);
		findBench(game.Bench.Server)->SetCustomizationData_Native(paint, false);
		game.Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Painted"));
		WaitForBackgroundTasks();
	}
	FGame game(TEXT("?loadgame=Painted"));
	game.Join(Names[0]);
	AQPBuildable* const seen = findBench(*game.Bench.Clients[0]);
	EXPECT_TRUE(game.Bench.StepUntil([&] { return seen->GetCustomizationData_Native().SwatchDesc == paint.SwatchDesc; }));
}

TEST(PlayersReturn, FromAnotherComputerIfTheHostAllowsIt)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	TGuardValue<FString> machine(FProcessFacts::Get().LoginSecret, TEXT("Old"));
	const FVector places[] = {{2000, 1000, 100}, {2500, 1000, 100}};
	{
		FGame game;
		for (int32 index = 0; index < 2; ++index)
		{
			game.Join(Names[index])->SetActorLocation(places[index]);
		}
		game.Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Moved"));
		WaitForBackgroundTasks();
	}
	const auto isTheirs = [&](FGame& game, int32 index)
	{
		const AQPCharacterPlayer* const body = game.Join(Names[index]);
		return body && FVector::Dist2D(places[index], body->GetActorLocation()) < 150;
	};
	FProcessFacts::Get().LoginSecret = TEXT("New");
	{
		FGame game(TEXT("?loadgame=Moved?allowPossessAny"));
		game.Join(TEXT("Zoe"));
		const auto isTold = [&game]
		{
			TArray<FChatMessageStruct> heard;
			AQPChatManager::Get(*game.Bench.Clients[0])->GetReceivedChatMessages(heard);
			return heard.ContainsByPredicate(
				[](const FChatMessageStruct& message) { return message.MessageString.Contains(TEXT("-Login=NAME")); });
		};
		EXPECT_TRUE(game.Bench.StepUntil(isTold)) << "how things come back that were left by another name";
		for (const int32 index : {1, 0})
		{
			EXPECT_TRUE(isTheirs(game, index)) << Names[index];
		}
		// Another computer cannot take the character while somebody plays with it.
		const TGuardValue<FString> other(FProcessFacts::Get().LoginSecret, TEXT("Other"));
		FString reason;
		const FDelegateHandle handle = GEngine->OnNetworkFailure().AddLambda(
			[&reason](UWorld*, UNetDriver*, ENetworkFailure::Type, const FString& text) { reason = text; });
		game.Bench.StartClient(TEXT("?Name=") + Names[0]);
		EXPECT_TRUE(
			game.Bench.StepUntil([&reason] { return reason.Contains(TEXT("already in this game on another computer")); }));
		GEngine->OnNetworkFailure().Remove(handle);
		game.Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Moved"));
		WaitForBackgroundTasks();
	}
	FGame game(TEXT("?loadgame=Moved"));
	EXPECT_TRUE(isTheirs(game, 0)) << "from now on without the host's help";
}

TEST(PlayersReturn, HostsKeepTheirCharacterOnAnotherComputer)
{
	const FVector place(2000, 1000, 100);
	const auto makeLogin = [](const TCHAR* machine, bool isRemote = false)
	{ return FTestPlayer::FOptions{.Options = TEXT("?Name=ann"), .Id = MakeTestId(machine), .Remote = isRemote}; };
	const auto isBack = [&place](const FTestPlayer& player)
	{ return FVector::Dist2D(place, player->GetPawn()->GetActorLocation()) < 50; };
	{
		FSavedWorld world(TEXT("FlatGround"));
		const FTestPlayer ann(world, makeLogin(TEXT("ann@old")));
		ann->GetPawn()->SetActorLocation(place);
		world.Save(TEXT("Alone"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Alone"));
	const FTestPlayer stranger(world, makeLogin(TEXT("ann@elsewhere"), true));
	EXPECT_FALSE(isBack(stranger));
	EXPECT_TRUE(isBack(FTestPlayer(world, makeLogin(TEXT("ann@new")))));
}

TEST(PlayersReturn, StandingOnTheGround)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	{
		FGame game;
		AQPCharacterPlayer* const crouching = game.Join(Names[0]);
		AQPCharacterPlayer* const jumping = game.Join(Names[1]);
		game.Bench.Step(64);
		crouching->SetActorLocation(FVector(2000, 1000, 100));
		crouching->GetCharacterMovement()->Crouch();
		jumping->SetActorLocation(FVector(2500, 1000, 700));
		game.Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Moving"));
		WaitForBackgroundTasks();
	}
	FGame game(TEXT("?loadgame=Moving"));
	game.Bench.Step(64);
	int32 count = 0;
	for (const AQPCharacterPlayer* const body : TActorRange<AQPCharacterPlayer>(game.Bench.Server))
	{
		EXPECT_NEAR(body->GetActorLocation().Z - body->GetCapsuleComponent()->GetScaledCapsuleHalfHeight(), 2, 1);
		++count;
	}
	EXPECT_EQ(count, 2);
}

TEST(PlayersReturn, WithANewCharacterIfTheyWereDead)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	const auto countInCrates = [&](const UWorld* world)
	{
		int32 count = 0;
		for (const AQPCrate* const crate : TActorRange<AQPCrate>(world))
		{
			count += crate->GetInventory()->GetNumItems(plate);
		}
		return count;
	};
	int32 numPlates[2];
	{
		FGame game;
		for (int32 index = 0; index < 2; ++index)
		{
			AQPCharacterPlayer* const body = game.Join(Names[index]);
			body->GetInventory()->AddStack(FInventoryStack(7 + index * 4, plate));
			numPlates[index] = body->GetInventory()->GetNumItems(plate);
			game.Bench.Step(64);
			body->GetControllingPlayerState()->SetKeepInventory(
				index == 0 ? EPlayerKeepInventoryMode::Keep_Everything : EPlayerKeepInventoryMode::Keep_Nothing);
			body->GetHealthComponent()->Kill();
		}
		game.Bench.Step(64);
		game.Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Dead"));
		WaitForBackgroundTasks();
	}

	FGame game(TEXT("?loadgame=Dead"));
	EXPECT_EQ(countInCrates(game.Bench.Server), numPlates[1]);
	EXPECT_FALSE(TActorIterator<AQPEquipment>(game.Bench.Server)) << "it goes with the bodies";
	for (int32 index = 0; index < 2; ++index)
	{
		const AQPCharacterPlayer* const body = game.Join(Names[index]);
		ASSERT_TRUE(body);
		EXPECT_TRUE(body->IsAliveAndWell());
		EXPECT_TRUE(
			game.Bench.StepUntil([&] { return body->GetInventory()->GetNumItems(plate) == (index == 0 ? numPlates[0] : 0); }))
			<< Names[index];
	}
	EXPECT_EQ(countInCrates(game.Bench.Server), numPlates[1]);

	// Later, they do not get the same things again.
	game.Bench.RemoveClient(*game.Bench.Clients[0]);
	EXPECT_TRUE(game.Bench.StepUntil([&] { return game.Bench.Server->GetNumPlayerControllers() == 1; }, 200));
	const AQPCharacterPlayer* const body = game.Join(Names[0]);
	game.Bench.Settle(64);
	EXPECT_EQ(body->GetInventory()->GetNumItems(plate), numPlates[0]);
}

TEST(PlayersReturn, AutomaticallyAfterAServerRestart)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FGame game(TEXT("?sessionName=Daily?allowPossessAny"));
	for (int32 index = 0; index < 2; ++index)
	{
		game.Join(Names[index])->SetActorLocation(FVector(2000 + index * 500, 1000, 100));
	}
	game.Bench.Step(64);
	const UWorld* const before = game.Bench.Server;
	// A read-only save, as if another account had copied it here.
	const FString kept = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("server/Daily_continue.sav");
	ASSERT_TRUE(FFileHelper::SaveStringToFile(TEXT("kept"), *kept));
	chmod(TCHAR_TO_UTF8(*kept), S_IRUSR);
	// The time for the daily restart comes while the game is already being saved.
	before->GetAuthGameMode<AQPGameMode>()->GetSaveSession()->SaveGame(TEXT("Other"));
	TestHooks::StopClocks((FDateTime::UtcNow() + FTimespan::FromDays(2)).GetTicks());
	const auto hasRestarted = [&]
	{
		// All clients share the login of this process, so the players need their ids again. On separate computers they would keep them.
		for (int32 index = 0; index < 2; ++index)
		{
			game.Bench.Clients[index]->GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(MakeTestId(*Names[index]));
		}
		return game.Bench.Server.GetWorld() != before && game.Bench.Server->GetNumPlayerControllers() == 2;
	};
	const bool isNew = game.Bench.StepUntil(hasRestarted, 30);
	TestHooks::RestartClocks();
	ASSERT_TRUE(isNew);
	const AQPGameMode* const mode = game.Bench.Server->GetAuthGameMode<AQPGameMode>();
	EXPECT_EQ(TEXT("Daily_continue_continue"), mode->GetLoadData().SaveName);
	EXPECT_FALSE(UGameplayStatics::HasOption(mode->OptionsString, AQPGameMode::AllowPossessAnyOption)) << "once is enough";
	EXPECT_TRUE(UGameplayStatics::HasOption(mode->OptionsString, TEXT("listen"))) << "or players who host throw out the others";
	for (int32 index = 0; index < 2; ++index)
	{
		const AQPCharacterPlayer* const body = game.WaitForBody(*game.Bench.Clients[index]);
		ASSERT_TRUE(body);
		EXPECT_NEAR(0, FVector::Dist2D(FVector(2000 + index * 500, 1000, 100), body->GetActorLocation()), 5) << Names[index];
	}
}
