#include "HAL/IConsoleManager.h"
#include "Interface/QPTreeNavigationHelper.h"
#include "WidgetBench.h"

// Keys and gamepad move the focus on the screen

namespace
{
	class Navigation : public FWidgetsTest
	{
	protected:
		/** Presses a navigation key. Returns the index of the focused widget in Widgets. */
		int32 Go(const FKey& key)
		{
			Keys.Tap(key);
			return Widgets.IndexOfByPredicate([](const UWidget* widget) { return widget->HasKeyboardFocus(); });
		}

		TArray<UWidget*> Widgets;
	};
}

TEST_F(Navigation, MovesTheFocusThroughAGrid)
{
	// Places of the buttons:
	// 0 1 2
	// 3   4
	// 5 5 5
	Widgets = {AddButton(0, 0), AddButton(20, 0), AddButton(40, 0), AddButton(0, 20), AddButton(40, 20), AddButton(0, 40, 50)};
	UQPGridNavigationHelper* const grid = Make<UQPGridNavigationHelper>();
	Box->AddChild(grid);
	grid->mKeepColumn = true;
	grid->mOnNavigateBorder.AddDynamic(Listener, &UWidgetListener::HearBorder);
	grid->SetupNavigation(Widgets);
	Widgets[0]->SetKeyboardFocus();
	const struct
	{
		FKey Key;
		int32 Next;
	} steps[] = {{EKeys::Right, 1}, {EKeys::Gamepad_DPad_Right, 2}, {EKeys::Gamepad_LeftStick_Down, 4}, {EKeys::Left, 3},
		{EKeys::Right, 4}, {EKeys::Down, 5}, {EKeys::Up, 4}, {EKeys::Up, 2}, {EKeys::Up, 2}};
	for (const auto& step : steps)
	{
		EXPECT_EQ(Go(step.Key), step.Next) << step.Key.ToString();
	}
	EXPECT_EQ(TakeHeard(), TEXT("border 2, "));

	// A click selects a new column.
	Go(EKeys::Down);
	Go(EKeys::Down);
	Keys.Click(Widgets[3]->GetCachedWidget());
	Widgets[5]->SetKeyboardFocus();
	EXPECT_EQ(Go(EKeys::Up), 3);
	Widgets[0]->SetVisibility(ESlateVisibility::Collapsed);
	EXPECT_EQ(Go(EKeys::Up), 1) << "what is hidden is passed over";
	EXPECT_EQ(grid->FindNextGridWidget(Widgets[2], EUINavigation::Left), Widgets[1]);
}

TEST_F(Navigation, MovesTheFocusThroughATree)
{
	// Places of the buttons:
	//     1 2
	// 0
	//        3       4
	Widgets = {AddButton(0, 50), AddButton(60, 10), AddButton(90, 10), AddButton(80, 100), AddButton(190, 100)};
	UQPTreeNavigationHelper* const tree = Make<UQPTreeNavigationHelper>();
	Box->AddChild(tree);
	tree->mOnNavigateBorder.AddDynamic(Listener, &UWidgetListener::HearBorder);
	tree->SetupNavigation(Widgets);
	Widgets[0]->SetKeyboardFocus();
	const struct
	{
		FKey Key;
		int32 Next;
	} steps[] = {{EKeys::Left, 0}, {EKeys::Right, 1}, {EKeys::Right, 2}, {EKeys::Down, 3}, {EKeys::Gamepad_DPad_Right, 4},
		{EKeys::Left, 3}, {EKeys::Up, 2}};
	for (const auto& step : steps)
	{
		EXPECT_EQ(Go(step.Key), step.Next) << step.Key.ToString();
	}
	EXPECT_EQ(TakeHeard(), TEXT("border 0, "));

	// One button is 100 away straight ahead, the other 80 to the side. With a higher closeness factor, the nearer one is chosen.
	Widgets = {AddButton(0, 0), AddButton(100, 0), AddButton(56, 56)};
	tree->SetupNavigation(Widgets);
	IConsoleVariable* const closeness = IConsoleManager::Get().FindConsoleVariable(TEXT("UI.TreeNavigationClosenessFactor"));
	for (const bool isNearer : {false, true})
	{
		closeness->Set(isNearer ? 5.f : 1.5f);
		Widgets[0]->SetKeyboardFocus();
		EXPECT_EQ(Go(EKeys::Right), isNearer ? 2 : 1);
	}
	closeness->Set(1.5f);
}
