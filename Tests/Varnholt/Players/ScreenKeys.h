#pragma once

#include "Components/EditableText.h"
#include "Components/PanelWidget.h"
#include "Interface/QPBaseUI.h"
#include "Interface/QPHUDBase.h"
#include "NetBench.h"
#include "SampleChoice.h"
#include "SampleRequests.h"
#include "ScreenReader.h"
#include "UseKey.h"

#include <gtest/gtest.h>

// Functions that read the screen of an FNetMachine and press its buttons

inline const UQPBaseUI* GetBaseUI(const FNetMachine& machine)
{
	const APlayerController* const player = machine.GetController();
	const AQPHUDBase* const hud = player ? player->GetHUD<AQPHUDBase>() : nullptr;
	return hud ? hud->GetBaseUI() : nullptr;
}

inline FString ReadScreen(const FNetMachine& machine)
{
	const UQPBaseUI* const screen = GetBaseUI(machine);
	return screen ? FString::JoinBy(ReadScreen(*screen), TEXT("\n"), [](const FScreenLine& line) { return line.Text; })
				  : FString();
}

/** Waits for the button, choice or text field with this name or text. Returns null if it does not appear. */
inline UWidget* WaitForControl(FNetBench& bench, const FNetMachine& machine, const FString& control)
{
	UWidget* widget = nullptr;
	bench.StepUntil(
		[&]
		{
			const UQPBaseUI* const screen = GetBaseUI(machine);
			widget = screen ? FindOnScreen(*screen, control) : nullptr;
			return widget != nullptr;
		});
	return widget;
}

/** Waits for the button with this name or text, and presses it. */
inline void PressOnScreen(FNetBench& bench, const FNetMachine& machine, const FString& button)
{
	UWidget* const widget = WaitForControl(bench, machine, button);
	ASSERT_TRUE(widget) << button << "\n" << ReadScreen(machine);
	machine.Do([&] { widget->SetUserFocus(machine.GetController()); });
	EXPECT_TRUE(machine.GetScreen().Tap(EKeys::Enter)) << button;
	bench.Step(4);
}

/** Writes a text into the line beside the button, and confirms it with the button. */
inline void WriteOnScreen(FNetBench& bench, const FNetMachine& machine, const TCHAR* text, const FString& button)
{
	UWidget* const widget = WaitForControl(bench, machine, button);
	ASSERT_TRUE(widget) << button << "\n" << ReadScreen(machine);
	UEditableText* const line = Cast<UEditableText>(widget->GetParent()->GetChildAt(2));
	ASSERT_TRUE(line) << button;
	machine.Do([&] { line->SetText(FText::FromString(text)); });
	PressOnScreen(bench, machine, button);
}

/** Selects the option with this name, or the first one that contains the text. */
inline void ChooseOnScreen(FNetBench& bench, const FNetMachine& machine, const FString& choice, const FString& option)
{
	const USampleChoice* const widget = Cast<USampleChoice>(WaitForControl(bench, machine, choice));
	ASSERT_TRUE(widget) << choice << "\n" << ReadScreen(machine);
	machine.Do([&] { ChooseOnScreen(*widget, option); });
	bench.Step(4);
}

inline void ExpectOnScreen(FNetBench& bench, const FNetMachine& machine, const TCHAR* words)
{
	EXPECT_TRUE(bench.StepUntil([&] { return ReadScreen(machine).Contains(words); })) << FString(words) << "\n"
																					  << ReadScreen(machine);
}

/** Opens the window of a server actor as players do: see UseThing(). */
inline void OpenThing(FNetBench& bench, const FNetMachine& machine, AActor* thing)
{
	ASSERT_NO_FATAL_FAILURE(UseThing(bench, machine, thing));
	const USampleRequests* const requests = USampleRequests::Get(bench.FindCopy(machine, FindBodyOnServer(bench, machine)));
	ASSERT_TRUE(bench.StepUntil([&] { return requests->GetOpened() == bench.FindCopy(machine, thing); }))
		<< thing->GetName() << "\n"
		<< ReadScreen(machine);
	bench.Step(16);
}
