#include "Cheats/DebugMenu.h"

#include "Cheats/DebugSettings.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "HAL/IConsoleManager.h"
#include "Misc/OutputDevice.h"
#include "VarnholtLog.h"

UWorld* UDebugMenu::GetWorld() const
{
	return IsTemplate() ? nullptr : GetOuter()->GetWorld();
}

UDebugMenu* UDebugMenu::Get(const UWorld* World)
{
	const UGameInstance* const game = World ? World->GetGameInstance() : nullptr;
	const UDebugMenuSubsystem* const owner = UGameInstance::GetSubsystem<UDebugMenuSubsystem>(game);
	return owner ? owner->DebugMenu : nullptr;
}

// Menu items

void UDebugMenu::AddItem(FName menu, FDebugMenuItem&& item)
{
	// Rejects items with the names of these functions. Otherwise, InitCustomMenuItems would call the functions.
	static const TSet<FName> reserved = {TEXT("Item"), TEXT("CheckBox"), TEXT("ComboBox"), TEXT("Menu"), TEXT("Slider"),
		TEXT("SubMenu"), TEXT("ToggleItem"), TEXT("ToggleWindow"), TEXT("Window"), TEXT("WindowText"), TEXT("ClearWindow")};
	TArray<FDebugMenuItem>& items = Menus.FindOrAdd(menu);
	if (reserved.Contains(item.Name))
	{
		UE_LOG(LogDebugMenu, Error, TEXT("Invalid Menu Item Name: %s"), *item.Name.ToString());
		return;
	}
	items.Add(MoveTemp(item));
}

void UDebugMenu::Item(FName Menu, FName Item, FName& OutMenu)
{
	OutMenu = Menu;
	AddItem(Menu, {.Name = Item, .Type = EDebugMenuItemType::MenuItem});
}

void UDebugMenu::SubMenu(FName Menu, FName Item, FName& OutSubMenu)
{
	OutSubMenu = Item;
	if (!Menus.Contains(Item))
	{
		SubMenus.Add(Item);
		Menus.Add(Item);
	}
	Menus.FindOrAdd(Menu).Add({.Name = Item, .Type = EDebugMenuItemType::Menu});
}

void UDebugMenu::Separator(FName Menu, FName& OutMenu)
{
	OutMenu = Menu;
	Menus.FindOrAdd(Menu).Add({.Type = EDebugMenuItemType::Separator});
}

void UDebugMenu::CheckBox(FName Menu, FName Item, bool bDefault, bool bSettings, FName& OutMenu)
{
	OutMenu = Menu;
	AddItem(Menu,
		{.Name = Item, .Type = EDebugMenuItemType::CheckBox, .bValue = bDefault, .bDefault = bDefault, .bSettings = bSettings});
}

void UDebugMenu::ToggleItem(FName Menu, FName Item, bool bDefault, bool bSettings, FName& OutMenu)
{
	OutMenu = Menu;
	AddItem(Menu,
		{.Name = Item, .Type = EDebugMenuItemType::ToggleItem, .bValue = bDefault, .bDefault = bDefault, .bSettings = bSettings});
}

void UDebugMenu::ToggleWindow(FName Menu, FName Window, bool bDefault, bool bSettings, FName& OutMenu)
{
	OutMenu = Menu;
	Windows.Add(Window, {.Name = Window, .bOpen = bSettings && (Settings ? Settings->GetBool(Window, bDefault) : bDefault)});
	Menus.FindOrAdd(Menu).Add(
		{.Name = Window, .Type = EDebugMenuItemType::ToggleWindow, .bDefault = bDefault, .bSettings = bSettings});
}

void UDebugMenu::Slider(FName Menu, FName Item, float Min, float Max, bool bInt, float Default, bool bSettings, FName& OutMenu)
{
	OutMenu = Menu;
	AddItem(Menu, {.Name = Item,
					  .Type = bInt ? EDebugMenuItemType::SliderInt : EDebugMenuItemType::Slider,
					  .Min = Min,
					  .Max = Max,
					  .Value = Default,
					  .Default = Default,
					  .bSettings = bSettings});
}

TArray<FString> UDebugMenu::SplitChoices(const FString& choices)
{
	// Choices can be separated by "|" or by a triangle (U+25B8).
	TArray<FString> pieces;
	choices.Replace(TEXT("|"), TEXT("\u25B8")).ParseIntoArray(pieces, TEXT("\u25B8"), false);
	return pieces;
}

