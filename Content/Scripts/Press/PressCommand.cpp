// Buttons, keys and the mouse for whoever has no screen, and what stands on it.

#include "Character/QPCharacterPlayer.h"
#include "Character/QPUseableInterface.h"
#include "BuildGun/QPBuildGun.h"
#include "Directions.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "GunState.h"
#include "HAL/IConsoleManager.h"
#include "Hearing.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUDBase.h"
#include "Logging/LogMacros.h"
#include "Misc/Optional.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "Pressed.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPFreightWagon.h"
#include "SamplePerson.h"
#include "SampleSearchWindow.h"
#include "ScreenReader.h"
#include "Templates/UniquePtr.h"
#include "ThingNames.h"
#include "Tickable.h"
#include "Vehicles/QPWheeledVehicle.h"

DEFINE_LOG_CATEGORY_STATIC(LogScreen, Log, All);

namespace
{
	/** Whether the texts differ in numbers alone. */
	bool HasOnlyCounted(const FString& before, const FString& after)
	{
		const auto isDigit = [](const FString& text, int32 index)
		{ return index < text.Len() && text[index] >= '0' && text[index] <= '9'; };
		const auto getNext = [&isDigit](const FString& text, int32& index)
		{
			// Whole numbers of what flows are rare.
			while (isDigit(text, index) || (index < text.Len() && text[index] == '.' && isDigit(text, index + 1)))
			{
				++index;
			}
			return index < text.Len() ? text[index++] : TCHAR(0);
		};
		int32 indexBefore = 0, indexAfter = 0;
		TCHAR letter = 1;
		while (letter != 0)
		{
			letter = getNext(before, indexBefore);
			if (letter != getNext(after, indexAfter))
			{
				return false;
			}
		}
		return true;
	}

	constexpr const TCHAR* Drive = TEXT("DriveTo");
	bool IsOnTheWay(const FString& verb)
	{
		return verb.Equals(TEXT("WalkTo"), ESearchCase::IgnoreCase) || verb.Equals(Drive, ESearchCase::IgnoreCase);
	}
	bool IsForThing(const TArray<FString>& words)
	{
		return words.Num() > 1 && (IsOnTheWay(words[0]) || words[0].Equals(TEXT("LookAt"), ESearchCase::IgnoreCase));
	}

	/**
	 * As somebody at the screen would: one after the other, and each as soon as it can be done. From the first one on, the log tells what
	 * changes on the screen.
	 */
	class FPresses : public FTickableGameObject
	{
	public:
		TStatId GetStatId() const override { RETURN_QUICK_DECLARE_CYCLE_STAT(FPresses, STATGROUP_Tickables); }
		bool IsTickable() const override { return bIsUsed; }
		bool IsTickableWhenPaused() const override { return true; }
		void Tick(float deltaSeconds) override;

		/** No words: tells all that is on the screen, and what is near. "Stop" does not wait until the others are done: it ends them. */
		void Add(const TArray<FString>& words)
		{
			bIsUsed = true;
			if (words.Num() == 1 && words[0].Equals(TEXT("Stop"), ESearchCase::IgnoreCase))
			{
				Stop();
				return;
			}
			Waiting.Add(words);
		}

	private:
		enum class EResult : uint8
		{
			Done,
			Later,
			/** Nobody can do that at the moment. Maybe in the next one. */
			Impossible
		};

