#include "Blueprint/WidgetTree.h"
#include "Components/Button.h"
#include "Components/TextBlock.h"
#include "Components/VerticalBox.h"
#include "Fonts/SlateFontInfo.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/GameMode.h"
#include "KeyWidget.h"
#include "Player/QPVirtualKeyboardLibrary.h"
#include "TestPlayer.h"
#include "TestScreen.h"
#include "TestWorld.h"
#include "Widgets/SWidget.h"

#include <gtest/gtest.h>

// Functions of widgets for content

namespace
{
	class Screens : public testing::Test
	{
	protected:
		Screens() : World({.GameMode = AGameMode::StaticClass()}), Player(World)
		{
			Menu = CreateWidget<UKeyWidget>(Player.Get(), UKeyWidget::StaticClass());
			Box = Menu->WidgetTree->ConstructWidget<UVerticalBox>();
			Menu->WidgetTree->RootWidget = Box;
		}
		UButton* AddButton(double x, double y, double width = 10, double height = 10)
		{
			UButton* const button = Menu->WidgetTree->ConstructWidget<UButton>();
			Box->AddChild(button);
			const FGeometry place = FGeometry::MakeRoot(FVector2D(width, height), FSlateRenderTransform(FVector2D(x, y)));
			button->TakeWidget()->SetGeometry(place, place);
			Kept.Add(button->TakeWidget());
			return button;
		}

		FTestScreen Screen;
		FTestWorld World;
		FTestPlayer Player;
		UKeyWidget* Menu = nullptr;
		UVerticalBox* Box = nullptr;
		TArray<TSharedRef<SWidget>> Kept;
	};
}

TEST_F(Screens, FindTheClosestWidget)
{
	using FLibrary = UQPBlueprintFunctionLibrary;
	UButton* const start = AddButton(0, 0, 10, 100);
	UButton* const far = AddButton(50, 45);
	UButton* const aside = AddButton(20, 0);
	UButton* const middle = AddButton(20, 45);
	UButton* const low = AddButton(20, 300);
	const FGeometry& from = start->GetCachedGeometry();
	EXPECT_EQ(FLibrary::FindClosestWidget(from, {far, aside, middle, low}, false, false), middle);
	EXPECT_EQ(FLibrary::FindOppositeWidgetY(from, {far, aside, middle, low}, false, false), low);
	middle->SetVisibility(ESlateVisibility::Hidden);
	EXPECT_EQ(FLibrary::FindClosestWidget(from, {nullptr, far, middle, aside}, true, false), aside);
	EXPECT_FALSE(FLibrary::FindClosestWidget(from, {}, true, false));
	EXPECT_EQ(FLibrary::GetShortestDistance(from, low->GetCachedGeometry()), FVector2D(10, 200));
	EXPECT_EQ(FLibrary::GetLongestDistance(from, low->GetCachedGeometry()), FVector2D(30, 310));
}

TEST_F(Screens, FindWidgetsInsideOthers)
{
	using FLibrary = UQPBlueprintFunctionLibrary;
	UButton* const button = AddButton(0, 0);
	UKeyWidget* const inner = CreateWidget<UKeyWidget>(Menu, UKeyWidget::StaticClass());
	UTextBlock* const text = inner->WidgetTree->ConstructWidget<UTextBlock>();
	inner->WidgetTree->RootWidget = text;
	Box->AddChild(inner);
	Menu->AddToViewport();

	TArray<UWidget*> found;
	FLibrary::GetAllChildWidgetsOfAnyClass(Menu, {UTextBlock::StaticClass(), UUserWidget::StaticClass()}, found);
	EXPECT_EQ(found, TArray<UWidget*>({Menu, inner, text}));
	EXPECT_EQ(FLibrary::GetFirstParentWidgetOfClass(text, UVerticalBox::StaticClass()), Box);
	EXPECT_TRUE(FLibrary::IsReallyVisible(text));
	Box->SetVisibility(ESlateVisibility::Collapsed);
	EXPECT_FALSE(FLibrary::IsReallyVisible(text));
	EXPECT_TRUE(text->IsVisible());
	Box->SetVisibility(ESlateVisibility::Visible);

	EXPECT_EQ(FLibrary::FindWidgetToFocus(Box, EQPFocusReason::Navigation), button);
	inner->SetKeyboardFocus();
	EXPECT_EQ(FLibrary::GetFocusedUserWidget(), inner);
	EXPECT_EQ(
		FLibrary::CutTextByPixelOffset(FText::FromString(TEXT("Iron plate")), FSlateFontInfo(FString(), 10.f), 48, TEXT("..."))
			.ToString(),
		TEXT("Iron..."));
}

TEST_F(Screens, ALaterVirtualKeyboardReplacesTheFirst)
{
	const auto ask = [this](const TCHAR* text)
	{
		FQPOnVirtualKeyboardClosedDelegate closed;
		closed.BindDynamic(Menu, &UKeyWidget::OnKeyboardClosed);
		UQPVirtualKeyboardLibrary::ShowVirtualKeyboard(FText::FromString(text), closed, EQPVirtualKeyboardType::DEFAULT);
	};
	ask(TEXT("Nobody"));
	ask(TEXT("Ann"));
	EXPECT_EQ(Screen.GetVirtualKeyboardText(), TEXT("Ann"));
	Screen.AnswerVirtualKeyboard(TEXT("Anna"));
	ask(TEXT("Ben"));
	Screen.AnswerVirtualKeyboard(TEXT("Be"), true);
	EXPECT_EQ(Menu->Heard, TEXT("Anna! Be? "));
}

TEST_F(Screens, ManufactureButtonRepeatsWhileHeld)
{
	UKeyButton* const button = CreateWidget<UKeyButton>(Player.Get(), UKeyButton::StaticClass());
	button->OnManufacturePressed.AddDynamic(Menu, &UKeyWidget::OnMade);
	const auto wait = [button]
	{
		for (int32 frame = 0; frame < 10; ++frame)
		{
			button->NativeTick(FGeometry(), 0.0625f);
		}
	};
	wait();
	EXPECT_EQ(Menu->Heard, TEXT("")) << "before anybody has said how long";
	button->SetHoldTime(0.2f);
	button->OnPressedButton();
	wait();
	button->OnReleasedButton();
	wait();
	EXPECT_EQ(Menu->Heard, TEXT("0.2 0.2 "));
}
