#include "Hands.h"

#include "Character/QPCharacterPlayer.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Holograms/QPHologram.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPPlayerController.h"
#include "Reasons.h"
#include "SampleBenchWindow.h"
#include "SampleSearchWindow.h"
#include "SampleWidgets.h"
#include "ScreenReader.h"
#include "ThingSeeker.h"

/** Seconds that the character needs to take out a tool or put it away. */
static constexpr float UntilHandsAreReady = 0.5f;

void FHands::LetGo()
{
	for (const FPressed& each : Held)
	{
		each.Hold(false);
	}
	Held.Empty();
	WaitingWords.Empty();
	AreWordsWritten = false;
	NumTaps = 0;
	IsJumpHeld = true;
	JumpTime = 0.f;
}

/** Returns true if the key lets the player's character jump. In vehicles, the same key has another function. */
static bool IsForJump(const FKey& key, const FThingSeeker* seeker)
{
	const AQPPlayerController* const player = seeker ? seeker->GetPerson().Player.Get() : nullptr;
	// If the player has given the jump key to another action, jumping has no key, just as buttons on the screen.
	return player && key.IsValid() && Cast<AQPCharacterPlayer>(player->GetPawn()) &&
		   key == seeker->GetPerson().GetKey(TEXT("Jump"));
}

/** Returns true if a double press of the key starts or ends a flight. */
static bool IsForFlight(const FKey& key, const FThingSeeker* seeker)
{
	return IsForJump(key, seeker) && seeker->GetPerson().GetBody()->IsFlyingToggleable();
}

EPressResult FHands::Press(const TArray<FString>& words, const FThingSeeker* seeker)
{
	if (!WaitingWords.IsEmpty())
	{
		return WriteWaitingWords(words, seeker);
	}
	const FPressed pressed(words);
	const bool isClose = words[0].Equals(TEXT("Close"), ESearchCase::IgnoreCase);
	const bool isSearch = seeker && pressed.IsKey() && !pressed.GetRest().IsEmpty() &&
						  pressed.GetKey() == seeker->GetPerson().GetKey(TEXT("PlayerActions_ToggleQuickSearch"));
	if (UQPInteractWidget* const window = FindWindow(); (isClose || isSearch) && window && window->IsA<USampleLineWindow>())
	{
		// The search and the chat have no button that closes them. "N Low Pole" opens the search again.
		CloseWindow(*window);
		return isClose ? EPressResult::Done : EPressResult::Later;
	}
	if (!pressed.IsValid())
	{
		const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
		const bool isClosed = isClose && screen && !screen->HasActiveInteractWidget();
		UE_CLOG(isClosed, LogScreen, Display, TEXT("No window is open"));
		return isClosed ? EPressResult::Done : EPressResult::Impossible;
	}
	const bool isWheel = pressed.GetKey() == EKeys::MouseScrollUp || pressed.GetKey() == EKeys::MouseScrollDown;
	if (isWheel && (pressed.GetRest().IsEmpty() || pressed.GetRest().IsNumeric()))
	{
		return TurnWheel(pressed, seeker);
	}
	if (pressed.IsClick() && pressed.GetRest().IsNumeric())
	{
		const TArray<FString> click(words.GetData(), words.Num() - 1);
		const EPressResult result = Press(click, seeker);
		NumTaps += result == EPressResult::Done ? 1 : 0;
		return result == EPressResult::Done && NumTaps < FCString::Atoi(*pressed.GetRest()) ? EPressResult::Later : result;
	}
	// Waits up to LongestMoment seconds, because Escape does not open the pause menu right after a window was closed.
	constexpr float LongestMoment = 2.f;
	const AQPCharacterPlayer* const body = seeker ? seeker->GetPerson().GetBody() : nullptr;
	if (pressed.GetKey() == EKeys::Escape && body && body->HasJustClosedMenu() && Clock.RealTime < LongestMoment)
	{
		return EPressResult::Later;
	}
	// "Press KEY TEXT" fails if a text field is already open, because TEXT would go into the wrong field.
	const bool opensLine = pressed.OpensLine();
	const bool isForOtherLine = pressed.IsKey() && pressed.GetKey() != EKeys::Enter && !pressed.GetRest().IsEmpty() && !opensLine;
	const FString vain = isForOtherLine ? TEXT("Another window with a text field is open. \"Press Escape\" closes it")
										: TellWhyVain(pressed, false, seeker);
	if (!vain.IsEmpty() && Clock.Time < FPressClock::UntilPreviewFollows)
	{
		return EPressResult::Later;
	}
	UE_CLOG(!vain.IsEmpty(), LogScreen, Warning, TEXT("%s"), *vain);
	const bool mayFly = IsForFlight(pressed.GetKey(), seeker);
	if (mayFly && pressed.GetRest() == TEXT("2"))
	{
		return vain.IsEmpty() ? PressTwice(pressed) : EPressResult::Failed;
	}
	if (pressed.GetRest() == TEXT("2") && IsForJump(pressed.GetKey(), seeker))
	{
		UE_LOG(LogScreen, Warning, TEXT("You cannot fly, because the rules of this game do not allow it"));
		return EPressResult::Failed;
	}
	UE_CLOG(mayFly && vain.IsEmpty() && !body->GetCharacterMovement()->IsFlying(), LogScreen, Display,
		TEXT("To fly, type \"Press %s 2\", which presses the key twice"), *pressed.GetKey().GetDisplayName().ToString());
	if (isForOtherLine || (opensLine && !vain.IsEmpty()))
	{
		return EPressResult::Failed;
	}
	const bool isWritten = opensLine || pressed.Write();
	pressed.Tap();
	if (opensLine)
	{
		WaitingWords = pressed.GetRest();
		Clock.Restart();
		return EPressResult::Later;
	}
	Clock.RestTime = pressed.IsKey() ? UntilHandsAreReady : 0.f;
	return vain.IsEmpty() && isWritten ? EPressResult::Done : EPressResult::Failed;
}

