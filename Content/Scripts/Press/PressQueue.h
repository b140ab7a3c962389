#pragma once

#include "Hands.h"
#include "PressLine.h"
#include "ScreenLog.h"
#include "Templates/UniquePtr.h"
#include "ThingSeeker.h"
#include "Travels.h"

/**
 * Runs the `Press` commands of a player one after the other.
 *
 * A command either presses keys and buttons (FHands) or finds objects and the way to them (FThingSeeker). After the first command, also
 * logs what changes on the screen (FScreenLog), and shows it in the player's terminal (FScreenText). Reasons.h explains why a command had
 * no effect.
 */
class SAMPLESCRIPTS_API FPressQueue
{
public:
	/** Has to be called in each frame. The local player of GWorld runs the commands. */
	void Tick(float deltaSeconds);

	/**
	 * Queues a `Press` command. Without arguments, it lists the screen and nearby objects. "Stop" cancels all commands immediately. Chat
	 * messages such as "Enter Hello" are sent immediately, except if they were pasted together with other commands.
	 */
	void Add(const TArray<FString>& words);
	void ExpectTravel() { Travels.Expect(); }
	/** Drops all waiting commands. */
	void GiveUp() { Drop(0); }
	/** Returns true after the first command. */
	bool IsUsed() const { return bIsUsed; }
	/** Returns true if all commands have been run or canceled. */
	bool IsEmpty() const { return Waiting.IsEmpty(); }

private:
	/** A verb with which a command can begin, such as "Wait" in "Press Wait 5". Other commands press a key or button. */
	struct FVerb
	{
		const TCHAR* Name;
		/** Runs the command with the words after the verb. Called in each frame until the command is done. */
		EPressResult (FPressQueue::*Do)(const TArray<FString>& words) = nullptr;
		/** Alternative to Do for commands that need the name of an object. */
		EPressResult (FThingSeeker::*Seek)(const FString& thing) = nullptr;
		/** True if a number has to follow, as in "Turn 90". Otherwise, the words name a button, as in "Turn off". */
		bool NeedsNumber = false;
	};
	/** Null if the line does not begin with a command. */
	static const FVerb* FindVerb(const TArray<FString>& words);
	static bool IsForThing(const TArray<FString>& words);
	/** Sends the text of "Enter TEXT". Returns false for other commands, and if the text is for a text field. */
	bool SendChat(const TArray<FString>& words) const;
	/** Returns true if "Enter TEXT" writes into a text field that is open or that LastAdded opens. Most fields are filled in other ways. */
	bool IsForField(const FString& text) const;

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
	/** The command that was added last, even if it is already done. */
	TArray<FString> LastAdded;
	/** Value of GFrameCounter when the last command was added. */
	uint64 LastFrame = 0;
	FTravels Travels;
	FPressClock Clock;
	FHands Hands{Clock};
	/** Null without a player, as in the main menu. */
	TUniquePtr<FThingSeeker> Seeker;
	FScreenLog Log;
	bool bIsUsed = false;
	/** True after the first tick with a command. */
	bool bHasLogged = false;
	/** True if the first command in Waiting had to wait. The terminal prints the command again when it starts. */
	bool bIsLate = false;
};