void UDebugMenu::ComboBox(FName Menu, FName Item, const FString& Choices, const FString& Default, bool bSettings, FName& OutMenu)
{
	OutMenu = Menu;
	AddItem(Menu, {.Name = Item,
					  .Type = EDebugMenuItemType::ComboBox,
					  .Choices = Choices,
					  .Selection = SplitChoices(Choices)[0],
					  .DefaultChoice = Default,
					  .bSettings = bSettings});
}

void UDebugMenu::AddVariable(FName menu, FDebugMenuItem&& item, const FString& variable)
{
	item.CVar = IConsoleManager::Get().FindConsoleVariable(*variable);
	if (!item.CVar)
	{
		Menus.FindOrAdd(menu);
		UE_LOG(
			LogDebugMenu, Error, TEXT("Unable to find console variable %s for menu item %s"), *variable, *item.Name.ToString());
		return;
	}
	AddItem(menu, MoveTemp(item));
}

void UDebugMenu::CheckCVar(FName Menu, FName Item, const FString& CVar, FName& OutMenu)
{
	OutMenu = Menu;
	AddVariable(Menu, {.Name = Item, .Type = EDebugMenuItemType::CheckCVar}, CVar);
}

void UDebugMenu::ComboCVar(FName Menu, FName Item, const FString& CVar, const TMap<int32, FString>& Choices, FName& OutMenu)
{
	OutMenu = Menu;
	TMap<int32, FString> sorted = Choices;
	sorted.KeySort([](int32 a, int32 b) { return a < b; });
	AddVariable(Menu, {.Name = Item, .Type = EDebugMenuItemType::ComboCVar, .CVarChoices = MoveTemp(sorted)}, CVar);
}

void UDebugMenu::InitCustomMenuItems()
{
	// Collects the calls and runs them after the loop, because a called function may add items to the menus.
	TArray<FString> calls;
	for (auto& [menu, items] : Menus)
	{
		for (FDebugMenuItem& item : items)
		{
			if (item.bSettings && item.Type == EDebugMenuItemType::Slider)
			{
				item.Value = Settings ? Settings->GetFloat(item.Name, item.Default) : item.Default;
				calls.Add(FString::Printf(TEXT("\"%s\" %f"), *item.Name.ToString(), item.Value));
			}
			else if (item.bSettings && item.Type == EDebugMenuItemType::CheckBox)
			{
				item.bValue = Settings ? Settings->GetBool(item.Name, item.bDefault) : item.bDefault;
				calls.Add(FString::Printf(TEXT("\"%s\" %d"), *item.Name.ToString(), int32(item.bValue)));
			}
		}
	}
	class FNobody : public FOutputDevice
	{
		void Serialize(const TCHAR*, ELogVerbosity::Type, const FName&) override {}
	} nobody;
	for (const FString& call : calls)
	{
		CallFunctionByNameWithArguments(*call, nobody, nullptr, true);
	}
}

// Windows

void UDebugMenu::Window(FName Window, FName& OutWindow)
{
	OutWindow = Window;
	Windows.Add(Window, {.Name = Window});
}

void UDebugMenu::WindowText(FName Window, const FString& Text, FLinearColor Color, bool SameLine, int32 Indent, FName& OutWindow)
{
	OutWindow = Window;
	if (FDebugWindow* const window = Windows.Find(Window))
	{
		window->Texts.Add({.Text = Text, .Color = Color, .SameLine = SameLine, .Indent = Indent});
	}
}

void UDebugMenu::WindowKeyValue(FName Window, FName Key, const FString& Value, FName& OutWindow)
{
	OutWindow = Window;
	if (FDebugWindow* const window = Windows.Find(Window))
	{
		window->KeyValues.Add(Key, Value);
	}
}

void UDebugMenu::ClearWindow(FName Window, FName& OutWindow)
{
	OutWindow = Window;
	if (FDebugWindow* const window = Windows.Find(Window))
	{
		window->Texts.Empty();
	}
}

// Frame rate

void UDebugFPSGraph::PostInitProperties()
{
	Super::PostInitProperties();
	if (IsTemplate())
	{
		return;
	}
	Samples.Add(GoodRate);
	if (UDebugMenu* const menu = UDebugMenu::Get(GetWorld()))
	{
		menu->OnDebugDraw.AddUObject(this, &UDebugFPSGraph::DrawDebug);
	}
}

void UDebugFPSGraph::DrawDebug(FDebugStickyDrawContext)
{
	const float seconds = GetWorld()->GetDeltaSeconds();
	Samples.Add(seconds > 0 ? 1 / seconds : 0.f);
	if (Samples.Num() > Width / WidthOfSample)
	{
		Samples.RemoveAt(0);
	}
}
