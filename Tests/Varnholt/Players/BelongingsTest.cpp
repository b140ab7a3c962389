#include "Player/Belongings.h"

#include "TestPlayer.h"

#include <gtest/gtest.h>

using namespace UE::Online;

namespace
{
	/**
	 * A player described by text. "Ann+7@Desk!" plays as Ann, claims account 7 of another service, and sits at the computer "Desk". The "!"
	 * means that the name belonged to somebody else before. A player without a name is "ann.desk@Desk", and other players read "ann". Old
	 * saves do not contain the computer: "Ann".
	 */
	struct FPlayer : FKnownPlayer
	{
		explicit FPlayer(FString text)
		{
			IsHost = text.RemoveFromStart(TEXT("host "));
			HasBorrowedName = text.RemoveFromEnd(TEXT("!"));
			IsAlive = true;
			FString accounts = text;
			text.Split(TEXT("@"), &accounts, &Identity.OfflineId);
			TArray<FString> names;
			accounts.ParseIntoArray(names, TEXT("+"));
			for (const FString& name : names)
			{
				const FAccountId account = name.IsNumeric() ? FOnlineIdRegistryRegistry::Get().ToAccountId(EOnlineServices::Steam,
																  {uint8(FCString::Atoi(*name)), 0, 0, 0, 0, 0, 0, 1})
															: MakeTestId(*name).GetV2();
				Identity.AccountIds.Add(account.GetOnlineServicesType(), account);
				Login = Login.IsValid() ? Login : FUniqueNetIdRepl(account);
			}
			Name = names.IsEmpty() ? FString() : names[0];
			Name.Split(TEXT("."), &Name, nullptr);
		}

		FUniqueNetIdRepl Login;
	};

	FString Welcome(const TCHAR* who, const TCHAR* present, const TCHAR* leftBehind, bool areNamesEnough)
	{
		const FPlayer player{FString(who)};
		const FComingPlayer coming{player.Identity, player.Login, player.Name, player.IsHost};
		TArray<FString> texts;
		FString(leftBehind).ParseIntoArray(texts, TEXT(", "));
		TArray<FKnownPlayer> left;
		for (const FString& text : texts)
		{
			left.Add(FPlayer(text));
		}
		FString answer;
		if (*present)
		{
			const EMeeting meeting = Meet(coming, FPlayer(FString(present)), left);
			if (meeting == EMeeting::IsHost || meeting == EMeeting::PlaysElsewhere)
			{
				return TEXT("refused");
			}
			if (meeting == EMeeting::Replaces)
			{
				answer = TEXT("replaces, ");
				texts.Add(present);
				left.Add(FPlayer(FString(present)));
			}
		}
		const FBelongings found = FindBelongings(coming, left, areNamesEnough);
		answer += found.Index == INDEX_NONE ? FString(TEXT("begins anew")) : TEXT("is ") + texts[found.Index];
		return answer + (found.IsNameBorrowed ? TEXT(", borrows") : TEXT(""));
	}
}

