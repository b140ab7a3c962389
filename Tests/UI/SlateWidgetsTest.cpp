#include "Fonts/FontMeasure.h"
#include "Framework/Application/AnalogCursor.h"
#include "Framework/Application/SlateApplication.h"
#include "Styling/AppStyle.h"
#include "TestScreen.h"
#include "TestWorld.h"
#include "Widgets/Input/IVirtualKeyboardEntry.h"
#include "Widgets/Input/SComboButton.h"
#include "Widgets/Input/SEditableTextBox.h"
#include "Widgets/SBoxPanel.h"
#include "Widgets/SWindow.h"
#include "Widgets/Text/STextBlock.h"
#include "Widgets/Views/STreeView.h"

#include <gtest/gtest.h>

namespace
{
	using FItem = TSharedPtr<FString>;

	class SlateWidgets : public testing::Test
	{
	protected:
		/** Shows a widget and gives it the focus. */
		void Show(const TSharedRef<SWidget>& widget)
		{
			Window = SNew(SWindow)[widget];
			FSlateApplication::Get().SetKeyboardFocus(widget);
			World.Step();
		}
		void Hear(const FString& what) { Heard += (Heard.IsEmpty() ? TEXT("") : TEXT(", ")) + what; }
		FString TakeHeard() { return Exchange(Heard, FString()); }

		TSharedRef<ITableRow> MakeRow(FItem item, const TSharedRef<STableViewBase>& table)
		{
			Hear(TEXT("row ") + *item);
			return SNew(STableRow<FItem>, table)[SNew(STextBlock).Text(FText::FromString(*item))];
		}
		void HearSelection(FItem item, ESelectInfo::Type how)
		{
			const TCHAR* const names[] = {TEXT(" by key"), TEXT(" by navigation"), TEXT(" by mouse"), TEXT(" by code")};
			Hear((item ? *item : TEXT("nothing")) + names[how]);
		}
		auto GetRowMaker()
		{
			return SListView<FItem>::FOnGenerateRow::CreateLambda(
				[this](FItem item, const TSharedRef<STableViewBase>& table) { return MakeRow(item, table); });
		}
		auto GetListener()
		{
			return SListView<FItem>::FOnSelectionChanged::CreateLambda(
				[this](FItem item, ESelectInfo::Type how) { HearSelection(item, how); });
		}

		FTestScreen Screen;
		FTestWorld World;
		TSharedPtr<SWindow> Window;
		TArray<FItem> Items = {MakeShared<FString>(TEXT("A")), MakeShared<FString>(TEXT("B")), MakeShared<FString>(TEXT("C"))};
		FString Heard;
	};
}

TEST_F(SlateWidgets, TextBoxReportsTypedAndCommittedText)
{
	const TSharedRef<SEditableTextBox> box =
		SNew(SEditableTextBox)
			.OnTextChanged_Lambda([this](const FText& text) { Hear(TEXT("=") + text.ToString()); })
			.OnTextCommitted_Lambda([this](const FText& text, ETextCommit::Type how)
				{ Hear((how == ETextCommit::OnEnter ? TEXT("enter ") : TEXT("left ")) + text.ToString()); })
			.OnKeyDownHandler_Lambda([](const FGeometry&, const FKeyEvent& event)
				{ return event.GetKey() == EKeys::Home ? FReply::Handled() : FReply::Unhandled(); });
	Show(SNew(SVerticalBox) + SVerticalBox::Slot().AutoHeight()[box] + SVerticalBox::Slot()[SNew(SButton)]);
	FSlateApplication::Get().SetKeyboardFocus(box);
	EXPECT_TRUE(Screen.Tap(EKeys::W));
	EXPECT_TRUE(Screen.Tap(EKeys::Home));
	EXPECT_FALSE(Screen.Tap(EKeys::Escape));
	Screen.Type(TEXT("ab"));
	Screen.Tap(EKeys::BackSpace);
	Screen.Tap(EKeys::Enter);
	box->SelectAllText();
	Screen.Type(TEXT("c"));
	EXPECT_EQ(TakeHeard(), TEXT("=a, =ab, =a, enter a, =c"));
	Screen.Type(u"\U0001F600");
	Screen.Tap(EKeys::BackSpace);
	EXPECT_EQ(box->GetText().ToString(), TEXT("c"));
	TakeHeard();
	box->SetText(FText::FromString(TEXT("c")));
	box->SetText(FText());
	FSlateApplication::Get().ClearUserFocus(0);
	EXPECT_EQ(TakeHeard(), TEXT("=, left "));
}