		void Stop();
		/** On to the next one. */
		void Finish();
		/** The lines behind one that has led nowhere would do something else there: a click takes down the wrong thing. */
		void GiveUpRest();
		/** What only tells something goes as soon as there is more to do. Questions stay. True if there was such a message. */
		bool CloseMessage(const TArray<FString>& words);
		EResult Do(const TArray<FString>& words);
		EResult Press(const TArray<FString>& words);
		/** "Left Control + C": all but the last are held meanwhile. */
		EResult PressTogether(const TArray<FString>& words);
		EResult Hold(const TArray<FString>& words);
		/** Feet do nothing while a window has the keys. */
		void WarnOfWindow(const FPressed& pressed) const;
		/** The use key takes one thing, and the eyes stay where it lay. */
		void WarnOfNothingToUse(const FPressed& pressed) const;
		void WarnOfVainClick(const FPressed& pressed, bool isHeld) const;
		/** The gun is out, and somebody asks for a building as if it were a button. */
		bool IsForGun(const TArray<FString>& words) const;
		/** Of the building, drawing or paint that the words may mean. */
		FString FindForGun(const TArray<FString>& words) const;
		EResult GoTo(const FString& name, bool isWalking);
		/** Floors, walls and plants are no actors. */
		EResult GoToPlace(const FBox& thing, const FString& name, bool isWalking);
		/** Where it is in full view some steps ahead, one can at least build there, or take it down. */
		bool StopBefore(const AActor& thing, const FString& name) const;
		void WarnOfCover(const FString& name) const;
		/** Has walked for a while, and is still there. */
		bool IsStuck();
		void TellScreen();
		void TellSurroundings() const;
		void GiveUp(const TArray<FString>& words) const;

		static constexpr float LongestWay = 120.f;
		/** Of the build gun, after a look elsewhere. Until then a click means what was there before. */
		static constexpr float UntilPreviewFollows = 0.3f;

		TArray<TArray<FString>> Waiting;
		TArray<FScreenLine> Told;
		/** Since numbers that go on and on were told. */
		float TellTime = 0.f;
		FHearing Ears;
		float ListenTime = 0.f;
		/** For the one that comes next. */
		float WaitTime = 0.f;
		/** Where somebody walks to: the wait time from which on it is in view. */
		static constexpr float NotSeen = FLT_MAX;
		float SeenSince = NotSeen;
		/** Until the hands have done what a key began: a gun comes out, or goes away. */
		float RestTime = 0.f;
		/** What is held down for a while, and for how long it has been. */
		TArray<FPressed> Held;
		/** What is held down for the sake of another key. */
		TArray<FPressed> HeldWith;
		/** For the line that comes with what was pressed. */
		FString WaitingWords;
		float HoldTime = 0.f;
		TUniquePtr<FSamplePerson> Person;
		TWeakObjectPtr<const AActor> Goal;
		/** Of a goal that is no actor. */
		TOptional<FBox> GoalBox;
		bool IsForTrunk = false;
		/** Of a track or the like, where the player goes or looks. */
		FVector End = FVector::ZeroVector;
		bool IsEndKnown = false;
		/** Where the player walked last, and by what name. */
		TWeakObjectPtr<const AActor> WayEnd;
		FString WayName;
		/** Where the player was on that way, and since when. */
		FVector StuckPlace = FVector::ZeroVector;
		float StuckTime = 0.f;
		bool bIsUsed = false;
	};

