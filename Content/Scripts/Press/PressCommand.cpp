// The console command `Press`, with which players without a screen play the game. PressQueue.h shows how it works.

#include "HAL/IConsoleManager.h"
#include "Misc/CoreGlobals.h"
#include "PressQueue.h"
#include "Tickable.h"

namespace
{
	/** Runs the `Press` commands of the console. */
	class FPressCommand : public FTickableGameObject
	{
	public:
		TStatId GetStatId() const override { RETURN_QUICK_DECLARE_CYCLE_STAT(FPressCommand, STATGROUP_Tickables); }
		bool IsTickable() const override { return Queue.IsUsed() || !IsRunningDedicatedServer(); }
		bool IsTickableWhenPaused() const override { return true; }
		void Tick(float deltaSeconds) override { Queue.Tick(deltaSeconds); }

		FPressQueue Queue;
	};

	FPressCommand Command;
	const FAutoConsoleCommand Registration(TEXT("Press"),
		TEXT("Lets you play with typed commands. \"Press\" lists what is on the screen and nearby. \"Press E\" presses a key, "
			 "and \"Press Take Iron Plate\" a button on the screen. \"Press Hold E 3\" holds a key for 3 seconds. \"Press "
			 "WalkTo Iron Ore\" walks to the nearest iron ore, \"Press LookAt Iron Ore\" only looks at it, and \"Press DriveTo "
			 "Truck Station\" drives there in a truck. \"Press Turn 90 -20\" turns 90 degrees to the right and looks 20 "
			 "degrees down. \"Press Wait 60\" waits for a minute. \"Press Stop\" cancels all waiting commands. Text after a "
			 "button or key is written into its text field: \"Press N Small Smelter\"."),
		FConsoleCommandWithArgsDelegate::CreateLambda([](const TArray<FString>& words) { Command.Queue.Add(words); }),
		ECVF_KeepQuotes);
}

void ExpectTravel()
{
	Command.Queue.ExpectTravel();
}

void GiveUpPressLines()
{
	Command.Queue.GiveUp();
}
