#include "Pressed.h"

#include "Components/EditableText.h"
#include "Components/PanelWidget.h"
#include "Containers/Map.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUDBase.h"
#include "Interface/QPInteractWidget.h"
#include "Misc/Parse.h"
#include "Player/QPPlayerController.h"
#include "PressLine.h"
#include "SampleChoice.h"
#include "SampleLineWindow.h"
#include "SampleListWindow.h"
#include "SampleSignWindow.h"
#include "ScreenReader.h"
#include "UObject/WeakObjectPtr.h"

const UQPBaseUI* GetScreen()
{
	const APlayerController* const player = GWorld ? GEngine->GetFirstLocalPlayerController(GWorld) : nullptr;
	const AQPHUDBase* const hud = player ? player->GetHUD<AQPHUDBase>() : nullptr;
	return hud ? hud->GetBaseUI() : nullptr;
}

UQPInteractWidget* FindWindow()
{
	const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
	return screen && screen->HasActiveInteractWidget() ? screen->GetInteractWidgetStack().Last() : nullptr;
}

static UEditableText* FindLine()
{
	const UQPBaseUI* const screen = GetScreen();
	return screen ? Cast<UEditableText>(FindOnScreen(*screen, TEXT("Line"))) : nullptr;
}

/** Returns the text field in the same row as the button. Null if there is none. */
static UEditableText* FindLineBeside(const UWidget& button)
{
	const UPanelWidget* const row = button.GetParent();
	UEditableText* line = nullptr;
	for (int32 index = 0; row && index < row->GetChildrenCount(); ++index)
	{
		line = line ? line : Cast<UEditableText>(row->GetChildAt(index));
	}
	return line;
}

bool HasLine()
{
	const UQPBaseUI* const screen = GetScreen();
	return FindLine() || (screen && FindCheatBoard(*screen));
}

FString JoinWords(const TArray<FString>& words, int32 first, int32 end)
{
	TArray<FString> names(words.GetData() + first, end - first);
	for (FString& name : names)
	{
		const TCHAR* text = *name;
		name = *text == TEXT('"') ? FParse::Token(text, false) : name;
	}
	return FString::Join(names, TEXT(" "));
}

FString JoinText(const TArray<FString>& words, int32 first)
{
	return FString::Join(TArray<FString>(words.GetData() + first, words.Num() - first), TEXT(" "));
}

/** Finds a key by its name in hints, menus or common use, such as "SpaceBar", "Space Bar" or "Space". */
static FKey FindKey(const FString& name)
{
	for (const FKey& button : {EKeys::Gamepad_DPad_Up, EKeys::Gamepad_DPad_Down, EKeys::Gamepad_DPad_Left,
			 EKeys::Gamepad_DPad_Right, EKeys::Gamepad_FaceButton_Bottom, EKeys::Gamepad_FaceButton_Right,
			 EKeys::Gamepad_FaceButton_Left, EKeys::Gamepad_FaceButton_Top, EKeys::Gamepad_Special_Left,
			 EKeys::Gamepad_Special_Right, EKeys::Gamepad_LeftShoulder, EKeys::Gamepad_RightShoulder, EKeys::Gamepad_LeftTrigger,
			 EKeys::Gamepad_RightTrigger, EKeys::Gamepad_LeftThumbstick, EKeys::Gamepad_RightThumbstick})
	{
		if (name.Equals(button.GetDisplayName().ToString(), ESearchCase::IgnoreCase))
		{
			return button;
		}
	}
	static const TMap<FString, FKey> OtherNames = {{TEXT("click"), EKeys::LeftMouseButton},
		{TEXT("right click"), EKeys::RightMouseButton}, {TEXT("wheel up"), EKeys::MouseScrollUp},
		{TEXT("wheel down"), EKeys::MouseScrollDown}, {TEXT("mouse wheel up"), EKeys::MouseScrollUp},
		{TEXT("mouse wheel down"), EKeys::MouseScrollDown}, {TEXT("space"), EKeys::SpaceBar}, {TEXT("esc"), EKeys::Escape},
		{TEXT("ctrl"), EKeys::LeftControl}, {TEXT("control"), EKeys::LeftControl}, {TEXT("shift"), EKeys::LeftShift},
		{TEXT("alt"), EKeys::LeftAlt}, {TEXT("0"), EKeys::Zero}, {TEXT("1"), EKeys::One}, {TEXT("2"), EKeys::Two},
		{TEXT("3"), EKeys::Three}, {TEXT("4"), EKeys::Four}, {TEXT("5"), EKeys::Five}, {TEXT("6"), EKeys::Six},
		{TEXT("7"), EKeys::Seven}, {TEXT("8"), EKeys::Eight}, {TEXT("9"), EKeys::Nine},
		{TEXT("click right"), EKeys::RightMouseButton}};
	const FKey* const other = OtherNames.Find(name.ToLower());
	return other ? *other : FKey(*name.Replace(TEXT(" "), TEXT("")));
}

