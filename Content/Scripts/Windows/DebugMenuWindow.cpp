// The developer menus as a window. The console command "DebugMenuActive 1" opens it.

#include "DebugMenuWindow.h"

#include "Cheats/DebugMenu.h"
#include "Cheats/DebugSettings.h"
#include "Cheats/QPDebugOverlayWidget.h"
#include "Content/ContentLoaders.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/WorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Player/QPPlayerController.h"
#include "SampleContent.h"
#include "SampleListWindow.h"

namespace
{
	IConsoleVariable& GetSwitch()
	{
		static IConsoleVariable* const variable = IConsoleManager::Get().FindConsoleVariable(TEXT("DebugMenuActive"));
		return *variable;
	}

	UDebugMenu& FindOrMakeMenu(UGameInstance& game)
	{
		TObjectPtr<UDebugMenu>& menu = game.GetSubsystem<UDebugMenuSubsystem>()->DebugMenu;
		if (!menu)
		{
			menu = NewObject<UDebugMenu>(&game, LoadSample<UDebugMenu>(TEXT("Cheats/Menu_Debug")));
			menu->Settings = UDebugSettings::Get();
			menu->FPSGraph = NewObject<UDebugFPSGraph>(menu.Get());
			menu->ReceiveInit();
			menu->InitCustomMenuItems();
		}
		return *menu;
	}