TEST_F(SlateWidgets, ListViewReportsHowItemsWereSelected)
{
	const TSharedRef<SListView<FItem>> list =
		SNew(SListView<FItem>).ListItemsSource(&Items).OnGenerateRow(GetRowMaker()).OnSelectionChanged(GetListener());
	EXPECT_FALSE(list->WidgetFromItem(Items[0]));
	Show(list);
	EXPECT_EQ(TakeHeard(), TEXT("row A, row B, row C"));
	const TSharedPtr<ITableRow> row = list->WidgetFromItem(Items[1]);

	list->SetSelection(Items[0]);
	Screen.Tap(EKeys::Down);
	Screen.Tap(EKeys::Enter);
	Screen.Click(list->WidgetFromItem(Items[1])->AsWidget());
	list->ClearSelection();
	list->ClearSelection();
	EXPECT_EQ(TakeHeard(), TEXT("A by code, B by navigation, B by key, B by mouse, nothing by code"));

	// A refresh keeps the rows of the remaining items, and creates only the new one.
	Items.RemoveAt(0);
	Items.Add(MakeShared<FString>(TEXT("D")));
	list->RequestListRefresh();
	EXPECT_TRUE(list->IsPendingRefresh());
	World.Step();
	EXPECT_EQ(TakeHeard(), TEXT("row D"));
	EXPECT_EQ(list->WidgetFromItem(Items[0]), row);
}

TEST_F(SlateWidgets, ListNavigationSkipsHiddenRows)
{
	Items.Empty();
	for (int32 index = 0; index < 30; ++index)
	{
		Items.Add(MakeShared<FString>(FString::FromInt(index)));
	}
	FString search = TEXT("7");
	const TSharedRef<SListView<FItem>> list =
		SNew(SListView<FItem>)
			.ListItemsSource(&Items)
			.OnSelectionChanged(GetListener())
			.OnGenerateRow_Lambda(
				[&search](FItem item, const TSharedRef<STableViewBase>& table)
				{
					const TSharedRef<STableRow<FItem>> row = SNew(STableRow<FItem>, table);
					row->SetVisibility(TAttribute<EVisibility>::CreateLambda(
						[&search, item] { return item->Contains(search) ? EVisibility::Visible : EVisibility::Collapsed; }));
					return row;
				});
	Show(list);
	for (const FKey& key : {EKeys::Down, EKeys::Gamepad_DPad_Down, EKeys::PageDown, EKeys::Up, EKeys::Home, EKeys::End})
	{
		EXPECT_TRUE(Screen.Tap(key));
	}
	EXPECT_EQ(TakeHeard(), TEXT("7 by navigation, 17 by navigation, 27 by navigation, 17 by navigation, 7 by navigation, "
								"27 by navigation"));
	search = TEXT("19");
	EXPECT_TRUE(Screen.Tap(EKeys::Down));
	EXPECT_EQ(TakeHeard(), TEXT("19 by navigation"));

	// The mouse wheel must not reach the game behind the list.
	Screen.PointAt(list);
	EXPECT_TRUE(Screen.TurnWheel(-3.f));
}

TEST_F(SlateWidgets, TreesExpandWithTheRightArrowKey)
{
	const FItem child = MakeShared<FString>(TEXT("A1"));
	const TSharedRef<STreeView<FItem>> tree = SNew(STreeView<FItem>)
												  .TreeItemsSource(&Items)
												  .OnGenerateRow(GetRowMaker())
												  .OnSelectionChanged(GetListener())
												  .OnGetChildren_Lambda(
													  [&](FItem item, TArray<FItem>& children)
													  {
														  if (item == Items[0])
														  {
															  children.Add(child);
														  }
													  });
	Show(tree);
	TakeHeard();
	tree->SetSelection(Items[0]);
	Screen.Tap(EKeys::Right);
	World.Step();
	EXPECT_EQ(TakeHeard(), TEXT("A by code, row A1"));
	tree->SetSelection(Items[0]);
	Screen.Tap(EKeys::Down);
	EXPECT_EQ(TakeHeard(), TEXT("A by code, A1 by navigation"));
	tree->ClearExpandedItems();
	World.Step();
	EXPECT_FALSE(tree->WidgetFromItem(child));
	EXPECT_TRUE(tree->IsItemSelected(child));
}

