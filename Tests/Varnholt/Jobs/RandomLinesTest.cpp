// Players who type at random, and so do what no other test thinks of

#include "Math/RandomStream.h"
#include "TypingPlayers.h"

#include <cstdio>
#include <cstdlib>

namespace
{
	/** `Press` commands that players type one after the other. Random values replace the words in capitals. */
	const TArray<FString> Plans = {
		TEXT("N BUILDING;Turn ANGLE;Click;Turn ANGLE;Click;Q"),
		TEXT("N BUILDING;LookAt THING;Click;Turn ANGLE;Click;Q"),
		TEXT("N BUILDING;WalkTo THING;Click;Turn ANGLE;Click;Q"),
		TEXT("N BUILDING;Hold R 1;Turn ANGLE;Click;LookAt THING;Click;Q"),
		TEXT("WalkTo THING;E;Hold W + D 1;E;Close"),
		TEXT("F;LookAt BUILDING;Hold Click 2;F"),
		TEXT("Tab;Close"),
	};
	/** Contains the floor several times, because most pieces of a hall need one. */
	const TArray<FString> Buildings = {TEXT("Floor"), TEXT("Floor"), TEXT("Floor"), TEXT("Floor"), TEXT("Wall"),
		TEXT("Sliding Door"), TEXT("Stair"), TEXT("Ladder"), TEXT("Drafting Room"), TEXT("Slow Belt"), TEXT("Lift"),
		TEXT("Small Smelter"), TEXT("Small Container"), TEXT("Truck")};

	int32 GetSetting(const char* name, int32 usual)
	{
		const char* const text = std::getenv(name);
		return text ? std::atoi(text) : usual;
	}

	class RandomLines : public FTypingPlayersTest, FOutputDevice
	{
	protected:
		RandomLines() { GLog->AddOutputDevice(this); }
		~RandomLines() override { GLog->RemoveOutputDevice(this); }

		/** Removes the next command from the plan and returns it. Begins another plan if this one is empty. */
		FString TakeCommand(TArray<FString>& plan)
		{
			if (plan.IsEmpty())
			{
				Draw(Plans).ParseIntoArray(plan, TEXT(";"));
			}
			const FString angle = FString::Printf(TEXT("%d %d"), Random.RandRange(-90, 90), Random.RandRange(-20, 0));
			const FString command = plan[0]
										.Replace(TEXT("BUILDING"), *Draw(Buildings))
										.Replace(TEXT("THING"), *Draw(Things))
										.Replace(TEXT("ANGLE"), *angle);
			plan.RemoveAt(0);
			return command;
		}

	private:
		const FString& Draw(const TArray<FString>& values) const { return values[Random.RandHelper(values.Num())]; }
		/** Reads what the game tells the players. */
		void Serialize(const TCHAR* text, ELogVerbosity::Type, const FName& category) override
		{
			const FString line = category == TEXT("LogScreen") ? text : TEXT("");
			for (const TCHAR* const gap : {TEXT("()"), TEXT("  "), TEXT(" ;"), TEXT(" ,")})
			{
				EXPECT_FALSE(line.Contains(gap)) << "A name is missing: " << line;
			}
			const FString start = TEXT("Near: ");
			if (line.StartsWith(start))
			{
				line.Mid(start.Len()).ParseIntoArray(Things, TEXT("; "));
				for (FString& thing : Things)
				{
					thing = thing.Left(thing.Find(TEXT(" (")));
				}
			}
		}

		const FRandomStream Random{GetSetting("TYPING_SEED", 1)};
		/** Names of the things in the last list of `Press` */
		TArray<FString> Things = {TEXT("Drafting Room")};
	};
}

// For a long test, use TYPING_COMMANDS=20000. TYPING_SEED selects other commands.
TEST_F(RandomLines, DoNotEndTheGame)
{
	struct FTypist
	{
		const char* Name;
		const FNetMachine& Machine;
		FPressQueue Queue = {};
		TArray<FString> Plan = {};
		/** Seconds since the last command was typed */
		float Time = 0;
	};
	FTypist typists[] = {{"Ann", Ann}, {"Ben", Join(TEXT("Ben"))}};
	// The players stand between two drafting rooms.
	Build("Blueprints/Build_DraftingRoom", {22, 0});
	Build("Blueprints/Build_DraftingRoom", {-22, 0});
	Frame = 0.1f;
	// `Press` gives up a walk after 300 seconds.
	constexpr float Patience = 310;
	const int32 numCommands = GetSetting("TYPING_COMMANDS", 400);
	for (int32 numTyped = 0; numTyped < numCommands && !HasFailure();)
	{
		Bench.Step(1, Frame);
		for (FTypist& typist : typists)
		{
			const TGuardValue<UWorld*> world(GWorld, typist.Machine.GetWorld());
			typist.Machine.Do([&] { typist.Queue.Tick(Frame); });
			typist.Time += Frame;
			ASSERT_LT(typist.Time, Patience) << typist.Name << "'s last command does not end";
			if (typist.Queue.IsEmpty())
			{
				const FString command = TakeCommand(typist.Plan);
				// Shows what led to a crash. The standard output would lose the last lines.
				std::fprintf(stderr, "%s: Press %s\n", typist.Name, TCHAR_TO_UTF8(*command));
				TArray<FString> words;
				command.ParseIntoArray(words, TEXT(" "));
				typist.Machine.Do([&] { typist.Queue.Add(words); });
				typist.Machine.Do([&] { typist.Queue.Add({}); });
				typist.Time = 0;
				++numTyped;
			}
		}
	}
}