EPressResult FHands::WriteWaitingWords(const TArray<FString>& words, const FThingSeeker* seeker)
{
	constexpr float UntilLineOpens = 2.f;
	if (AreWordsWritten)
	{
		// On a bad connection, the build gun arrives late, because the server equips it.
		constexpr float LongestWaitForGun = 3.f;
		const AQPCharacterPlayer* const body = seeker ? seeker->GetPerson().GetBody() : nullptr;
		if (NeedsGun && body && !body->IsBuildGunEquipped() && Clock.Time < LongestWaitForGun)
		{
			ReadyTime = FMath::Max(ReadyTime, Clock.Time + FPressClock::UntilPreviewFollows);
		}
		// A message means that the game has rejected the text, for example because no building has this name.
		const UQPBaseUI* const screen = GetScreen();
		return screen && HasMessage(*screen) ? EPressResult::Failed
			   : Clock.Time < ReadyTime      ? EPressResult::Later
											 : EPressResult::Done;
	}
	if (!HasLine())
	{
		const FString line = JoinWords(words, 0, words.Num());
		const FString advice =
			WaitingWords.IsNumeric() ? TEXT(". To hold it, type \"Press Hold ") + line + TEXT("\"") : FString();
		UE_CLOG(Clock.Time > UntilLineOpens, LogScreen, Warning,
			TEXT("\"%s\" was pressed, but it did not open a text field for \"%s\"%s"), *line.LeftChop(WaitingWords.Len() + 1),
			*WaitingWords, *advice);
		return Clock.Time > UntilLineOpens ? EPressResult::Failed : EPressResult::Later;
	}
	NeedsGun = FindWindow() && FindWindow()->IsA<USampleSearchWindow>();
	TypeOnScreen(WaitingWords);
	FPressed({TEXT("Enter")}).Tap();
	AreWordsWritten = true;
	ReadyTime = UntilHandsAreReady;
	Clock.Restart();
	return EPressResult::Later;
}

EPressResult FHands::PressTwice(const FPressed& key)
{
	// Seconds between the two presses. The game counts them as a double press if they are at most 0.2 s apart.
	constexpr float Gap = 0.1f;
	if (NumTaps == 0 || Clock.Time >= Gap)
	{
		key.Tap();
		++NumTaps;
		Clock.Restart();
	}
	Clock.RestTime = NumTaps == 2 ? UntilHandsAreReady : 0.f;
	return NumTaps == 2 ? EPressResult::Done : EPressResult::Later;
}

