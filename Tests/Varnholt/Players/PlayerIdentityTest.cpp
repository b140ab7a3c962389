#include "Character/QPCharacterPlayer.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPLocalPlayer.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/PlatformMisc.h"
#include "HttpModule.h"
#include "Interfaces/IHttpResponse.h"
#include "Inventory/QPInventoryComponent.h"
#include "Misc/App.h"
#include "Misc/HexNumber.h"
#include "Misc/LoginKey.h"
#include "OnlineSubsystem.h"
#include "Player/QPClientIdentity.h"
#include "Player/QPPlayerState.h"
#include "SampleContent.h"
#include "Serialization/MemoryWriter.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

using namespace UE::Online;

namespace
{
	/** Returns the URL option in which clients send this identity. */
	FString MakeOption(FClientIdentityInfo identity)
	{
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		writer << identity;
		return TEXT("?ClientIdentity=") + BytesToHexLower(bytes.GetData(), bytes.Num());
	}

	/**
	 * Joins as the player that the text describes. "Ann+7@Desk" plays as Ann at the computer "Desk", and claims account 7 of another service.
	 * "ann.desk@Desk" has not chosen a name, and other players read "ann". Old saves do not contain the computer: "Ann".
	 */
	TUniquePtr<FTestPlayer> Join(UWorld* world, FString text)
	{
		const bool isHost = text.RemoveFromStart(TEXT("host "));
		FClientIdentityInfo identity;
		FString accounts = text;
		FString machine;
		text.Split(TEXT("@"), &accounts, &machine);
		const TGuardValue computer(FProcessFacts::Get().LoginSecret, machine);
		identity.OfflineId = machine.IsEmpty() ? FString() : FPlatformMisc::GetLoginId();
		TArray<FString> names;
		accounts.ParseIntoArray(names, TEXT("+"));
		FUniqueNetIdRepl login;
		for (const FString& name : names)
		{
			const TArray<uint8> number = {uint8(FCString::Atoi(*name)), 0, 0, 0, 0, 0, 0, 1};
			const FAccountId account = name.IsNumeric()
										   ? FOnlineIdRegistryRegistry::Get().ToAccountId(EOnlineServices::Steam, number)
										   : MakeTestId(*name).GetV2();
			identity.AccountIds.Add(account.GetOnlineServicesType(), account);
			login = login.IsValid() ? login : FUniqueNetIdRepl(account);
		}
		FString name = names.IsEmpty() ? FString() : names[0];
		name.Split(TEXT("."), &name, nullptr);
		const TGuardValue isOffline(IOnlineSubsystem::bIsAbsent, names.IsEmpty());
		const FString options = TEXT("?Name=") + name + MakeOption(identity) + TEXT("?FormerLogin=") +
								FLoginKey::Vouch(FPlatformMisc::GetFormerLoginId(), identity.OfflineId);
		return MakeUnique<FTestPlayer>(world, FTestPlayer::FOptions{.Options = options, .Id = login, .Remote = !isHost});
	}

	/** Returns the secret that earlier versions saved as ID of a computer. */
	FString GetSecretOf(const FString& machine)
	{
		const TGuardValue computer(FProcessFacts::Get().LoginSecret, machine);
		return FPlatformMisc::GetFormerLoginId();
	}

	/** Adds the player's computer to the list of owners that earlier versions saved, and `earlier` before it. */
	void AddOwners(APlayerState* player, const FString& earlier)
	{
		AQPPlayerState& state = *CastChecked<AQPPlayerState>(player);
		state.mOwnerIdentities.Init(state.GetClientIdentity(), 2);
		state.mOwnerIdentities[0].OfflineId = GetSecretOf(earlier);
	}

