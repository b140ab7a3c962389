// Players who type at random, and so do what no other test thinks of

#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Math/RandomStream.h"
#include "Misc/PlayerTerminal.h"
#include "Recipes/QPRecipeManager.h"
#include "TypingPlayers.h"

#include <cstdio>
#include <cstdlib>

namespace
{
	/** `Press` commands that players type one after the other. Words in capitals are replaced: see RandomPressCommands::TakeCommand(). */
	const TArray<FString> Plans = {
		// Most pieces of a hall need a floor.
		TEXT("N Floor;Turn ANGLE;Click;Turn ANGLE;Click;Q"),
		TEXT("N Floor;LookAt THING;Click;LookAt THING;Click;Q"),
		TEXT("N BUILDING;Turn ANGLE;Click;Turn ANGLE;Click;Q;WalkTo BUILDING;E;BUTTON;BUTTON;BUTTON;Close"),
		TEXT("N BUILDING;LookAt THING;Click;Turn ANGLE;Click;Q;WalkTo BUILDING;E;BUTTON;BUTTON;BUTTON;Close"),
		TEXT("N BUILDING;WalkTo THING;Click;Turn ANGLE;Click;Q"),
		TEXT("N BUILDING;WalkTo End of THING;Click;LookAt THING;Click;Q"),
		TEXT("N BUILDING;Hold R 1;Mouse Wheel Up 3;Turn ANGLE;Click;LookAt THING;Click;Q"),
		TEXT("F;LookAt THING;Hold Click 2;F"),
		TEXT("F;LookAt THING;Hold Left Control + Click 1;LookAt THING;Hold Left Control + Click 1;Hold Click 2;F"),
		TEXT("WalkTo THING;E;BUTTON;BUTTON;BUTTON;BUTTON;BUTTON;Close"),
		TEXT("WalkTo Drafting Room;E;BUTTON;Save as Kiln;BUTTON;Close;N Kiln;Turn ANGLE;Click;Q"),
		TEXT("N Truck;Turn ANGLE;Click;Q;WalkTo Trunk of Truck;E;BUTTON;BUTTON;Close"),
		TEXT("WalkTo Truck;E;R;BUTTON;BUTTON;Close;DriveTo THING;Hold W + D 2;E"),
		TEXT("N Station;Turn ANGLE;Click;N Track;WalkTo End of Station;Click;Turn ANGLE;Click;Q"),
		TEXT("N Engine Car;WalkTo Track;Click;N Goods Car;WalkTo End of Engine Car;Click;Q"),
		TEXT("WalkTo Engine Car;E;R;BUTTON;BUTTON;BUTTON;Close;Hold W 5;E"),
		TEXT("LookAt THING;Left Control + C;LookAt THING;Left Control + V"),
		TEXT("Tab;BUTTON;BUTTON;Close;Click;Hold R 1;Right Mouse Button"),
		TEXT("KEY;BUTTON;BUTTON;BUTTON;Close"),
		TEXT("Turn ANGLE;Hold W 2"),
		TEXT("WalkTo THING;Hold E 3"),
		TEXT("Escape;Respawn;Okay;Wait 2;E"),
		TEXT("Enter TEXT"),
	};
	const TArray<FString> Texts = {TEXT("7"), TEXT("-7"), TEXT("2.5"), TEXT("1e30"), TEXT("99999999999"), TEXT("Kiln"),
		TEXT("%s%n"), TEXT("{0} <b>"), TEXT("\"Über\" ../\\"), FString::Printf(TEXT("%0300d"), 7)};

	int32 GetSetting(const char* name, int32 usual)
	{
		const char* const text = std::getenv(name);
		return text ? std::atoi(text) : usual;
	}

	/** Two players, one of whom hosts the game. The test reads their terminals. */
	class RandomPressCommands : public FTypingPlayersTest, FOutputDevice, IPlayerTerminal
	{
	protected:
		RandomPressCommands() : FTypingPlayersTest(TEXT("FlatGround"), EHost::Playing) { GLog->AddOutputDevice(this); }
		~RandomPressCommands() override { GLog->RemoveOutputDevice(this); }

