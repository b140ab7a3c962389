// Buttons, keys and the mouse for whoever has no screen, and what stands on it.

#include "Character/QPCharacterPlayer.h"
#include "Character/QPUseableInterface.h"
#include "BuildGun/QPBuildGun.h"
#include "Directions.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/WorldSettings.h"
#include "GunState.h"
#include "HAL/IConsoleManager.h"
#include "Hearing.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUDBase.h"
#include "Interface/QPInteractWidget.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreGlobals.h"
#include "Misc/Optional.h"
#include "NamedThings.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "Pressed.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPFreightWagon.h"
#include "SamplePerson.h"
#include "SampleSearchWindow.h"
#include "SampleSight.h"
#include "SampleTruckWay.h"
#include "ScreenReader.h"
#include "Templates/UniquePtr.h"
#include "ThingNames.h"
#include "Tickable.h"
#include "Troubles.h"
#include "Vehicles/QPBuildableDockingStation.h"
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

	/**
	 * As somebody at the screen would: one after the other, and each as soon as it can be done. From the first one on, the log tells what
	 * changes on the screen.
	 */
	class FPresses : public FTickableGameObject
	{
	public:
		TStatId GetStatId() const override { RETURN_QUICK_DECLARE_CYCLE_STAT(FPresses, STATGROUP_Tickables); }
		bool IsTickable() const override { return bIsUsed || !IsRunningDedicatedServer(); }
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
			Impossible,
			/** It has led to nothing, and the log says why. */
			Failed
		};

		/** What is no button, and does something else than to press. */
		struct FVerb
		{
			const TCHAR* Name;
			/** In every frame until it is done, with all words of the line. */
			EResult (FPresses::*Do)(const TArray<FString>& words);
			/** Without one behind it, it is the name of a button that is yet to come. */
			bool NeedsNumber = false;
			bool IsForThing = false;
		};
		/** Null when the line begins with none. */
		static const FVerb* FindVerb(const TArray<FString>& words);
		static bool IsForThing(const TArray<FString>& words);

		/** Tells whoever has typed nothing yet what to do next, and how to see more. */
		void Invite();
		void Stop();
		/** On to the next one. */
		void Finish();
		/** The lines behind one that has failed would do something else now: a click takes down the wrong thing. */
		void GiveUpRest();
		/** Nothing else hangs on it: what is to be taken or put may be gone already, and what is to be closed. */
		static bool IsHarmless(const TArray<FString>& words);
		/** What only tells something goes as soon as there is more to do. Questions stay. True if there was such a message. */
		bool CloseMessage(const TArray<FString>& words);
		EResult Do(const TArray<FString>& words);
		EResult Wait(const TArray<FString>& words);
		EResult Turn(const TArray<FString>& words);
		EResult LookAt(const TArray<FString>& words);
		EResult WalkTo(const TArray<FString>& words);
		EResult DriveTo(const TArray<FString>& words);
		EResult Press(const TArray<FString>& words);
		/** "Left Control + C": all but the last are held meanwhile. */
		EResult PressTogether(const TArray<FString>& words);
		EResult Hold(const TArray<FString>& words);
		/** Why it does nothing at the moment. Empty when it does something. */
		FString TellWhyVain(const FPressed& pressed, bool isHeld) const;
		/** The same for the use key: it takes one thing, and the eyes stay where it lay. */
		FString TellWhyNothingIsUsed(const AQPCharacterPlayer& body) const;
		/** The gun is out, and somebody asks for a building as if it were a button. */
		bool IsForGun(const TArray<FString>& words) const;
		/** Of the building, drawing or paint that the words may mean. */
		FString FindForGun(const TArray<FString>& words) const;
		/** False while there is nothing of that name, or a question wants an answer first. */
		bool FindGoal(const FString& name, bool isWalking);
		bool HasGoal() const { return Line.Goal.IsValid() || Line.GoalBox || Line.End; }
		/** Whoever has gone on since means something else. */
		bool IsNearWayEnd() const;
		FVector GetGoalPlace() const;
		/** On foot or at the wheel. */
		EResult GoTo(const FString& name);
		EResult WalkToThing(const AActor& thing, const FString& name);
		/** At what has no actor. */
		EResult LookAtPlace(const FString& name);
		EResult GoOn() { return IsStuck() ? EResult::Impossible : EResult::Later; }
		/** Where it is in full view some steps ahead, one can at least build there, or take it down. */
		bool StopBefore(const AActor& thing, const FString& name) const;
		EResult TellOfCover(const FString& name) const;
		/** Has walked for a while, and is still there. */
		bool IsStuck();
		/** True while the player jumps over a belt. */
		bool Leap();
		void TellScreen();
		void TellSurroundings() const;
		void GiveUp(const TArray<FString>& words) const;
		/**
		 * What the screen knows of the thing that somebody wanted to choose, pay or reset: another button for it, or what is said of it without
		 * one: "Later, in tier 2: Railways, Trucks". Or where there is such trouble, if not here. Empty for nothing.
		 */
		FString TellWhyNoButton(const FString& thing) const;
		/** "Press {PlayerActions_Use}", with the key that the player has for it. */
		FString NameKeys(const TCHAR* text) const;

		static constexpr float LongestWay = 120.f;
		/** Of the build gun, after a look elsewhere. Until then a click means what was there before. */
		static constexpr float UntilPreviewFollows = 0.3f;

		/** What the first of the waiting lines has come to. */
		struct FLine
		{
			float Time = 0.f;
			/** That of the player at the screen, however fast the game goes. */
			float RealTime = 0.f;
			/** What is held down for a while, or for the sake of another key. */
			TArray<FPressed> Held;
			/** For the line that comes with what was pressed. */
			FString WaitingWords;
			bool IsWritten = false;

			/** Where the player goes or looks: a thing, all of what has no actor, or the end of a track or the like. */
			TWeakObjectPtr<const AActor> Goal;
			TOptional<FBox> GoalBox;
			TOptional<FVector> End;
			bool IsForTrunk = false;
			/** The time from which on it is in view. */
			TOptional<float> SeenSince;
			/** There is such a thing, and nothing to join at it. */
			bool IsWithoutEnd = false;
			/** Where the player was on the way there, and since when they have come to no other place. */
			TArray<FVector> PassedPlaces;
			TOptional<float> StuckSince;
			/** Over belts that shut them in. */
			int32 NumLeaps = 0;
			TOptional<float> LeapSince;
		};
		FLine Line;
		TArray<TArray<FString>> Waiting;
		/** Until the hands have done what a key began: a gun comes out, or goes away. */
		float RestTime = 0.f;
		TUniquePtr<FSamplePerson> Person;
		/** Where the player walked last. It may have no actor. */
		TWeakObjectPtr<const AActor> WayEnd;
		FBox WayBox = FBox(ForceInit);
		/** By what name, without its number, and from where those were counted. */
		FString WayKind;
		FVector WayStart = FVector::ZeroVector;
		/** Where the player stood when they last read what is near. */
		TOptional<FVector> ListedFrom;

		TArray<FScreenLine> Told;
		/** Since numbers that go on and on were told. */
		float TellTime = 0.f;
		FHearing Ears;
		float ListenTime = 0.f;
		bool bIsUsed = false;
	};

	const FPresses::FVerb* FPresses::FindVerb(const TArray<FString>& words)
	{
		static const FVerb Verbs[] = {{TEXT("Hold"), &FPresses::Hold}, {TEXT("Wait"), &FPresses::Wait, true},
			{TEXT("Turn"), &FPresses::Turn, true}, {TEXT("LookAt"), &FPresses::LookAt, false, true},
			{TEXT("WalkTo"), &FPresses::WalkTo, false, true}, {TEXT("DriveTo"), &FPresses::DriveTo, false, true}};
		for (const FVerb& verb : Verbs)
		{
			if (!words.IsEmpty() && words[0].Equals(verb.Name, ESearchCase::IgnoreCase))
			{
				return !verb.NeedsNumber || (words.Num() > 1 && words[1].IsNumeric()) ? &verb : nullptr;
			}
		}
		return nullptr;
	}

	bool FPresses::IsForThing(const TArray<FString>& words)
	{
		const FVerb* const verb = FindVerb(words);
		return verb && verb->IsForThing && words.Num() > 1;
	}

	void FPresses::Tick(float deltaSeconds)
	{
		if (!bIsUsed)
		{
			Invite();
			return;
		}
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
			const EResult result = Do(Waiting[0]);
			Line.Time += deltaSeconds;
			Line.RealTime += GWorld ? GWorld->DeltaRealTimeSeconds : deltaSeconds;
			const bool isOver = (result == EResult::Impossible &&
									(Line.Time > Patience || Line.StuckSince || Line.IsWithoutEnd || IsForGun(Waiting[0]))) ||
								(HasGoal() && result == EResult::Later && Line.Time > LongestWay);
			if (isOver)
			{
				GiveUp(Waiting[0]);
			}
			if ((isOver && !IsHarmless(Waiting[0])) || result == EResult::Failed)
			{
				GiveUpRest();
			}
			if (isOver || result == EResult::Failed || result == EResult::Done)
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

	void FPresses::Finish()
	{
		for (const FPressed& each : Line.Held)
		{
			each.Hold(false);
		}
		Line = {};
		if (Person && Person->GetBody())
		{
			Person->StartOver();
		}
	}

	void FPresses::Invite()
	{
		constexpr float Pause = 1.f;
		TellTime += GWorld ? GWorld->DeltaRealTimeSeconds : 0.f;
		const UQPBaseUI* const screen = TellTime > Pause ? GetScreen() : nullptr;
		TellTime = TellTime > Pause ? 0.f : TellTime;
		for (const FScreenLine& line : screen ? ReadScreen(*screen) : TArray<FScreenLine>())
		{
			if (line.Window == TEXT("Display_Goal") && !line.Text.IsEmpty() && !Told.Contains(line))
			{
				UE_CLOG(Told.IsEmpty(), LogScreen, Display,
					TEXT("What to do next stands here. \"Press\" tells all else that is on the screen, and what is near"));
				UE_LOG(LogScreen, Display, TEXT("On the screen: %s: %s"), *line.Window, *line.Text);
				Told = {line};
			}
		}
	}

	void FPresses::Stop()
	{
		Waiting.Empty();
		Finish();
	}

	void FPresses::GiveUpRest()
	{
		if (Waiting.Num() > 1)
		{
			constexpr int32 MostToRead = 200;
			TArray<FString> lines;
			for (int32 index = 1; index < Waiting.Num(); ++index)
			{
				lines.Add(JoinWords(Waiting[index], 0, Waiting[index].Num()));
			}
			UE_LOG(LogScreen, Warning, TEXT("Left out what came behind it (%d): %s"), lines.Num(),
				*FString::Join(lines, TEXT(", ")).Left(MostToRead));
			Waiting.SetNum(1);
		}
	}

	bool FPresses::IsHarmless(const TArray<FString>& words)
	{
		const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
		const auto begins = [&words](const TCHAR* verb)
		{ return !words.IsEmpty() && words[0].Equals(verb, ESearchCase::IgnoreCase); };
		return begins(TEXT("Okay")) ||
			   (screen && screen->HasActiveInteractWidget() && (begins(TEXT("Take")) || begins(TEXT("Put"))));
	}

	bool FPresses::CloseMessage(const TArray<FString>& words)
	{
		const UQPBaseUI* const screen = GetScreen();
		const FVerb* const verb = FindVerb(words);
		if (!screen || !HasMessage(*screen) || (verb && verb->Do == &FPresses::Wait))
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
			// What it lists counts from here, also after the next steps.
			WayKind.Empty();
			const AQPCharacterPlayer* const reader = Person ? Person->GetBody() : nullptr;
			ListedFrom = reader ? reader->GetActorLocation() : TOptional<FVector>();
			return EResult::Done;
		}
		if (Line.WaitingWords.IsEmpty() && Line.Held.IsEmpty() && CloseMessage(words))
		{
			constexpr float UntilItIsGone = 0.3f;
			RestTime = UntilItIsGone;
			return EResult::Later;
		}
		// "Hold Rifle", "Turn off", "Wait at 1" and "Drive itself" stand on buttons.
		if (FPressed(words).IsOnScreen())
		{
			return Press(words);
		}
		const FVerb* const verb = FindVerb(words);
		return verb ? (this->*verb->Do)(words) : words.Contains(TEXT("+")) ? PressTogether(words) : Press(words);
	}

	FPresses::EResult FPresses::Wait(const TArray<FString>& words)
	{
		return Line.Time < FCString::Atof(*words[1]) ? EResult::Later : EResult::Done;
	}

	FPresses::EResult FPresses::Turn(const TArray<FString>& words)
	{
		if (!Person)
		{
			return EResult::Impossible;
		}
		FRotator view = Person->GetView();
		view.Yaw += FCString::Atod(*words[1]);
		view.Pitch = words.Num() > 2 ? FCString::Atod(*words[2]) : view.Pitch;
		Person->TurnTo(view);
		RestTime = UntilPreviewFollows;
		return EResult::Done;
	}

	FPresses::EResult FPresses::Press(const TArray<FString>& words)
	{
		constexpr float UntilHandsAreReady = 0.5f;
		constexpr float UntilLineOpens = 2.f;
		if (Line.IsWritten)
		{
			// "You know no building called so": the hands still have what they had before.
			const UQPBaseUI* const screen = GetScreen();
			return screen && HasMessage(*screen)    ? EResult::Failed
				   : Line.Time < UntilHandsAreReady ? EResult::Later
													: EResult::Done;
		}
		if (!Line.WaitingWords.IsEmpty())
		{
			if (!HasLine())
			{
				UE_CLOG(Line.Time > UntilLineOpens, LogScreen, Warning,
					TEXT("\"%s\" was pressed, but nothing came to write \"%s\" into"),
					*JoinWords(words, 0, words.Num()).LeftChop(Line.WaitingWords.Len() + 1), *Line.WaitingWords);
				return Line.Time > UntilLineOpens ? EResult::Failed : EResult::Later;
			}
			TypeOnScreen(Line.WaitingWords);
			const FPressed enter({TEXT("Enter")});
			enter.Hold(true);
			enter.Hold(false);
			Line.IsWritten = true;
			Line.Time = 0.f;
			return EResult::Later;
		}
		const FPressed pressed(words);
		if (!pressed.IsValid())
		{
			const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
			const bool isClosed =
				words[0].Equals(TEXT("Close"), ESearchCase::IgnoreCase) && screen && !screen->HasActiveInteractWidget();
			UE_CLOG(isClosed, LogScreen, Display, TEXT("No window is open"));
			return isClosed ? EResult::Done : EResult::Impossible;
		}
		// For a moment, the key that closed a window opens no menu.
		constexpr float LongestMoment = 2.f;
		const AQPCharacterPlayer* const body = Person ? Person->GetBody() : nullptr;
		if (pressed.GetKey() == EKeys::Escape && body && body->HasJustClosedMenu() && Line.Time < LongestMoment)
		{
			return EResult::Later;
		}
		// Another window's line takes no names of buildings.
		const bool isForOtherLine =
			pressed.IsKey() && pressed.GetKey() != EKeys::Enter && !pressed.GetRest().IsEmpty() && !pressed.OpensLine();
		const FString vain = isForOtherLine
								 ? TEXT("A window with a line of its own is open: \"Press Enter words\" writes into that, and "
										"\"Press Escape\" closes it")
								 : TellWhyVain(pressed, false);
		if (!vain.IsEmpty() && Line.Time < UntilPreviewFollows)
		{
			return EResult::Later;
		}
		if (isForOtherLine)
		{
			UE_LOG(LogScreen, Warning, TEXT("%s"), *vain);
			return EResult::Failed;
		}
		UE_CLOG(!vain.IsEmpty(), LogScreen, Warning, TEXT("%s"), *vain);
		const bool opensLine = pressed.OpensLine();
		const bool isWritten = opensLine || pressed.Write();
		pressed.Hold(true);
		pressed.Hold(false);
		if (opensLine)
		{
			Line.WaitingWords = pressed.GetRest();
			Line.Time = 0.f;
			return EResult::Later;
		}
		RestTime = pressed.IsKey() ? UntilHandsAreReady : 0.f;
		return vain.IsEmpty() && isWritten ? EResult::Done : EResult::Failed;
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
		if (Line.Held.IsEmpty())
		{
			Line.Time = 0.f;
			Line.Held = TArray<FPressed>(keys.GetData(), keys.Num() - 1);
			for (const FPressed& key : Line.Held)
			{
				key.Hold(true);
			}
		}
		if (Line.Time < UntilItIsHeard)
		{
			return EResult::Later;
		}
		// Two keys only count as one when both are down in the same frame.
		constexpr float Moment = 0.1f;
		if (Line.Held.Num() < keys.Num())
		{
			keys.Last().Hold(true);
			Line.Held.Add(keys.Last());
		}
		return Line.Time < UntilItIsHeard + Moment ? EResult::Later : EResult::Done;
	}

	FPresses::EResult FPresses::Hold(const TArray<FString>& words)
	{
		const bool hasTime = words.Num() > 2 && words.Last().IsNumeric();
		if (Line.Held.IsEmpty())
		{
			const TArray<FString> names(words.GetData() + 1, words.Num() - (hasTime ? 2 : 1));
			const FPressed pressed(names);
			// Whoever drives round a bend holds two.
			const TArray<FPressed> keys = names.Contains(TEXT("+")) ? FindKeys(names)
										  : pressed.IsValid()       ? TArray<FPressed>{pressed}
																	: TArray<FPressed>();
			if (keys.IsEmpty())
			{
				return EResult::Impossible;
			}
			for (const FPressed& each : keys)
			{
				const FString vain = TellWhyVain(each, true);
				if (!vain.IsEmpty())
				{
					UE_CLOG(Line.Time >= UntilPreviewFollows, LogScreen, Warning, TEXT("%s"), *vain);
					return Line.Time < UntilPreviewFollows ? EResult::Later : EResult::Failed;
				}
			}
			Line.Held = keys;
			Line.Time = 0.f;
			Line.RealTime = 0.f;
			for (const FPressed& each : Line.Held)
			{
				each.Hold(true);
			}
		}
		// The build gun takes no heed of how fast the game goes.
		const bool isForGun = Line.Held[0].GetKey() == EKeys::LeftMouseButton && Person && Person->GetBody() &&
							  Person->GetBody()->IsBuildGunEquipped();
		if ((isForGun ? Line.RealTime : Line.Time) < (hasTime ? FCString::Atof(*words.Last()) : 1.f))
		{
			return EResult::Later;
		}
		return EResult::Done;
	}

	FString FPresses::TellWhyVain(const FPressed& pressed, bool isHeld) const
	{
		const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
		const AQPCharacterPlayer* const body = Person ? Cast<AQPCharacterPlayer>(Person->Player->GetPawn()) : nullptr;
		if (!screen || !pressed.IsKey())
		{
			return FString();
		}
		if (screen->HasActiveInteractWidget())
		{
			const TArray<UQPInteractWidget*> windows = screen->GetInteractWidgetStack();
			const bool isOfWindow =
				!windows.IsEmpty() && windows.Last()->GetActiveKeybindings().ContainsByPredicate(
										  [&pressed](const FQPKeybinding& key) { return key.Key == pressed.GetKey(); });
			const bool isForFeet =
				TArray<FKey>{EKeys::W, EKeys::A, EKeys::S, EKeys::D, EKeys::SpaceBar}.Contains(pressed.GetKey());
			return isForFeet && !isOfWindow ? TEXT("A window has the keys: \"Press Escape\" closes it") : TEXT("");
		}
		if (pressed.GetKey() == EKeys::LeftMouseButton && body && body->IsBuildGunEquipped())
		{
			const FString reason = TellWhyClickFails(*body->GetBuildGun(), isHeld);
			return reason.IsEmpty() ? reason : TEXT("The click does nothing: ") + reason;
		}
		FKey use;
		TArray<FKey> heldWith;
		const bool isForHands =
			body && body->IsAliveAndWell() && body->CanInteractWithEnvironment() &&
			UQPInputLibrary::GetCurrentMappingForAction(Person->Player.Get(), TEXT("PlayerActions_Use"), use, heldWith) &&
			pressed.GetKey() == use;
		return isForHands ? TellWhyNothingIsUsed(*body) : FString();
	}

	FString FPresses::TellWhyNothingIsUsed(const AQPCharacterPlayer& body) const
	{
		if (body.IsBuildGunEquipped())
		{
			return TEXT("The hands are full: nothing can be used while the build gun is out");
		}
		if (IsValid(body.GetBestUsableActor()))
		{
			return FString();
		}
		const AActor* const end = WayEnd.Get();
		const bool isShutByTrain = end && (end->IsA<AQPBuildableTrainPlatform>() || end->IsA<AQPFreightWagon>()) &&
								   IsNearWayEnd() && !IQPUseableInterface::Execute_IsUseable(end);
		if (isShutByTrain)
		{
			return GetThingName(*end) + TEXT(" stays shut while a train is docked there");
		}
		const FString name = FNamedThings(*Person->Player).FindUseAhead();
		return name.IsEmpty()
				   ? FString(TEXT("There is nothing to use: \"Press LookAt\" and a name turn the eyes to the next thing"))
				   : FString::Printf(TEXT("%s is out of reach: \"Press WalkTo %s\" goes there"), *name, *name);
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

	bool FPresses::FindGoal(const FString& name, bool isWalking)
	{
		const AQPCharacterPlayer* const body = Person ? Person->GetBody() : nullptr;
		// On the way there, others become the nearest one.
		if (body && !HasGoal())
		{
			// Whoever has gone to the second one goes on calling it that, or means it without a number.
			const FString kind = FNamedThings::GetKind(name);
			const bool isSameKind = kind.Equals(WayKind, ESearchCase::IgnoreCase) && IsNearWayEnd();
			const FVector here = body->GetActorLocation();
			constexpr double UntilOthersAreNear = 10000.;
			const bool isOfList = ListedFrom && FVector::Dist(*ListedFrom, here) < UntilOthersAreNear;
			const FVector countedFrom = isSameKind ? WayStart : isOfList ? *ListedFrom : here;
			const FNamedThings things(*Person->Player, countedFrom);
			const bool isThatOne =
				!isWalking && isSameKind && kind == name && WayEnd.IsValid() && !GetThingName(*WayEnd).IsEmpty();
			const AActor* const trunk = isWalking ? things.FindWithTrunk(name) : nullptr;
			Line.IsForTrunk = trunk != nullptr;
			FNamedThings::FThing thing;
			FVector end;
			if (isThatOne || trunk)
			{
				Line.Goal = isThatOne ? WayEnd.Get() : trunk;
			}
			else if (things.Find(name, thing))
			{
				Line.Goal = thing.Actor;
				Line.GoalBox = thing.Actor ? TOptional<FBox>() : TOptional<FBox>(thing.Box);
			}
			else if (things.FindEnd(name, Person->GetPreview(), end))
			{
				Line.End = end;
			}
			Line.IsWithoutEnd = !HasGoal() && things.IsWithoutEnd(name);
			if (isWalking && HasGoal())
			{
				WayEnd = Line.Goal;
				WayBox = Line.Goal.IsValid() ? GetThingBox(*Line.Goal)
						 : Line.GoalBox      ? *Line.GoalBox
											 : FBox(*Line.End, *Line.End);
				WayKind = kind;
				WayStart = countedFrom;
			}
		}
		// Only an answer takes it away.
		const bool isAsked =
			Told.ContainsByPredicate([](const FScreenLine& line) { return line.Window.StartsWith(TEXT("Popup")); });
		return body && HasGoal() && !isAsked;
	}

	bool FPresses::IsNearWayEnd() const
	{
		constexpr double AFewSteps = 1000.;
		return WayBox.IsValid &&
			   WayBox.ComputeSquaredDistanceToPoint(Person->Player->GetPawn()->GetActorLocation()) < AFewSteps * AFewSteps;
	}

	FVector FPresses::GetGoalPlace() const
	{
		return Line.Goal.IsValid() ? Line.Goal->GetActorLocation() : Line.GoalBox ? Line.GoalBox->GetCenter() : *Line.End;
	}

	FString FPresses::NameKeys(const TCHAR* text) const
	{
		return UQPInputLibrary::FormatStringWithInputActionNames(
			Person ? Person->Player.Get() : nullptr, FText::FromString(text), false)
			.ToString();
	}

	FPresses::EResult FPresses::WalkTo(const TArray<FString>& words)
	{
		const APawn* const pawn = Person ? Person->Player->GetPawn() : nullptr;
		if (pawn && pawn != Person->GetBody() && !pawn->IsA<AQPWheeledVehicle>())
		{
			UE_LOG(LogScreen, Warning, TEXT("%s"),
				*NameKeys(TEXT("Nobody walks about in a seat: \"Press {Vehicle_LeaveVehicle}\" gets out")));
			return EResult::Failed;
		}
		return GoTo(JoinWords(words, 1, words.Num()));
	}

	FPresses::EResult FPresses::DriveTo(const TArray<FString>& words)
	{
		const APawn* const pawn = Person ? Person->Player->GetPawn() : nullptr;
		if (pawn && !pawn->IsA<AQPWheeledVehicle>())
		{
			UE_LOG(LogScreen, Warning, TEXT("%s"),
				*NameKeys(
					pawn == Person->GetBody()
						? TEXT("Nobody drives on foot: \"Press WalkTo Truck\" and \"Press {PlayerActions_Use}\" take a seat")
					: pawn->IsA<AQPRailroadVehicle>()
						? TEXT("A train goes where its track leads: \"Press Hold {Train_Throttle} 10\" drives, \"Press Hold "
							   "{Train_Brake} 10\" brakes or goes back, and \"Press {Train_Menu}\" lists its stops, between "
							   "which it can drive itself")
						: TEXT("Nobody can steer this: \"Press {Vehicle_LeaveVehicle}\" gets out")));
			return EResult::Failed;
		}
		const FString name = JoinWords(words, 1, words.Num());
		const AQPWheeledVehicle* const truck = Cast<AQPWheeledVehicle>(pawn);
		if (truck && !truck->HasFuel())
		{
			UE_LOG(LogScreen, Warning, TEXT("%s"),
				*NameKeys(
					TEXT("The tank is empty: \"Press {Vehicle_LeaveVehicle}\" gets out, \"Press WalkTo Trunk of Truck\" and "
						 "\"Press {PlayerActions_Use}\" open it, and \"Refuel with\" fills it. \"Put\" only loads the truck")));
			return EResult::Failed;
		}
		const EResult result = GoTo(name);
		constexpr double SomeSteps = 2000.;
		if (result == EResult::Impossible && Line.StuckSince && HasGoal() && !Cast<AQPBuildableDockingStation>(Line.Goal.Get()) &&
			FVector::Dist2D(GetGoalPlace(), pawn->GetActorLocation()) < SomeSteps)
		{
			UE_LOG(LogScreen, Warning, TEXT("There is no way nearer to %s: it is %s"), *name, *TellWay(*pawn, GetGoalPlace()));
			return EResult::Done;
		}
		UE_CLOG(result == EResult::Done, LogScreen, Display, TEXT("Arrived: %s is %s"), *name, *TellWay(*pawn, GetGoalPlace()));
		return result;
	}

	FPresses::EResult FPresses::GoTo(const FString& name)
	{
		if (!FindGoal(name, true))
		{
			return EResult::Impossible;
		}
		if (Leap())
		{
			return EResult::Later;
		}
		const AActor* const thing = Line.Goal.Get();
		if (Person->Player->GetPawn()->IsA<AQPWheeledVehicle>())
		{
			const FBox box = Line.GoalBox ? *Line.GoalBox : FBox(GetGoalPlace(), GetGoalPlace());
			return (thing ? Person->DriveTo(*thing) : Person->DriveTo(box)) ? EResult::Done : GoOn();
		}
		if (thing)
		{
			return WalkToThing(*thing, name);
		}
		const bool isThere = Line.End ? Person->WalkToSee(*Line.End) : Person->WalkTo(*Line.GoalBox);
		return isThere ? LookAtPlace(name) : GoOn();
	}

	// The eyes move with the head, which stops a little after the feet, and some things are thin: the second look is better than the
	// first.
	constexpr float UntilItIsSeen = 0.3f;

	FPresses::EResult FPresses::WalkToThing(const AActor& thing, const FString& name)
	{
		// Friends and wires are nothing to use: it is enough to stand there.
		const bool isUsable = thing.Implements<UQPUseableInterface>() && IQPUseableInterface::Execute_IsUseable(&thing);
		if (Person->WalkTo(&thing, Line.IsForTrunk) && (!isUsable || Person->Sees(&thing)))
		{
			Line.SeenSince = Line.SeenSince ? Line.SeenSince : Line.Time;
			return Line.Time - *Line.SeenSince > UntilItIsSeen ? EResult::Done : EResult::Later;
		}
		Line.SeenSince.Reset();
		return !IsStuck() ? EResult::Later : StopBefore(thing, name) ? EResult::Done : EResult::Impossible;
	}

	FPresses::EResult FPresses::LookAt(const TArray<FString>& words)
	{
		const FString name = JoinWords(words, 1, words.Num());
		if (!FindGoal(name, false))
		{
			return EResult::Impossible;
		}
		if (!Line.Goal.IsValid())
		{
			return LookAtPlace(name);
		}
		FVector eyes;
		FRotator view;
		Person->Player->GetPlayerViewPoint(eyes, view);
		FVector aim;
		const bool isSeen = Person->GetSight().FindAim(*Line.Goal, aim);
		Person->TurnTo((aim - eyes).Rotation());
		if (Line.Time <= UntilItIsSeen)
		{
			return EResult::Later;
		}
		return isSeen ? EResult::Done : TellOfCover(name);
	}

	FPresses::EResult FPresses::LookAtPlace(const FString& name)
	{
		FVector aim = GetGoalPlace();
		const bool isSeen = Line.End ? Person->SeesEnd(aim) : Person->GetSight().FindAim(*Line.GoalBox, aim);
		Person->LookAt(aim);
		RestTime = UntilPreviewFollows;
		return isSeen ? EResult::Done : TellOfCover(name);
	}

	bool FPresses::StopBefore(const AActor& thing, const FString& name) const
	{
		constexpr double SomeSteps = 600.;
		FVector eyes;
		FRotator view;
		Person->Player->GetPlayerViewPoint(eyes, view);
		FVector aim;
		const bool isSeen = Person->GetSight().FindAim(thing, aim) && FVector::Dist(eyes, aim) < SomeSteps;
		if (isSeen)
		{
			Person->LookAt(aim);
			UE_LOG(LogScreen, Warning, TEXT("There is no way nearer to %s: it is %s"), *name,
				*TellWay(*Person->Player->GetPawn(), aim));
		}
		return isSeen;
	}

	FPresses::EResult FPresses::TellOfCover(const FString& name) const
	{
		UE_LOG(LogScreen, Warning, TEXT("Something stands before %s: WalkTo finds a place to see it from"), *name);
		return EResult::Failed;
	}

	bool FPresses::IsStuck()
	{
		constexpr float Patience = 8.f;
		constexpr double AFewSteps = 150.;
		const APawn* const pawn = Person->Player->GetPawn();
		const FVector place = pawn->GetActorLocation();
		const auto isHere = [&place](const FVector& passed) { return FVector::Dist(place, passed) < AFewSteps; };
		if (!Line.PassedPlaces.ContainsByPredicate(isHere))
		{
			// Who looks for a way to and fro gets nowhere. But trucks that back out take the same way once more.
			if (pawn != Person->GetBody())
			{
				Line.PassedPlaces.Empty();
			}
			Line.PassedPlaces.Add(place);
			Line.StuckSince = Line.Time;
		}
		constexpr int32 MostLeaps = 3;
		const bool isStuck = Line.Time - *Line.StuckSince > Patience;
		if (isStuck && pawn == Person->GetBody() && Line.NumLeaps < MostLeaps && Person->TurnToBelt(GetGoalPlace()))
		{
			++Line.NumLeaps;
			Line.LeapSince = Line.Time;
			Line.PassedPlaces.Empty();
			return false;
		}
		return isStuck;
	}

	bool FPresses::Leap()
	{
		constexpr float UntilOnTheOtherSide = 1.5f;
		if (!Line.LeapSince)
		{
			return false;
		}
		const bool isLeaping = Line.Time - *Line.LeapSince < UntilOnTheOtherSide;
		Person->Hold(EKeys::W, isLeaping);
		Person->Hold(EKeys::SpaceBar, isLeaping);
		if (!isLeaping)
		{
			Line.LeapSince.Reset();
		}
		return isLeaping;
	}

	/** What a button of the line does with that thing: "Make Plate Frame" for "Plate Frame". Empty for none. */
	FString FindButtonFor(const FString& line, const FString& thing)
	{
		TArray<FString> parts;
		line.ParseIntoArray(parts, TEXT("["));
		for (const FString& part : parts)
		{
			int32 end = INDEX_NONE;
			const FString caption = part.FindChar(']', end) ? part.Left(end) : FString();
			const FString name = caption.Left(caption.FindChar(':', end) ? end : caption.Len());
			// What can be taken is there already.
			if (name.EndsWith(TEXT(" ") + thing) && !name.StartsWith(TEXT("Take ")))
			{
				return name;
			}
		}
		return FString();
	}

	FString FPresses::TellWhyNoButton(const FString& thing) const
	{
		FString above;
		for (const FScreenLine& line : Told)
		{
			const FString text = line.Text.Replace(TEXT(" [Close]"), TEXT(""));
			const FString other = line.Window.StartsWith(TEXT("Window_")) ? FindButtonFor(text, thing) : FString();
			if (!other.IsEmpty())
			{
				return FString::Printf(
					TEXT(". Is it \"%s\"?%s%s"), *other, above.IsEmpty() ? TEXT("") : TEXT(" The window also says "), *above);
			}
			if (line.Window.StartsWith(TEXT("Window_")) && !text.Contains(TEXT("[")))
			{
				if (text.Contains(thing))
				{
					return TEXT(": the window says ") + text;
				}
				above = text;
			}
		}
		for (const FTrouble& trouble : FindTroubles(*GWorld, {}))
		{
			const AActor* const place = trouble.Place.Get();
			if (place && Person && Person->Player->GetPawn() && trouble.Text.Contains(thing))
			{
				return FString::Printf(TEXT(", at least not here. %s: it is %s"), *trouble.Text,
					*TellWay(*Person->Player->GetPawn(), place->GetActorLocation()));
			}
		}
		return FString();
	}

	void FPresses::GiveUp(const TArray<FString>& words) const
	{
		const FString name = JoinWords(words, 0, words.Num());
		if (Line.StuckSince)
		{
			// Some have died on the way.
			const APawn* const pawn = Person ? Person->Player->GetPawn() : nullptr;
			const bool isInHaste = pawn && pawn->GetWorld()->GetWorldSettings()->GetEffectiveTimeDilation() > 1.f;
			const bool isShutIn = pawn && pawn->IsA<AQPWheeledVehicle>() && Person->IsShutIn();
			const AQPBuildableDockingStation* const station =
				pawn && pawn->IsA<AQPWheeledVehicle>() ? Cast<AQPBuildableDockingStation>(Line.Goal.Get()) : nullptr;
			const FString obstacle = station ? TellWhatShutsDock(*station) : FString();
			const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(pawn);
			const bool isInWater = body && body->GetCharacterMovement()->IsSwimming();
			UE_LOG(LogScreen, Warning, TEXT("\"%s\" has found no way there%s%s%s%s%s"), *name,
				pawn && HasGoal() ? *(TEXT(": it is ") + TellWay(*pawn, GetGoalPlace())) : TEXT(""),
				isInWater ? TEXT(". One leaves the water where its shore is flat, maybe at the far side") : TEXT(""),
				isShutIn ? TEXT(". The truck is shut in: take down what stands right beside it") : TEXT(""),
				obstacle.IsEmpty() ? TEXT("") : *(TEXT(". ") + obstacle),
				isInHaste ? TEXT(". Walk and drive with \"slomo 1\"") : TEXT(""));
			return;
		}
		FString reason;
		if (Line.IsWithoutEnd)
		{
			reason = TEXT(": belts, pipes and tracks have ends, and machines where those are joined. This has none");
		}
		else if (IsForThing(words) && !HasGoal())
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
		reason = !forGun.IsEmpty()                     ? FString::Printf(TEXT(": \"Press %s %s\" takes that into the build gun"),
															 *NameKeys(TEXT("{PlayerActions_ToggleQuickSearch}")), *forGun)
				 : reason.IsEmpty() && words.Num() > 1 ? TellWhyNoButton(JoinWords(words, 1, words.Num()))
													   : reason;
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
			const FNamedThings things(*Person->Player);
			const FString places = things.TellOfPlaces();
			const FString marks = things.TellOfMarks();
			UE_LOG(LogScreen, Display, TEXT("Near: %s"), *things.Tell());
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