	/**
	 * Returns what happens to the player `who` in a game that the players `leftBehind` have left. A "visitor" has changed nothing.
	 * "Ann@Laptop<Desk" took over the character from the computer "Desk" in an earlier version of the game. "old Ann@Desk" was saved by the last
	 * version in which the IDs of computers were secrets.
	 */
	FString Welcome(const TCHAR* who, const TCHAR* leftBehind, const TCHAR* options)
	{
		const FTestWorld world({.Map = TEXT("FlatGround"),
			.GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")),
			.Options = options,
			.GameInstance = UQPGameInstance::StaticClass()});
		TArray<FString> texts;
		FString(leftBehind).ParseIntoArray(texts, TEXT(", "));
		TArray<TUniquePtr<FTestPlayer>> players;
		TArray<const APlayerState*> states;
		for (FString text : texts)
		{
			const bool isVisitor = text.RemoveFromStart(TEXT("visitor "));
			const bool isOld = text.RemoveFromStart(TEXT("old "));
			FString person = text;
			FString earlier;
			text.Split(TEXT("<"), &person, &earlier);
			const FTestPlayer& player = *players.Add_GetRef(Join(world, person));
			states.Add(player->PlayerState);
			if (!earlier.IsEmpty())
			{
				AddOwners(player->PlayerState, earlier);
			}
			if (isOld)
			{
				AQPPlayerState& state = *CastChecked<AQPPlayerState>(player->PlayerState);
				FClientIdentityInfo identity = state.GetClientIdentity();
				identity.OfflineId = GetSecretOf(person.RightChop(person.Find(TEXT("@")) + 1));
				state.SetClientIdentity(identity);
			}
			if (!isVisitor)
			{
				player->GetPawn<AQPCharacterPlayer>()->GetInventory()->Empty();
			}
		}
		players.Empty();
		const TUniquePtr<FTestPlayer> player = Join(world, who);
		if (!player->Get())
		{
			return TEXT("refused");
		}
		const int32 index = states.IndexOfByKey((*player)->PlayerState);
		return index == INDEX_NONE ? FString(TEXT("begins anew")) : TEXT("is ") + texts[index];
	}
}

TEST(PlayerIdentity, DecidesWhichCharacterAPlayerGetsBack)
{
	const struct
	{
		const TCHAR* Who;
		const TCHAR* Left;
		const TCHAR* Answer;
		/** Answer if the host has decided that names are enough. Null if it is the same answer. */
		const TCHAR* AnswerByName = nullptr;
	} cases[] = {
		{TEXT("Ann@Desk"), TEXT(""), TEXT("begins anew")},
		{TEXT("Ann@Desk"), TEXT("Ben@Sofa, Ann@Desk"), TEXT("is Ann@Desk")},
		{TEXT("Ben@Desk"), TEXT("Ann@Desk"), TEXT("begins anew")},
		{TEXT("Ann@Desk"), TEXT("Ben, Ann"), TEXT("is Ann")},

		// Only the host can give Ann's name and belongings to another computer. Claiming more accounts does not help.
		{TEXT("Ann@New"), TEXT("Ann@Desk"), TEXT("refused"), TEXT("is Ann@Desk")},
		{TEXT("Ann"), TEXT("Ann@Desk"), TEXT("refused"), TEXT("is Ann@Desk")},
		{TEXT("Ann+7@Cave"), TEXT("Ann@Desk, 7@Cave"), TEXT("refused"), TEXT("is 7@Cave")},
		{TEXT("Ann@New"), TEXT("Ben@Sofa, visitor Ann@Desk"), TEXT("begins anew")},
		{TEXT("Eve+7@Cave"), TEXT("Ann+7@Desk"), TEXT("begins anew")},
		{TEXT("Ann@Desk"), TEXT("7+Ann@Cave"), TEXT("begins anew")},
		{TEXT("Ann@Desk"), TEXT("7+Ann, Ann@Desk"), TEXT("is Ann@Desk")},

		// Saves of earlier versions list all computers from which a character was played.
		{TEXT("Ann@Desk"), TEXT("Ann@Laptop<Desk"), TEXT("is Ann@Laptop<Desk")},
		{TEXT("Ann@Laptop"), TEXT("Ann@Laptop<Desk"), TEXT("is Ann@Laptop<Desk")},
		{TEXT("Ann@New"), TEXT("Ann@Laptop<Desk"), TEXT("refused"), TEXT("is Ann@Laptop<Desk")},

		{TEXT("Ann@Desk"), TEXT("old Ann@Desk"), TEXT("is old Ann@Desk")},
		{TEXT("Ann@New"), TEXT("old Ann@Desk"), TEXT("refused"), TEXT("is old Ann@Desk")},
		{TEXT("host Ann@Desk"), TEXT("old Ben@Desk, old Ann@Desk"), TEXT("is old Ann@Desk")},

		// Several players may have the same name if none of them has chosen it.
		{TEXT("ann.new@New"), TEXT("ann.desk@Desk"), TEXT("begins anew"), TEXT("is ann.desk@Desk")},
		{TEXT("ann@New"), TEXT("ann.desk@Desk"), TEXT("begins anew"), TEXT("is ann.desk@Desk")},
		{TEXT("ann.new@New"), TEXT("ann.desk@Desk, ann.sofa@Sofa"), TEXT("begins anew")},
		{TEXT("ann.sofa@Sofa"), TEXT("ann.desk@Desk, ann.sofa@Sofa"), TEXT("is ann.sofa@Sofa")},
		{TEXT("Ann@New"), TEXT("ann.desk@Desk, ann.new@New"), TEXT("begins anew"), TEXT("is ann.desk@Desk")},

		// The host owns the save, so less proof is needed.
		{TEXT("host Ann@New"), TEXT("Ben@Sofa, Ann@Desk"), TEXT("is Ann@Desk")},
		{TEXT("host ann.new@New"), TEXT("ann.desk@Desk"), TEXT("is ann.desk@Desk")},
		{TEXT("host Zoe@Tent"), TEXT("Ann@Desk"), TEXT("begins anew")},
		{TEXT("host @Tent"), TEXT("Ann@Desk, Zoe@Tent"), TEXT("is Zoe@Tent")},
		{TEXT("host @Tent"), TEXT("Ann@Desk"), TEXT("is Ann@Desk")},
	};
	for (const auto& [who, left, answer, answerByName] : cases)
	{
		const FString situation = FString::Printf(TEXT("%s comes, left: %s"), who, left);
		EXPECT_EQ(Welcome(who, left, TEXT("")), answer) << situation;
		EXPECT_EQ(Welcome(who, left, TEXT("?allowPossessAny")), answerByName ? answerByName : answer) << situation << ", by name";
	}
}

