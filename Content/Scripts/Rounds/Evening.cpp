// An evening with friends: a player does whatever comes to mind, as the dice say, until somebody tells them that it is late.

#include "Character/QPCharacterPlayer.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Logging/LogMacros.h"
#include "Math/RandomStream.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Pressed.h"
#include "SampleRound.h"
#include "Tickable.h"

DEFINE_LOG_CATEGORY_STATIC(LogEvening, Log, All);

namespace
{
	/** Then the player comes in again. */
	const TCHAR* const LeaveGame = TEXT("PlayLeavingRound");

	/** What comes to mind, and how often. */
	const struct
	{
		const TCHAR* Round;
		int32 Weight;
	} Ideas[] = {
		{TEXT("PlayBuildingRound"), 5},
		{TEXT("PlayTalkRound"), 4},
		{TEXT("PlayWritingRound"), 4},
		{TEXT("PlayDriveRound"), 4},
		{TEXT("PlayShootingRound"), 3},
		{TEXT("PlayShoppingRound"), 3},
		{TEXT("PlayTravellingRound"), 2},
		{TEXT("PlayRideRound"), 2},
		{TEXT("PlayLakeRound"), 1},
		{TEXT("PlayDeathRound"), 2},
		{LeaveGame, 1},
	};

	/** Where the boxes stand, one for each player. */
	FVector FindBox(const AQPPlayerController* player)
	{
		return FVector(-3300, player->PlayerState->GetPlayerId() % 8 * 600 - 2100, 0);
	}

	/** Whatever the last idea has led to: stands up, gets out, closes the window and has free hands again. */
	class FPauseRound : public FSampleRound
	{
	public:
		explicit FPauseRound(AQPPlayerController* player) : FSampleRound(player)
		{
			Steps.Reset();
			Steps.Add({TEXT("come to rest"),
				[this]
				{
					AQPCharacterPlayer* const body = GetBody();
					if (!body || Player->IsRespawning())
					{
						return false;
					}
					const bool isSitting = Player->GetPawn() != body;
					Hold(EKeys::SpaceBar, isSitting);
					if (isSitting || !body->IsAliveAndWell())
					{
						Tap(EKeys::E);
						return false;
					}
					return CloseWindow() && PutGunAway() && GetRequests();
				},
				[] { return FString(TEXT("comes to rest")); }});
		}
	};

	/** What an evening takes. */
	class FSupplyRound : public FSampleRound
	{
	public:
		explicit FSupplyRound(AQPPlayerController* player) : FSampleRound(player)
		{
			Steps.Add({TEXT("open a box"), [this] { return OpenSupplies(FindBox(Player.Get()), 100); },
				[this] { return FString::Printf(TEXT("opens a box, with %s"), *List(GetOpened())); }});
			Steps.Add({TEXT("empty it"),
				[this]
				{
					if (GetOpened() && IsTimeToTry())
					{
						ClickForAll(GetOpened(), TEXT("Take"));
					}
					return Count(GetOpened()) == 0 || GetPockets()->FindEmptyIndex() == INDEX_NONE;
				},
				[this] { return FString::Printf(TEXT("has %s"), *List(GetPockets())); }});
		}
	};

	/** So that everybody sees everybody. */
	class FHomeRound : public FSampleRound
	{
	public:
		explicit FHomeRound(AQPPlayerController* player) : FSampleRound(player)
		{
			Steps.Add({TEXT("go home"),
				[this]
				{
					constexpr double Near = 600;
					return FVector::Dist2D(GetBody()->GetActorLocation(), FVector(500, 0, 0)) < Near ||
						   WalkTo(FVector(500, 0, 0));
				},
				[] { return FString(TEXT("goes home")); }});
		}
	};

	/** It never ends: there is nobody left to play it. */
	class FLeavingRound : public FSampleRound
	{
	public:
		explicit FLeavingRound(AQPPlayerController* player) : FSampleRound(player)
		{
			Steps.Add({TEXT("leave the game"),
				[this]
				{
					if (Player->GetNetMode() != NM_Client)
					{
						GiveUp(TEXT("hosts, and stays"));
					}
					ClickIn(EKeys::Escape, TEXT("Leave"));
					return false;
				},
				[] { return FString(); }});
		}
	};

	const TSampleRoundCommand<FLeavingRound> PlayLeaving(LeaveGame, TEXT("The player goes to the main menu."));
	const TSampleRoundCommand<FPauseRound> PlayPause(
		TEXT("PlayPauseRound"), TEXT("The player stands up, gets out, and puts everything away."));
	const TSampleRoundCommand<FSupplyRound> PlaySupply(
		TEXT("PlaySupplyRound"), TEXT("The player fetches what they need for an evening out of their box in the camp."));
	const TSampleRoundCommand<FHomeRound> PlayHome(
		TEXT("PlayHomeRound"), TEXT("The player goes back to where everybody starts."));

	class FEvening : public FTickableGameObject
	{
	public:
		TStatId GetStatId() const override { RETURN_QUICK_DECLARE_CYCLE_STAT(FEvening, STATGROUP_Tickables); }
		bool IsTickable() const override { return bIsPlaying; }
		void Tick(float deltaSeconds) override;

		void Begin(int32 seed)
		{
			Dice.Initialize(seed);
			FMath::RandInit(seed);
			Plans = {TEXT("PlaySupplyRound")};
			TimeAway = 0.f;
			HasLeft = false;
			bIsPlaying = true;
			bIsLate = false;
		}
		void End() { bIsLate = true; }

	private:
		FString DrawIdea();
		void BeginNext(AQPPlayerController* player);
		void TellOfRound();
		/** From the main menu. */
		void ComeBack();

