#include "Engine/GameViewportClient.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/GameMode.h"
#include "GameFramework/InputMode.h"
#include "GameFramework/PlayerInput.h"
#include "Slate/SViewport.h"
#include "TestPlayer.h"
#include "TestScreen.h"
#include "TestWorld.h"
#include "Widgets/SCompoundWidget.h"
#include "Widgets/SWindow.h"

#include <gtest/gtest.h>

namespace
{
	/** Records who receives a key, such as "down outer, up inner". One of the receivers may handle it. */
	struct FDiary
	{
		bool Hear(const FString& who)
		{
			Heard += (Heard.IsEmpty() ? TEXT("") : TEXT(", ")) + who;
			return who == Taker;
		}
		FString TakeHeard() { return Exchange(Heard, FString()); }

		FString Taker;
		FString Heard;
	};

	class SListener : public SCompoundWidget
	{
		SLATE_BEGIN_ARGS(SListener) {}
		SLATE_ARGUMENT(FDiary*, Diary)
		SLATE_ARGUMENT(FString, Name)
		SLATE_DEFAULT_SLOT(FArguments, Content)
		SLATE_END_ARGS()

		void Construct(const FArguments& arguments)
		{
			Diary = arguments._Diary;
			Name = arguments._Name;
			ChildSlot[arguments._Content.Widget];
		}
		bool SupportsKeyboardFocus() const override { return true; }
		FReply OnPreviewKeyDown(const FGeometry&, const FKeyEvent&) override
		{
			const FReply reply = Hear(TEXT("preview "));
			OnPreview.ExecuteIfBound();
			return reply;
		}
		FReply OnKeyDown(const FGeometry&, const FKeyEvent&) override { return Hear(TEXT("down ")); }
		FReply OnKeyUp(const FGeometry&, const FKeyEvent&) override
		{
			const FReply reply = Hear(TEXT("up "));
			OnUp.ExecuteIfBound();
			return reply;
		}

		FSimpleDelegate OnPreview;
		FSimpleDelegate OnUp;

	private:
		FReply Hear(const TCHAR* what) { return Diary->Hear(what + Name) ? FReply::Handled() : FReply::Unhandled(); }

		FDiary* Diary = nullptr;
		FString Name;
	};

	class FListeningProcessor : public IInputProcessor
	{
	public:
		explicit FListeningProcessor(FDiary& diary) : Diary(diary) {}
		bool HandleKeyDownEvent(FSlateApplication&, const FKeyEvent&) override { return Diary.Hear(TEXT("processor")); }

	private:
		FDiary& Diary;
	};

	/** A player with two widgets over the game. The inner one lies in the outer one and has the focus. */
	class KeyRouting : public testing::Test
	{
	protected:
		KeyRouting() : World({.GameMode = AGameMode::StaticClass()}), Player(World)
		{
			Outer =
				SNew(SListener).Diary(&Diary).Name(TEXT("outer"))[SAssignNew(Inner, SListener).Diary(&Diary).Name(TEXT("inner"))];
			GetViewport().AddViewportWidgetContent(Outer.ToSharedRef());
			GetSlate().SetKeyboardFocus(Inner);
		}
		UGameViewportClient& GetViewport() { return *World->GetGameViewport(); }
		FSlateApplication& GetSlate() { return FSlateApplication::Get(); }
		bool IsDownInGame(const FKey& key)
		{
			World.Step();
			return Player->PlayerInput->IsPressed(key);
		}

		FTestScreen Screen;
		FTestWorld World;
		FTestPlayer Player;
		FDiary Diary;
		TSharedPtr<SListener> Inner;
		TSharedPtr<SListener> Outer;
	};
}

TEST_F(KeyRouting, StopsAtTheFirstWidgetThatHandlesTheKey)
{
	GetSlate().RegisterInputPreProcessor(MakeShared<FListeningProcessor>(Diary), 0);
	const struct
	{
		const TCHAR* Taker;
		const TCHAR* Heard;
		bool IsForGame;
	} cases[] = {
		{TEXT("processor"), TEXT("processor"), false},
		{TEXT("preview outer"), TEXT("processor, preview outer"), false},
		{TEXT("down inner"), TEXT("processor, preview outer, preview inner, down inner"), false},
		{TEXT("down outer"), TEXT("processor, preview outer, preview inner, down inner, down outer"), false},
		{TEXT("the game"), TEXT("processor, preview outer, preview inner, down inner, down outer"), true},
	};
	for (const auto& each : cases)
	{
		Diary.Taker = each.Taker;
		EXPECT_EQ(Screen.Press(EKeys::E), !each.IsForGame);
		EXPECT_EQ(Diary.TakeHeard(), each.Heard);
		EXPECT_EQ(IsDownInGame(EKeys::E), each.IsForGame) << Diary.Taker;
		EXPECT_TRUE(GetViewport().Viewport.KeyState(EKeys::E));
		Screen.Release(EKeys::E);
		Diary.TakeHeard();
	}
}