		/** Lets the players type this number of commands. */
		void Type(int32 numCommands)
		{
			constexpr float LongFrame = 0.1f;
			// `Press` gives up a walk after 300 seconds.
			constexpr float Patience = 310;
			while (numCommands > 0 && !HasFailure())
			{
				Bench.Step(1, LongFrame);
				for (FTypist& typist : Typists)
				{
					const TGuardValue<UWorld*> world(GWorld, typist.Machine.GetWorld());
					typist.Machine.Do([&] { typist.Queue.Tick(LongFrame); });
					typist.Time += LongFrame;
					ASSERT_LT(typist.Time, Patience) << typist.Name << "'s last command does not end";
					if (typist.Queue.IsEmpty())
					{
						const FString command = TakeCommand(typist.Plan, typist.Machine);
						// Shows what led to a crash. The standard output would lose the last lines.
						std::fprintf(stderr, "%s: Press %s\n", typist.Name, TCHAR_TO_UTF8(*command));
						TArray<FString> words;
						command.ParseIntoArray(words, TEXT(" "));
						typist.Machine.Do([&] { typist.Queue.Add(words); });
						typist.Machine.Do([&] { typist.Queue.Add({}); });
						typist.Time = 0;
						--numCommands;
					}
				}
			}
		}

	private:
		struct FTypist
		{
			const char* Name;
			const FNetMachine& Machine;
			FPressQueue Queue = {};
			TArray<FString> Plan = {};
			/** Seconds since the last command was typed */
			float Time = 0;
		};

