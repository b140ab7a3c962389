#include "PressQueue.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Interface/QPGameUI.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PlayerTerminal.h"
#include "Player/QPPlayerController.h"
#include "Pressed.h"
#include "Reasons.h"
#include "SampleSearchWindow.h"
#include "ScreenReader.h"

DEFINE_LOG_CATEGORY(LogScreen);

void FPressQueue::Add(const TArray<FString>& words)
{
	bIsUsed = true;
	if (words.Num() == 1 && words[0].Equals(TEXT("Stop"), ESearchCase::IgnoreCase))
	{
		Waiting.Empty();
		Finish();
		return;
	}
	// Players talk while they work, so a message does not wait until their hands are free. Only pasted messages wait for the commands
	// before them.
	const bool isPasted = Exchange(LastFrame, GFrameCounter) == GFrameCounter && !Waiting.IsEmpty();
	const bool isSent = !isPasted && SendChat(words);
	LastAdded = words;
	if (!isSent)
	{
		Waiting.Add(words);
	}
}

bool FPressQueue::SendChat(const TArray<FString>& words) const
{
	const bool hasPlayer = Seeker && Seeker->GetPerson().Player.IsValid();
	const bool isChat = hasPlayer && words.Num() > 1 && words[0].Equals(TEXT("Enter"), ESearchCase::IgnoreCase) &&
						!IsForField(JoinWords(words, 1, words.Num()));
	if (isChat)
	{
		Seeker->GetPerson().Player->EnterChatMessage(JoinText(words, 1));
	}
	return isChat;
}

bool FPressQueue::IsForField(const FString& text) const
{
	const UQPBaseUI* const screen = GetScreen();
	const UQPInteractWidget* const window = FindWindow();
	const bool opensSearch =
		JoinWords(LastAdded, 0, LastAdded.Num())
			.Equals(NameKeys(TEXT("{PlayerActions_ToggleQuickSearch}"), Seeker.Get()), ESearchCase::IgnoreCase);
	if (opensSearch || (window && window->IsA<USampleSearchWindow>()))
	{
		// Players leave the search open while they talk, so only the whole name of a building is meant for it.
		AQPCharacterPlayer* const body = Seeker->GetPerson().GetBody();
		return body && USampleSearchWindow::FindName(*body, text).Equals(text, ESearchCase::IgnoreCase);
	}
	return (window && window->IsA<USampleLineWindow>()) || (screen && FindCheatBoard(*screen));
}

void FPressQueue::Tick(float deltaSeconds)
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
	// The game shows the result of a `Press` command one tick later. Logs this result before the next command runs. Before the first
	// command, this logs the whole screen, which `Press` without arguments does anyway.
	if (Exchange(bHasLogged, true) || Waiting.IsEmpty() || !Waiting[0].IsEmpty())
	{
		Log.TellChanges(realSeconds);
	}
	Clock.RestTime -= deltaSeconds;
	if (IsInWorld(realSeconds) && !Waiting.IsEmpty() && Clock.RestTime <= 0.f)
	{
		DoFirst(deltaSeconds, realSeconds);
	}
	Log.TellSounds(Seeker ? Seeker->GetPerson().Player.Get() : nullptr, deltaSeconds);
}

void FPressQueue::DoFirst(float deltaSeconds, float realSeconds)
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
	if ((isOver || result == EPressResult::Failed) && !IsHarmless(Waiting[0]))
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

bool FPressQueue::IsInWorld(float realSeconds)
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

void FPressQueue::FindPlayer()
{
	AQPPlayerController* const player =
		GWorld ? Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(GWorld)) : nullptr;
	if (!player || !Seeker || Seeker->GetPerson().Player != player)
	{
		Seeker = player ? MakeUnique<FThingSeeker>(player, Clock) : nullptr;
	}
}

