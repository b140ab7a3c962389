#include "Blueprint/WidgetTree.h"
#include "Components/Button.h"
#include "Components/VerticalBox.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/InputMode.h"
#include "JoinedPlayers.h"
#include "KeyWidget.h"

// Widgets whose classes define key bindings

namespace
{
	class Keybindings : public FJoinedPlayersTest
	{
	protected:
		Keybindings() : Ann(Join(TEXT("Ann"))), Keys(Ann.GetScreen()) {}

		template <typename T>
		T* Show(UKeyWidget* around = nullptr)
		{
			return Ann.Do(
				[&]
				{
					T* const widget =
						CreateWidget<T>(around ? static_cast<UObject*>(around) : GetController(Ann), T::StaticClass());
					if (around)
					{
						around->RemoveFromParent();
						around->ReleaseSlateResources(true);
						UVerticalBox* const box = around->WidgetTree->ConstructWidget<UVerticalBox>();
						around->WidgetTree->RootWidget = box;
						box->AddChild(widget);
					}
					(around ? around : widget)->AddToViewport();
					widget->SetKeyboardFocus();
					return widget;
				});
		}
		/** Holds a key for this time. Only the shown widget may get it. Otherwise the player would walk or use something. */
		void Hold(const FKey& key, float seconds)
		{
			Keys.Press(key);
			Bench.Step(int32(seconds * 32));
			Keys.Release(key);
			Bench.Step(2);
		}

		FNetMachine& Ann;
		FTestScreen& Keys;
	};
}

TEST_F(Keybindings, DistinguishShortLongAndHeldKeys)
{
	UKeyWidget* const widget = Show<UKeyWidget>();
	const auto take = [widget] { return Exchange(widget->Heard, FString()); };
	Hold(EKeys::F, 0.5f);
	EXPECT_EQ(take(), TEXT("short up "));
	Hold(EKeys::F, 1.5f);
	EXPECT_EQ(take(), TEXT("long up "));
	Hold(EKeys::G, 1.f);
	EXPECT_EQ(take(), TEXT("short "));
	Hold(EKeys::H, 0.8f);
	EXPECT_TRUE(take().StartsWith(TEXT("held held held ")));

	Keys.Press(EKeys::F);
	Hold(EKeys::G, 0.1f);
	EXPECT_EQ(take(), TEXT("both "));
	// A held key is canceled when the player leaves the widget.
	Ann.Do([&] { GetController(Ann)->SetInputMode(FInputModeGameOnly()); });
	Bench.Step(40);
	Keys.Release(EKeys::F);
	EXPECT_EQ(take(), TEXT(""));

	UKeyChild* const child = Show<UKeyChild>();
	Hold(EKeys::F, 1.5f);
	Hold(EKeys::G, 0.1f);
	EXPECT_EQ(child->Heard, TEXT("long up held "));
}

TEST_F(Keybindings, PopupsReceiveAllKeys)
{
	UKeyWidget* const around = Show<UKeyWidget>();
	UKeyPopup* const popup = Show<UKeyPopup>(around);
	Cast<UVerticalBox>(around->GetRootWidget())->AddChild(around->WidgetTree->ConstructWidget<UButton>());
	Bench.Step();
	ASSERT_TRUE(Ann.Do([&] { return popup->HasKeyboardFocus(); }));
	Keys.Tap(EKeys::Down);
	EXPECT_TRUE(Ann.Do([&] { return popup->HasKeyboardFocus(); })) << "the button beside it cannot be reached";
	Hold(EKeys::F, 1.5f);
	Hold(EKeys::G, 0.1f);
	EXPECT_EQ(around->Heard, TEXT(""));
	EXPECT_EQ(popup->Heard, TEXT("held "));
	EXPECT_TRUE(Keys.Press(EKeys::W));
	const FVector place = GetBody(Ann)->GetActorLocation();
	Bench.Step(16);
	EXPECT_LT(FVector::Dist2D(GetBody(Ann)->GetActorLocation(), place), 1.);
}
