#include "Components/EditableText.h"
#include "Engine/Engine.h"
#include "Framework/QPGameSession.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformProcess.h"
#include "JoinedPlayers.h"
#include "JsonObjectConverter.h"
#include "Misc/App.h"
#include "Misc/Base64.h"
#include "Misc/FileHelper.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Misc/Paths.h"
#include "Online/QPAdminInterface.h"
#include "SampleServer.h"
#include "SampleServerTools.h"
#include "ScreenKeys.h"
#include "TemporaryFolder.h"

// What a dedicated server of the sample game does besides running the game

namespace
{
	/** Marks this process as a dedicated server before its first game is created. */
	struct FServerProgram
	{
		FServerProgram() { FProcessFacts::Get().IsDedicatedServer = true; }

		const FTemporarySavedDir Saved;
	};

	class DedicatedServer : FServerProgram, public FJoinedPlayersTest
	{
	protected:
		DedicatedServer() { FProcessFacts::Get().IsDedicatedServer = false; }

		static FServerTokens& GetTokens(const FNetBench& bench)
		{
			return bench.Server.GetGameInstance().GetSubsystem<USampleServer>()->GetTokens();
		}
		/** Enters a line in the server's own console. */
		void Type(const TCHAR* line)
		{
			Bench.Server.Do([&] { GEngine->Exec(Bench.Server, line, *GLog); });
			Bench.Settle(4);
		}
		bool IsAdmin(const FNetMachine& machine) { return GetController(machine)->GetAdminInterface() != nullptr; }
		FQPServerErrorResponse Ask(const FString& token, const TCHAR* function, const TCHAR* request, FString& out_answer)
		{
			return Bench.Server.GetGameInstance().GetSubsystem<USampleServerTools>()->Ask(
				token, function, FQPRequestPayload(TEXT("text/plain"), request), out_answer);
		}
		/** Reason why a client is no longer in the game. Empty while it is. */
		static FString GetReason(const FNetMachine& machine)
		{
			FQPGameNetworkErrorMsg error;
			const bool isOut = CastChecked<UQPGameInstance>(&machine.GetGameInstance())->GetLatestNetworkError(error);
			return isOut ? error.errorMsg : FString();
		}
		/** Waits until the client is back in the menu and shows this text there. */
		bool ReadsInMenu(const FNetMachine& machine, const TCHAR* text)
		{
			return Bench.StepUntil([&]
				{ return machine.GetWorld() && machine->URL.Map.Contains(TEXT("Menu")) && ReadScreen(machine).Contains(text); });
		}
	};
}

TEST_F(DedicatedServer, IsAdministeredByWhomItsConsoleNames)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FNetMachine& ben = Join(TEXT("Ben"));
	EXPECT_FALSE(IsAdmin(ann));
	Type(TEXT("AddAdmin Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return IsAdmin(ann); }));
	EXPECT_FALSE(IsAdmin(ben));
	EXPECT_EQ(EPrivilegeLevel::Administrator, GetController(ann)->GetDSPrivilegeLevel());

	ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(4);
	CastChecked<UEditableText>(FindOnScreen(*GetBaseUI(ann), TEXT("Line")))->SetText(INVTEXT("Evening"));
	for (const TCHAR* const button : {TEXT("Save"), TEXT("Okay"), TEXT("Administer"), TEXT("Delete Evening"), TEXT("Kick Ben")})
	{
		PressOnScreen(Bench, ann, button);
	}
	EXPECT_TRUE(ReadsInMenu(ben, TEXT("An admin has removed you")));

	Type(TEXT("RemoveAdmin Ann"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !IsAdmin(ann); }));
}