		/** Removes the next command from the plan and returns it. Begins another plan if this one is empty. */
		FString TakeCommand(TArray<FString>& plan, const FNetMachine& player)
		{
			if (plan.IsEmpty() && GetController(player) && GetController(player)->GetIsPhotoMode())
			{
				return TEXT("P");
			}
			if (plan.IsEmpty())
			{
				// All commands of a plan are for the same kind of building.
				Draw(Plans)
					.Replace(TEXT("BUILDING"), *DrawBuilding(player), ESearchCase::CaseSensitive)
					.ParseIntoArray(plan, TEXT(";"));
				GiveItem(player);
			}
			FString command = plan[0];
			plan.RemoveAt(0);
			const TPair<const TCHAR*, FString> replacements[] = {{TEXT("BUTTON"), DrawButton(player)},
				{TEXT("THING"), Draw(Things)}, {TEXT("KEY"), Draw(Keys)}, {TEXT("TEXT"), Draw(Texts)},
				{TEXT("ANGLE"), FString::Printf(TEXT("%d %d"), Random.RandRange(-90, 90), Random.RandRange(-20, 0))}};
			for (const auto& [word, replacement] : replacements)
			{
				command = command.Replace(word, *replacement, ESearchCase::CaseSensitive);
			}
			return command;
		}
		const FString& Draw(const TArray<FString>& values) const { return values[Random.RandHelper(values.Num())]; }
		/** Returns a building or paint that the player can choose. */
		FString DrawBuilding(const FNetMachine& player) const
		{
			TArray<TSubclassOf<UQPRecipe>> recipes;
			TArray<TSubclassOf<UQPCustomizationRecipe>> paints;
			if (const AQPCharacterPlayer* const body = GetBody(player); body && body->GetBuildGun())
			{
				body->GetBuildGun()->GetAvailableRecipes(recipes, paints);
			}
			TArray<FString> names = {TEXT("Floor")};
			for (const TSubclassOf<UQPRecipe>& recipe : recipes)
			{
				names.Add(UQPRecipe::GetRecipeName(recipe).ToString());
			}
			for (const TSubclassOf<UQPCustomizationRecipe>& paint : paints)
			{
				names.Add(UQPItemDescriptor::GetItemName(UQPCustomizationRecipe::GetCustomizationDescriptor(paint)).ToString());
			}
			return Draw(names);
		}
		/** Returns a button, an option of a choice, or a text field with a text, that the player sees on the screen. */
		FString DrawButton(const FNetMachine& player) const
		{
			// These can end the game for a guest, or change keys that the plans need.
			static const TArray<FString> Unwanted = {TEXT("Leave"), TEXT("Players"), TEXT("Administer"), TEXT("Options")};
			const UQPBaseUI* const screen = GetBaseUI(player);
			TArray<FString> names;
			for (const UWidget* const control : screen ? FindControls(*screen) : TArray<UWidget*>())
			{
				FString name = GetControlName(*control);
				const USampleChoice* const choice = Cast<USampleChoice>(control);
				if (Unwanted.Contains(name) || (choice && choice->GetOptionCount() == 0))
				{
					continue;
				}
				if (choice)
				{
					name += TEXT(" ") + choice->GetOptionAtIndex(Random.RandHelper(choice->GetOptionCount()));
				}
				else if (control->IsA<UEditableText>())
				{
					// A text field without a name belongs to the button before it.
					name = (name.StartsWith(TEXT("Sample")) && !names.IsEmpty() ? names.Pop() : name) + TEXT(" TEXT");
				}
				names.Add(name);
			}
			return Draw(names.IsEmpty() ? Keys : names);
		}
		/** Puts materials, equipment or ammunition into the player's inventory. */
		void GiveItem(const FNetMachine& player) const
		{
			const AQPCharacterPlayer* const body = &player == &Bench.Server ? GetBody(player) : FindBodyOnServer(Bench, player);
			const TArray<TSubclassOf<UQPRecipe>> recipes = AQPRecipeManager::Get(Bench.Server)
															   ->GetAllRecipes()
															   .FilterByPredicate(
																   [](const TSubclassOf<UQPRecipe>& recipe) {
																	   return !UQPRecipe::GetProducts(recipe).IsEmpty() &&
																			  !AQPBuildable::GetBuildableClassFromRecipe(recipe);
																   });
			if (body)
			{
				const TSubclassOf<UQPRecipe>& recipe = recipes[Random.RandHelper(recipes.Num())];
				body->GetInventory()->AddStack(FInventoryStack(5, UQPRecipe::GetProducts(recipe)[0].ItemClass));
			}
		}
		void Show(const FString& heading, const FString& text) override
		{
			Check(text);
			if (heading == TEXT("Near"))
			{
				Things = ReadNames(text, TEXT(" ("));
			}
			else if (heading == TEXT("Keys") && !text.Contains(TEXT("\"Press\" lists")))
			{
				Keys = ReadNames(text, TEXT(": "));
			}
		}
		void Serialize(const TCHAR* text, ELogVerbosity::Type, const FName& category) override
		{
			if (category == TEXT("LogScreen") && !FScopedLogOnly::IsActive())
			{
				Check(text);
			}
		}
		/** Finds texts that are not meant for players, and gaps where a name is missing. */
		static void Check(const FString& text)
		{
			// A game in the inventory draws its board in several lines.
			if (text.Contains(TEXT("\n")))
			{
				return;
			}
			for (const TCHAR* const mistake : {TEXT("()"), TEXT("  "), TEXT(" ;"), TEXT(" ,"), TEXT(";;"), TEXT(",,"), TEXT("_C"),
					 TEXT("Default__"), TEXT("Build_"), TEXT("Desc_"), TEXT("nan "), TEXT("inf ")})
			{
				EXPECT_FALSE(text.Contains(mistake, ESearchCase::CaseSensitive)) << "\"" << FString(mistake) << "\" in: " << text;
			}
		}
		/** Returns the names in a list such as "Floor 2 (5 m ahead); Wall (8 m ahead)". */
		static TArray<FString> ReadNames(const FString& list, const TCHAR* end)
		{
			TArray<FString> names;
			list.ParseIntoArray(names, TEXT("; "));
			for (FString& name : names)
			{
				name.Split(end, &name, nullptr);
			}
			return names;
		}

		const FRandomStream Random{GetSetting("TYPING_SEED", 1)};
		FTypist Typists[2] = {{"Host", Bench.Server}, {"Ann", Ann}};
		/** Names that `Press` has listed last */
		TArray<FString> Things = {TEXT("Drafting Room")};
		TArray<FString> Keys = {TEXT("Tab")};
	};
}

// For a long test, use TYPING_COMMANDS=20000. TYPING_SEED selects other commands.
TEST_F(RandomPressCommands, DoNotCrashTheGame)
{
	// The players stand between two drafting rooms.
	Build("Blueprints/Build_DraftingRoom", {22, 0});
	Build("Blueprints/Build_DraftingRoom", {-22, 0});
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoFuel(true);
	const int32 half = GetSetting("TYPING_COMMANDS", 400) / 2;
	Type(half);
	if (!HasFailure())
	{
		SaveAndLoad();
		Type(half);
	}
}

TEST_F(RandomPressCommands, StillTurnThePlayerAfterAHugeNumber)
{
	Play({{"Turn 100000000000000000000"}});
	const FRotator before = GetController(Ann)->GetControlRotation();
	Play({{"Turn 90"}});
	EXPECT_FALSE(GetController(Ann)->GetControlRotation().Equals(before, 1));
}
