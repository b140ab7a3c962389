#pragma once

#include "Interface/QPBaseUI.h"
#include "Interface/QPHUDBase.h"
#include "NetBench.h"
#include "ScreenReader.h"

#include <gtest/gtest.h>

// What somebody at a machine of the bench reads, and presses with the keys.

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

/** The button of that name, or with these words on it, as soon as there is one. */
inline void PressOnScreen(FNetBench& bench, const FNetMachine& machine, const FString& button)
{
	UWidget* widget = nullptr;
	ASSERT_TRUE(bench.StepUntil(
		[&]
		{
			const UQPBaseUI* const screen = GetBaseUI(machine);
			widget = screen ? FindOnScreen(*screen, button) : nullptr;
			return widget != nullptr;
		}))
		<< button << "\n"
		<< ReadScreen(machine);
	machine.Do([&] { widget->SetUserFocus(machine.GetController()); });
	EXPECT_TRUE(machine.GetScreen().Tap(EKeys::Enter)) << button;
	bench.Step(4);
}
