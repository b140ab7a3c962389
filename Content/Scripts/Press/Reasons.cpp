#include "Reasons.h"

#include "Blueprint/WidgetTree.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPUseableInterface.h"
#include "Components/Button.h"
#include "Directions.h"
#include "Engine/World.h"
#include "GunState.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Misc/CoreGlobals.h"
#include "NamedThings.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "Pressed.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPFreightWagon.h"
#include "SampleChoice.h"
#include "SampleContent.h"
#include "SampleLineWindow.h"
#include "SamplePauseWindow.h"
#include "SampleSearchWindow.h"
#include "ScreenReader.h"
#include "ThingNames.h"
#include "ThingSeeker.h"
#include "Troubles.h"

static AQPCharacterPlayer* GetBody(const FThingSeeker* seeker)
{
	return seeker ? seeker->GetPerson().GetBody() : nullptr;
}

FString NameKeys(const TCHAR* text, const FThingSeeker* seeker)
{
	return UQPInputLibrary::FormatStringWithInputActionNames(
		seeker ? seeker->GetPerson().Player.Get() : nullptr, FText::FromString(text), false)
		.ToString();
}

/** Returns why the use key has no effect. */
static FString TellWhyNothingIsUsed(const AQPCharacterPlayer& body, const FThingSeeker& seeker)
{
	if (body.IsBuildGunEquipped())
	{
		const AQPBuildGun& gun = *body.GetBuildGun();
		return NameKeys(
			gun.IsInState(EBuildGunState::BGS_DISMANTLE)
				? TEXT("You cannot use anything while you dismantle. Type \"Press {PlayerActions_BuildGun_Dismantle}\" first")
			: gun.GetMenuStateSection() == EMenuStateSection::MSS_CUSTOMIZE
				? TEXT("You cannot use anything while you paint. Type \"Press {PlayerActions_BuildGun_Paint}\" first")
				: TEXT("You cannot use anything while you hold the build gun. Type \"Press {PlayerActions_BuildGun_Build}\" "
					   "first"),
			&seeker);
	}
	if (IsValid(body.GetBestUsableActor()))
	{
		return FString();
	}
	const AActor* const last = seeker.FindLastThing();
	const bool isShutByTrain = last && (last->IsA<AQPBuildableTrainPlatform>() || last->IsA<AQPFreightWagon>()) &&
							   !IQPUseableInterface::Execute_IsUseable(last);
	if (isShutByTrain)
	{
		return GetThingName(*last) + TEXT(" cannot be opened while a train is docked there");
	}
	const FString name = FNamedThings(*seeker.GetPerson().Player).FindUseAhead();
	return name.IsEmpty() ? FString(TEXT("There is nothing to use in front of you. Look at something first, for example with "
										 "\"Press LookAt Iron Ore\""))
						  : FString::Printf(TEXT("%s is too far away. \"Press WalkTo %s\" goes there"), *name, *name);
}

FString TellWhyVain(const FPressed& pressed, bool isHeld, const FThingSeeker* seeker)
{
	const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
	if (!screen || !pressed.IsKey())
	{
		return FString();
	}
	const IConsoleVariable* const isWithoutGamepad =
		pressed.GetKey().IsGamepadKey() ? IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"))
										: nullptr;
	if (isWithoutGamepad && isWithoutGamepad->GetBool())
	{
		return TEXT("Gamepad buttons are turned off. Type \"qp.ForceMouseAndKeyboardDeviceType 0\" to turn them on");
	}
	if (screen->HasActiveInteractWidget())
	{
		const TArray<UQPInteractWidget*> windows = screen->GetInteractWidgetStack();
		const bool isOfWindow =
			!windows.IsEmpty() && windows.Last()->GetActiveKeybindings().ContainsByPredicate(
									  [&pressed](const FQPKeybinding& key) { return key.Key == pressed.GetKey(); });
		const bool isForFeet = TArray<FKey>{EKeys::W, EKeys::A, EKeys::S, EKeys::D, EKeys::SpaceBar}.Contains(pressed.GetKey());
		const bool isForTools = TArray<FKey>{EKeys::E, EKeys::F, EKeys::N, EKeys::Q, EKeys::X}.Contains(pressed.GetKey());
		if (isForTools && !isOfWindow && !windows.IsEmpty() && windows.Last()->IsA<USamplePauseWindow>())
		{
			return TEXT("This key has no effect while the menu is open. \"Press Escape\" closes it");
		}
		return isForFeet && !isOfWindow ? TEXT("You cannot move while a window is open. \"Press Escape\" closes it") : TEXT("");
	}
	AQPPlayerController* const player = seeker ? seeker->GetPerson().Player.Get() : nullptr;
	const AQPCharacterPlayer* const body = player ? Cast<AQPCharacterPlayer>(player->GetPawn()) : nullptr;
	if (!body)
	{
		return FString();
	}
	if (pressed.IsClick() && body->IsBuildGunEquipped())
	{
		const FString reason = TellWhyClickFails(*body->GetBuildGun(), isHeld);
		return reason.IsEmpty() ? reason : TEXT("The click has no effect: ") + reason;
	}
	FKey use;
	TArray<FKey> heldWith;
	const bool isForHands = body->IsAliveAndWell() && body->CanInteractWithEnvironment() &&
							UQPInputLibrary::GetCurrentMappingForAction(player, TEXT("PlayerActions_Use"), use, heldWith) &&
							pressed.GetKey() == use;
	return isForHands ? TellWhyNothingIsUsed(*body, *seeker) : FString();
}