	/** Opens or closes the debug menu when the console variable DebugMenuActive has changed. */
	void FollowSwitch()
	{
		static bool wasOn = false;
		const bool isOn = GetSwitch().GetBool();
		if (Exchange(wasOn, isOn) == isOn || !GWorld)
		{
			return;
		}
		const AQPPlayerController* const player = Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(GWorld));
		AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
		const TSubclassOf<UQPInteractWidget> type = LoadSample<UQPInteractWidget>(TEXT("Interface/Window_Debug"));
		UQPInteractWidget* const window = hud ? hud->GetGameUI()->GetInteractWidgetOfClass(type) : nullptr;
		if (isOn && hud && !window)
		{
			hud->OpenInteractUI(type, nullptr);
		}
		else if (!isOn && window)
		{
			window->OnEscapePressed();
		}
	}
	const FAutoConsoleVariableSink Sink(FConsoleCommandDelegate::CreateStatic(&FollowSwitch));

	const FScriptBodyRegistration Close(
		TEXT("DebugMenu.Close"), MakeScriptBody([](USampleListWindow*) { GetSwitch().Set(false, ECVF_SetByConsole); }));

	FString TellValue(const UDebugMenu& menu, const FDebugMenuItem& item)
	{
		const auto toText = [](bool value) { return FString(value ? TEXT("on") : TEXT("off")); };
		switch (item.Type)
		{
		case EDebugMenuItemType::CheckBox:
		case EDebugMenuItemType::ToggleItem:
			return toText(item.bValue);
		case EDebugMenuItemType::ToggleWindow:
			return toText(menu.Windows[item.Name].bOpen);
		case EDebugMenuItemType::Slider:
		case EDebugMenuItemType::SliderInt:
			return FString::SanitizeFloat(item.Value, 0);
		case EDebugMenuItemType::ComboBox:
			return item.Selection;
		case EDebugMenuItemType::CheckCVar:
			return toText(item.CVar->GetBool());
		case EDebugMenuItemType::ComboCVar:
			return item.CVarChoices.FindRef(item.CVar->GetInt());
		default:
			return FString();
		}
	}

	/** Returns the choice after the current one. After the last choice, returns the first one. */
	template <typename T>
	T GetNext(const TArray<T>& choices, const T& present)
	{
		return choices[(choices.IndexOfByKey(present) + 1) % choices.Num()];
	}

	/** Changes the value by a tenth of the slider's range. Integers change by at least 1. */
	void Slide(FDebugMenuItem& item, float direction)
	{
		constexpr float NumSteps = 10;
		const bool isWhole = item.Type == EDebugMenuItemType::SliderInt;
		const float step = (item.Max - item.Min) / NumSteps;
		const float wanted = item.Value + direction * (isWhole ? FMath::Max(FMath::RoundToFloat(step), 1.f) : step);
		item.Value = FMath::Clamp(wanted, item.Min, item.Max);
	}

	/** Changes the item's value, and calls the function of `menu` that has the item's name. */
	void Press(UDebugMenu& menu, FDebugMenuItem& item, float direction)
	{
		FString value;
		UDebugSettings* const settings = item.bSettings ? menu.Settings.Get() : nullptr;
		const auto turn = [&](bool& state)
		{
			state = !state;
			value = state ? TEXT("1") : TEXT("0");
			if (settings)
			{
				settings->SetBool(item.Name, state);
			}
		};
		switch (item.Type)
		{
		case EDebugMenuItemType::CheckBox:
		case EDebugMenuItemType::ToggleItem:
			turn(item.bValue);
			break;
		case EDebugMenuItemType::ToggleWindow:
			turn(menu.Windows[item.Name].bOpen);
			return;
		case EDebugMenuItemType::Slider:
		case EDebugMenuItemType::SliderInt:
			Slide(item, direction);
			value = FString::Printf(TEXT("%f"), item.Value);
			if (settings)
			{
				settings->SetFloat(item.Name, item.Value);
			}
			break;
		case EDebugMenuItemType::ComboBox:
			item.Selection = GetNext(UDebugMenu::SplitChoices(item.Choices), item.Selection);
			value = item.Selection;
			if (settings)
			{
				settings->SetString(item.Name, value);
			}
			break;
		case EDebugMenuItemType::CheckCVar:
			item.CVar->Set(!item.CVar->GetBool(), ECVF_SetByConsole);
			return;
		case EDebugMenuItemType::ComboCVar:
		{
			TArray<int32> values;
			item.CVarChoices.GetKeys(values);
			item.CVar->Set(GetNext(values, item.CVar->GetInt()), ECVF_SetByConsole);
			return;
		}
		default:
			break;
		}
		menu.CallFunctionByNameWithArguments(
			*FString::Printf(TEXT("\"%s\" %s"), *item.Name.ToString(), *value), *GLog, nullptr, true);
	}

	void ListItem(USampleListWindow& window, UDebugMenu& menu, FName menuName, int32 index)
	{
		const FDebugMenuItem& item = menu.Menus[menuName][index];
		const FString name = item.Name.ToString();
		const bool isSlider = item.Type == EDebugMenuItemType::Slider || item.Type == EDebugMenuItemType::SliderInt;
		const auto press = [&menu, menuName, index](float direction)
		{ return [=, &menu] { Press(menu, menu.Menus[menuName][index], direction); }; };
		TArray<USampleListWindow::FButton> buttons;
		if (isSlider)
		{
			buttons = {{TEXT("More ") + name, press(1)}, {TEXT("Less ") + name, press(-1)}};
		}
		else if (item.Type != EDebugMenuItemType::Menu)
		{
			buttons = {{name, press(1)}};
		}
		window.Add(FString::Printf(TEXT("%s %s"), *name, *TellValue(menu, item)), buttons);
	}

	void ListWindow(USampleListWindow& list, const FDebugWindow& window)
	{
		FString text = window.Name.ToString();
		for (const FWindowText& line : window.Texts)
		{
			text += line.SameLine ? TEXT(" ") : TEXT("\n") + FString().RightPad(line.Indent);
			text += line.Text;
		}
		for (const auto& [key, value] : window.KeyValues)
		{
			text += FString::Printf(TEXT("\n%s: %s"), *key.ToString(), *value);
		}
		list.Add(text);
	}

	const FScriptBodyRegistration List(TEXT("DebugMenu.List"),
		MakeScriptBody(
			[](USampleListWindow* window)
			{
				UDebugMenu& menu = FindOrMakeMenu(*window->GetGameInstance());
				menu.OnDebugDraw.Broadcast({});
				window->Add(FString::Printf(TEXT("%.0f frames a second"), menu.FPSGraph->GetSamples().Last()));
				for (const auto& [name, items] : menu.Menus)
				{
					window->Add(TEXT("# ") + name.ToString());
					for (int32 index = 0; index < items.Num(); ++index)
					{
						if (items[index].Type != EDebugMenuItemType::Separator)
						{
							ListItem(*window, menu, name, index);
						}
					}
				}
				for (const auto& [name, text] : menu.Windows)
				{
					if (text.bOpen)
					{
						ListWindow(*window, text);
					}
				}
			}));

	const FScriptBodyRegistration Declare(
		TEXT("DebugMenu.Declare"), MakeScriptBody(
									   [](UDebugMenu* self)
									   {
										   FName menu;
										   self->CheckBox(TEXT("Game"), TEXT("Overlay"), false, true, menu);
										   self->Slider(menu, TEXT("Speed"), 0.1f, 2, false, 1, true, menu);
									   }));

	const FScriptBodyRegistration ShowOverlay(TEXT("DebugMenu.ShowOverlay"),
		MakeScriptBody(
			[](UDebugMenu* self, bool isShown)
			{
				UQPGameInstance* const game = self->GetTypedOuter<UQPGameInstance>();
				const UQPDebugOverlayWidget* const overlay = game ? game->GetDebugOverlayWidget() : nullptr;
				if (overlay && overlay->IsInViewport() != isShown)
				{
					AQPHUDBase::ToggleDebugOverlayWidget(self->GetWorld(), EDebugOverlayType::DOT_Default);
				}
			}),
		[]() -> const UStruct* { return StaticStruct<FDebugMenuSwitch>(); });

	/** Changes the game speed for all players. Only works for the host. */
	const FScriptBodyRegistration SetSpeed(TEXT("DebugMenu.SetSpeed"),
		MakeScriptBody(
			[](UDebugMenu* self, float speed)
			{
				if (!self->GetWorld()->IsNetMode(NM_Client))
				{
					self->GetWorld()->GetWorldSettings()->SetTimeDilation(speed);
				}
			}),
		[]() -> const UStruct* { return StaticStruct<FDebugMenuAmount>(); });
}
