#include "Character/QPCharacterPlayer.h"
#include "Components/EditableText.h"
#include "Engine/Engine.h"
#include "Engine/NetConnection.h"
#include "Framework/QPGameSession.h"
#include "GameFramework/GameMode.h"
#include "HAL/PlatformMisc.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "KeyServer.h"
#include "Misc/App.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Online/QPAdminInterface.h"
#include "SampleServer.h"
#include "ScreenKeys.h"
#include "TemporaryFolder.h"

// What a dedicated server of the sample game does besides running the game

namespace
{
	/** Sets the flag that decides which module the server gets. The fixture has to reset the flag once the server exists. */
	struct FServerProgram
	{
		explicit FServerProgram(bool& flag) { flag = true; }

		const FTemporarySavedDir Saved;
	};

	class DedicatedServer : FServerProgram, public FJoinedPlayersTest
	{
	protected:
		DedicatedServer() : FServerProgram(FProcessFacts::Get().IsDedicatedServer)
		{
			FProcessFacts::Get().IsDedicatedServer = false;
		}

		/** Enters a line in the server's own console. */
		void Type(const TCHAR* line)
		{
			Bench.Server.Do([&] { GEngine->Exec(Bench.Server, line, *GLog); });
			Bench.Settle(4);
		}
		bool IsAdmin(const FNetMachine& machine) { return GetController(machine)->GetAdminInterface() != nullptr; }
		/** Waits until the client is back in the menu and shows this text there. */
		bool ReadsInMenu(const FNetMachine& machine, const TCHAR* text)
		{
			return Bench.StepUntil([&]
				{ return machine.GetWorld() && machine->URL.Map.Contains(TEXT("Menu")) && ReadScreen(machine).Contains(text); });
		}
	};
}

TEST_F(DedicatedServer, ConsoleCommandMakesPlayersAdmins)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FNetMachine& cid = Join(TEXT("Cid"));
	const FNetMachine& ben = Join(TEXT("Ben"));
	EXPECT_FALSE(IsAdmin(ann));
	Type(TEXT("AddAdmin Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return IsAdmin(ann); }));
	EXPECT_FALSE(IsAdmin(ben));
	EXPECT_EQ(EPrivilegeLevel::Administrator, GetController(ann)->GetDSPrivilegeLevel());

	ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(4);
	CastChecked<UEditableText>(FindOnScreen(*GetBaseUI(ann), TEXT("Line")))->SetText(INVTEXT("Evening"));
	for (const TCHAR* const button : {TEXT("Save"), TEXT("Okay"), TEXT("Administer"), TEXT("Trust Cid")})
	{
		PressOnScreen(Bench, ann, button);
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return IsAdmin(cid); }));
	ExpectOnScreen(Bench, ann, TEXT("Cid (admin)"));
	// The second press of Enter must not kick the next player in the list.
	ann.GetScreen().Tap(EKeys::Enter);
	Bench.Settle(16);
	ASSERT_TRUE(FindOnServer(TEXT("Ben")));
	for (const TCHAR* const button : {TEXT("Administer"), TEXT("Delete Evening"), TEXT("Kick Ben")})
	{
		PressOnScreen(Bench, ann, button);
	}
	EXPECT_TRUE(ReadsInMenu(ben, TEXT("An admin has removed you")));

	Type(TEXT("RemoveAdmin Ann"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !IsAdmin(ann); }));
}

TEST_F(DedicatedServer, RemembersAdminsWhoRejoin)
{
	const TGuardValue<FString> machine(FProcessFacts::Get().LoginSecret, TEXT("Desk"));
	FNetMachine* ann = &Join(TEXT("Ann"));
	FNetMachine* ben = &Join(TEXT("Ben"));
	const auto isAdminSoon = [this](const FNetMachine& player) { return Bench.StepUntil([&] { return IsAdmin(player); }, 2.f); };
	Type(TEXT("AddAdmin Ann"));
	ASSERT_TRUE(isAdminSoon(*ann));
	GetController(*ann)->GetAdminInterface()->MakeAdmin(Bench.FindCopy(*ann, FindOnServer(TEXT("Ben"))));
	ASSERT_TRUE(isAdminSoon(*ben));
	// Another server of the same account also accepts both admins, even if it has been running for longer.
	FServerAdmins others;
	others.Remember(*FindOnServer(TEXT("Ben")));
	EXPECT_TRUE(others.Include(FindOnServer(TEXT("Ann"))->GetClientIdentity()));
	for (FNetMachine** const player : {&ann, &ben})
	{
		Bench.RemoveClient(**player);
		*player = &Join(player == &ann ? TEXT("Ann") : TEXT("Ben"));
		EXPECT_TRUE(isAdminSoon(**player));
	}

	// Anybody can use Ann's name in a game that she has not joined yet. That neither gives them her rights nor takes her rights away.
	const auto leave = [&](const FNetMachine& player, const TCHAR* name)
	{
		Bench.RemoveClient(const_cast<FNetMachine&>(player));
		EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(name); }, 200));
		Bench.Server->GetAuthGameMode<AGameMode>()->InactivePlayerArray.Empty();
	};
	leave(*ann, TEXT("Ann"));
	FProcessFacts::Get().LoginSecret = TEXT("Laptop");
	ann = &Join(TEXT("Ann"));
	EXPECT_FALSE(isAdminSoon(*ann));
	Type(TEXT("RemoveAdmin Ben"));
	EXPECT_FALSE(IsAdmin(*ben));
	leave(*ann, TEXT("Ann"));
	FProcessFacts::Get().LoginSecret = TEXT("Desk");
	ann = &Join(TEXT("Ann"));
	EXPECT_TRUE(isAdminSoon(*ann));

	// Admin rights can also be taken from players who are offline.
	leave(*ann, TEXT("Ann"));
	Type(TEXT("RemoveAdmin Ann"));
	EXPECT_FALSE(isAdminSoon(Join(TEXT("Ann"))));
}