TEST(Belongings, AreTheirsWhoLeftThem)
{
	const struct
	{
		const TCHAR* Who;
		const TCHAR* Present;
		const TCHAR* Left;
		const TCHAR* Answer;
		/** Answer if the host has decided that names are enough. Null if it is the same answer. */
		const TCHAR* AnswerByName = nullptr;
	} cases[] = {
		// Returning and new players
		{TEXT("Ann@Desk"), TEXT(""), TEXT(""), TEXT("begins anew")},
		{TEXT("Ann@Desk"), TEXT(""), TEXT("Ben@Sofa, Ann@Desk"), TEXT("is Ann@Desk")},
		{TEXT("Zoe@Tent"), TEXT(""), TEXT("Ann@Desk"), TEXT("begins anew")},
		{TEXT("Ben@Desk"), TEXT(""), TEXT("Ann@Desk"), TEXT("begins anew")},
		{TEXT(""), TEXT(""), TEXT(""), TEXT("begins anew")},
		{TEXT("Ann@Desk"), TEXT(""), TEXT("Ann"), TEXT("is Ann")},

		// At a new computer. What Ann has begun there does not keep her from what she left at the old one.
		{TEXT("Ann@New"), TEXT(""), TEXT("Ann@Desk"), TEXT("begins anew, borrows"), TEXT("is Ann@Desk")},
		{TEXT("Ann@New"), TEXT(""), TEXT("Ann@New!, Ann@Desk"), TEXT("is Ann@New!"), TEXT("is Ann@Desk")},
		{TEXT("Ann@Desk"), TEXT(""), TEXT("Ann@New!, Ann@Desk"), TEXT("is Ann@Desk")},

		// Without a chosen name, several players may have the same one.
		{TEXT("ann.new@New"), TEXT(""), TEXT("ann.desk@Desk"), TEXT("begins anew"), TEXT("is ann.desk@Desk")},
		{TEXT("ann@New"), TEXT(""), TEXT("ann.desk@Desk"), TEXT("begins anew"), TEXT("is ann.desk@Desk")},
		{TEXT("ann.new@New"), TEXT(""), TEXT("ann.desk@Desk, ann.sofa@Sofa"), TEXT("begins anew")},
		{TEXT("ann.sofa@Sofa"), TEXT(""), TEXT("ann.desk@Desk, ann.sofa@Sofa"), TEXT("is ann.sofa@Sofa")},

		// The host owns the save, so less proof is needed.
		{TEXT("host Ann@New"), TEXT(""), TEXT("Ben@Sofa, Ann@Desk"), TEXT("is Ann@Desk")},
		{TEXT("host ann.new@New"), TEXT(""), TEXT("ann.desk@Desk"), TEXT("is ann.desk@Desk")},
		{TEXT("host Ann@Desk"), TEXT(""), TEXT("Ann@Sofa, Ann@Desk"), TEXT("is Ann@Desk")},
		{TEXT("host Zoe@Tent"), TEXT(""), TEXT("Ann@Desk"), TEXT("begins anew")},
		{TEXT("host @Tent"), TEXT(""), TEXT("Ann@Desk, Zoe@Tent"), TEXT("is Zoe@Tent")},
		{TEXT("host @Tent"), TEXT(""), TEXT("Ann@Desk"), TEXT("is Ann@Desk")},

		// One person can be in the game only once.
		{TEXT("Ann@Desk"), TEXT("Ben@Sofa"), TEXT(""), TEXT("begins anew")},
		{TEXT("Ann@Desk"), TEXT("Ann@Desk"), TEXT(""), TEXT("replaces, is Ann@Desk")},
		{TEXT("Ann@New"), TEXT("Ann@Desk"), TEXT(""), TEXT("refused")},
		{TEXT("Ann@Desk"), TEXT("Ann@New!"), TEXT("Ann@Desk"), TEXT("replaces, is Ann@Desk")},
		{TEXT("Ann@Tent"), TEXT("Ann@New!"), TEXT("Ann@Desk"), TEXT("refused")},
		{TEXT("Ann@Desk"), TEXT("host Ann@Desk"), TEXT(""), TEXT("refused")},
		{TEXT("Ben@Desk"), TEXT("host Ann@Desk"), TEXT(""), TEXT("begins anew")},

		// Claiming more accounts gains nothing, and does not keep out the players who left something.
		{TEXT("Eve+7@Cave"), TEXT(""), TEXT("Ann+7@Desk"), TEXT("begins anew")},
		{TEXT("Ann+7@Cave"), TEXT(""), TEXT("Ann@Desk, 7@Cave"), TEXT("is 7@Cave, borrows")},
		{TEXT("7+Ann@Cave"), TEXT(""), TEXT("Ann@Desk, 7@Cave"), TEXT("is 7@Cave, borrows")},
		{TEXT("Ann@Desk"), TEXT("Ann+7@Cave!"), TEXT("Ann@Desk"), TEXT("replaces, is Ann@Desk")},
		{TEXT("Ann@Desk"), TEXT(""), TEXT("Ann+7@Cave, Ann@Desk"), TEXT("is Ann@Desk")},
	};
	for (const auto& [who, present, left, answer, answerByName] : cases)
	{
		const FString situation = FString::Printf(TEXT("%s comes, %s plays, left: %s"), who, present, left);
		EXPECT_EQ(Welcome(who, present, left, false), answer) << situation;
		EXPECT_EQ(Welcome(who, present, left, true), answerByName ? answerByName : answer) << situation << ", by name";
	}

	// The host plays with what Ann left, because there is no login. This does not keep Ann out.
	const FPlayer host(TEXT("host @Tent"));
	FKnownPlayer playing = host;
	playing.Identity = FindBelongings({.Identity = host.Identity, .IsHost = true}, {FPlayer(TEXT("Ann@Desk"))}, false).Identity;
	const FPlayer ann(TEXT("Ann@Desk"));
	EXPECT_EQ(Meet({ann.Identity, ann.Login, ann.Name}, playing, {}), EMeeting::Strangers);
}

TEST(Belongings, StayTheirsWhenANameWasEnoughForSomebodyElse)
{
	const struct
	{
		const TCHAR* First;
		const TCHAR* Second;
		const TCHAR* Third;
		/** True if the second and third player may be the first one at other computers. */
		bool AreOne;
	} cases[] = {
		{TEXT("Ann@Desk"), TEXT("Ann@Laptop"), TEXT("Ann@Sofa"), true},
		{TEXT("ann.desk@Desk"), TEXT("ann.cave@Cave"), TEXT("ann.tent@Tent"), false},
		// An altered client does not tell the server its computer.
		{TEXT("ann.desk@Desk"), TEXT("ann.cave"), TEXT("ann.tent"), false},
	};
	for (const auto& [first, second, third, areOne] : cases)
	{
		FKnownPlayer body = FPlayer(first);
		const auto meet = [&body](const TCHAR* text)
		{
			const FPlayer who(text);
			return Meet({who.Identity, who.Login, who.Name}, body, {});
		};
		const auto comesBack = [&body](const TCHAR* text, bool areNamesEnough = false)
		{
			const FPlayer who(text);
			const FBelongings found = FindBelongings({who.Identity, who.Login, who.Name}, {body}, areNamesEnough);
			if (found.Index != INDEX_NONE)
			{
				EXPECT_EQ(found.IsByName, areNamesEnough) << who.Name;
				body.Identity = found.Identity;
				body.Owners = found.Owners;
			}
			return found.Index != INDEX_NONE;
		};
		EXPECT_FALSE(comesBack(second));
		for (const TCHAR* const other : {second, third})
		{
			EXPECT_TRUE(comesBack(other, true));
			EXPECT_EQ(meet(first), EMeeting::Replaces) << FString(first);
		}
		EXPECT_TRUE(comesBack(first)) << FString(first);
		for (const TCHAR* const other : {second, third})
		{
			EXPECT_EQ(meet(other), areOne ? EMeeting::PlaysElsewhere : EMeeting::Strangers) << FString(other);
			EXPECT_EQ(comesBack(other), areOne) << FString(other);
			EXPECT_TRUE(comesBack(first)) << FString(first);
		}
	}
}
