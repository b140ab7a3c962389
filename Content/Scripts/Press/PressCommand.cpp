// The console command `Press`, with which players without a screen play the game.
// A line either presses keys and buttons (`FHands`) or finds objects and the way to them (`FThingSeeker`). `FScreenLog` logs what happens
// on the screen, and `FScreenText` shows it to players in a terminal. Reasons.h explains why a line had no effect.

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "HAL/IConsoleManager.h"
#include "Hands.h"
#include "Interface/QPGameUI.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PlayerTerminal.h"
#include "Player/QPPlayerController.h"
#include "Pressed.h"
#include "PressLine.h"
#include "Reasons.h"
#include "ScreenLog.h"
#include "Templates/UniquePtr.h"
#include "ThingSeeker.h"
#include "Tickable.h"
#include "Travels.h"

DEFINE_LOG_CATEGORY(LogScreen);

namespace
{
	/**
	 * Runs the queued `Press` console commands of a player one after the other.
	 *
	 * After the first command, also logs what changes on the screen, for players without a display.
	 */
	class FPressLines : public FTickableGameObject
	{
	public:
		TStatId GetStatId() const override { RETURN_QUICK_DECLARE_CYCLE_STAT(FPressLines, STATGROUP_Tickables); }
		bool IsTickable() const override { return bIsUsed || !IsRunningDedicatedServer(); }
		bool IsTickableWhenPaused() const override { return true; }
		void Tick(float deltaSeconds) override;

		/** Queues a `Press` command. Without arguments, it lists the screen and nearby objects. "Stop" cancels all commands immediately. */
		void Add(const TArray<FString>& words);
		void ExpectTravel() { Travels.Expect(); }

	private:
		/** A verb with which a command can begin, such as "Wait" in "Press Wait 5". Other commands press a key or button. */
		struct FVerb
		{
			const TCHAR* Name;
			/** Runs the command with the words after the verb. Called in each frame until the command is done. */
			EPressResult (FPressLines::*Do)(const TArray<FString>& words) = nullptr;
			/** Alternative to Do for commands that need the name of an object. */
			EPressResult (FThingSeeker::*Seek)(const FString& thing) = nullptr;
			/** True if a number has to follow, as in "Turn 90". Otherwise, the words name a button, as in "Turn off". */
			bool NeedsNumber = false;
		};
		/** Null if the line does not begin with a command. */
		static const FVerb* FindVerb(const TArray<FString>& words);
		static bool IsForThing(const TArray<FString>& words);

		void FindPlayer();
		/** Returns false while the player travels to another world, because commands would have no effect. */
		bool IsInWorld(float realSeconds);
		/** Runs the first waiting command, or continues it. */
		void DoFirst(float deltaSeconds, float realSeconds);
		EPressResult Do(const TArray<FString>& words);
		EPressResult Hold(const TArray<FString>& words) { return Hands.Hold(words, Seeker.Get()); }
		EPressResult Wait(const TArray<FString>& words);
		EPressResult Turn(const TArray<FString>& words);
		/** Closes a message that covers the screen, unless `words` answers it. Returns false if nothing was closed. */
		bool CloseMessage(const TArray<FString>& words);

		/** Returns true if the command has to be given up, because it is impossible or takes too long. */
		bool IsOver(const TArray<FString>& words, EPressResult result) const;
		/** Releases all keys and prepares for the next command. */
		void Finish();
		/** Prints the command in the player's terminal. */
		static void ShowLine(const TArray<FString>& words);
		void TellWhyOver(const TArray<FString>& words) const;
		/** Drops the remaining lines after one has failed, because they could now do harm, such as dismantling the wrong building. */
		void GiveUpRest() { Drop(1); }
		/** Drops the waiting lines from this index on. */
		void Drop(int32 first);
		/** Returns true if the next lines can run even if this line fails. */
		static bool IsHarmless(const TArray<FString>& words);

		TArray<TArray<FString>> Waiting;
		FTravels Travels;
		FPressClock Clock;
		FHands Hands{Clock};
		/** Null without a player, as in the main menu. */
		TUniquePtr<FThingSeeker> Seeker;
		FScreenLog Log;
		bool bIsUsed = false;
		/** True if the first command in Waiting had to wait. The terminal prints the command again when it starts. */
		bool bIsLate = false;
	};

	void FPressLines::Add(const TArray<FString>& words)
	{
		bIsUsed = true;
		if (words.Num() == 1 && words[0].Equals(TEXT("Stop"), ESearchCase::IgnoreCase))
		{
			Waiting.Empty();
			Finish();
			return;
		}
		Waiting.Add(words);
	}

	void FPressLines::Tick(float deltaSeconds)
	{
		const float realSeconds = GWorld ? GWorld->DeltaRealTimeSeconds : deltaSeconds;
		if (!bIsUsed)
		{
			Log.Invite(realSeconds);
			return;
		}
		FindPlayer();
		if (Seeker)
		{
			Seeker->Live(deltaSeconds);
		}
		// The game shows the result of a `Press` command one tick later. Logs this result before the next command runs.
		Log.TellChanges(realSeconds);
		Clock.RestTime -= deltaSeconds;
		if (IsInWorld(realSeconds) && !Waiting.IsEmpty() && Clock.RestTime <= 0.f)
		{
			DoFirst(deltaSeconds, realSeconds);
		}
		Log.TellSounds(Seeker ? Seeker->GetPerson().Player.Get() : nullptr, deltaSeconds);
	}

