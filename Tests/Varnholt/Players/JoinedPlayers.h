#pragma once

#include "Character/QPCharacterPlayer.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/GameStateBase.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "TestConditions.h"

#include <gtest/gtest.h>

/** Network conditions with a name, for parameterized tests. */
struct FNamedLine : FLineConditions
{
	const char* Name;

	friend void PrintTo(const FNamedLine& line, std::ostream* out) { *out << line.Name; }
};
inline const FNamedLine GoodAndBadLine[] = {{{}, "Good"}, {{.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f}, "Bad"}};

/** Host of the game that others join: a dedicated server, or a server with its own player. */
enum class EHost : uint8
{
	Dedicated,
	Playing
};
/** For tests whose result has to be the same with both kinds of host. */
inline const EHost BothHosts[] = {EHost::Dedicated, EHost::Playing};
inline void PrintTo(EHost host, std::ostream* out)
{
	*out << (host == EHost::Playing ? "PlayingHost" : "DedicatedServer");
}

/** A server of the sample game and the players who join it. */
class FJoinedPlayersTest : public testing::Test
{
protected:
	explicit FJoinedPlayersTest(const TCHAR* map = TEXT("FlatGround"), EHost host = EHost::Dedicated)
		: Bench({.Map = map, .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = host == EHost::Dedicated})
	{
	}

	/** Loads the game module, and with it the texts of the game, as the host program does. */
	static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }

	AQPPlayerController* GetController(const FNetMachine& client) const
	{
		return Cast<AQPPlayerController>(client.GetController());
	}
	AQPPlayerState* GetState(const FNetMachine& client) const
	{
		return GetController(client) ? GetController(client)->GetPlayerState<AQPPlayerState>() : nullptr;
	}
	/** The client's own copy of its player's body. */
	AQPCharacterPlayer* GetBody(const FNetMachine& client) const
	{
		return GetController(client) ? GetController(client)->GetPawn<AQPCharacterPlayer>() : nullptr;
	}
	FNetMachine& Join(const TCHAR* name)
	{
		FNetMachine& client = Bench.AddClient(FString(TEXT("?Name=")) + name);
		EXPECT_TRUE(
			Bench.StepUntil([&] { return GetBody(client) && GetState(client) && !GetController(client)->IsRespawning(); }));
		if (!FTestConditions::Get().Line.IsPerfect())
		{
			// On a bad connection, the body may arrive before the screen, the hotbars and the build gun.
			const auto hasAll = [&] {
				return GetController(client)->GetGameUI() && GetState(client)->GetHotbarAtIndex(0) &&
					   GetBody(client)->GetBuildGun();
			};
			Bench.StepUntil(hasAll, 2);
		}
		return client;
	}
	AQPPlayerState* FindOnServer(const TCHAR* name) const
	{
		for (APlayerState* const player : Bench.Server->GetGameState()->PlayerArray)
		{
			if (player->GetPlayerName() == name)
			{
				return Cast<AQPPlayerState>(player);
			}
		}
		return nullptr;
	}

	static constexpr int32 Second = FNetBench::Second;
	FNetBench Bench;
};