EPressResult FHands::TurnWheel(const FPressed& wheel, const FThingSeeker* seeker)
{
	const AQPHologram* const preview = seeker ? seeker->GetPerson().GetPreview() : nullptr;
	const double yaw = preview ? preview->GetActorRotation().Yaw : 0;
	const int32 numTurns = wheel.GetRest().IsEmpty() ? 1 : FCString::Atoi(*wheel.GetRest());
	YawBefore = NumTaps == 0 ? yaw : YawBefore;
	// Turns once per frame, because the input system counts several turns in the same frame as one.
	if (NumTaps < numTurns)
	{
		++NumTaps;
		wheel.Tap();
		Clock.Restart();
		return EPressResult::Later;
	}
	if (Clock.Time < FPressClock::UntilPreviewFollows)
	{
		return EPressResult::Later;
	}
	const int32 degrees = FMath::RoundToInt(FRotator::NormalizeAxis(yaw - YawBefore));
	UE_CLOG(preview && degrees != 0, LogScreen, Display, TEXT("Rotated by %d degrees to the %s"), FMath::Abs(degrees),
		degrees > 0 ? TEXT("right") : TEXT("left"));
	return EPressResult::Done;
}

/** Returns the keys of a combination such as "Left Control + C". Empty if one of the names is not a key. */
static TArray<FPressed> FindKeys(const TArray<FString>& words)
{
	TArray<FPressed> keys;
	for (int32 first = 0, end = 0; end <= words.Num(); ++end)
	{
		if (end == words.Num() || words[end] == TEXT("+"))
		{
			keys.Add(FPressed(TArray<FString>(words.GetData() + first, end - first)));
			first = end + 1;
		}
	}
	const bool areKeys = !keys.ContainsByPredicate([](const FPressed& key) { return !key.IsValid() || !key.IsKey(); });
	return areKeys ? keys : TArray<FPressed>();
}

EPressResult FHands::PressTogether(const TArray<FString>& words, const FThingSeeker* seeker)
{
	if (!WaitingWords.IsEmpty())
	{
		return WriteWaitingWords(words, seeker);
	}
	// Seconds for which the other keys are held before the last key is pressed. Long enough to open a radial menu.
	constexpr float UntilItIsHeard = 0.8f;
	const TArray<FPressed> keys = FindKeys(words);
	if (keys.IsEmpty())
	{
		return EPressResult::Impossible;
	}
	if (Held.IsEmpty())
	{
		Clock.Restart();
		Held = TArray<FPressed>(keys.GetData(), keys.Num() - 1);
		for (const FPressed& key : Held)
		{
			key.Hold(true);
		}
	}
	if (Clock.Time < UntilItIsHeard)
	{
		return EPressResult::Later;
	}
	// Seconds for which all keys are held together. The input system needs all keys down in the same frame.
	constexpr float Moment = 0.1f;
	if (Held.Num() < keys.Num())
	{
		const FString vain = keys.Last().IsClick() ? TellWhyVain(keys.Last(), true, seeker) : FString();
		if (!vain.IsEmpty())
		{
			UE_LOG(LogScreen, Warning, TEXT("%s"), *vain);
			return EPressResult::Failed;
		}
		keys.Last().Hold(true);
		Held.Add(keys.Last());
	}
	if (Clock.Time < UntilItIsHeard + Moment)
	{
		return EPressResult::Later;
	}
	const FString rest = keys.Last().GetRest();
	if (!rest.IsEmpty())
	{
		// Releases the keys first, because a held modifier key would change the meaning of Enter.
		LetGo();
		WaitingWords = rest;
		Clock.Restart();
	}
	return rest.IsEmpty() ? EPressResult::Done : EPressResult::Later;
}