	void FPressLines::DoFirst(float deltaSeconds, float realSeconds)
	{
		if (Exchange(bIsLate, false))
		{
			ShowLine(Waiting[0]);
		}
		const EPressResult result = Do(Waiting[0]);
		Clock.Time += deltaSeconds;
		Clock.RealTime += realSeconds;
		const bool isOver = IsOver(Waiting[0], result);
		if (isOver)
		{
			TellWhyOver(Waiting[0]);
		}
		if ((isOver && !IsHarmless(Waiting[0])) || result == EPressResult::Failed)
		{
			GiveUpRest();
		}
		if (isOver || result == EPressResult::Failed || result == EPressResult::Done)
		{
			Waiting.RemoveAt(0);
			Finish();
			Log.ExpectChange();
			bIsLate = !Waiting.IsEmpty();
		}
	}

	bool FPressLines::IsInWorld(float realSeconds)
	{
		const FTravels::EState state = Travels.Update(realSeconds);
		if (state == FTravels::EState::Failed)
		{
			// The lines were meant for the other world.
			Drop(0);
		}
		if (state == FTravels::EState::UnderWay)
		{
			// A line that was interrupted by the travel starts over after the arrival.
			Finish();
			bIsLate = !Waiting.IsEmpty();
		}
		return state == FTravels::EState::None;
	}

