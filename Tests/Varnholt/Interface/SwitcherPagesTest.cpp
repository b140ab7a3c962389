#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "ContentBench.h"
#include "Interface/QPMenuBase.h"
#include "Interface/QPWidgetSwitcher.h"
#include "WidgetBench.h"

namespace
{
	FString Told;

	void Tell(const UQPMenuBase* menu, const TCHAR* what, const UWidget* other)
	{
		Told += FString::Printf(TEXT("%s %s %s, "), *menu->GetName(), what, *GetNameSafe(other));
	}
	const FScriptBodyRegistration Enter(
		TEXT("TestMenu.Enter"), MakeScriptBody([](UQPMenuBase* menu, UWidget* before) { Tell(menu, TEXT("after"), before); }));
	const FScriptBodyRegistration Exit(
		TEXT("TestMenu.Exit"), MakeScriptBody([](UQPMenuBase* menu, UWidget* next, bool isAtOnce)
								   { Tell(menu, isAtOnce ? TEXT("gone before") : TEXT("before"), next); }));
	const FScriptBodyRegistration Stay(TEXT("TestMenu.Stay"), MakeScriptBody([](UObject*, UWidget* button) { return !button; }));

	class SwitcherPages : public FWidgetsTest
	{
	protected:
		SwitcherPages()
		{
			Told.Empty();
			Content.Write(TEXT("Menus.json"), R"({
				"Menu": { "parent": "QPMenuBase", "events": { "OnMenuEnter": "TestMenu.Enter", "OnMenuExit": "TestMenu.Exit" } },
				"Proud": { "parent": "UserWidget", "interfaces": ["QPWidgetSwitcherInterface"], "events": { "OverrideSwitching": "TestMenu.Stay" } }
			})");
			Switcher = Add<UQPWidgetSwitcher>();
			Switcher->mOnWidgetSet.AddDynamic(Listener, &UWidgetListener::HearPage);
			Plain = AddPage(TEXT("Plain"), UHintingWidget::StaticClass());
			A = Cast<UQPMenuBase>(AddPage(TEXT("A"), LoadClass<UUserWidget>(nullptr, TEXT("/Test/Menu.Menu_C"))));
			B = Cast<UQPMenuBase>(AddPage(TEXT("B"), LoadClass<UUserWidget>(nullptr, TEXT("/Test/Menu.Menu_C"))));
		}
		UUserWidget* AddPage(const TCHAR* name, TSubclassOf<UUserWidget> type) const
		{
			UUserWidget* const page = CreateWidget<UUserWidget>(Player.Get(), type, name);
			Switcher->AddChild(page);
			return page;
		}
		FString TakeTold() const { return Exchange(Told, FString()); }

		const FContentFolder Content{TEXT("/Test/")};
		UQPWidgetSwitcher* Switcher = nullptr;
		UUserWidget* Plain = nullptr;
		UQPMenuBase* A = nullptr;
		UQPMenuBase* B = nullptr;
	};
}

TEST_F(SwitcherPages, WaitForTheExitAnimationOfThePreviousPage)
{
	Switcher->SetActiveWidget(A);
	EXPECT_EQ(Switcher->GetActiveWidget(), A);
	A->OnMenuEnterDone();
	Switcher->SetActiveWidget(B);
	EXPECT_EQ(Switcher->GetActiveWidget(), A) << "still on its way out";
	EXPECT_EQ(TakeTold(), TEXT("A after Plain, A before B, "));
	EXPECT_EQ(TakeHeard(), TEXT("Plain to A, A to A, "));
	A->OnMenuExitDone();
	EXPECT_EQ(Switcher->GetActiveWidget(), B);
	B->OnMenuEnterDone();
	World.Step(0.5f, 8);
	EXPECT_EQ(TakeTold(), TEXT("B after A, "));

	// The page changes before the animation of the last change has ended.
	Switcher->SetActiveWidget(A);
	B->OnMenuExitDone();
	Switcher->SetActiveWidget(B);
	A->OnMenuEnterDone();
	A->OnMenuExitDone();
	EXPECT_EQ(Switcher->GetActiveWidget(), B);
	B->OnMenuEnterDone();

	// This page does not report the end of its exit animation in time, so the switcher continues after a while. A late report is ignored.
	Switcher->SetActiveWidget(Plain);
	World.Step(0.5f, 5);
	EXPECT_EQ(Switcher->GetActiveWidget(), B);
	World.Step(0.5f, 2);
	EXPECT_EQ(Switcher->GetActiveWidget(), Plain);
	B->OnMenuExitDone();
	EXPECT_EQ(Switcher->GetActiveWidget(), Plain);

	// Adding or removing a hidden page causes no events.
	Switcher->SetActiveWidget(A);
	TakeTold();
	Switcher->RemoveChild(Plain);
	EXPECT_EQ(Switcher->GetActiveWidget(), A);
	EXPECT_EQ(TakeTold(), FString());
	Switcher->RemoveFromParent();
	EXPECT_EQ(TakeTold(), TEXT("A gone before None, "));
}

TEST_F(SwitcherPages, FadeOutTogether)
{
	Switcher->SetActiveWidget(A);
	Switcher->SetActiveWidget(nullptr);
	World.Step(0.05f, 3);
	EXPECT_TRUE(Switcher->IsFadingOut());
	EXPECT_NEAR(Switcher->GetRenderOpacity(), 0.4f, 0.21f);
	World.Step(0.05f, 4);
	EXPECT_FALSE(Switcher->IsFadingOut());
	EXPECT_EQ(Switcher->GetRenderOpacity(), 0.f);
	EXPECT_EQ(Switcher->GetActiveWidget(), Plain);
	Switcher->SetActiveWidget(B);
	EXPECT_EQ(Switcher->GetRenderOpacity(), 1.f);
}

TEST_F(SwitcherPages, CanPreventSwitching)
{
	EXPECT_TRUE(Switcher->CanSwitchWidget(nullptr));
	Switcher->SetActiveWidget(AddPage(TEXT("Proud"), LoadClass<UUserWidget>(nullptr, TEXT("/Test/Proud.Proud_C"))));
	EXPECT_FALSE(Switcher->CanSwitchWidget(nullptr));
	EXPECT_TRUE(Switcher->CanSwitchWidget(Plain));
}