const FPressQueue::FVerb* FPressQueue::FindVerb(const TArray<FString>& words)
{
	static const FVerb Verbs[] = {{.Name = TEXT("Hold"), .Do = &FPressQueue::Hold},
		{.Name = TEXT("Wait"), .Do = &FPressQueue::Wait, .NeedsNumber = true},
		{.Name = TEXT("Turn"), .Do = &FPressQueue::Turn, .NeedsNumber = true},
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

bool FPressQueue::IsForThing(const TArray<FString>& words)
{
	const FVerb* const verb = FindVerb(words);
	return verb && verb->Seek && words.Num() > 1;
}

EPressResult FPressQueue::Do(const TArray<FString>& words)
{
	if (words.IsEmpty())
	{
		Log.StartOver(Seeker && Seeker->TellSurroundings());
		return EPressResult::Done;
	}
	if (!Hands.AreBusy() && SendChat(words))
	{
		return EPressResult::Done;
	}
	if (!Hands.AreBusy() && CloseMessage(words))
	{
		constexpr float UntilItIsGone = 0.3f;
		Clock.RestTime = UntilItIsGone;
		return EPressResult::Later;
	}
	// First looks for a button with this label, because labels can begin with a verb, such as "Turn off".
	const FPressed pressed(words);
	const bool isOnScreen = pressed.IsOnScreen();
	const FVerb* const verb = isOnScreen ? nullptr : FindVerb(words);
	if (!verb)
	{
		// In "Ctrl + C", the "+" follows the key. The text of "N Iron + Copper" may contain a "+", too.
		const bool isCombination = !isOnScreen && pressed.GetRest().StartsWith(TEXT("+ "));
		return isCombination ? Hands.PressTogether(words, Seeker.Get()) : Hands.Press(words, Seeker.Get());
	}
	if (verb->Do)
	{
		return (this->*verb->Do)(TArray<FString>(words.GetData() + 1, words.Num() - 1));
	}
	// LookAt, WalkTo and DriveTo are impossible while the screen shows a question.
	return Seeker && !Log.IsAsking() ? (Seeker.Get()->*verb->Seek)(JoinWords(words, 1, words.Num())) : EPressResult::Impossible;
}

bool FPressQueue::CloseMessage(const TArray<FString>& words)
{
	const UQPBaseUI* const screen = GetScreen();
	const FVerb* const verb = FindVerb(words);
	if (!screen || !HasMessage(*screen) || (verb && verb->Do == &FPressQueue::Wait))
	{
		return false;
	}
	const FPressed pressed(words);
	const TArray<FKey> answers = {EKeys::Escape, EKeys::Enter, EKeys::Gamepad_FaceButton_Bottom, EKeys::Gamepad_FaceButton_Right};
	const bool isAnswer = pressed.IsValid() && (!pressed.IsKey() || answers.Contains(pressed.GetKey()));
	if (!isAnswer)
	{
		// Logs the message before it is closed. Otherwise, a message that has only just appeared would never be logged.
		Log.TellChanges(0.f);
		FPressed({TEXT("Okay")}).Tap();
	}
	return !isAnswer;
}

EPressResult FPressQueue::Wait(const TArray<FString>& words)
{
	return Clock.Time < FCString::Atof(*words[0]) ? EPressResult::Later : EPressResult::Done;
}

EPressResult FPressQueue::Turn(const TArray<FString>& words)
{
	// Leaves out whole turns. Otherwise, smaller turns would no longer change the player's view after a number with 20 digits.
	const double turn = FMath::Fmod(FCString::Atod(*words[0]), 360.);
	const TOptional<double> pitch = words.Num() > 1 ? TOptional<double>(FCString::Atod(*words[1])) : TOptional<double>();
	// Numbers with hundreds of digits are read as infinite, which leaves no finite remainder.
	if (!Seeker || !FMath::IsFinite(turn) || !FMath::IsFinite(pitch.Get(0.)))
	{
		return EPressResult::Impossible;
	}
	Seeker->Turn(turn, pitch);
	const AQPCharacterPlayer* const body = Seeker->GetPerson().GetBody();
	if (body && body->IsBuildGunEquipped())
	{
		Log.RepeatStatus();
	}
	return EPressResult::Done;
}

bool FPressQueue::IsOver(const TArray<FString>& words, EPressResult result) const
{
	constexpr float Patience = 5.f;
	constexpr float MaxTravelTime = 300.f;
	if (result == EPressResult::Later)
	{
		return Seeker && Seeker->HasGoal() && Clock.Time > MaxTravelTime;
	}
	return result == EPressResult::Impossible &&
		   (Clock.Time > Patience || (Seeker && (Seeker->HasSetOut() || Seeker->IsWithoutEnd())) ||
			   (!IsForThing(words) && IsForGun(words, Seeker.Get())));
}

void FPressQueue::Finish()
{
	Hands.LetGo();
	Clock.Restart();
	if (Seeker)
	{
		Seeker->StartOver();
	}
}

void FPressQueue::ShowLine(const TArray<FString>& words)
{
	if (IPlayerTerminal* const terminal = IPlayerTerminal::Get())
	{
		terminal->Show(TEXT("> Press ") + JoinWords(words, 0, words.Num()), FString());
	}
}

void FPressQueue::TellWhyOver(const TArray<FString>& words) const
{
	const FString line = JoinWords(words, 0, words.Num());
	if (Seeker && Seeker->HasSetOut())
	{
		UE_LOG(LogScreen, Warning, TEXT("\"Press %s\" failed: no way was found%s"), *line, *Seeker->TellOfWay());
		return;
	}
	const bool isForNothing = IsForThing(words) && !(Seeker && Seeker->HasGoal());
	const FString known =
		Seeker && Seeker->IsWithoutEnd()
			? FString(TEXT(". It has no end. Only belts, pipes, tracks and machines with free connections have ends"))
		: isForNothing ? TellOfMissing(JoinWords(words, 1, words.Num()), Seeker.Get())
					   : FString();
	UE_LOG(LogScreen, Warning, TEXT("\"Press %s\" is not possible now%s"), *line,
		*TellWhyImpossible(words, known, Log.GetTold(), Seeker.Get()));
}

void FPressQueue::Drop(int32 first)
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
		UE_LOG(LogScreen, Warning, TEXT("Cancelled the %s (%d): %s%s"),
			first > 0 ? TEXT("commands after it") : TEXT("waiting commands"), lines.Num(), *all.Left(MostToRead),
			all.Len() > MostToRead ? TEXT("...") : TEXT(""));
		Waiting.SetNum(first);
		// Otherwise, the terminal would print the next command of the player twice.
		bIsLate = false;
	}
}

bool FPressQueue::IsHarmless(const TArray<FString>& words)
{
	const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
	const auto begins = [&words](const TCHAR* verb)
	{ return !words.IsEmpty() && words[0].Equals(verb, ESearchCase::IgnoreCase); };
	return begins(TEXT("Okay")) || begins(TEXT("Choose")) || begins(TEXT("Close")) || begins(TEXT("Wait")) ||
		   (screen && screen->HasActiveInteractWidget() && (begins(TEXT("Take")) || begins(TEXT("Put"))));
}