TEST_F(SlateWidgets, GiveTheFocusBackWhenAMenuCloses)
{
	TSharedPtr<SEditableTextBox> search;
	TSharedPtr<SButton> entry;
	TSharedPtr<SComboButton> combo;
	SAssignNew(combo, SComboButton)
		.OnMenuOpenChanged_Lambda([this](bool isOpen) { Hear(isOpen ? TEXT("opened") : TEXT("closed")); })
		.MenuContent()[SNew(SVerticalBox) + SVerticalBox::Slot()[SAssignNew(search, SEditableTextBox)] +
					   SVerticalBox::Slot()[SAssignNew(entry, SButton)
												.OnClicked_Lambda(
													[&]
													{
														combo->SetIsOpen(false);
														return FReply::Handled();
													})]];
	combo->SetMenuContentWidgetToFocus(search);
	Show(SNew(SVerticalBox) + SVerticalBox::Slot()[combo.ToSharedRef()]);
	EXPECT_FALSE(search->IsOnScreen());

	Screen.Click(combo);
	EXPECT_TRUE(combo->IsOpen());
	EXPECT_TRUE(search->HasKeyboardFocus());
	Screen.Click(entry);
	EXPECT_FALSE(combo->IsOpen());
	EXPECT_TRUE(combo->HasKeyboardFocus());
	Screen.Tap(EKeys::Enter);
	Screen.Tap(EKeys::Escape);
	EXPECT_TRUE(combo->HasKeyboardFocus());

	// The menu also closes when it loses the focus.
	Screen.Tap(EKeys::Enter);
	FSlateApplication::Get().ClearUserFocus(0);
	EXPECT_EQ(TakeHeard(), TEXT("opened, closed, opened, closed, opened, closed"));
	EXPECT_FALSE(search->IsOnScreen());
}

TEST_F(SlateWidgets, ButtonsReleaseTheMouseWhenRemoved)
{
	const TSharedRef<SVerticalBox> screen = SNew(SVerticalBox);
	const TSharedRef<SButton> other = SNew(SButton);
	const TSharedRef<SButton> button =
		SNew(SButton).OnPressed_Lambda([this] { Hear(TEXT("pressed")); }).OnReleased_Lambda([this] { Hear(TEXT("released")); });
	screen->AddSlot()[other];
	Show(screen);
	FSlateApplication::Get().SetKeyboardFocus(other);
	for (int32 time = 0; time < 2; ++time)
	{
		screen->AddSlot()[button];
		Screen.PointAt(button);
		Screen.Press(EKeys::LeftMouseButton);
		screen->RemoveSlot(button);
		Screen.Release(EKeys::LeftMouseButton);
		EXPECT_EQ(TakeHeard(), TEXT("pressed, released"));
	}
	screen->AddSlot()[button];
	Screen.PointAt(other);
	Screen.Press(EKeys::LeftMouseButton);
	EXPECT_TRUE(other->IsPressed());
	Screen.Release(EKeys::LeftMouseButton);

	// A button that removes itself when pressed does not take the focus with it.
	TSharedPtr<SButton> once;
	screen->AddSlot()[SAssignNew(once, SButton).OnPressed_Lambda([&] { screen->RemoveSlot(once.ToSharedRef()); })];
	Screen.Click(once);
	EXPECT_TRUE(other->HasKeyboardFocus());
}