	void FPressLines::FindPlayer()
	{
		AQPPlayerController* const player =
			GWorld ? Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(GWorld)) : nullptr;
		if (!player || !Seeker || Seeker->GetPerson().Player != player)
		{
			Seeker = player ? MakeUnique<FThingSeeker>(player, Clock) : nullptr;
		}
	}

	const FPressLines::FVerb* FPressLines::FindVerb(const TArray<FString>& words)
	{
		static const FVerb Verbs[] = {{.Name = TEXT("Hold"), .Do = &FPressLines::Hold},
			{.Name = TEXT("Wait"), .Do = &FPressLines::Wait, .NeedsNumber = true},
			{.Name = TEXT("Turn"), .Do = &FPressLines::Turn, .NeedsNumber = true},
			{.Name = TEXT("LookAt"), .Seek = &FThingSeeker::LookAt}, {.Name = TEXT("WalkTo"), .Seek = &FThingSeeker::WalkTo},
			{.Name = TEXT("DriveTo"), .Seek = &FThingSeeker::DriveTo}};
		for (const FVerb& verb : Verbs)
		{
			if (!words.IsEmpty() && words[0].Equals(verb.Name, ESearchCase::IgnoreCase))
			{
				return !verb.NeedsNumber || (words.Num() > 1 && words[1].IsNumeric()) ? &verb : nullptr;
			}
		}
		return nullptr;
	}

	bool FPressLines::IsForThing(const TArray<FString>& words)
	{
		const FVerb* const verb = FindVerb(words);
		return verb && verb->Seek && words.Num() > 1;
	}

	EPressResult FPressLines::Do(const TArray<FString>& words)
	{
		if (words.IsEmpty())
		{
			Log.StartOver(Seeker && Seeker->TellSurroundings());
			return EPressResult::Done;
		}
		if (!Hands.AreBusy() && CloseMessage(words))
		{
			constexpr float UntilItIsGone = 0.3f;
			Clock.RestTime = UntilItIsGone;
			return EPressResult::Later;
		}
		// First looks for a button with this label, because labels can begin with a verb, such as "Turn off".
		const bool isOnScreen = FPressed(words).IsOnScreen();
		const FVerb* const verb = isOnScreen ? nullptr : FindVerb(words);
		if (!verb)
		{
			return !isOnScreen && words.Contains(TEXT("+")) ? Hands.PressTogether(words) : Hands.Press(words, Seeker.Get());
		}
		if (verb->Do)
		{
			return (this->*verb->Do)(TArray<FString>(words.GetData() + 1, words.Num() - 1));
		}
		// LookAt, WalkTo and DriveTo are impossible while the screen shows a question.
		return Seeker && !Log.IsAsking() ? (Seeker.Get()->*verb->Seek)(JoinWords(words, 1, words.Num()))
										 : EPressResult::Impossible;
	}

	bool FPressLines::CloseMessage(const TArray<FString>& words)
	{
		const UQPBaseUI* const screen = GetScreen();
		const FVerb* const verb = FindVerb(words);
		if (!screen || !HasMessage(*screen) || (verb && verb->Do == &FPressLines::Wait))
		{
			return false;
		}
		const FPressed pressed(words);
		const bool isAnswer =
			pressed.IsValid() && (!pressed.IsKey() || pressed.GetKey() == EKeys::Escape || pressed.GetKey() == EKeys::Enter);
		if (!isAnswer)
		{
			// Logs the message before it is closed. Otherwise, a message that has only just appeared would never be logged.
			Log.TellChanges(0.f);
			FPressed({TEXT("Okay")}).Tap();
		}
		return !isAnswer;
	}

	EPressResult FPressLines::Wait(const TArray<FString>& words)
	{
		return Clock.Time < FCString::Atof(*words[0]) ? EPressResult::Later : EPressResult::Done;
	}

	EPressResult FPressLines::Turn(const TArray<FString>& words)
	{
		if (!Seeker)
		{
			return EPressResult::Impossible;
		}
		Seeker->Turn(
			FCString::Atod(*words[0]), words.Num() > 1 ? TOptional<double>(FCString::Atod(*words[1])) : TOptional<double>());
		return EPressResult::Done;
	}

	bool FPressLines::IsOver(const TArray<FString>& words, EPressResult result) const
	{
		constexpr float Patience = 5.f;
		constexpr float MaxTravelTime = 120.f;
		if (result == EPressResult::Later)
		{
			return Seeker && Seeker->HasGoal() && Clock.Time > MaxTravelTime;
		}
		return result == EPressResult::Impossible &&
			   (Clock.Time > Patience || (Seeker && (Seeker->HasSetOut() || Seeker->IsWithoutEnd())) ||
				   (!IsForThing(words) && IsForGun(words, Seeker.Get())));
	}

	void FPressLines::Finish()
	{
		Hands.LetGo();
		Clock.Restart();
		if (Seeker)
		{
			Seeker->StartOver();
		}
	}

	void FPressLines::ShowLine(const TArray<FString>& words)
	{
		if (IPlayerTerminal* const terminal = IPlayerTerminal::Get())
		{
			terminal->Show(TEXT("> Press ") + JoinWords(words, 0, words.Num()), FString());
		}
	}

	void FPressLines::TellWhyOver(const TArray<FString>& words) const
	{
		const FString line = JoinWords(words, 0, words.Num());
		if (Seeker && Seeker->HasSetOut())
		{
			UE_LOG(LogScreen, Warning, TEXT("\"Press %s\" failed: no way was found%s"), *line, *Seeker->TellOfWay());
			return;
		}
		const bool isForNothing = IsForThing(words) && !(Seeker && Seeker->HasGoal());
		const TCHAR* const known =
			Seeker && Seeker->IsWithoutEnd()
				? TEXT(". It has no end. Only belts, pipes, tracks and machines with free connections have ends")
			: isForNothing ? TEXT(". Nothing with this name was found. \"Press\" lists everything nearby")
						   : TEXT("");
		UE_LOG(LogScreen, Warning, TEXT("\"Press %s\" is not possible now%s"), *line,
			*TellWhyImpossible(words, known, Log.GetTold(), Seeker.Get()));
	}

	void FPressLines::Drop(int32 first)
	{
		if (Waiting.Num() > first)
		{
			constexpr int32 MostToRead = 200;
			TArray<FString> lines;
			for (int32 index = first; index < Waiting.Num(); ++index)
			{
				lines.Add(Waiting[index].IsEmpty() ? FString(TEXT("Press")) : JoinWords(Waiting[index], 0, Waiting[index].Num()));
			}
			const FString all = FString::Join(lines, TEXT(", "));
			UE_LOG(LogScreen, Warning, TEXT("Cancelled the commands after it (%d): %s%s"), lines.Num(), *all.Left(MostToRead),
				all.Len() > MostToRead ? TEXT("...") : TEXT(""));
			Waiting.SetNum(first);
		}
	}

	bool FPressLines::IsHarmless(const TArray<FString>& words)
	{
		const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
		const auto begins = [&words](const TCHAR* verb)
		{ return !words.IsEmpty() && words[0].Equals(verb, ESearchCase::IgnoreCase); };
		return begins(TEXT("Okay")) ||
			   (screen && screen->HasActiveInteractWidget() && (begins(TEXT("Take")) || begins(TEXT("Put"))));
	}

	FPressLines PressLines;
	const FAutoConsoleCommand PressCommand(TEXT("Press"),
		TEXT("Lets you play with typed commands. \"Press\" lists what is on the screen and nearby. \"Press E\" presses a key, "
			 "and \"Press Take Iron Plate\" a button on the screen. \"Press Hold E 3\" holds a key for 3 seconds. \"Press "
			 "WalkTo Iron Ore\" walks to the nearest iron ore, \"Press LookAt Iron Ore\" only looks at it, and \"Press DriveTo "
			 "Truck Station\" drives there in a truck. \"Press Turn 90 -20\" turns 90 degrees to the right and looks 20 "
			 "degrees down. \"Press Wait 60\" waits for a minute. \"Press Stop\" cancels all waiting commands. Text after a "
			 "button or key is written into its text field: \"Press N Small Smelter\"."),
		FConsoleCommandWithArgsDelegate::CreateLambda([](const TArray<FString>& words) { PressLines.Add(words); }));
}

void ExpectTravel()
{
	PressLines.ExpectTravel();
}
