#pragma once

#include "HAL/IConsoleManager.h"
#include "SamplePerson.h"
#include "Templates/UniquePtr.h"

/**
 * Lets the player at this machine go once through a part of the sample game by itself: it walks, looks, and presses keys and the
 * buttons of windows. What no key or button does, it does not do either. The log tells what happens.
 *
 * Each round is a class in a file of its own, whose constructor adds the steps; nothing else has to know it:
 *
 *	class FWaterRound : public FSampleRound { ... };
 *	const TSampleRoundCommand<FWaterRound> PlayWater(TEXT("PlayWaterRound"), TEXT("What it tries."));
 *
 * The console starts it by that name, and then the program ends with it; tests take it from `Make` and tick it themselves.
 */
class SAMPLESCRIPTS_API FSampleRound : public FSamplePerson
{
public:
	/** @param command   as on the console: "PlayRound" */
	static TUniquePtr<FSampleRound> Make(const TCHAR* command, AQPPlayerController* player);
	virtual ~FSampleRound() = default;

	/** Once a frame. */
	void Tick(float deltaSeconds);
	bool IsOver() const { return NumDone == Steps.Num() || !Failure.IsEmpty(); }
	/** What did not happen; empty while all goes well. */
	const FString& GetFailure() const { return Failure; }
	int32 GetNumStepsDone() const { return NumDone; }
	/** There was nothing to do in it for this player: the failure tells why. */
	bool WasUseless() const { return bWasUseless; }

protected:
	explicit FSampleRound(AQPPlayerController* player);

	struct FStep
	{
		/** "open the container" */
		const TCHAR* Wish;
		/** In every frame, until it answers true. */
		TFunction<bool()> Try;
		/** What to say about it then. */
		TFunction<FString()> Tell;
	};
	/** The first one, into the world, is there already. */
	TArray<FStep> Steps;

	/** The nearest container that stands so near to that place. True once it is open. */
	bool OpenSupplies(const FVector& place, double reach);
	/** Out of the container that is open by then. */
	void PlanTakingSupplies();
	/** Chooses it at the bench that is open, and holds the button for as long as asked. True once it is let go. */
	bool Craft(TSubclassOf<UQPRecipe> recipe, bool isHeld);
	/** One of it, or what the recipe gives at once, at the nearest bench. */
	void PlanMaking(const TCHAR* recipe, TSubclassOf<UQPItemDescriptor> item);
	/** Out of the pockets. What was in the hand goes there. */
	void PlanTakingInHand(TSubclassOf<UQPItemDescriptor> item);
	/** The same for any place of the body. True once it is in use there. */
	bool Wear(TSubclassOf<UQPItemDescriptor> item);
	/** Back into the pockets. True once it is there. */
	bool TakeOff(TSubclassOf<UQPItemDescriptor> item);
	/** Turns their wheel until it is that one, or to the next. */
	void PlanTakingHotbar(int32 index = INDEX_NONE);
	/** All of another round, in the place of one step. */
	void PlanRound(const TCHAR* command);
	/** In a frame in which others are at work, or the server, and the player can only wait: the step may take three times as long. */
	void BePatient() { TaskTime -= GetTaskStep() * 2 / 3; }
	/** True once in each step. */
	bool IsFirstTry();
	/** Ends the round, as there is nothing to do in it for this player. */
	void GiveUp(const FString& why)
	{
		Failure = why;
		bWasUseless = true;
	}
	/** The log tells it with the player's name: "waits for a guest". */
	void Say(const FString& what) const;

	/** What a step remembers for later ones. */
	int32 Remembered = 0;
	FVector Place = FVector::ZeroVector;

private:
	int32 NumDone = 0;
	FString Failure;
	bool HasTried = false;
	bool bWasUseless = false;
};

/** A command of the console that starts a round, and ends the game after it. */
class SAMPLESCRIPTS_API FSampleRoundCommand : FAutoConsoleCommand
{
public:
	using FMake = TUniquePtr<FSampleRound> (*)(AQPPlayerController*);

protected:
	FSampleRoundCommand(const TCHAR* name, const TCHAR* help, FMake make);
};

template <typename T>
class TSampleRoundCommand : FSampleRoundCommand
{
public:
	TSampleRoundCommand(const TCHAR* name, const TCHAR* help)
		: FSampleRoundCommand(
			  name, help, [](AQPPlayerController* player) -> TUniquePtr<FSampleRound> { return MakeUnique<T>(player); })
	{
	}
};