TEST_F(KeyRouting, SendsTheKeyToTheWidgetFocusedDuringPreview)
{
	const TSharedRef<SListener> popup = SNew(SListener).Diary(&Diary).Name(TEXT("popup"));
	GetViewport().AddViewportWidgetContent(popup, 10);
	Inner->OnPreview.BindLambda([&] { GetSlate().SetKeyboardFocus(popup); });
	Screen.Press(EKeys::E);
	EXPECT_EQ(Diary.TakeHeard(), TEXT("preview outer, preview inner, down popup"));

	// If a listener sets another focus during the change, that focus stays.
	const FDelegateHandle handle = GetSlate().OnFocusChanging().AddLambda(
		[&](const FFocusEvent&, const FWeakWidgetPath&, const auto&, const FWidgetPath& next, const auto&)
		{
			if (next.ContainsWidget(Inner.Get()))
			{
				GetSlate().SetKeyboardFocus(popup);
			}
		});
	GetSlate().SetKeyboardFocus(Inner);
	EXPECT_TRUE(popup->HasKeyboardFocus());
	GetSlate().OnFocusChanging().Remove(handle);

	// A removed widget gets no more keys.
	GetViewport().RemoveViewportWidgetContent(popup);
	EXPECT_FALSE(GetSlate().SetKeyboardFocus(popup));
	Screen.Press(EKeys::F);
	EXPECT_EQ(Diary.TakeHeard(), TEXT(""));
	EXPECT_TRUE(IsDownInGame(EKeys::F));
	// When the widget is shown again, it gets keys again, even if nothing had the focus meanwhile.
	const TSharedRef<SOverlay> page = SNew(SOverlay) + SOverlay::Slot()[popup];
	GetViewport().AddViewportWidgetContent(page);
	GetSlate().SetKeyboardFocus(popup);
	Screen.Press(EKeys::G);
	EXPECT_EQ(Diary.TakeHeard(), TEXT("preview popup, down popup"));
}

TEST_F(KeyRouting, SupportsReplayingAKeyInsideItsReleaseEvent)
{
	// For example, a short press that could have become a long one is sent again once it is known to be short.
	bool isReplaying = false;
	Inner->OnUp.BindLambda(
		[&]
		{
			if (!Exchange(isReplaying, true))
			{
				Screen.Tap(EKeys::E);
			}
		});
	Diary.Taker = TEXT("down inner");
	Screen.Tap(EKeys::E);
	EXPECT_EQ(Diary.TakeHeard(), TEXT("preview outer, preview inner, down inner, up inner, preview outer, preview inner, "
									  "down inner, up inner, up outer, up outer"));
	EXPECT_FALSE(GetViewport().Viewport.KeyState(EKeys::E));
}

TEST_F(KeyRouting, GameKeysStayDownIfAWidgetHandlesTheRelease)
{
	Screen.Press(EKeys::W);
	EXPECT_TRUE(IsDownInGame(EKeys::W));
	Diary.Taker = TEXT("up inner");
	Screen.Release(EKeys::W);
	EXPECT_TRUE(IsDownInGame(EKeys::W));
	// The game can release the key itself. That takes effect in the next frame.
	Player->PlayerInput->InputKey(FInputKeyParams(EKeys::W, IE_Released, 0.));
	EXPECT_TRUE(Player->PlayerInput->IsPressed(EKeys::W));
	EXPECT_FALSE(IsDownInGame(EKeys::W));
}

TEST_F(KeyRouting, RepeatsAHeldKey)
{
	Screen.Press(EKeys::E);
	Diary.TakeHeard();
	Diary.Taker = TEXT("preview outer");
	World.Step(0.25f, 2);
	EXPECT_EQ(Diary.TakeHeard(), TEXT("preview outer"));
	World.Step(0.125f);
	EXPECT_EQ(Diary.TakeHeard(), TEXT("preview outer, preview outer"));
	Screen.Release(EKeys::E);
	Diary.TakeHeard();
	World.Step(1.f);
	EXPECT_EQ(Diary.TakeHeard(), TEXT(""));
}

