#include "Components/VerticalBoxSlot.h"
#include "Interface/QPGenericListModel.h"
#include "Interface/QPListView.h"
#include "Layout/WidgetPath.h"
#include "WidgetBench.h"
#include "Widgets/Input/SEditableTextBox.h"
#include "Widgets/SBoxPanel.h"

namespace
{
	/** Finds all visible Slate widgets of a type inside a widget. */
	void FindShown(const TSharedRef<SWidget>& widget, const TCHAR* type, TArray<TSharedRef<SWidget>>& found)
	{
		if (widget->IsShownByParent())
		{
			if (widget->GetType() == type)
			{
				found.Add(widget);
			}
			widget->ForEachChild([&](const TSharedRef<SWidget>& child) { FindShown(child, type, found); });
		}
	}

	class ComboBoxes : public FWidgetsTest
	{
	protected:
		ComboBoxes()
		{
			for (const TCHAR* const option : {TEXT("Belt"), TEXT("Label"), TEXT("Pipe")})
			{
				Choice->AddOption(option);
			}
			Choice->OnSelectionChanged.AddDynamic(Listener, &UWidgetListener::HearChoice);
			Choice->OnOpening.AddDynamic(Listener, &UWidgetListener::HearOpening);
			Choice->SetKeyboardFocus();
		}
		TArray<TSharedRef<SWidget>> Find(const TCHAR* type) const
		{
			TArray<TSharedRef<SWidget>> found;
			FindShown(Choice->TakeWidget(), type, found);
			return found;
		}
		int32 CountRows()
		{
			World.Step();
			return Find(TEXT("SComboRow<TSharedPtr<FString>>")).Num();
		}
		void Search(const TCHAR* text)
		{
			FSlateApplication::Get().SetKeyboardFocus(Find(TEXT("SEditableTextBox"))[0]);
			Keys.Type(text);
		}

		UQPComboBoxSearch* const Choice = Add<UQPComboBoxSearch>();
	};
}

TEST_F(ComboBoxes, FilterOptionsByTypedText)
{
	Keys.Tap(EKeys::Enter);
	EXPECT_EQ(CountRows(), 3);
	Search(TEXT("BEL"));
	EXPECT_EQ(CountRows(), 2);
	Keys.Click(Find(TEXT("SComboRow<TSharedPtr<FString>>"))[1]);
	EXPECT_FALSE(Choice->IsOpen());
	EXPECT_EQ(Choice->GetSelectedOption(), TEXT("Label"));
	EXPECT_EQ(TakeHeard(), TEXT("opening, Label 2, "));

	// The next time, the list shows all options again.
	Keys.Tap(EKeys::Enter);
	EXPECT_EQ(CountRows(), 3);
	Search(TEXT("x"));
	EXPECT_EQ(CountRows(), 0);

	// A canceled search does not limit the options.
	Keys.Tap(EKeys::Escape);
	EXPECT_FALSE(Choice->IsOpen());
	Choice->ClearSelection();
	TakeHeard();
	Choice->SetSelectedOption(TEXT("Label"));
	EXPECT_EQ(Choice->GetSelectedOption(), TEXT("Label"));
	EXPECT_EQ(TakeHeard(), TEXT("Label 3, ")) << "and the button shows it";
}

TEST_F(ComboBoxes, WorkWithKeyboardAndGamepad)
{
	for (const bool isGamepad : {false, true})
	{
		Choice->ClearSelection();
		TakeHeard();
		const FKey yes = isGamepad ? EKeys::Gamepad_FaceButton_Bottom : EKeys::Enter;
		const FKey down = isGamepad ? EKeys::Gamepad_DPad_Down : EKeys::Down;
		Keys.Tap(yes);
		World.Step();
		Keys.Tap(down);
		Keys.Tap(down);
		EXPECT_EQ(Choice->GetSelectedIndex(), INDEX_NONE) << "not decided yet";
		Keys.Tap(yes);
		EXPECT_EQ(TakeHeard(), TEXT("opening, Label 0, "));
		EXPECT_FALSE(Choice->IsOpen());
		EXPECT_TRUE(Choice->HasKeyboardFocus());
	}
	// Opening and closing the list with clicks changes nothing.
	Keys.Click(Choice->GetCachedWidget());
	EXPECT_TRUE(Choice->IsOpen());
	Keys.Click(Choice->GetCachedWidget());
	EXPECT_FALSE(Choice->IsOpen());
	EXPECT_EQ(Choice->GetSelectedOption(), TEXT("Label"));
}