TEST_F(DedicatedServer, RemembersAdminsOfEarlierVersions)
{
	const TGuardValue<FString> machine(FProcessFacts::Get().LoginSecret, TEXT("Desk"));
	FNetMachine& before = Join(TEXT("Ann"));
	AQPPlayerState* state = FindOnServer(TEXT("Ann"));
	state->GetPawn<AQPCharacterPlayer>()->GetInventory()->Empty();
	FClientIdentityInfo identity = state->GetClientIdentity();
	identity.OfflineId = FPlatformMisc::GetFormerLoginId();
	state->SetClientIdentity(identity);
	FServerAdmins().Remember(*state);
	Bench.RemoveClient(before);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));

	const FNetMachine& ann = Join(TEXT("Ann"));
	EXPECT_TRUE(Bench.StepUntil([&] { return IsAdmin(ann); }, 2.f));
	EXPECT_EQ(FindOnServer(TEXT("Ann")), state) << "she also gets her character back";
	EXPECT_FALSE(FServerAdmins().Include(identity)) << "the servers of that time know her old ID";
}

TEST_F(DedicatedServer, DisconnectedPlayersReturnToTheMenu)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	Bench.SetUnplugged(ann, true);
	Bench.Step(300, 0.25f);
	EXPECT_TRUE(ReadsInMenu(ann, TEXT("The server does not answer")));
	EXPECT_FALSE(FindOnServer(TEXT("Ann")));
}

TEST_F(DedicatedServer, RefusesEncryptedConnectionsWithoutAKey)
{
	const TCHAR* const reason = TEXT("The connection cannot be encrypted");
	FNetMachine& eve = Bench.StartClient(TEXT("?Name=Eve"));
	eve.Browse(TEXT("Menu"));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBaseUI(eve) != nullptr; }));
	CastChecked<UEditableText>(FindOnScreen(*GetBaseUI(eve), TEXT("Line")))
		->SetText(FText::FromString(FString::Printf(TEXT("memory://127.0.0.1:%d?EncryptionToken=Rose"), FURL::DefaultPort)));
	PressOnScreen(Bench, eve, TEXT("Join"));
	EXPECT_TRUE(ReadsInMenu(eve, reason)) << ReadScreen(eve);
	PressOnScreen(Bench, eve, TEXT("Okay"));
	eve.Browse(TEXT("Menu"));
	EXPECT_FALSE(ReadsInMenu(eve, reason)) << "she knows that by now";
}

namespace
{
	/** The module of this server encrypts connections. */
	class ServerWithKeys : FServerProgram, public FJoinedPlayersTest
	{
	protected:
		ServerWithKeys() : FServerProgram(UKeyServer::IsWanted) { UKeyServer::IsWanted = false; }
	};
}

TEST_F(ServerWithKeys, EncryptsConnectionsOfPlayersWhoHaveTheKey)
{
	const FEncryptionData secret = UKeyServer::GetSecret();
	const FString options = TEXT("?EncryptionToken=") + secret.Identifier;
	const FNetMachine& ann = Bench.StartClient(TEXT("?Name=Ann") + options);
	CastChecked<UQPGameInstance>(&ann.GetGameInstance())->SetPendingConnectionEncryptionData({secret.Identifier, secret});
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann) != nullptr; }));
	EXPECT_TRUE(Bench.GetConnection(ann)->IsEncrypted());

	const FNetMachine& eve = Bench.StartClient(TEXT("?Name=Eve") + options);
	EXPECT_FALSE(Bench.StepUntil([&] { return GetBody(eve) != nullptr; }, 5.f)) << "she only has the token";
	EXPECT_TRUE(Bench.GetConnection(Join(TEXT("Ben")))->IsEncrypted()) << "with a key of which the game knows nothing";
}