// Selecting something by name with the build gun

/** Returns the name of the building, blueprint or paint that the words seem to mean. */
static FString FindForGun(const TArray<FString>& words, const FThingSeeker* seeker)
{
	AQPCharacterPlayer* const body = GetBody(seeker);
	const int32 first = words[0].Equals(TEXT("Choose"), ESearchCase::IgnoreCase) ? 1 : 0;
	return body ? USampleSearchWindow::FindName(*body, JoinWords(words, first, words.Num())) : FString();
}

bool IsForGun(const TArray<FString>& words, const FThingSeeker* seeker)
{
	const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
	const AQPCharacterPlayer* const body = GetBody(seeker);
	return screen && !screen->HasActiveInteractWidget() && body && body->IsBuildGunEquipped() &&
		   !FindForGun(words, seeker).IsEmpty();
}

// Explaining why a `Press` command cannot be carried out

/** Returns true if the button moves items out of the player's inventory. */
static bool GivesAway(const FString& button)
{
	static const TArray<FString> Verbs = {TEXT("Put "), TEXT("Refuel with "), TEXT("Deliver "), TEXT("Send "), TEXT("Burn "),
		TEXT("Share "), TEXT("Split "), TEXT("Drop "), TEXT("Throw away ")};
	return Verbs.ContainsByPredicate([&button](const FString& verb) { return button.StartsWith(verb); });
}

/** Returns true if the topmost window only takes a text, such as the chat. Its other keys and buttons have no effect. */
static bool IsTyping()
{
	const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
	const TArray<UQPInteractWidget*> windows = screen ? screen->GetInteractWidgetStack() : TArray<UQPInteractWidget*>();
	return !windows.IsEmpty() && windows.Last()->IsA<USampleLineWindow>();
}

/**
 * Returns the first button caption that ends with `thing`, such as "Make Plate Frame" for "Plate Frame". Empty if there is none.
 *
 * @param isToTake   ignores buttons that give the object away
 */
static FString FindButtonFor(const FString& line, const FString& thing, bool isToTake)
{
	TArray<FString> parts;
	line.ParseIntoArray(parts, TEXT("["));
	for (const FString& part : parts)
	{
		int32 end = INDEX_NONE;
		const FString caption = part.FindChar(']', end) ? part.Left(end) : FString();
		const FString name = caption.Left(caption.FindChar(':', end) ? end : caption.Len());
		// The hint must not name a button that does the opposite, such as "Put" instead of "Take".
		if (name.EndsWith(TEXT(" ") + thing) && !name.StartsWith(TEXT("Take ")) && !(isToTake && GivesAway(name)))
		{
			return name;
		}
	}
	return FString();
}

/** Returns true if the player's inventory contains no item with this name. */
static bool IsWithout(const AQPCharacterPlayer& body, const FString& item)
{
	TArray<FInventoryStack> stacks;
	body.GetInventory()->GetInventoryStacks(stacks);
	return !stacks.ContainsByPredicate([&item](const FInventoryStack& stack)
		{ return GetItemName(stack.Item.GetItemClass()).Equals(item, ESearchCase::IgnoreCase); });
}

/** Returns a hint for a player who asked for a button of the menu or the main menu. Empty for other buttons, and outside a game. */
static FString TellWhereButtonIs(const FString& button)
{
	const UQPGameUI* const screen = Cast<UQPGameUI>(GetScreen());
	const auto has = [&button](const TCHAR* menu)
	{
		const UUserWidget* const widget = GetDefault<UUserWidget>(LoadSample<UUserWidget>(menu));
		const UWidget* const found = widget && widget->WidgetTree ? widget->WidgetTree->FindWidget(*button) : nullptr;
		return found && (found->IsA<UButton>() || found->IsA<USampleChoice>());
	};
	if (!screen)
	{
		return FString();
	}
	const TArray<UQPInteractWidget*> windows = screen->GetInteractWidgetStack();
	const bool isMenuOpen = !windows.IsEmpty() && windows.Last()->IsA<USamplePauseWindow>();
	if (has(TEXT("Interface/Window_Pause")))
	{
		const bool isForHost = isMenuOpen || (button == TEXT("Players") && GWorld->GetNetMode() == NM_Client);
		return isForHost ? TEXT(". Only the host of this game has this button")
						 : TEXT(". This button is in the menu, which \"Press Escape\" opens");
	}
	return (windows.IsEmpty() || isMenuOpen) && has(TEXT("Interface/Screen_Menu"))
			   ? TEXT(". This button is in the main menu. Type \"Press Escape\" and \"Press Leave\" to go there")
			   : TEXT("");
}