		FRandomStream Dice;
		/** Before anything new comes to mind. */
		TArray<FString> Plans;
		TUniquePtr<FSampleRound> Round;
		FString Idea;
		/** Done, and not possible or not finished. */
		TMap<FString, FIntPoint> Deeds;
		/** Seconds without a game to play in. */
		float TimeAway = 0.f;
		bool bIsPlaying = false;
		bool bIsLate = false;
		/** Where the player wants to be again, and whether they still have to press the button for it. */
		FString Server;
		bool HasLeft = false;
	};

	void FEvening::ComeBack()
	{
		constexpr float Moment = 2.f;
		const FPressed join({TEXT("Join"), Server});
		if (HasLeft && TimeAway > Moment && join.IsValid())
		{
			HasLeft = false;
			join.Write();
			join.Hold(true);
			join.Hold(false);
		}
	}

	FString FEvening::DrawIdea()
	{
		int32 sum = 0;
		for (const auto& idea : Ideas)
		{
			sum += idea.Weight;
		}
		int32 draw = Dice.RandHelper(sum);
		for (const auto& idea : Ideas)
		{
			draw -= idea.Weight;
			if (draw < 0)
			{
				return idea.Round;
			}
		}
		return FString();
	}

	void FEvening::BeginNext(AQPPlayerController* player)
	{
		// The middle of a body. Whoever is lower is in the water, or on its bed.
		constexpr double OnGround = 50;
		// Whatever happened last: nobody begins anything dead, or in a seat.
		if (Idea != TEXT("PlayPauseRound"))
		{
			Idea = TEXT("PlayPauseRound");
		}
		else if (FSamplePerson(player).GetBody()->GetActorLocation().Z < OnGround)
		{
			Idea = TEXT("PlayAshoreRound");
		}
		else if (bIsLate && Plans.IsEmpty())
		{
			Idea = TEXT("PlayHomeRound");
		}
		else if (!Plans.IsEmpty())
		{
			Idea = Plans[0];
			Plans.RemoveAt(0);
		}
		else
		{
			Idea = DrawIdea();
		}
		if (Idea == LeaveGame && player->GetNetMode() == NM_Client)
		{
			const FURL& url = GEngine->GetWorldContextFromWorldChecked(player->GetWorld()).LastRemoteURL;
			Server = FString::Printf(TEXT("%s:%d"), *url.Host, url.Port);
		}
		Round = FSampleRound::Make(*Idea, player);
	}

	void FEvening::TellOfRound()
	{
		FIntPoint& deed = Deeds.FindOrAdd(Idea);
		if (Round->GetFailure().IsEmpty())
		{
			++deed.X;
		}
		else
		{
			++deed.Y;
			// Others may have been in the way. Whoever cannot even come to rest is stuck.
			UE_LOG(LogEvening, Display, TEXT("%s: %s"),
				Round->WasUseless()              ? TEXT("Not now")
				: Idea == TEXT("PlayPauseRound") ? TEXT("STUCK")
												 : TEXT("GAVE UP"),
				*Round->GetFailure());
		}
		if (Idea == TEXT("PlayHomeRound"))
		{
			FString deeds;
			for (const auto& [idea, count] : Deeds)
			{
				deeds += FString::Printf(TEXT(", %s %d of %d"), *idea, count.X, count.X + count.Y);
			}
			UE_LOG(LogEvening, Display, TEXT("The evening is over%s"), *deeds);
			bIsPlaying = false;
		}
	}

	void FEvening::Tick(float deltaSeconds)
	{
		constexpr float UntilItIsAFailure = 90.f;
		AQPPlayerController* const player =
			GWorld ? Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(GWorld)) : nullptr;
		// Whoever has joined a game once is not in one elsewhere.
		const bool isInGame = player && player->PlayerState && (Server.IsEmpty() || GWorld->GetNetMode() == NM_Client);
		if (Round && (!isInGame || Round->Player.Get() != player))
		{
			HasLeft = Idea == LeaveGame;
			UE_CLOG(HasLeft, LogEvening, Display, TEXT("Has left, and comes back"));
			UE_CLOG(!HasLeft, LogEvening, Error, TEXT("THROWN OFF while playing %s"), *Idea);
			Round.Reset();
			bIsPlaying = HasLeft;
			return;
		}
		if (!isInGame)
		{
			TimeAway += deltaSeconds;
			ComeBack();
			if (TimeAway > UntilItIsAFailure)
			{
				UE_LOG(LogEvening, Error, TEXT("THROWN OFF: there is no way back into the game"));
				bIsPlaying = false;
			}
			return;
		}
		TimeAway = 0.f;
		if (!Round)
		{
			BeginNext(player);
			return;
		}
		Round->Tick(deltaSeconds);
		if (Round->IsOver())
		{
			TellOfRound();
			Round.Reset();
		}
	}

	FEvening Evening;

	const FAutoConsoleCommand PlayEvening(TEXT("PlayEvening"),
		TEXT("The player does whatever comes to mind until EndEvening: builds, drives, rides, shoots, writes, buys, dies, "
			 "leaves and comes back. Takes a number for the dice."),
		FConsoleCommandWithArgsDelegate::CreateLambda(
			[](const TArray<FString>& args) { Evening.Begin(args.IsEmpty() ? 0 : FCString::Atoi(*args[0])); }));
	const FAutoConsoleCommand EndEvening(TEXT("EndEvening"), TEXT("The player finishes what they are about, and goes home."),
		FConsoleCommandDelegate::CreateLambda([] { Evening.End(); }));
}