EPressResult FHands::Hold(const TArray<FString>& words, const FThingSeeker* seeker)
{
	// In "Hold Y + 5", the number is a key.
	const bool hasTime = words.Num() > 1 && words.Last().IsNumeric() && words[words.Num() - 2] != TEXT("+");
	const TArray<FString> names(words.GetData(), words.Num() - (hasTime ? 1 : 0));
	const bool hasPreview = seeker && seeker->GetPerson().GetPreview();
	const TArray<FPressed> combination = hasPreview ? FindKeys(names) : TArray<FPressed>();
	if (combination.Num() > 1 && combination.Last().IsClick())
	{
		// The other keys change the preview, for example to a door that replaces a wall. It needs a moment before it can be clicked.
		return PressTogether(names, seeker);
	}
	if (Held.IsEmpty())
	{
		const FPressed pressed(names);
		// Two keys may be held together, for example to steer while driving.
		const TArray<FPressed> keys = names.Contains(TEXT("+")) ? FindKeys(names)
									  : pressed.IsValid()       ? TArray<FPressed>{pressed}
																: TArray<FPressed>();
		if (keys.IsEmpty())
		{
			return EPressResult::Impossible;
		}
		for (const FPressed& each : keys)
		{
			const FString vain = TellWhyVain(each, true, seeker);
			if (!vain.IsEmpty())
			{
				const bool isCertain = Clock.Time >= FPressClock::UntilPreviewFollows;
				UE_CLOG(isCertain, LogScreen, Warning, TEXT("%s"), *vain);
				return isCertain ? EPressResult::Failed : EPressResult::Later;
			}
		}
		Held = keys;
		Clock.Restart();
		for (const FPressed& each : Held)
		{
			each.Hold(true);
		}
	}
	// Repeats the last key as a keyboard does, for example to move along a camera path.
	constexpr float UntilRepeated = 0.5f;
	constexpr float TimesPerSecond = 20.f;
	const FKey key = Held.Last().GetKey();
	for (; key.IsValid() && !key.IsMouseButton() && NumTaps < (Clock.Time - UntilRepeated) * TimesPerSecond; ++NumTaps)
	{
		HoldKey(key, true);
	}
	const AQPCharacterPlayer* const body = seeker ? seeker->GetPerson().GetBody() : nullptr;
	const UCharacterMovementComponent* const movement = body ? body->GetCharacterMovement() : nullptr;
	// Jumps again after each landing. Otherwise, players would only get over something that is right in front of them.
	constexpr float ShortestJump = 0.3f;
	const FPressed* const jump =
		Held.FindByPredicate([seeker](const FPressed& each) { return IsForJump(each.GetKey(), seeker); });
	if (jump && movement && movement->IsMovingOnGround() && Clock.Time > JumpTime + ShortestJump &&
		!IsForFlight(jump->GetKey(), seeker))
	{
		IsJumpHeld = !IsJumpHeld;
		jump->Hold(IsJumpHeld);
		JumpTime = IsJumpHeld ? Clock.Time : JumpTime;
	}
	// The build gun measures the hold time in real time. Other presses use game time.
	const bool isForGun = Held[0].IsClick() && body && body->IsBuildGunEquipped();
	// A bench without materials needs a moment to say so.
	constexpr float UntilBenchAnswers = 1.f;
	const USampleBenchWindow* const bench = Held[0].IsKey() ? nullptr : Cast<USampleBenchWindow>(FindWindow());
	if (bench && bench->IsIdle() && Clock.RealTime > UntilBenchAnswers)
	{
		return EPressResult::Done;
	}
	const float duration = hasTime ? FCString::Atof(*words.Last()) : 1.f;
	if ((isForGun ? Clock.RealTime : Clock.Time) < duration)
	{
		return EPressResult::Later;
	}
	// The player may still slide along a wall.
	constexpr double HardlyMoving = 50.;
	const FVector direction = movement ? movement->GetCurrentAcceleration().GetSafeNormal2D() : FVector::ZeroVector;
	const bool isClimbing = body && body->GetCurrentLadderComponent();
	const bool isStopped = isClimbing ? movement->Velocity.Size() < HardlyMoving
									  : !direction.IsZero() && (movement->Velocity | direction) < HardlyMoving;
	const FString obstacle = isStopped ? TellObstacle(direction, *seeker) : FString();
	UE_CLOG(!obstacle.IsEmpty(), LogScreen, Warning, TEXT("%s"), *obstacle);
	return EPressResult::Done;
}