	void FPresses::Tick(float deltaSeconds)
	{
		AQPPlayerController* const player =
			GWorld ? Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(GWorld)) : nullptr;
		if (!player || !Person || Person->Player != player)
		{
			Person = player ? MakeUnique<FSamplePerson>(player) : nullptr;
		}
		if (Person)
		{
			Person->Live(deltaSeconds);
		}
		RestTime -= deltaSeconds;
		if (!Waiting.IsEmpty() && RestTime <= 0.f)
		{
			constexpr float Patience = 5.f;
			HoldTime += deltaSeconds;
			const EResult result = Do(Waiting[0]);
			WaitTime += deltaSeconds;
			const bool hasFailed =
				(result == EResult::Impossible && (WaitTime > Patience || StuckTime > 0.f || IsForGun(Waiting[0]))) ||
				((Goal.IsValid() || GoalBox) && result == EResult::Later && WaitTime > LongestWay);
			if (hasFailed)
			{
				GiveUp(Waiting[0]);
				GiveUpRest();
			}
			if (hasFailed || result == EResult::Done)
			{
				Waiting.RemoveAt(0);
				Finish();
			}
		}
		ListenTime += deltaSeconds;
		if (Person && ListenTime > 1.f)
		{
			ListenTime = 0.f;
			for (const FString& sound : Ears.Listen(*Person->Player))
			{
				UE_LOG(LogScreen, Display, TEXT("Heard: %s"), *sound);
			}
		}
		TellTime += GWorld ? GWorld->DeltaRealTimeSeconds : deltaSeconds;
		TellScreen();
	}

	void LetGo(TArray<FPressed>& held)
	{
		for (const FPressed& each : held)
		{
			each.Hold(false);
		}
		held.Empty();
	}

	void FPresses::Finish()
	{
		WaitTime = 0.f;
		SeenSince = NotSeen;
		StuckTime = 0.f;
		Goal = nullptr;
		IsEndKnown = false;
		GoalBox.Reset();
		WaitingWords.Empty();
		LetGo(HeldWith);
		if (Person && Person->GetBody())
		{
			Person->StartOver();
		}
	}

	void FPresses::Stop()
	{
		Waiting.Empty();
		LetGo(Held);
		Finish();
	}

	void FPresses::GiveUpRest()
	{
		if (Waiting.Num() > 1 && IsForThing(Waiting[0]))
		{
			constexpr int32 MostToRead = 200;
			TArray<FString> lines;
			for (int32 index = 1; index < Waiting.Num(); ++index)
			{
				lines.Add(JoinWords(Waiting[index], 0, Waiting[index].Num()));
			}
			UE_LOG(LogScreen, Warning, TEXT("Left out what came behind it, as that was to be done there (%d): %s"), lines.Num(),
				*FString::Join(lines, TEXT(", ")).Left(MostToRead));
			Waiting.SetNum(1);
		}
	}

	bool FPresses::CloseMessage(const TArray<FString>& words)
	{
		const UQPBaseUI* const screen = GetScreen();
		if (!screen || !HasMessage(*screen) || words[0].Equals(TEXT("Wait"), ESearchCase::IgnoreCase))
		{
			return false;
		}
		const FPressed pressed(words);
		const bool isAnswer =
			pressed.IsValid() && (!pressed.IsKey() || pressed.GetKey() == EKeys::Escape || pressed.GetKey() == EKeys::Enter);
		if (!isAnswer)
		{
			const FPressed okay({TEXT("Okay")});
			okay.Hold(true);
			okay.Hold(false);
		}
		return !isAnswer;
	}

	FPresses::EResult FPresses::Do(const TArray<FString>& words)
	{
		if (words.IsEmpty())
		{
			Told.Empty();
			TellSurroundings();
			return EResult::Done;
		}
		if (WaitingWords.IsEmpty() && Held.IsEmpty() && CloseMessage(words))
		{
			constexpr float UntilItIsGone = 0.3f;
			RestTime = UntilItIsGone;
			return EResult::Later;
		}
		const FString rest = JoinWords(words, 1, words.Num());
		// "Hold Rifle", "Turn off", "Wait at 1" and "Drive itself" stand on buttons.
		if (FPressed(words).IsOnScreen())
		{
			return Press(words);
		}
		if (words[0].Equals(TEXT("Hold"), ESearchCase::IgnoreCase))
		{
			return Hold(words);
		}
		// Without a number they are buttons that are yet to come.
		const bool hasNumber = words.Num() > 1 && words[1].IsNumeric();
		if (words[0].Equals(TEXT("Wait"), ESearchCase::IgnoreCase) && hasNumber)
		{
			return WaitTime < FCString::Atof(*rest) ? EResult::Later : EResult::Done;
		}
		if (words[0].Equals(TEXT("Turn"), ESearchCase::IgnoreCase) && hasNumber && Person)
		{
			FRotator view = Person->GetView();
			view.Yaw += FCString::Atod(*words[1]);
			view.Pitch = words.Num() > 2 ? FCString::Atod(*words[2]) : view.Pitch;
			Person->TurnTo(view);
			RestTime = UntilPreviewFollows;
			return EResult::Done;
		}
		const bool isWalking = IsOnTheWay(words[0]);
		const APawn* const pawn = Person ? Person->Player->GetPawn() : nullptr;
		if (isWalking && pawn && !pawn->IsA<AQPWheeledVehicle>())
		{
			const bool isSeated = pawn != Person->GetBody();
			const bool wantsToDrive = words[0].Equals(Drive, ESearchCase::IgnoreCase);
			UE_CLOG(isSeated, LogScreen, Warning, TEXT("Nobody walks about in a seat: \"Press E\" gets out"));
			UE_CLOG(wantsToDrive && !isSeated, LogScreen, Warning,
				TEXT("Nobody drives on foot: \"Press WalkTo Truck\" and \"Press E\" take a seat"));
			if (isSeated || wantsToDrive)
			{
				return EResult::Done;
			}
		}
		if (isWalking || words[0].Equals(TEXT("LookAt"), ESearchCase::IgnoreCase))
		{
			return GoTo(rest, isWalking);
		}
		return words.Contains(TEXT("+")) ? PressTogether(words) : Press(words);
	}

	FPresses::EResult FPresses::Press(const TArray<FString>& words)
	{
		constexpr float UntilHandsAreReady = 0.5f;
		constexpr float UntilLineOpens = 2.f;
		if (!WaitingWords.IsEmpty())
		{
			if (!HasLine())
			{
				UE_CLOG(WaitTime > UntilLineOpens, LogScreen, Warning,
					TEXT("\"%s\" was pressed, but nothing came to write \"%s\" into"),
					*JoinWords(words, 0, words.Num()).LeftChop(WaitingWords.Len() + 1), *WaitingWords);
				return WaitTime > UntilLineOpens ? EResult::Done : EResult::Later;
			}
			TypeOnScreen(WaitingWords);
			const FPressed enter({TEXT("Enter")});
			enter.Hold(true);
			enter.Hold(false);
			RestTime = UntilHandsAreReady;
			return EResult::Done;
		}
		const FPressed pressed(words);
		if (!pressed.IsValid())
		{
			return EResult::Impossible;
		}
		// For a moment, the key that closed a window opens no menu.
		constexpr float LongestMoment = 2.f;
		const AQPCharacterPlayer* const body = Person ? Person->GetBody() : nullptr;
		if (pressed.GetKey() == EKeys::Escape && body && body->HasJustClosedMenu() && WaitTime < LongestMoment)
		{
			return EResult::Later;
		}
		WarnOfWindow(pressed);
		WarnOfNothingToUse(pressed);
		WarnOfVainClick(pressed, false);
		const bool opensLine = pressed.OpensLine();
		if (!opensLine)
		{
			pressed.Write();
		}
		pressed.Hold(true);
		pressed.Hold(false);
		if (opensLine)
		{
			WaitingWords = pressed.GetRest();
			WaitTime = 0.f;
			return EResult::Later;
		}
		RestTime = pressed.IsKey() ? UntilHandsAreReady : 0.f;
		return EResult::Done;
	}

	/** "Left Control + C": both. None when one of them is no key. */
	TArray<FPressed> FindKeys(const TArray<FString>& words)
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

	FPresses::EResult FPresses::PressTogether(const TArray<FString>& words)
	{
		// Round menus come after a moment.
		constexpr float UntilItIsHeard = 0.8f;
		const TArray<FPressed> keys = FindKeys(words);
		if (keys.IsEmpty())
		{
			return EResult::Impossible;
		}
		if (HeldWith.IsEmpty())
		{
			WaitTime = 0.f;
			HeldWith = TArray<FPressed>(keys.GetData(), keys.Num() - 1);
			for (const FPressed& key : HeldWith)
			{
				key.Hold(true);
			}
		}
		if (WaitTime < UntilItIsHeard)
		{
			return EResult::Later;
		}
		// Two keys only count as one when both are down in the same frame.
		constexpr float Moment = 0.1f;
		if (HeldWith.Num() < keys.Num())
		{
			keys.Last().Hold(true);
			HeldWith.Add(keys.Last());
		}
		return WaitTime < UntilItIsHeard + Moment ? EResult::Later : EResult::Done;
	}

	FPresses::EResult FPresses::Hold(const TArray<FString>& words)
	{
		const bool hasTime = words.Num() > 2 && words.Last().IsNumeric();
		if (Held.IsEmpty())
		{
			const TArray<FString> names(words.GetData() + 1, words.Num() - (hasTime ? 2 : 1));
			const FPressed pressed(names);
			// Whoever drives round a bend holds two.
			Held = names.Contains(TEXT("+")) ? FindKeys(names)
				   : pressed.IsValid()       ? TArray<FPressed>{pressed}
											 : TArray<FPressed>();
			if (Held.IsEmpty())
			{
				return EResult::Impossible;
			}
			HoldTime = 0.f;
			for (const FPressed& each : Held)
			{
				WarnOfWindow(each);
				WarnOfNothingToUse(each);
				WarnOfVainClick(each, true);
				each.Hold(true);
			}
		}
		if (HoldTime < (hasTime ? FCString::Atof(*words.Last()) : 1.f))
		{
			return EResult::Later;
		}
		LetGo(Held);
		return EResult::Done;
	}

	void FPresses::WarnOfWindow(const FPressed& pressed) const
	{
		const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
		const bool isForFeet =
			pressed.IsKey() && TArray<FKey>{EKeys::W, EKeys::A, EKeys::S, EKeys::D, EKeys::SpaceBar}.Contains(pressed.GetKey());
		UE_CLOG(screen && isForFeet && screen->HasActiveInteractWidget(), LogScreen, Warning,
			TEXT("A window has the keys: \"Press Escape\" closes it"));
	}

	void FPresses::WarnOfNothingToUse(const FPressed& pressed) const
	{
		const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
		const AQPCharacterPlayer* const body = Person ? Cast<AQPCharacterPlayer>(Person->Player->GetPawn()) : nullptr;
		FKey use;
		TArray<FKey> heldWith;
		const bool isForHands =
			pressed.IsKey() && body && body->IsAliveAndWell() && body->CanInteractWithEnvironment() && screen &&
			!screen->HasActiveInteractWidget() &&
			UQPInputLibrary::GetCurrentMappingForAction(Person->Player.Get(), TEXT("PlayerActions_Use"), use, heldWith) &&
			pressed.GetKey() == use;
		UE_CLOG(isForHands && body->IsBuildGunEquipped(), LogScreen, Warning,
			TEXT("The hands are full: nothing can be used while the build gun is out"));
		if (!isForHands || body->IsBuildGunEquipped() || IsValid(body->GetBestUsableActor()))
		{
			return;
		}
		// Whoever has gone on since means something else.
		constexpr double StillThere = 2000.;
		const AActor* const end = WayEnd.Get();
		const bool isShutByTrain = end && (end->IsA<AQPBuildableTrainPlatform>() || end->IsA<AQPFreightWagon>()) &&
								   FVector::Dist(end->GetActorLocation(), body->GetActorLocation()) < StillThere &&
								   !IQPUseableInterface::Execute_IsUseable(end);
		if (isShutByTrain)
		{
			UE_LOG(LogScreen, Warning, TEXT("%s stays shut while a train is docked there"), *GetThingName(*end));
			return;
		}
		const AActor* const ahead = Person->FindUseAhead();
		const FString name = ahead ? GetThingName(*ahead) : FString();
		UE_CLOG(!name.IsEmpty(), LogScreen, Warning, TEXT("%s is out of reach: \"Press WalkTo %s\" goes there"), *name, *name);
		UE_CLOG(name.IsEmpty(), LogScreen, Warning,
			TEXT("There is nothing to use: \"Press LookAt\" and a name turn the eyes to the next thing"));
	}

	void FPresses::WarnOfVainClick(const FPressed& pressed, bool isHeld) const
	{
		const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
		const AQPCharacterPlayer* const body = Person ? Person->GetBody() : nullptr;
		const bool isForGun = pressed.IsKey() && pressed.GetKey() == EKeys::LeftMouseButton && body &&
							  body->IsBuildGunEquipped() && screen && !screen->HasActiveInteractWidget();
		const FString reason = isForGun ? TellWhyClickFails(*body->GetBuildGun(), isHeld) : FString();
		UE_CLOG(!reason.IsEmpty(), LogScreen, Warning, TEXT("The click does nothing: %s"), *reason);
	}

	bool FPresses::IsForGun(const TArray<FString>& words) const
	{
		const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
		const AQPCharacterPlayer* const body = Person ? Person->GetBody() : nullptr;
		return screen && !screen->HasActiveInteractWidget() && body && body->IsBuildGunEquipped() && !IsForThing(words) &&
			   !FindForGun(words).IsEmpty();
	}

	FString FPresses::FindForGun(const TArray<FString>& words) const
	{
		AQPCharacterPlayer* const body = Person ? Person->GetBody() : nullptr;
		const int32 first = words[0].Equals(TEXT("Choose"), ESearchCase::IgnoreCase) ? 1 : 0;
		return body ? USampleSearchWindow::FindName(*body, JoinWords(words, first, words.Num())) : FString();
	}

	FPresses::EResult FPresses::GoTo(const FString& name, bool isWalking)
	{
		// The eyes move with the head, which stops a little after the feet, and some things are thin: the second look is better than the
		// first.
		constexpr float UntilItIsSeen = 0.3f;
		const AQPCharacterPlayer* const body = Person ? Person->GetBody() : nullptr;
		if (!Goal.IsValid() && !GoalBox)
		{
			// "LookAt Wood Burner" means the one that "WalkTo Wood Burner 2" went to.
			const bool isThatOne =
				!isWalking && WayEnd.IsValid() && WayName.StartsWith(name + TEXT(" ")) && WayName.Mid(name.Len() + 1).IsNumeric();
			const AActor* const trunk = body && isWalking ? Person->FindTrunk(name) : nullptr;
			IsForTrunk = trunk != nullptr;
			FSamplePerson::FSight sight;
			const bool isFound = !isThatOne && !trunk && body && Person->FindThing(name, sight);
			Goal = isThatOne ? WayEnd.Get() : trunk ? trunk : sight.Thing;
			GoalBox = isFound && !sight.Thing ? TOptional<FBox>(sight.Box) : TOptional<FBox>();
			WayEnd = isWalking ? Goal : WayEnd;
			WayName = isWalking ? name : WayName;
		}
		// On the way there, others become the nearest one.
		const FString endOf = TEXT("End of ");
		IsEndKnown = IsEndKnown || (!Goal.IsValid() && !GoalBox && body && name.StartsWith(endOf) &&
									   Person->FindEnd(name.Mid(endOf.Len()), End));
		// Only an answer takes it away.
		const bool isAsked =
			Told.ContainsByPredicate([](const FScreenLine& line) { return line.Window.StartsWith(TEXT("Popup")); });
		if (!body || isAsked)
		{
			return EResult::Impossible;
		}
		if (IsEndKnown)
		{
			if (isWalking && !Person->WalkToSee(End))
			{
				return IsStuck() ? EResult::Impossible : EResult::Later;
			}
			if (!Person->SeesPlace(End))
			{
				WarnOfCover(name);
			}
			Person->LookAt(End);
			RestTime = UntilPreviewFollows;
			return EResult::Done;
		}
		const AActor* const thing = Goal.Get();
		if (!thing && !GoalBox)
		{
			return EResult::Impossible;
		}
		if (!thing)
		{
			return GoToPlace(*GoalBox, name, isWalking);
		}
		if (isWalking && Person->Player->GetPawn()->IsA<AQPWheeledVehicle>())
		{
			return Person->DriveTo(*thing) ? EResult::Done : IsStuck() ? EResult::Impossible : EResult::Later;
		}
		if (isWalking)
		{
			// Friends and wires are nothing to use: it is enough to stand there.
			const bool isUsable = thing->Implements<UQPUseableInterface>() && IQPUseableInterface::Execute_IsUseable(thing);
			const bool isThere = Person->WalkTo(thing, IsForTrunk) && (!isUsable || Person->Sees(thing));
			SeenSince = isThere ? FMath::Min(SeenSince, WaitTime) : NotSeen;
			return isThere && WaitTime - SeenSince > UntilItIsSeen ? EResult::Done
				   : isThere || !IsStuck()                         ? EResult::Later
				   : StopBefore(*thing, name)                      ? EResult::Done
																   : EResult::Impossible;
		}
		FVector eyes;
		FRotator view;
		Person->Player->GetPlayerViewPoint(eyes, view);
		FVector aim;
		const bool isSeen = Person->FindAim(*thing, aim);
		Person->TurnTo((aim - eyes).Rotation());
		const bool isDone = WaitTime > UntilItIsSeen;
		if (isDone && !isSeen)
		{
			WarnOfCover(name);
		}
		return isDone ? EResult::Done : EResult::Later;
	}

	bool FPresses::StopBefore(const AActor& thing, const FString& name) const
	{
		constexpr double SomeSteps = 600.;
		FVector eyes;
		FRotator view;
		Person->Player->GetPlayerViewPoint(eyes, view);
		FVector aim;
		const bool isSeen = Person->FindAim(thing, aim) && FVector::Dist(eyes, aim) < SomeSteps;
		if (isSeen)
		{
			Person->LookAt(aim);
			UE_LOG(LogScreen, Warning, TEXT("There is no way nearer to %s: it is %s"), *name,
				*TellWay(*Person->Player->GetPawn(), aim));
		}
		return isSeen;
	}

	void FPresses::WarnOfCover(const FString& name) const
	{
		UE_LOG(LogScreen, Warning, TEXT("Something stands before %s: WalkTo finds a place to see it from"), *name);
	}

	FPresses::EResult FPresses::GoToPlace(const FBox& thing, const FString& name, bool isWalking)
	{
		if (isWalking && !Person->WalkTo(thing))
		{
			return IsStuck() ? EResult::Impossible : EResult::Later;
		}
		FVector aim;
		if (!Person->FindAim(thing, aim))
		{
			WarnOfCover(name);
		}
		Person->LookAt(aim);
		RestTime = UntilPreviewFollows;
		return EResult::Done;
	}

	bool FPresses::IsStuck()
	{
		constexpr float Patience = 8.f;
		constexpr double AFewSteps = 150.;
		const FVector place = Person->Player->GetPawn()->GetActorLocation();
		if (StuckTime == 0.f || FVector::Dist(place, StuckPlace) > AFewSteps)
		{
			StuckPlace = place;
			StuckTime = WaitTime;
		}
		return WaitTime - StuckTime > Patience;
	}

	void FPresses::GiveUp(const TArray<FString>& words) const
	{
		const FString name = JoinWords(words, 0, words.Num());
		if (StuckTime > 0.f)
		{
			// Some have died on the way.
			const APawn* const pawn = Person ? Person->Player->GetPawn() : nullptr;
			UE_LOG(LogScreen, Warning, TEXT("\"%s\" has found no way there%s"), *name,
				pawn && (Goal.IsValid() || GoalBox)
					? *(TEXT(": it is ") + TellWay(*pawn, Goal.IsValid() ? Goal->GetActorLocation() : GoalBox->GetCenter()))
					: TEXT(""));
			return;
		}
		FString reason;
		if (IsForThing(words) && !Goal.IsValid() && !GoalBox)
		{
			reason = TEXT(": nothing there has that name. \"Press\" alone tells what is near");
		}
		for (const FScreenLine& line : Told)
		{
			const int32 button = line.Text.Find(TEXT("[") + name);
			const int32 end = button == INDEX_NONE
								  ? INDEX_NONE
								  : line.Text.Find(TEXT("]"), ESearchCase::IgnoreCase, ESearchDir::FromStart, button);
			if (end != INDEX_NONE)
			{
				reason = FString::Printf(TEXT(". Is it \"%s\"?"), *line.Text.Mid(button + 1, end - button - 1));
			}
			else if (line.Window.StartsWith(TEXT("Popup")))
			{
				constexpr int32 MostToRead = 200;
				reason = FString::Printf(TEXT(": first answer %s"), *line.Text.Left(MostToRead));
			}
			else if (reason.IsEmpty() && line.Window.StartsWith(TEXT("Window_")) && HasLine())
			{
				reason = TEXT(" while there is a line to write in: \"Press Enter words\" takes them, \"Press Escape\" closes it");
			}
		}
		const FString forGun = reason.IsEmpty() ? FindForGun(words) : FString();
		reason = forGun.IsEmpty() ? reason : FString::Printf(TEXT(": \"Press N %s\" takes that into the build gun"), *forGun);
		UE_LOG(LogScreen, Warning, TEXT("Nobody can press \"%s\" at the moment%s"), *name,
			reason.IsEmpty() ? TEXT(". \"Press\" alone tells what is on the screen, and what is near") : *reason);
	}

	void FPresses::TellScreen()
	{
		const UQPBaseUI* const screen = GetScreen();
		TArray<FScreenLine> lines = screen ? ReadScreen(*screen) : TArray<FScreenLine>();
		// Machines count all the time. What somebody has written into a line beside a button is no counting.
		constexpr float Pause = 3.f;
		const bool isCounting = TellTime < Pause;
		for (FScreenLine& line : lines)
		{
			const FScreenLine* const before =
				Told.Contains(line) || !isCounting || line.Text.Contains(TEXT("] \""))
					? nullptr
					: Told.FindByPredicate([&line](const FScreenLine& old)
						  { return old.Window == line.Window && HasOnlyCounted(old.Text, line.Text); });
			line = before ? *before : line;
		}
		TellTime = isCounting ? TellTime : 0.f;
		for (const FScreenLine& line : lines)
		{
			const auto isSameWindow = [&line](const FScreenLine& other) { return other.Window == line.Window; };
			const auto tells = [&](const FScreenLine& other) { return isSameWindow(other) && !other.Text.IsEmpty(); };
			// Of a window without words, the name is all there is to tell.
			const bool isWorthIt =
				!line.Text.IsEmpty() || (!Told.ContainsByPredicate(isSameWindow) &&
											lines.FindByPredicate(isSameWindow) == &line && !lines.ContainsByPredicate(tells));
			UE_CLOG(isWorthIt && !Told.Contains(line), LogScreen, Display, TEXT("On the screen: %s%s%s"), *line.Window,
				line.Text.IsEmpty() ? TEXT("") : TEXT(": "), *line.Text);
		}
		for (const FScreenLine& old : Told)
		{
			const auto isSameWindow = [&old](const FScreenLine& line) { return line.Window == old.Window; };
			UE_CLOG(screen && !lines.ContainsByPredicate(isSameWindow) && Told.FindByPredicate(isSameWindow) == &old, LogScreen,
				Display, TEXT("No more on the screen: %s"), *old.Window);
		}
		Told = lines;
	}

	void FPresses::TellSurroundings() const
	{
		if (Person && Person->GetBody())
		{
			const FString places = Person->TellOfPlaces();
			const FString marks = Person->TellOfMarks();
			UE_LOG(LogScreen, Display, TEXT("Near: %s"), *Person->TellOfThings());
			UE_CLOG(!places.IsEmpty(), LogScreen, Display, TEXT("Places: %s"), *places);
			UE_CLOG(!marks.IsEmpty(), LogScreen, Display, TEXT("On the compass: %s"), *marks);
		}
	}

	FPresses Presses;
	const FAutoConsoleCommand PressCommand(TEXT("Press"),
		TEXT("Presses a button of the screen, or a key, by its name. Words behind a button are written into the line beside it "
			 "first, words behind a key into the line that it opens. \"Press Hold E 3\" holds it for three seconds, \"Press Wait "
			 "60\" waits a minute, \"Press Stop\" ends all of these at once, \"Press Turn 90 -20\" turns to the right and looks "
			 "20 degrees down, \"Press LookAt Iron Ore\" and \"Press WalkTo Iron Ore\" find the nearest one, and \"Press DriveTo "
			 "Truck Station\" does so in a truck. Without a name it tells what is on the screen, and what is near."),
		FConsoleCommandWithArgsDelegate::CreateLambda([](const TArray<FString>& words) { Presses.Add(words); }));
}