/** Returns a hint for a player who asked for a button that does not exist. Empty if there is no hint. */
static FString TellWhyNoButton(
	const FString& verb, const FString& thing, const TArray<FScreenLine>& screen, const FThingSeeker* seeker)
{
	const bool isToTake = verb.Equals(TEXT("Take"), ESearchCase::IgnoreCase);
	FString window;
	bool hasButtons = false;
	FString above;
	for (const FScreenLine& line : screen)
	{
		if (!line.Window.StartsWith(TEXT("Window_")))
		{
			continue;
		}
		if (line.Window != window)
		{
			window = line.Window;
			hasButtons = false;
			above.Empty();
		}
		const FString text = line.Text.Replace(TEXT("[Close]"), TEXT("")).TrimEnd();
		const FString other = FindButtonFor(text, thing, isToTake);
		if (!other.IsEmpty())
		{
			return FString::Printf(
				TEXT(". Did you mean \"%s\"?%s%s"), *other, above.IsEmpty() ? TEXT("") : TEXT(" The window also says: "), *above);
		}
		if (text.Contains(TEXT("[")))
		{
			hasButtons = true;
		}
		else if (text.Contains(thing))
		{
			return TEXT(". The window says: ") + text;
		}
		else if (!text.IsEmpty())
		{
			above = text;
		}
	}
	if (!hasButtons && !above.IsEmpty())
	{
		return TEXT(". The window says: ") + above;
	}
	const bool isWindowOpen = !window.IsEmpty();
	const AQPCharacterPlayer* const body = GetBody(seeker);
	if (isWindowOpen && body && verb.Equals(TEXT("Put"), ESearchCase::IgnoreCase) && IsWithout(*body, thing))
	{
		return FString::Printf(TEXT(". You have no \"%s\""), *thing);
	}
	const APawn* const pawn = seeker ? seeker->GetPerson().Player->GetPawn() : nullptr;
	for (const FTrouble& trouble : pawn ? FindTroubles(*GWorld, {}) : TArray<FTrouble>())
	{
		const AActor* const place = trouble.Place.Get();
		if (place && trouble.Text.Contains(thing))
		{
			return FString::Printf(
				TEXT(", at least not here. %s. It is %s"), *trouble.Text, *TellWay(*pawn, place->GetActorLocation()));
		}
	}
	return isToTake && isWindowOpen ? FString::Printf(TEXT(". There is no \"%s\" to take here"), *thing) : FString();
}

FString TellWhyImpossible(
	const TArray<FString>& words, const FString& known, const TArray<FScreenLine>& screen, const FThingSeeker* seeker)
{
	const FString name = JoinWords(words, 0, words.Num());
	FString reason = known;
	for (const FScreenLine& line : screen)
	{
		const int32 button = line.Text.Find(TEXT("[") + name);
		const int32 end =
			button == INDEX_NONE ? INDEX_NONE : line.Text.Find(TEXT("]"), ESearchCase::IgnoreCase, ESearchDir::FromStart, button);
		if (end != INDEX_NONE)
		{
			reason = FString::Printf(TEXT(". Did you mean \"%s\"?"), *line.Text.Mid(button + 1, end - button - 1));
		}
		else if (line.Window.StartsWith(TEXT("Popup")))
		{
			constexpr int32 MostToRead = 200;
			reason = FString::Printf(TEXT(". First answer this question: %s"), *line.Text.Left(MostToRead));
		}
		else if (reason.IsEmpty() && line.Window.StartsWith(TEXT("Window_")) && IsTyping())
		{
			reason = TEXT(", because a text field is open. \"Press Enter TEXT\" writes into it, and \"Press Escape\" closes it");
		}
	}
	if (reason.IsEmpty())
	{
		reason = TellWhereButtonIs(words[0]);
	}
	const FString forGun = reason.IsEmpty() ? FindForGun(words, seeker) : FString();
	if (!forGun.IsEmpty())
	{
		return FString::Printf(
			TEXT(". To build it, type \"Press %s %s\""), *NameKeys(TEXT("{PlayerActions_ToggleQuickSearch}"), seeker), *forGun);
	}
	if (reason.IsEmpty() && words.Num() > 1)
	{
		reason = TellWhyNoButton(words[0], JoinWords(words, 1, words.Num()), screen, seeker);
	}
	return reason.IsEmpty() ? FString(TEXT(". \"Press\" lists what is on the screen and nearby")) : reason;
}