TEST_F(DedicatedServer, KnowsItsAdministratorsAgain)
{
	const TGuardValue<FString> machine(FProcessFacts::Get().LoginId, TEXT("Desk"));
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
	EXPECT_TRUE(others.Include(FindOnServer(TEXT("Ann"))->GetClientIdentity(), FindOnServer(TEXT("Ann"))->GetUniqueId()));
	for (FNetMachine** const player : {&ann, &ben})
	{
		Bench.RemoveClient(**player);
		*player = &Join(player == &ann ? TEXT("Ann") : TEXT("Ben"));
		EXPECT_TRUE(isAdminSoon(**player));
	}

	// Anybody can use Ann's name. That neither gives them her rights nor takes her rights away.
	const auto leave = [&](const FNetMachine& player, const TCHAR* name)
	{
		Bench.RemoveClient(const_cast<FNetMachine&>(player));
		EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(name); }, 200));
	};
	leave(*ann, TEXT("Ann"));
	FProcessFacts::Get().LoginId = TEXT("Laptop");
	ann = &Join(TEXT("Ann"));
	EXPECT_FALSE(isAdminSoon(*ann));
	Type(TEXT("RemoveAdmin Ben"));
	EXPECT_FALSE(IsAdmin(*ben));
	leave(*ann, TEXT("Ann"));
	FProcessFacts::Get().LoginId = TEXT("Desk");
	ann = &Join(TEXT("Ann"));
	EXPECT_TRUE(isAdminSoon(*ann));

	// Admin rights can also be taken from players who are offline.
	leave(*ann, TEXT("Ann"));
	Type(TEXT("RemoveAdmin Ann"));
	EXPECT_FALSE(isAdminSoon(Join(TEXT("Ann"))));
}

TEST_F(DedicatedServer, LeavesNobodyInADeadGame)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	Bench.SetUnplugged(ann, true);
	Bench.Step(300, 0.25f);
	EXPECT_TRUE(ReadsInMenu(ann, TEXT("The server does not answer")));
	EXPECT_FALSE(FindOnServer(TEXT("Ann")));
}

TEST_F(DedicatedServer, LetsInWhomItHasInvited)
{
	const FString token = GetTokens(Bench).IssueToken(EPrivilegeLevel::APIToken);
	FString answer;
	ASSERT_FALSE(Ask(token, TEXT("Invite"), TEXT("Administrator"), answer).IsError());
	FQPServerJoinDataResponse invitation;
	ASSERT_TRUE(FJsonObjectConverter::JsonObjectStringToUStruct(answer, &invitation)) << answer;

	// The connection has its own encryption key, which only Ann and the server know.
	const FNetMachine& ann = Bench.StartClient(TEXT("?Name=Ann?EncryptionToken=") + invitation.EncryptionToken +
											   TEXT("?Invitation=") + invitation.ServerEntryToken.ToString());
	FQPPendingConnectionEncryptionData secret{invitation.EncryptionToken, {}};
	FBase64::Decode(invitation.EncryptionKey, secret.EncryptionData.Key);
	CastChecked<UQPGameInstance>(&ann.GetGameInstance())->SetPendingConnectionEncryptionData(secret);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetController(ann) && IsAdmin(ann); })) << GetReason(ann);

	FString error;
	EXPECT_EQ(EPrivilegeLevel::None, GetTokens(Bench).CheckToken(invitation.ServerEntryToken.ToString(), error))
		<< "it is no tool's";

	// The invitation does not restore rights that were removed meanwhile, not even at another server of this account.
	const auto start = []
	{
		const TGuardValue<bool> isServer(FProcessFacts::Get().IsDedicatedServer, true);
		return FNetBench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
	};
	{
		const FNetBench next = start();
		const FServerTokens& other = GetTokens(next);
		EXPECT_EQ(EPrivilegeLevel::Administrator, other.CheckInvitation(invitation.ServerEntryToken.ToString(), error));
		Type(TEXT("RemoveAdmin Ann"));
		EXPECT_EQ(EPrivilegeLevel::Client, other.CheckInvitation(invitation.ServerEntryToken.ToString(), error));
	}
	const FNetMachine& again = Join(*(TEXT("Ann?Invitation=") + invitation.ServerEntryToken.ToString()));
	Bench.Settle(32);
	EXPECT_FALSE(IsAdmin(again));

	FServerEntryToken guessed = invitation.ServerEntryToken;
	guessed.IssueDate += FTimespan::FromDays(1.0);
	FNetMachine& eve = Bench.StartClient(TEXT("?Name=Eve?Invitation=") + guessed.ToString());
	EXPECT_TRUE(ReadsInMenu(eve, TEXT("The invitation was not created by this server")));
	PressOnScreen(Bench, eve, TEXT("Okay"));

	// A token does not open a second connection either. Eve tries that from the menu, and stays there.
	CastChecked<UEditableText>(FindOnScreen(*GetBaseUI(eve), TEXT("Line")))
		->SetText(FText::FromString(
			FString::Printf(TEXT("memory://127.0.0.1:%d?EncryptionToken=%s"), FURL::DefaultPort, *invitation.EncryptionToken)));
	PressOnScreen(Bench, eve, TEXT("Join"));
	EXPECT_TRUE(ReadsInMenu(eve, TEXT("The connection cannot be encrypted"))) << ReadScreen(eve);
	PressOnScreen(Bench, eve, TEXT("Okay"));
	eve.Browse(TEXT("Menu"));
	EXPECT_FALSE(ReadsInMenu(eve, TEXT("cannot be encrypted"))) << "she knows that by now";
}

