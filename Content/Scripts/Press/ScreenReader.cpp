#include "ScreenReader.h"

#include "Blueprint/IUserObjectListEntry.h"
#include "Blueprint/UserWidget.h"
#include "Cheats/QPDebugOverlayWidget.h"
#include "CompassMarks.h"
#include "Components/Button.h"
#include "Components/EditableText.h"
#include "Components/ListView.h"
#include "Components/PanelWidget.h"
#include "Components/TextBlock.h"
#include "Components/WidgetSwitcher.h"
#include "Framework/Application/SlateApplication.h"
#include "Framework/QPGameInstance.h"
#include "Interface/QPBaseUI.h"
#include "Interface/QPCompassWidget.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPPhotoModeWidget.h"
#include "Interface/QPPopupWidget.h"
#include "Map/QPActorRepresentation.h"
#include "Player/QPPlayerController.h"
#include "SampleChoice.h"
#include "SampleLineWindow.h"
#include "Templates/Function.h"
#include "Widgets/Input/SButton.h"
#include "Widgets/Input/SEditableTextBox.h"
#include "Widgets/SWidget.h"
#include "Widgets/Text/STextBlock.h"

namespace
{
	/**
	 * Visits all visible widgets in reading order, except the content of buttons. `visit` receives the widget and the number of user
	 * widgets around it.
	 */
	void Visit(UWidget* widget, TFunctionRef<void(UWidget&, int32)> visit, int32 depth = 0)
	{
		if (!widget || !widget->IsVisible())
		{
			return;
		}
		visit(*widget, depth);
		if (const UUserWidget* const user = Cast<UUserWidget>(widget))
		{
			Visit(user->GetRootWidget(), visit, depth + 1);
		}
		else if (const UWidgetSwitcher* const pages = Cast<UWidgetSwitcher>(widget))
		{
			Visit(pages->GetActiveWidget(), visit, depth);
		}
		else if (const UListView* const list = Cast<UListView>(widget))
		{
			for (UObject* const item : list->GetListItems())
			{
				Visit(list->GetEntryWidgetFromItem(item), visit, depth);
			}
		}
		else if (const UPanelWidget* const panel = widget->IsA<UButton>() ? nullptr : Cast<UPanelWidget>(widget))
		{
			for (int32 index = 0; index < panel->GetChildrenCount(); ++index)
			{
				Visit(panel->GetChildAt(index), visit, depth);
			}
		}
	}

	/** Returns the name that the widget has in its Blueprint class. Empty if it has none. */
	FString GetOwnName(const UWidget& widget)
	{
		const FString name = widget.GetName();
		return name.StartsWith(widget.GetClass()->GetName()) ? FString() : name;
	}

	/** Returns the text on the button, or a widget name if the button has no text. */
	FString GetCaption(const UButton& button)
	{
		const UTextBlock* const text = Cast<UTextBlock>(button.GetContent());
		if (text)
		{
			return text->GetText().ToString();
		}
		const UUserWidget* const around = button.GetTypedOuter<UUserWidget>();
		return around && around->GetRootWidget() == &button ? around->GetName() : button.GetName();
	}

	FScreenPart Read(const USampleChoice& choice)
	{
		constexpr int32 MostToRead = 100;
		FScreenPart part = {FScreenPart::EKind::Choice, choice.GetCaption(), choice.GetSelectedOption()};
		for (int32 index = 0; index < FMath::Min(choice.GetOptionCount(), MostToRead); ++index)
		{
			part.Options.Add(choice.GetOptionAtIndex(index));
		}
		part.NumMoreOptions = choice.GetOptionCount() - part.Options.Num();
		return part;
	}

	/** Returns the names of the marks on the compass. Their directions are left out, because they change whenever the player turns. */
	FString ReadCompass(const UWidget& compass)
	{
		const APlayerController* const player = compass.GetOwningPlayer();
		TArray<FString> names;
		for (const UQPActorRepresentation* const mark :
			player ? FindCompassMarks(*player) : TArray<const UQPActorRepresentation*>())
		{
			names.AddUnique(GetMarkName(*mark));
		}
		names.Sort();
		return FString::Join(names, TEXT(", "));
	}

