// List entries for the windows of lamps, light panels and tube junctions.

#include "Buildables/QPBuildableSubsystem.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Decor/QPBuildableLightsControlPanel.h"
#include "Decor/QPBuildableLightSource.h"
#include "ListEntries.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"
#include "SampleDecorRequests.h"
#include "SampleListWindow.h"

namespace
{
	USampleDecorRequests* Ask(const USampleListWindow* window)
	{
		return window->Ask<USampleDecorRequests>();
	}

	void ListLight(USampleListWindow* window, const FLightSourceControlData& data)
	{
		const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(window->GetWorld());
		const TArray<FLinearColor> colors = buildings ? buildings->GetBuildableLightColorSlots() : TArray<FLinearColor>();
		AddShare(*window, TEXT("Brightness in percent"), TEXT("Set brightness"), data.Intensity,
			[=](float share) { Ask(window)->Server_SetBrightness(share); });
		const bool isForNights = data.IsTimeOfDayAware;
		window->Add(isForNights ? TEXT("Shines only at night") : TEXT("Shines by day and night"),
			{{isForNights ? TEXT("Shine always") : TEXT("Shine at night"),
				[=] { Ask(window)->Server_SetOnlyAtNight(!isForNights); }}});
		USampleListWindow::FChoice choice;
		choice.Caption = TEXT("Shine in");
		for (int32 slot = 0; slot < colors.Num(); ++slot)
		{
			choice.Options.Add(FString::Printf(TEXT("color %d, %s"), slot + 1, *TellColor(colors[slot])));
		}
		choice.Chosen = data.ColorSlotIndex;
		choice.Choose = [=](int32 slot) { Ask(window)->Server_SetColorSlot(slot); };
		window->AddChoice(TEXT("All lamps in the world share these colors"), MoveTemp(choice));
		if (colors.IsValidIndex(data.ColorSlotIndex))
		{
			AddColorLine(*window, FString::Printf(TEXT("Change color %d for all lamps that use it"), data.ColorSlotIndex + 1),
				TEXT("Mix color"), colors[data.ColorSlotIndex],
				[=](const FLinearColor& color) { Ask(window)->Server_MixColor(color); });
		}
	}

	void AddLightSwitch(USampleListWindow* window, const FString& state, bool isOn, const TCHAR* lamps)
	{
		window->Add(state, {{FString::Printf(TEXT("Turn %s%s"), lamps, isOn ? TEXT("off") : TEXT("on")),
							   [=] { Ask(window)->Server_SetLightOn(!isOn); }}});
	}

	void ListLamp(AQPBuildableLightSource* lamp, USampleListWindow* window)
	{
		const bool isOn = lamp->IsLightEnabled();
		// Checks the time of day first, because a lamp that is off during the day reports no power.
		AddLightSwitch(window,
			!isOn                      ? TEXT("Off")
			: !lamp->ShouldLightBeOn() ? TEXT("On, but it shines only at night")
			: !lamp->HasPower()        ? TEXT("On, but it has no power")
									   : TEXT("On"),
			isOn, TEXT(""));
		ListLight(window, lamp->GetLightControlData());
	}

	void ListPanel(AQPBuildableLightsControlPanel* panel, USampleListWindow* window)
	{
		AddLightSwitch(window,
			TEXT("Controls all lamps that are connected to its lamp side. Connect its power side to a power grid"),
			panel->IsLightEnabled(), TEXT("lamps "));
		ListLight(window, panel->GetLightControlData());
	}

	void ListFork(AQPBuildablePipeHyperJunction* fork, USampleListWindow* window)
	{
		const TArray<FQPPipeHyperJunctionConnectionInfo> exits = fork->GetConnectionInfoList();
		for (int32 index = 0; index < exits.Num(); ++index)
		{
			const FString name = exits[index].ConnectionLabel.ToString();
			const bool isUsual = exits[index].bDefaultRoute;
			window->AddLine(name + (isUsual ? TEXT(": the usual exit, for players who do not choose one") : TEXT("")),
				{FString::Printf(TEXT("Rename exit %d"), index + 1), name,
					[=](const FString& line) { Ask(window)->Server_NameExit(fork, index, line); }});
			if (!isUsual)
			{
				window->Add(TEXT("Make this the usual exit"), {{FString::Printf(TEXT("Lead to exit %d"), index + 1),
																  [=] { Ask(window)->Server_SetUsualExit(fork, index); }}});
			}
		}
	}

	const FScriptBodyRegistration Lamps(TEXT("Lamp.ListSettings"), MakeScriptBody(&ListLamp));
	const FScriptBodyRegistration Panels(TEXT("LightPanel.ListSettings"), MakeScriptBody(&ListPanel));
	const FScriptBodyRegistration Forks(TEXT("TubeFork.ListSettings"), MakeScriptBody(&ListFork));
}