TEST_F(DedicatedServer, AnswersOnlyForItsOwnTokens)
{
	const FString tool = GetTokens(Bench).IssueToken(EPrivilegeLevel::APIToken);
	const FString guest = GetTokens(Bench).IssueToken(EPrivilegeLevel::Client);
	FServerAuthenticationToken guessed;
	guessed.PrivilegeLevel = EPrivilegeLevel::InitialAdmin;
	guessed.Fingerprint = guest.RightChop(guest.Find(TEXT(".")) + 1);
	const struct
	{
		FString Token;
		const TCHAR* Function;
		const TCHAR* Request;
		int32 Code;
	} cases[] = {
		{tool, TEXT("QueryServerState"), TEXT(""), 200},
		{guest, TEXT("QueryServerState"), TEXT(""), 200},
		{tool, TEXT("Invite"), TEXT("Client"), 200},
		{guest, TEXT("Invite"), TEXT("Client"), 403},
		{tool, TEXT("AddAdmin"), TEXT(""), 404},
		{tool, TEXT("QueryServerState"), TEXT("something"), 400},
		{guessed.ToString(), TEXT("QueryServerState"), TEXT(""), 401},
		{tool.LeftChop(4), TEXT("QueryServerState"), TEXT(""), 401},
		{FString(), TEXT("QueryServerState"), TEXT(""), 401},
	};
	for (const auto& [token, function, request, code] : cases)
	{
		FString answer;
		EXPECT_EQ(code, Ask(token, function, request, answer).ResponseCode) << FString(function) << FString(request);
		EXPECT_EQ(code == 200, !answer.IsEmpty());
	}

	// The token is valid only with the key of this server. A damaged key file means another key.
	const FString path = FPlatformProcess::UserSettingsDir() / TEXT("Varnholt/Saved/ServerKey.bin");
	const auto isKnownAfterRestart = [&]
	{
		const TGuardValue<bool> isServer(FProcessFacts::Get().IsDedicatedServer, true);
		const FNetBench next({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
		FString error;
		return GetTokens(next).CheckToken(tool, error) == EPrivilegeLevel::APIToken;
	};
	TArray<uint8> key;
	ASSERT_TRUE(FFileHelper::LoadFileToArray(key, *path));
	EXPECT_TRUE(isKnownAfterRestart());
	// Older versions kept the key in the program's folder, which people pass on.
	const FString oldPath = FPaths::ProjectSavedDir() / TEXT("ServerKey.bin");
	ASSERT_TRUE(IFileManager::Get().Move(*oldPath, *path));
	EXPECT_TRUE(isKnownAfterRestart());
	EXPECT_FALSE(IFileManager::Get().FileExists(*oldPath));
	key[key.Num() / 3] ^= 1;
	FFileHelper::SaveArrayToFile(key, *path);
	EXPECT_FALSE(isKnownAfterRestart());
}