TEST_F(ComboBoxes, CanBeChangedByCode)
{
	Choice->SetSelectedOption(TEXT("belt"));
	EXPECT_EQ(TakeHeard(), TEXT("Belt 3, "));
	Choice->AddOption(TEXT("BELT"));
	Choice->SetSelectedIndex(3);
	EXPECT_EQ(TakeHeard(), FString()) << "it says the same";
	EXPECT_EQ(Choice->GetSelectedIndex(), 3);
	EXPECT_TRUE(Choice->RemoveOption(TEXT("belt")));
	EXPECT_EQ(Choice->GetSelectedIndex(), 2) << "the other one of that name";
	EXPECT_FALSE(Choice->RemoveOption(TEXT("Rail")));
	Choice->SetSelectedOption(TEXT("Pipe"));
	Choice->ClearSelection();
	EXPECT_EQ(TakeHeard(), TEXT("Pipe 3,  3, "));
	EXPECT_EQ(Choice->GetSelectedOption(), FString());
	EXPECT_EQ(Choice->GetOptionAtIndex(7), FString());
}

TEST_F(ComboBoxes, PlayerListIsSortedByStatusAndName)
{
	UQPMultiplayerVerticalBox* const list = Add<UQPMultiplayerVerticalBox>();
	const struct
	{
		bool IsPlaying;
		bool IsOnline;
		const TCHAR* Title;
	} people[] = {{false, true, TEXT("bob")}, {true, true, TEXT("Zed")}, {false, false, TEXT("alice")},
		{false, true, TEXT("Amy")}, {true, false, TEXT("cid")}};
	UButton* const title = Screen->WidgetTree->ConstructWidget<UButton>();
	for (const auto& each : people)
	{
		UTestPlayerRow* const row = Make<UTestPlayerRow>();
		row->mIsPlayingQuellmoor = each.IsPlaying;
		row->mIsOnline = each.IsOnline;
		row->mTitle = each.Title;
		list->AddChild(row);
		if (list->GetChildrenCount() == 2)
		{
			list->AddChild(title);
		}
	}
	Cast<UVerticalBoxSlot>(list->GetSlots()[0])->Padding = FMargin(7.f);
	list->Sort();
	const TSharedPtr<SVerticalBox> shown = StaticCastSharedPtr<SVerticalBox>(list->GetCachedWidget());
	FString order;
	for (int32 index = 0; index < list->GetChildrenCount(); ++index)
	{
		const UWidget* const child = list->GetChildAt(index);
		const UTestPlayerRow* const row = Cast<UTestPlayerRow>(child);
		order += row ? row->mTitle + TEXT(" ") : FString(TEXT("- "));
		EXPECT_EQ(shown->GetSlot(index).GetWidget(), child->GetCachedWidget());
		EXPECT_EQ(child->Slot, list->GetSlots()[index]);
	}
	EXPECT_EQ(order, TEXT("Zed cid - Amy bob alice "));
	EXPECT_EQ(shown->GetSlot(0).GetPadding(), FMargin(7.f));
}

namespace
{
	class Lists : public FWidgetsTest
	{
	};
}

TEST_F(Lists, UseTheWidgetClassOfEachItem)
{
	UQPGenericListView* const list = Add<UQPGenericListView>();
	UQPGenericListItemDescriptor* const items[] = {
		NewObject<UQPGenericListItemDescriptor>(Screen), NewObject<UQPGenericListItemDescriptor>(Screen)};
	items[0]->mWidgetClass = UHintingWidget::StaticClass();
	items[0]->mObject = Listener;
	items[1]->mWidgetClass = UButton::StaticClass();
	for (UQPGenericListItemDescriptor* const item : items)
	{
		list->AddItem(item);
	}
	World.Step();
	const UUserWidget* const shown = list->GetEntryWidgetForItem(items[0]);
	EXPECT_TRUE(shown && shown->IsA<UHintingWidget>());
	EXPECT_FALSE(list->GetEntryWidgetForItem(items[1]));
	EXPECT_FALSE(list->GetEntryWidgetForItem(Listener));

	const auto cast = &UQPGenericListItemDescriptor::CastGenericListItemDescriptor;
	EXPECT_EQ(cast(items[0], UWidgetListener::StaticClass()), Listener);
	EXPECT_FALSE(cast(items[0], UButton::StaticClass()));
	EXPECT_EQ(cast(items[1], UQPGenericListItemDescriptor::StaticClass()), items[1]);
}

TEST_F(Lists, EntriesNotifyListenersOnlyOfRealChanges)
{
	UQPGenericListEntryModel* const entry = NewObject<UQPGenericListEntryModel>(Screen);
	FString told;
	for (const TCHAR* const field : {TEXT("Title"), TEXT("Icon"), TEXT("bIsVisible")})
	{
		entry->AddFieldValueChangedDelegate(
			field, FFieldValueChangedDelegate::CreateLambda([&told](UObject*, UE::FieldNotification::FFieldId changed)
					   { told += changed.GetName().ToString() + TEXT(" "); }));
	}
	for (int32 time = 0; time < 2; ++time)
	{
		entry->SetTitle(INVTEXT("Evening"));
		entry->SetIcon(TSoftObjectPtr<UTexture2D>(FSoftObjectPath(TEXT("/Test/Icon.Icon"))));
		entry->SetIsVisible(false);
	}
	EXPECT_EQ(told, TEXT("Title Icon bIsVisible "));
}