TEST(PlayerIdentity, LimitsNewPlayersFromOneAddress)
{
	const FTestWorld world({.Map = TEXT("FlatGround"),
		.GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")),
		.GameInstance = UQPGameInstance::StaticClass()});
	const auto isRefused = [&](const TCHAR* computer, const TCHAR* address)
	{
		const TGuardValue<FString> machine(FProcessFacts::Get().LoginSecret, computer);
		FString error;
		world->GetAuthGameMode()->PreLogin(
			MakeOption({.OfflineId = FPlatformMisc::GetLoginId()}), address, FUniqueNetIdRepl(), error);
		return !error.IsEmpty();
	};
	// Players without a connection have no address.
	const auto visit = [&](int32 number, bool isKept)
	{
		const TUniquePtr<FTestPlayer> player = Join(world, FString::Printf(TEXT("@Computer%d"), number));
		isKept ? (*player)->GetPawn<AQPCharacterPlayer>()->GetInventory()->Empty() : void();
	};
	visit(0, false);
	for (int32 number = 1; number <= 100; ++number)
	{
		EXPECT_FALSE(isRefused(TEXT("New"), TEXT("")));
		visit(number, true);
	}
	EXPECT_TRUE(isRefused(TEXT("New"), TEXT("")));
	EXPECT_FALSE(isRefused(TEXT("Computer1"), TEXT(""))) << "she has a character here";
	EXPECT_FALSE(isRefused(TEXT("New"), TEXT("10.0.0.1")));
	const TUniquePtr<FTestPlayer> player = Join(world, TEXT("@Computer1"));
	EXPECT_FALSE(isRefused(TEXT("New"), TEXT(""))) << "only those who have left count";
}

TEST(LocalPlayers, RequestTheirPublicAddress)
{
	const FProperty* const endpoint = UQPLocalPlayer::StaticClass()->FindPropertyByName(TEXT("mPublicAddressEndpoint"));
	const TGuardValue<FString> configured(
		*endpoint->ContainerPtrToValuePtr<FString>(GetMutableDefault<UQPLocalPlayer>()), TEXT("http://localhost/address"));
	FHttpModule::Get().SetResponder(
		[](const IHttpRequest&) { return FHttpModule::MakeResponse(200, TEXT(R"({ "ip": "192.0.2.7" })")); });
	FTestWorld world({.GameMode = AGameModeBase::StaticClass()});
	const FTestPlayer ann(world);
	FHttpModule::WaitForAnswers();
	world.Step();
	FHttpModule::Get().SetResponder(nullptr);
	TArray<FString> shown;
	CastChecked<UQPLocalPlayer>(ann->Player)->GetUserWatermarkInformation(shown);
	EXPECT_TRUE(shown.Contains(TEXT("192.0.2.7")));
}