	/** Reads a widget without the widgets inside it. Unset if the widget has no text of its own. */
	TOptional<FScreenPart> Read(const UWidget& widget)
	{
		using EKind = FScreenPart::EKind;
		if (const UButton* const button = Cast<UButton>(&widget))
		{
			return FScreenPart{EKind::Button, GetCaption(*button)};
		}
		if (const USampleChoice* const choice = Cast<USampleChoice>(&widget))
		{
			return Read(*choice);
		}
		if (const UEditableText* const field = Cast<UEditableText>(&widget))
		{
			return FScreenPart{EKind::Field, GetOwnName(widget), field->GetText().ToString()};
		}
		const UTextBlock* const block = Cast<UTextBlock>(&widget);
		const bool isCompass = widget.IsA<UQPCompassWidget>();
		const FScreenPart part = {EKind::Text, isCompass ? FString(TEXT("Compass")) : GetOwnName(widget),
			isCompass ? ReadCompass(widget)
			: block   ? block->GetText().ToString()
					  : FString()};
		return part.Text.IsEmpty() ? TOptional<FScreenPart>() : part;
	}

	FString Describe(const FScreenPart& part)
	{
		if (part.Kind == FScreenPart::EKind::Button)
		{
			return FString::Printf(TEXT("[%s]"), *part.Name);
		}
		FString text = FString::Printf(TEXT("%s%s\"%s\""), *part.Name, part.Name.IsEmpty() ? TEXT("") : TEXT(" "),
			*part.Text.Replace(TEXT("\n"), TEXT(" ")));
		for (const FString& option : part.Options)
		{
			text += FString::Printf(TEXT(" [%s %s]"), *part.Name, *option);
		}
		return part.NumMoreOptions > 0 ? text + FString::Printf(TEXT(" and %d more"), part.NumMoreOptions) : text;
	}

	void Add(FScreenLine& line, const FScreenPart& part, const FString& description)
	{
		line.Parts.Add(part);
		line.Text += (line.Text.IsEmpty() ? TEXT("") : TEXT(" ")) + description;
	}

	/** Returns the screen and the other widgets that are shown over the game. */
	TArray<UUserWidget*> GetLayers(const UQPBaseUI& screen)
	{
		const AQPPlayerController* const player = screen.GetOwningPlayer<AQPPlayerController>();
		// Only calls GetPhotoModeWidget in photo mode, because the function is slow: it searches all widgets.
		UUserWidget* const camera = player && player->GetIsPhotoMode() ? player->GetPhotoModeWidget() : nullptr;
		TArray<UUserWidget*> layers = {const_cast<UQPBaseUI*>(&screen)};
		if (camera)
		{
			layers.Add(camera);
		}
		UQPGameInstance* const game = Cast<UQPGameInstance>(screen.GetGameInstance());
		UUserWidget* const overlay = game ? game->GetDebugOverlayWidget() : nullptr;
		if (overlay && overlay->IsInViewport())
		{
			layers.Add(overlay);
		}
		return layers;
	}

	// Cheat board. It consists of Slate widgets, unlike all other screens.

	void VisitBoard(const TSharedRef<SWidget>& widget, TFunctionRef<void(const TSharedRef<SWidget>&)> visit)
	{
		if (widget->IsShownByParent())
		{
			visit(widget);
			widget->ForEachChild([visit](const TSharedRef<SWidget>& child) { VisitBoard(child, visit); });
		}
	}

	bool IsOf(const TSharedRef<SWidget>& widget, const TCHAR* type)
	{
		return widget->GetType() == type;
	}

	/** Returns the first text inside the button, because some buttons contain several. */
	FString GetCaption(const TSharedRef<SWidget>& button)
	{
		FString caption;
		VisitBoard(button,
			[&caption](const TSharedRef<SWidget>& part)
			{
				caption = caption.IsEmpty() && IsOf(part, TEXT("STextBlock"))
							  ? static_cast<const STextBlock&>(part.Get()).GetText().ToString()
							  : caption;
			});
		return caption;
	}

	/** Adds one line for each row of the cheat board. */
	void ReadBoard(const TSharedRef<SWidget>& board, TArray<FScreenLine>& lines)
	{
		const auto begin = [&lines] { lines.Add({TEXT("CheatBoard")}); };
		begin();
		VisitBoard(board,
			[&](const TSharedRef<SWidget>& part)
			{
				const TSharedPtr<SWidget> parent = part->GetParentWidget();
				if (part->GetType().ToString().StartsWith(TEXT("STableRow")))
				{
					begin();
				}
				using EKind = FScreenPart::EKind;
				if (IsOf(part, TEXT("SButton")))
				{
					const FScreenPart button = {EKind::Button, GetCaption(part)};
					Add(lines.Last(), button, Describe(button));
				}
				else if (IsOf(part, TEXT("SEditableTextBox")))
				{
					const FScreenPart field = {
						EKind::Field, {}, static_cast<const SEditableTextBox&>(part.Get()).GetText().ToString()};
					Add(lines.Last(), field, Describe(field));
				}
				else if (IsOf(part, TEXT("STextBlock")) && !(parent && IsOf(parent.ToSharedRef(), TEXT("SButton"))))
				{
					const FString text = static_cast<const STextBlock&>(part.Get()).GetText().ToString();
					if (!text.IsEmpty())
					{
						Add(lines.Last(), {EKind::Text, {}, text}, text);
					}
				}
			});
	}
}

