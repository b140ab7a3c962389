#include "Customization/QPCustomizationRecipe.h"
#include "JoinedPlayers.h"
#include "ListListener.h"

namespace
{
	class Hotbars : public FJoinedPlayersTest
	{
	protected:
		Hotbars()
		{
			Folder.Write(TEXT("Hotbars.json"), R"({
				"Recipe_Wall": { "parent": "QPRecipe" },
				"Recipe_Floor": { "parent": "QPRecipe" },
				"Recipe_Paint": { "parent": "QPCustomizationRecipe" },
				"Emote_Wave": { "parent": "QPEmote" }
			})");
		}

		static UClass* Load(const TCHAR* name)
		{
			return LoadClass<UObject>(nullptr, *FString::Printf(TEXT("/Hotbars/%s.%s_C"), name, name));
		}
		static FString Describe(const UQPPlayerHotbar* hotbar)
		{
			return FString::JoinBy(hotbar->GetAllShortcuts(), TEXT(" "),
				[](const UQPHotbarShortcut* shortcut)
				{ return shortcut ? shortcut->DescribeShortcut().Replace(TEXT("/Hotbars/"), TEXT("")) : TEXT("-"); });
		}

		const FContentFolder Folder{TEXT("/Hotbars/")};
	};
}

TEST_F(Hotbars, HoldEverythingOnce)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	UQPPlayerHotbar* const hotbar = FindOnServer(TEXT("Ann"))->GetHotbarAtIndex(0);
	UQPPlayerHotbar* const copy = GetState(ann)->GetHotbarAtIndex(0);
	UListListener* const listener = NewObject<UListListener>(copy);
	listener->Listen(*copy);

	hotbar->SetRecipeShortcutAtIndex(0, Load(TEXT("Recipe_Floor")));
	hotbar->SetRecipeShortcutAtIndex(3, Load(TEXT("Recipe_Wall")));
	hotbar->SetRecipeShortcutAtIndex(5, Load(TEXT("Recipe_Wall")));
	hotbar->SetBlueprintAtIndex(1, TEXT("Tower"));
	hotbar->SetBlueprintAtIndex(2, TEXT("TOWER"));
	hotbar->SetFactoryCustomizationShortcutAtIndex(6, Load(TEXT("Recipe_Paint")));
	hotbar->SetEmoteAtIndex(0, Load(TEXT("Emote_Wave")));
	hotbar->SetRecipeShortcutAtIndex(100, Load(TEXT("Recipe_Wall")));
	Bench.Step(8);
	const FString all(TEXT("Emote 'Emote_Wave.Emote_Wave_C' - Blueprint 'TOWER' - - Recipe 'Recipe_Wall.Recipe_Wall_C' "
						   "CustomizationRecipe 'Recipe_Paint.Recipe_Paint_C' - - -"));
	EXPECT_EQ(all, Describe(hotbar));
	EXPECT_EQ(all, Describe(copy));
	EXPECT_EQ(TEXT("- - - - - - - - - -"), Describe(Bench.FindCopy(ben, hotbar)));
	EXPECT_EQ(TEXT(""), listener->Take());

	// As old saves hold it.
	UQPPlayerHotbar* const other = FindOnServer(TEXT("Ann"))->GetHotbarAtIndex(1);
	other->Internal_LoadFromLegacyData({hotbar->GetAllShortcuts()});
	EXPECT_EQ(all, Describe(other));

	// Choosing it again takes it out.
	hotbar->SetRecipeShortcutAtIndex(5, Load(TEXT("Recipe_Wall")));
	Bench.Step(8);
	EXPECT_EQ(TEXT("unbound5"), listener->Take());
	EXPECT_FALSE(copy->GetShortcutAtIndex(5));
}
