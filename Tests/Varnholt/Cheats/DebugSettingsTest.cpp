#include "Cheats/DebugSettings.h"
#include "Cheats/DebugMenu.h"
#include "Cheats/QPCheatManager.h"
#include "Cheats/QPDebugOverlayWidget.h"
#include "Content/ContentClassBuilder.h"
#include "Core/TestHooks.h"
#include "HAL/IConsoleManager.h"
#include "JoinedPlayers.h"
#include "Mangle.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "ScreenKeys.h"
#include "TemporaryFolder.h"
#include "TestWorld.h"

namespace
{
	/** Creates new settings, as after a restart of the program. */
	UDebugSettings& Start()
	{
		return *NewObject<UDebugSettings>();
	}
	FString GetPath()
	{
		return FPaths::ProjectSavedDir() / TEXT("DebugUI/Settings.data");
	}
}

TEST(DebugSettings, AreSavedAndLoaded)
{
	const FTemporarySavedDir saved;
	UDebugSettings& settings = Start();
	EXPECT_EQ(settings.GetString(TEXT("Name"), TEXT("nobody")), TEXT("nobody"));
	settings.SetBool(TEXT("A"), true);
	TArray<uint8> bytes;
	ASSERT_TRUE(FFileHelper::LoadFileToArray(bytes, *GetPath()));
	const TArray<uint8> layout = {0, 0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 'A', 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
	EXPECT_EQ(bytes, layout);

	settings.SetInt(TEXT("a"), int64(5) << 40);
	settings.SetFloat(TEXT("Speed_2"), 0.25f);
	settings.SetString(TEXT("Name"), TEXT("Zo\u00eb"));
	{
		UDebugSettings& later = Start();
		EXPECT_TRUE(later.GetBool(TEXT("a"), false));
		EXPECT_EQ(later.GetInt(TEXT("A"), 0), int64(5) << 40);
		EXPECT_EQ(later.GetFloat(TEXT("SPEED_2"), 0), 0.25f);
		EXPECT_EQ(later.GetFloat(TEXT("Speed_3"), 7), 7);
		EXPECT_EQ(later.GetString(TEXT("Name"), TEXT("")), TEXT("Zo\u00eb"));
		later.Remove(TEXT("A"));
		EXPECT_EQ(later.GetInt(TEXT("A"), 0), 0);
		EXPECT_EQ(Start().GetInt(TEXT("A"), 0), int64(5) << 40) << "nothing has been stored since";
	}

	// Other programs may write other numbers than 1 for "true".
	TArray<uint8> odd = layout;
	odd[14] = 2;
	odd.Last(3) = 0;
	FFileHelper::SaveArrayToFile(odd, *GetPath());
	EXPECT_TRUE(Start().GetBool(TEXT("A"), false));

	settings.Save();
	ASSERT_TRUE(FFileHelper::LoadFileToArray(bytes, *GetPath()));
	ReadMangled(bytes,
		[&](const TArray<uint8>& damaged)
		{
			FFileHelper::SaveArrayToFile(damaged, *GetPath());
			settings.Load();
		});
}

TEST(DebugMenu, CreatesTheMenuItemsThatContentDeclares)
{
	TArray<FString> told;
	const UFunction* const takesSwitch = UQPCheatManager::StaticClass()->FindFunctionByName(TEXT("NoCost"));
	const TSubclassOf<UDebugMenu> type =
		FContentClassBuilder(TEXT("/Test/Menu"), UDebugMenu::StaticClass())
			.AddFunction(TEXT("Foo"),
				MakeScriptBody([&told](UDebugMenu*, bool value) { told.Add(value ? TEXT("Foo on") : TEXT("Foo off")); }),
				takesSwitch)
			.Load();
	const FTemporarySavedDir saved;
	UDebugSettings& settings = Start();
	settings.SetBool(TEXT("Foo"), true);
	settings.SetBool(TEXT("Notes"), true);
	FTestWorld world;
	UDebugMenu& menu = *NewObject<UDebugMenu>(&world.GetGameInstance(), type);
	menu.Settings = &settings;
	FName out;

	menu.CheckBox(TEXT("Main"), TEXT("Foo"), false, true, out);
	EXPECT_EQ(out, FName(TEXT("Main")));
	menu.SubMenu(out, TEXT("More"), out);
	EXPECT_EQ(out, FName(TEXT("More")));
	menu.SubMenu(TEXT("Main"), TEXT("More"), out);
	EXPECT_EQ(menu.SubMenus.Num(), 1);
	EXPECT_EQ(menu.Menus[TEXT("Main")].Num(), 3);
	menu.Slider(TEXT("More"), TEXT("Whole"), 0, 9, true, 3, true, out);
	menu.ComboBox(TEXT("More"), TEXT("Choice"), TEXT("||B"), TEXT("B"), true, out);
	EXPECT_EQ(menu.Menus[TEXT("More")][1].Selection, TEXT(""));
	EXPECT_EQ(UDebugMenu::SplitChoices(TEXT("A||B")).Num(), 3);
	menu.ComboCVar(TEXT("More"), TEXT("Delay"), TEXT("QPTestManager.GameplayTestFinishDelay"),
		{{3, TEXT("three")}, {1, TEXT("one")}, {2, TEXT("two")}}, out);
	TArray<int32> values;
	menu.Menus[TEXT("More")][2].CVarChoices.GetKeys(values);
	EXPECT_EQ(values, (TArray<int32>{1, 2, 3}));

	const FLogCapture log;
	menu.CheckBox(TEXT("Empty"), TEXT("Slider"), true, false, out);
	menu.CheckCVar(TEXT("Empty"), TEXT("Missing"), TEXT("NoSuchVariable"), out);
	EXPECT_EQ(out, FName(TEXT("Empty")));
	EXPECT_TRUE(menu.Menus[TEXT("Empty")].IsEmpty());
	EXPECT_TRUE(log.Contains(TEXT("Invalid Menu Item Name: Slider")));
	EXPECT_TRUE(log.Contains(TEXT("Unable to find console variable NoSuchVariable for menu item Missing")));

	menu.ToggleWindow(TEXT("Main"), TEXT("Notes"), false, true, out);
	EXPECT_TRUE(menu.Windows[TEXT("Notes")].bOpen);
	menu.WindowText(TEXT("Notes"), TEXT("Hello"), FLinearColor::White, false, 0, out);
	menu.WindowKeyValue(TEXT("Notes"), TEXT("Key"), TEXT("Value"), out);
	menu.WindowText(TEXT("Nowhere"), TEXT("Hello"), FLinearColor::White, false, 0, out);
	menu.ClearWindow(TEXT("Notes"), out);
	EXPECT_TRUE(menu.Windows[TEXT("Notes")].Texts.IsEmpty());
	EXPECT_EQ(menu.Windows[TEXT("Notes")].KeyValues.Num(), 1);
	menu.Window(TEXT("Notes"), out);
	EXPECT_TRUE(menu.Windows[TEXT("Notes")].KeyValues.IsEmpty());
	EXPECT_FALSE(menu.Windows[TEXT("Notes")].bOpen);

	menu.InitCustomMenuItems();
	EXPECT_EQ(told, (TArray<FString>{TEXT("Foo on")}));
	EXPECT_TRUE(menu.Menus[TEXT("Main")][0].bValue);
	UnloadContent(TEXT("/Test/Menu"));
}

namespace
{
	using DebugMenuOnScreen = FJoinedPlayersTest;
}

TEST_F(DebugMenuOnScreen, CanBeUsedWithKeys)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const auto turn = [&](bool isOn)
	{
		IConsoleManager::Get().FindConsoleVariable(TEXT("DebugMenuActive"))->Set(isOn, ECVF_SetByConsole);
		ann.Do([] { IConsoleManager::Get().CallAllConsoleVariableSinks(); });
		Bench.Step(4);
	};
	turn(true);
	ASSERT_TRUE(Bench.StepUntil([&] { return ReadScreen(ann).Contains(TEXT("Speed 1")); })) << ReadScreen(ann);
	Bench.Step(3 * 32);
	EXPECT_TRUE(ReadScreen(ann).Contains(TEXT("Overlay off"))) << "it stays until somebody closes it";
	PressOnScreen(Bench, ann, TEXT("Overlay"));
	PressOnScreen(Bench, ann, TEXT("Less Speed"));
	EXPECT_TRUE(Bench.StepUntil([&] { return ReadScreen(ann).Contains(TEXT("Overlay on")); })) << ReadScreen(ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return ReadScreen(ann).Contains(TEXT("Speed 0.8")); })) << ReadScreen(ann);
	EXPECT_TRUE(Cast<UQPGameInstance>(&ann.GetGameInstance())->GetDebugOverlayWidget()->IsInViewport());
	turn(false);
	EXPECT_FALSE(ReadScreen(ann).Contains(TEXT("Less Speed")));
}