static TSharedPtr<SWidget> FindInside(const TSharedRef<SWidget>& widget, const TCHAR* type)
{
	TSharedPtr<SWidget> found = widget->GetType() == type ? TSharedPtr<SWidget>(widget) : nullptr;
	widget->ForEachChild([&](const TSharedRef<SWidget>& child) { found = found ? found : FindInside(child, type); });
	return found;
}

TSharedPtr<SWidget> FindCheatBoard(const UQPBaseUI& screen)
{
	const APlayerController* const player = screen.GetOwningPlayer();
	const AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
	// Starts at the window, because the cheat board is not a child of the screen widget.
	TSharedPtr<SWidget> top = hud && hud->IsCheatBoardOpen() ? screen.GetCachedWidget() : nullptr;
	while (top && top->GetParentWidget())
	{
		top = top->GetParentWidget();
	}
	return top ? FindInside(top.ToSharedRef(), TEXT("SQPCheatBoardWidget")) : nullptr;
}

TArray<FScreenLine> ReadScreen(const UQPBaseUI& screen)
{
	TArray<FScreenLine> lines;
	const auto begin = [&lines](const FString& window) { lines.Add({window}); };
	const auto beginWindow = [&begin](const UWidget& widget)
	{
		FString name = widget.GetClass()->GetName();
		name.RemoveFromEnd(TEXT("_C"));
		begin(name);
	};
	for (UUserWidget* const layer : GetLayers(screen))
	{
		Visit(layer,
			[&](UWidget& widget, int32 depth)
			{
				const UWidget* const parent = widget.GetParent();
				if (widget.IsA<UUserWidget>() && depth < 2)
				{
					beginWindow(widget);
				}
				else if ((parent && parent->GetFName() == TEXT("Entries")) || widget.Implements<UUserObjectListEntry>())
				{
					begin(lines.Last().Window);
				}
				if (const TOptional<FScreenPart> part = Read(widget))
				{
					Add(lines.Last(), *part, Describe(*part));
				}
			});
	}
	if (const TSharedPtr<SWidget> board = FindCheatBoard(screen))
	{
		ReadBoard(board.ToSharedRef(), lines);
	}
	return lines;
}

/** Returns the popup or text input window that blocks the rest of the screen. Null if there is none. */
static UUserWidget* FindCover(const UQPBaseUI& screen)
{
	const UQPGameUI* const game = Cast<UQPGameUI>(&screen);
	const TArray<UQPInteractWidget*> windows = game ? game->GetInteractWidgetStack() : TArray<UQPInteractWidget*>();
	UUserWidget* const line = windows.IsEmpty() ? nullptr : Cast<USampleLineWindow>(windows.Last());
	return screen.GetPopup() ? screen.GetPopup() : line;
}

/** Ignores spaces and case: "New game" equals "NewGame". */
static bool IsSame(const FString& caption, const FString& words)
{
	return caption.Replace(TEXT(" "), TEXT("")).Equals(words.Replace(TEXT(" "), TEXT("")), ESearchCase::IgnoreCase);
}

TArray<UWidget*> FindControls(const UQPBaseUI& screen)
{
	TArray<UWidget*> controls;
	UUserWidget* const cover = FindCover(screen);
	for (UUserWidget* const layer : cover ? TArray<UUserWidget*>{cover} : GetLayers(screen))
	{
		Visit(layer,
			[&controls](UWidget& widget, int32)
			{
				if (widget.IsA<UButton>() || widget.IsA<USampleChoice>() || widget.IsA<UEditableText>())
				{
					controls.Add(&widget);
				}
			});
	}
	return controls;
}

FString GetControlName(const UWidget& control)
{
	const UButton* const button = Cast<UButton>(&control);
	const USampleChoice* const choice = Cast<USampleChoice>(&control);
	return choice ? choice->GetCaption() : button ? GetCaption(*button) : control.GetName();
}

UWidget* FindOnScreen(const UQPBaseUI& screen, const FString& name)
{
	const TArray<UWidget*> controls = FindControls(screen);
	const int32 index =
		controls.FindLastByPredicate([&name](const UWidget* control) { return IsSame(GetControlName(*control), name); });
	return controls.IsValidIndex(index) ? controls[index] : nullptr;
}

bool HasMessage(const UQPBaseUI& screen)
{
	const TArray<UWidget*> controls = screen.GetPopup() ? FindControls(screen) : TArray<UWidget*>();
	return controls.Num() == 1 && GetControlName(*controls[0]) == TEXT("Okay");
}