FPressed::FPressed(const TArray<FString>& words)
{
	const UQPBaseUI* const screen = GetScreen();
	const UQPInteractWidget* const window = FindWindow();
	const bool isForReaders = window && (window->IsA<USampleSignWindow>() || window->IsA<USampleChatWindow>());
	const auto getRest = [&](int32 end)
	{ return isForReaders && !Choice ? JoinText(words, end) : JoinWords(words, end, words.Num()); };
	bool isForOther = false;
	for (int32 end = words.Num(); screen && end > 0 && !IsValid(); --end)
	{
		UWidget* const button = FindOnScreen(*screen, JoinWords(words, 0, end));
		Choice = Cast<USampleChoice>(button);
		// Example: `Press GameName First Steps` writes "First Steps" into the text field GameName.
		IsLine = button && button->IsA<UEditableText>();
		Line = IsLine ? Cast<UEditableText>(button) : button ? FindLineBeside(*button) : nullptr;
		// `Press Delete Hut 2` must not press [Delete Hut]. Buttons in lists only take a text if they have a text field.
		const bool isOther = end < words.Num() && !Line && button && button->IsA<USampleEntryButton>();
		isForOther |= isOther;
		Button = isOther ? nullptr : FindButtonOnScreen(*screen, JoinWords(words, 0, end));
		Rest = getRest(end);
	}
	// Does not press the key `Delete` instead.
	for (int32 end = words.Num(); end > 0 && !IsValid() && !isForOther; --end)
	{
		Key = FindKey(JoinWords(words, 0, end));
		Rest = getRest(end);
	}
}

/** Text field that `Press FIELD TEXT` filled last. A following `Press BUTTON` keeps that text. */
static TWeakObjectPtr<const UEditableText> FilledLine;

bool FPressed::Write() const
{
	if (Choice)
	{
		const bool isChosen = ChooseOnScreen(*Choice, Rest);
		UE_CLOG(!isChosen, LogScreen, Warning, TEXT("There is no choice called \"%s\""), *Rest);
		return isChosen;
	}
	UEditableText* const line = Line ? Line : FindLine();
	if (IsKey() && (!line || Rest.IsEmpty()))
	{
		TypeOnScreen(Rest);
	}
	else if (line)
	{
		FilledLine = IsLine ? line : FilledLine;
		if (IsLine || !Rest.IsEmpty() || FilledLine != line)
		{
			line->SetText(FText::FromString(Rest));
		}
	}
	return true;
}

void FPressed::Hold(bool isHeld) const
{
	if (IsLine || (Choice && !Rest.IsEmpty()))
	{
		return;
	}
	if (Button)
	{
		HoldOnScreen(Button, isHeld);
	}
	else if (IsKey())
	{
		HoldKey(Key, isHeld);
	}
}