TEST_F(SlateWidgets, AreReachedByTheStickOfAGamepad)
{
	const TSharedRef<SButton> button = SNew(SButton).OnClicked_Lambda(
		[this]
		{
			Hear(TEXT("clicked"));
			return FReply::Handled();
		});
	Show(button);
	Screen.PointAt(button);
	const TSharedRef<FAnalogCursor> cursor = MakeShared<FAnalogCursor>();
	cursor->SetMode(AnalogCursorMode::Direct);
	FSlateApplication::Get().RegisterInputPreProcessor(cursor);
	Screen.MoveStick(EKeys::Gamepad_LeftY, 0.5f);
	World.Step(0.1f, 2);
	Screen.MoveStick(EKeys::Gamepad_LeftY, 0.f);
	World.Step(0.1f);
	EXPECT_EQ(FSlateApplication::Get().GetCursorUser()->GetCursorPosition().X, 0.);
	EXPECT_NEAR(FSlateApplication::Get().GetCursorUser()->GetCursorPosition().Y, -150., 0.01);
	Screen.Tap(EKeys::Gamepad_FaceButton_Bottom);
	EXPECT_EQ(TakeHeard(), TEXT("clicked"));
	EXPECT_EQ(FSlateApplication::Get().GetLastUsedInputDeviceType(), EInputDeviceType::Gamepad);
	FSlateApplication::Get().UnregisterInputPreProcessor(cursor);
	EXPECT_FALSE(Screen.MoveStick(EKeys::Gamepad_LeftY, 1.f));
	Screen.Tap(EKeys::Gamepad_FaceButton_Bottom);
	EXPECT_EQ(TakeHeard(), TEXT("clicked"));
}

TEST_F(SlateWidgets, VirtualKeyboardReturnsTheEnteredText)
{
	struct FEntry : IVirtualKeyboardEntry
	{
		void SetTextFromVirtualKeyboard(const FText& text, ETextEntryType type) override
		{
			Answer = type == ETextEntryType::TextEntryAccepted ? text : Answer;
		}
		void SetSelectionFromVirtualKeyboard(int32, int32) override {}
		bool GetSelection(int32&, int32&) override { return false; }
		FText GetText() const override { return FText::FromString(TEXT("old")); }
		FText GetHintText() const override { return FText(); }
		EKeyboardType GetVirtualKeyboardType() const override { return Keyboard_Number; }
		FVirtualKeyboardOptions GetVirtualKeyboardOptions() const override { return {}; }
		bool IsMultilineEntry() const override { return false; }

		FText Answer;
	};
	const TSharedRef<FEntry> entry = MakeShared<FEntry>();
	FSlateApplication::Get().ShowVirtualKeyboard(true, 0, entry);
	EXPECT_EQ(Screen.GetVirtualKeyboardText(), TEXT("old"));
	Screen.AnswerVirtualKeyboard(TEXT("new"));
	EXPECT_EQ(entry->Answer.ToString(), TEXT("new"));
	EXPECT_FALSE(FSlateApplication::Get().GetVirtualKeyboardEntry());
}

TEST(SlateStyles, CanBeUnlinkedFromTheSharedColors)
{
	FTableRowStyle linked = FAppStyle::Get().GetWidgetStyle<FTableRowStyle>(TEXT("TableView.Row"));
	FTableRowStyle own = linked;
	own.UnlinkColors();
	const FLinearColor before = linked.TextColor.GetSpecifiedColor();
	FAppStyle::SetColor(EStyleColor::Foreground, FLinearColor::Red);
	EXPECT_EQ(linked.TextColor.GetSpecifiedColor(), FLinearColor::Red);
	EXPECT_EQ(own.TextColor.GetSpecifiedColor(), before);
	FAppStyle::SetColor(EStyleColor::Foreground, before);
}

TEST(SlateStyles, TextIsCutWhereItsMeasuredWidthEnds)
{
	const FSlateFontMeasure measure;
	const FSlateFontInfo font(TEXT("Roboto"), 10.f);
	const FString text = TEXT("Quellmoor");
	for (int32 length = 0; length <= text.Len(); ++length)
	{
		const int32 width = FMath::CeilToInt(measure.Measure(text.Left(length), font).X);
		EXPECT_EQ(measure.FindLastWholeCharacterIndexBeforeOffset(text, font, width), length - 1);
	}
}