TSharedPtr<SWidget> FindButtonOnScreen(const UQPBaseUI& screen, const FString& name)
{
	TSharedPtr<SWidget> found;
	if (const TSharedPtr<SWidget> board = FindCheatBoard(screen))
	{
		VisitBoard(board.ToSharedRef(),
			[&](const TSharedRef<SWidget>& part)
			{
				// A text that begins with "#" is a heading. A click on the heading opens its section.
				const bool isIt = (IsOf(part, TEXT("SButton")) && IsSame(GetCaption(part), name)) ||
								  (IsOf(part, TEXT("STextBlock")) && IsSame(GetCaption(part), TEXT("#") + name));
				found = !found && isIt ? TSharedPtr<SWidget>(part) : found;
			});
	}
	const UWidget* const widget = found ? nullptr : FindOnScreen(screen, name);
	return widget ? widget->GetCachedWidget() : found;
}

/** Returns the option that matches the words best. Ignores ingredients, which follow "out of", as in "1 Iron Ingot out of 1 Iron Ore". */
static FString FindOption(const USampleChoice& choice, const FString& words)
{
	FString found;
	int32 bestRank = 0;
	for (int32 index = 0; index < choice.GetOptionCount(); ++index)
	{
		const FString option = choice.GetOptionAtIndex(index);
		const FString offered = option.Left(option.Contains(TEXT(" out of ")) ? option.Find(TEXT(" out of ")) : option.Len());
		const int32 rank = option.Equals(words, ESearchCase::IgnoreCase) || option.StartsWith(words + TEXT(":")) ? 3
						   : option.StartsWith(words)                                                            ? 2
						   : offered.Contains(words)                                                             ? 1
																												 : 0;
		if (rank > bestRank)
		{
			bestRank = rank;
			found = option;
		}
	}
	return found;
}

bool ChooseOnScreen(const USampleChoice& choice, const FString& option)
{
	const FString wanted = FindOption(choice, option);
	const TSharedPtr<SWidget> widget = choice.GetCachedWidget();
	if (wanted.IsEmpty() || !widget)
	{
		return false;
	}
	FSlateApplication& screen = FSlateApplication::Get();
	if (!choice.IsOpen())
	{
		HoldOnScreen(widget, true);
		HoldOnScreen(widget, false);
	}
	const TSharedPtr<SWidget> list = screen.GetUserFocusedWidget(0);
	screen.SetKeyboardFocus(FindInside(widget.ToSharedRef(), TEXT("SEditableTextBox")));
	TypeOnScreen(wanted);
	screen.SetKeyboardFocus(list);
	TArray<FKey> keys = {EKeys::Home};
	// The list still shows all options that contain the name, such as "Thick Floor" before "Floor".
	for (int32 index = 0; index < choice.FindOptionIndex(wanted); ++index)
	{
		if (choice.GetOptionAtIndex(index).Contains(wanted))
		{
			keys.Add(EKeys::Down);
		}
	}
	keys.Add(EKeys::Enter);
	for (const FKey& key : keys)
	{
		HoldKey(key, true);
		HoldKey(key, false);
	}
	return true;
}

void TypeOnScreen(const FString& words)
{
	for (const TCHAR letter : words)
	{
		FSlateApplication::Get().ProcessKeyCharEvent(FCharacterEvent(letter));
	}
}

void HoldKey(const FKey& key, bool isHeld)
{
	FSlateApplication& screen = FSlateApplication::Get();
	const auto has = [&screen](const FKey& modifier) { return screen.IsKeyHeld(modifier); };
	const FModifierKeysState modifiers = {has(EKeys::LeftShift), has(EKeys::RightShift), has(EKeys::LeftControl),
		has(EKeys::RightControl), has(EKeys::LeftAlt), has(EKeys::RightAlt), has(EKeys::LeftCommand), has(EKeys::RightCommand)};
	const FKeyEvent event(key, modifiers, 0, isHeld && has(key));
	isHeld ? screen.ProcessKeyDownEvent(event) : screen.ProcessKeyUpEvent(event);
}

void HoldOnScreen(const TSharedPtr<SWidget>& widget, bool isHeld)
{
	FSlateApplication& screen = FSlateApplication::Get();
	const TSharedPtr<FSlateUser> mouse = screen.GetCursorUser();
	const FPointerEvent click(mouse->GetCursorPosition(), mouse->GetCursorPosition(), EKeys::LeftMouseButton);
	mouse->SetWidgetUnderCursor(widget);
	isHeld ? screen.ProcessMouseButtonDownEvent(click) : screen.ProcessMouseButtonUpEvent(click);
	mouse->SetWidgetUnderCursor(nullptr);
}