TEST_F(KeyRouting, SendsMouseInputToTheGame)
{
	GetSlate().SetUserFocusToGameViewport(0);
	EXPECT_TRUE(GetViewport().Viewport.HasFocus());
	Screen.Press(EKeys::LeftMouseButton);
	EXPECT_TRUE(IsDownInGame(EKeys::LeftMouseButton));
	Screen.MoveMouse(FVector2D(3., 4.));
	Screen.TurnWheel(-1.f);
	World.Step();
	const UPlayerInput& input = *Player->PlayerInput;
	EXPECT_EQ(input.GetKeyState(EKeys::Mouse2D)->RawValue, FVector(3., -4., 0.));
	EXPECT_EQ(input.GetKeyState(EKeys::MouseScrollDown)->EventCounts[IE_Pressed], 1);
	EXPECT_FALSE(input.IsPressed(EKeys::MouseScrollDown));

	// A click gives a widget the focus.
	Screen.Click(Outer);
	EXPECT_TRUE(Outer->HasKeyboardFocus());
	EXPECT_FALSE(GetViewport().Viewport.HasFocus());
}

namespace
{
	/** Creates a widget in a grid whose cells are 100 wide. */
	TSharedRef<SListener> MakeTile(FDiary& diary, double column, double row)
	{
		const TSharedRef<SListener> tile = SNew(SListener).Diary(&diary);
		const FGeometry geometry = FGeometry::MakeRoot(FVector2D(80., 80.), FSlateRenderTransform(FVector2D(column, row) * 100.));
		tile->SetGeometry(geometry, geometry);
		return tile;
	}
}

TEST_F(KeyRouting, ArrowKeysMoveTheFocusOnlyIfKeyNavigationIsOn)
{
	const TSharedRef<SListener> tiles[] = {
		MakeTile(Diary, 0, 0), MakeTile(Diary, 1, 0), MakeTile(Diary, 1, 1), MakeTile(Diary, 3, 0)};
	const TSharedRef<SOverlay> grid = SNew(SOverlay);
	for (const TSharedRef<SListener>& tile : tiles)
	{
		grid->AddSlot()[tile];
	}
	GetViewport().RemoveViewportWidgetContent(Outer.ToSharedRef());
	GetViewport().AddViewportWidgetContent(grid);
	GetSlate().SetKeyboardFocus(tiles[0]);
	GetSlate().GetNavigationConfig()->bKeyNavigation = false;
	EXPECT_EQ(GetSlate().GetNavigationDirectionFromKey(FKeyEvent(EKeys::Right)), EUINavigation::Right);
	Screen.Tap(EKeys::Right);
	EXPECT_TRUE(tiles[0]->HasKeyboardFocus());
	Screen.Tap(EKeys::Gamepad_DPad_Right);
	EXPECT_TRUE(tiles[1]->HasKeyboardFocus());
	Screen.Tap(EKeys::Gamepad_DPad_Left);

	GetSlate().GetNavigationConfig()->bKeyNavigation = true;
	const struct
	{
		FKey Key;
		int32 Next;
	} steps[] = {{EKeys::Left, 0}, {EKeys::Right, 1}, {EKeys::Down, 2}, {EKeys::Right, 3}, {EKeys::Gamepad_DPad_Left, 1}};
	for (const auto& step : steps)
	{
		Screen.Tap(step.Key);
		EXPECT_TRUE(tiles[step.Next]->HasKeyboardFocus()) << step.Key.ToString();
	}

	// A rule decides where the focus goes when it would leave the widget. If the rule returns nothing, the focus stays.
	EFocusCause cause = EFocusCause::SetDirectly;
	GetSlate().OnFocusChanging().AddLambda([&cause](const FFocusEvent& event, const auto&...) { cause = event.GetCause(); });
	tiles[1]->SetNavigationRule(
		EUINavigation::Right, SWidget::FNavigationRule::CreateLambda([&](EUINavigation) { return tiles[0]; }));
	Screen.Tap(EKeys::Right);
	EXPECT_TRUE(tiles[0]->HasKeyboardFocus());
	EXPECT_EQ(cause, EFocusCause::Navigation);
	tiles[0]->SetNavigationRule(
		EUINavigation::Right, SWidget::FNavigationRule::CreateLambda([](EUINavigation) { return nullptr; }));
	Screen.Tap(EKeys::Right);
	EXPECT_TRUE(tiles[0]->HasKeyboardFocus());
}
