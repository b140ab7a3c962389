// Random play for long tests: a simulated player plays one random round (SampleRound.h) after the other until EndEvening is called.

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
	/** Test round in which the simulated player leaves the game. The player joins again afterwards. */
	const TCHAR* const LeaveGame = TEXT("PlayLeavingRound");

	/** Test rounds that the simulated player plays in random order. Those with a higher weight are played more often. */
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

	/** Returns the place of the player's own supply container. */
	FVector FindBox(const AQPPlayerController* player)
	{
		return FVector(-3300, player->PlayerState->GetPlayerId() % 8 * 600 - 2100, 0);
	}

	/** Makes the player leave seats, close windows and put tools away, so that the next round can begin. */
	class FPauseRound : public FSampleRound
	{
	public:
		explicit FPauseRound(AQPPlayerController* player) : FSampleRound(player)
		{
			Steps.Reset();
			Steps.Add({TEXT("comes to rest"), [this]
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
				}});
		}
	};

	/** Takes all items out of the player's supply container. The player needs them in later test rounds. */
	class FSupplyRound : public FSampleRound
	{
	public:
		explicit FSupplyRound(AQPPlayerController* player) : FSampleRound(player)
		{
			Steps.Add({TEXT("opens a box"), [this] { return OpenSupplies(FindBox(Player.Get()), 100); },
				[this] { return FString::Printf(TEXT("opens a box, with %s"), *List(GetOpened())); }});
			Steps.Add({TEXT("empties it"),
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

	/** Played last. Brings all simulated players to the same location, so that each of them sees the others. */
	class FHomeRound : public FSampleRound
	{
	public:
		explicit FHomeRound(AQPPlayerController* player) : FSampleRound(player)
		{
			Steps.Add({TEXT("goes home"), [this]
				{
					constexpr double Near = 600;
					return FVector::Dist2D(GetBody()->GetActorLocation(), FVector(500, 0, 0)) < Near ||
						   WalkTo(FVector(500, 0, 0));
				}});
		}
	};

	/** Makes the simulated player leave the game. */
	class FLeavingRound : public FSampleRound
	{
	public:
		explicit FLeavingRound(AQPPlayerController* player) : FSampleRound(player)
		{
			Steps.Add({TEXT("leaves the game"), [this]
				{
					if (Player->GetNetMode() != NM_Client)
					{
						GiveUp(TEXT("hosts, and stays"));
					}
					ClickIn(EKeys::Escape, TEXT("Leave"));
					return false;
				}});
		}
	};

	const TSampleRoundCommand<FLeavingRound> PlayLeaving(
		LeaveGame, TEXT("Lets your character leave the game for the main menu."));
	const TSampleRoundCommand<FPauseRound> PlayPause(
		TEXT("PlayPauseRound"), TEXT("Lets your character stand up, leave vehicles, and put all tools away."));
	const TSampleRoundCommand<FSupplyRound> PlaySupply(
		TEXT("PlaySupplyRound"), TEXT("Lets your character take supplies for PlayEvening out of a box in the camp."));
	const TSampleRoundCommand<FHomeRound> PlayHome(
		TEXT("PlayHomeRound"), TEXT("Lets your character go back to the place where all players start."));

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
		/** Joins the server again from the main menu. */
		void ComeBack();

		FRandomStream Dice;
		/** Names of the rounds that are played first, before random rounds. */
		TArray<FString> Plans;
		TUniquePtr<FSampleRound> Round;
		FString Idea;
		/** Results for each name of a round: X is the number of successes, and Y is the number of failures. */
		TMap<FString, FIntPoint> Deeds;
		/** Seconds since the player left the game or lost the connection. 0 while the player is in the game. */
		float TimeAway = 0.f;
		bool bIsPlaying = false;
		bool bIsLate = false;
		/** Address of the server to join again. */
		FString Server;
		// True if the player has left the server on purpose, and still has to press the button that joins it again.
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
		// A character whose center is below this height, in cm, is in the water.
		constexpr double OnGround = 50;
		// Every second round is PlayPauseRound. It lets a dead player respawn, and makes the player leave seats and close windows.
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
			// The pause round can only fail if the player is stuck.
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
		// If Server is set, the player is in the game only while connected to it.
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
		TEXT("Lets your character do random things, such as building, driving and shooting, until you type EndEvening. A number "
			 "after the command makes the order repeatable."),
		FConsoleCommandWithArgsDelegate::CreateLambda(
			[](const TArray<FString>& args) { Evening.Begin(args.IsEmpty() ? 0 : FCString::Atoi(*args[0])); }));
	const FAutoConsoleCommand EndEvening(TEXT("EndEvening"),
		TEXT("Ends PlayEvening. The player finishes the current step and goes back to the start."),
		FConsoleCommandDelegate::CreateLambda([] { Evening.End(); }));
}
