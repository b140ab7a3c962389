#pragma once

#include "HAL/IConsoleManager.h"
#include "SamplePerson.h"
#include "Templates/UniquePtr.h"

/**
 * A round, in which a simulated player plays a part of the sample game. Controls the local player with keys and buttons only, and logs
 * what happens.
 *
 * Each round is a class in a file of its own, whose constructor adds the steps. No other code has to be changed:
 *
 *	class FWaterRound : public FSampleRound { ... };
 *	const TSampleRoundCommand<FWaterRound> PlayWater(TEXT("PlayWaterRound"), TEXT("Lets your character turn a valve, power a pump, and empty a tank. For one player at a time."));
 *
 * The console command with that name plays the round and then ends the program. Tests create rounds with `Make` and tick them themselves.
 */
class SAMPLESCRIPTS_API FSampleRound : public FSamplePerson
{
public:
	/** @param command   name of the console command, such as "PlayRound" */
	static TUniquePtr<FSampleRound> Make(const TCHAR* command, AQPPlayerController* player);
	virtual ~FSampleRound() = default;

	/** Has to be called once per frame. */
	void Tick(float deltaSeconds);
	bool IsOver() const { return NumDone == Steps.Num() || !Failure.IsEmpty(); }
	/** Returns why the round has failed. Empty if it has not. */
	const FString& GetFailure() const { return Failure; }
	int32 GetNumStepsDone() const { return NumDone; }
	/** Returns true if this player could not play the round, which is not an error. GetFailure returns the reason. */
	bool WasUseless() const { return bWasUseless; }

protected:
	explicit FSampleRound(AQPPlayerController* player);

	struct FStep
	{
		/** What the player does, such as "opens the container". Used in error messages, and in the log if Tell is not set. */
		const TCHAR* Name;
		/** Called in every frame until it returns true. */
		TFunction<bool()> Try;
		/** Returns a text for the log that contains more than the name. Called when the step is done. */
		TFunction<FString()> Tell = nullptr;
	};
	/** Steps in order. The base class has added the first one, which waits until the player is in the world. */
	TArray<FStep> Steps;

	/** Opens the nearest container within `reach` of the location. Returns true once it is open. */
	bool OpenSupplies(const FVector& place, double reach);
	/** Adds a step that empties the container which is open then. */
	void PlanTakingSupplies();
	/** Selects the recipe at the open workbench and holds the craft button while `isHeld`. Returns true once the button is released. */
	bool Craft(TSubclassOf<UQPRecipe> recipe, bool isHeld);
	/** Adds a step that crafts one portion of the item at the nearest workbench. Does nothing if the player has some already. */
	void PlanMaking(const TCHAR* recipe, TSubclassOf<UQPItemDescriptor> item);
	/** Adds a step that takes the item from the pockets into the hands. */
	void PlanTakingInHand(TSubclassOf<UQPItemDescriptor> item);
	/** Puts on an item or takes it into the hands. Returns true once it is in use. */
	bool Wear(TSubclassOf<UQPItemDescriptor> item);
	/** Puts an item in use back into the pockets. Returns true once it is there. */
	bool TakeOff(TSubclassOf<UQPItemDescriptor> item);
	/** Adds a step that switches to that hotbar, or to the next one. */
	void PlanTakingHotbar(int32 index = INDEX_NONE);
	/** Adds a step that plays a whole other round. */
	void PlanRound(const TCHAR* command);
	/** Has to be called in frames in which the player waits for others or for the server. The step may then take three times as long. */
	void BePatient() { TaskTime -= GetTaskStep() * 2 / 3; }
	/** Returns true on the first call in each step. */
	bool IsFirstTry();
	/** Ends the round because this player cannot play it. */
	void GiveUp(const FString& why)
	{
		Failure = why;
		bWasUseless = true;
	}
	/** Logs the text after the player's name, such as "waits for a guest". */
	void Say(const FString& what) const;

	/** Values that a step stores for later steps. */
	int32 Remembered = 0;
	FVector Place = FVector::ZeroVector;

private:
	int32 NumDone = 0;
	FString Failure;
	bool HasTried = false;
	bool bWasUseless = false;
};

/** Console command that plays a round and then ends the program. */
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
