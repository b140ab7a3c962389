#include "Reasons.h"

#include "Blueprint/WidgetBlueprintLibrary.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "CollisionShape.h"
#include "Common/QPUseableInterface.h"
#include "Components/CapsuleComponent.h"
#include "Directions.h"
#include "Engine/World.h"
#include "GunState.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "NamedThings.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "Pressed.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPFreightWagon.h"
#include "SampleKeyMenu.h"
#include "SampleLineWindow.h"
#include "SamplePauseWindow.h"
#include "SampleRequests.h"
#include "SampleSearchWindow.h"
#include "SampleWay.h"
#include "ScreenReader.h"
#include "ThingNames.h"
#include "ThingSeeker.h"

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
	if (const AActor* const thing = body.GetBestUsableActor(); IsValid(thing))
	{
		const AQPCharacterPlayer* const user = USampleRequests::FindUser(*thing, &body);
		return user ? FString::Printf(TEXT("%s works at the %s"), *GetThingName(*user), *GetThingName(*thing)) : FString();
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
	// While the player changes the key of an action, every key has an effect. The list may also contain closed menus.
	TArray<UUserWidget*> keyMenus;
	UWidgetBlueprintLibrary::GetAllWidgetsOfClass(screen->GetOwningPlayer(), keyMenus, USampleKeyMenu::StaticClass(), false);
	if (keyMenus.ContainsByPredicate(
			[](const UUserWidget* menu) { return CastChecked<USampleKeyMenu>(menu)->IsWaitingForKey(); }))
	{
		return FString();
	}
	const bool isForFeet = TArray<FKey>{EKeys::W, EKeys::A, EKeys::S, EKeys::D, EKeys::SpaceBar}.Contains(pressed.GetKey());
	const bool isForTools = TArray<FKey>{EKeys::E, EKeys::F, EKeys::N, EKeys::Q, EKeys::X}.Contains(pressed.GetKey());
	if (screen->HasActiveInteractWidget())
	{
		const TArray<UQPInteractWidget*> windows = screen->GetInteractWidgetStack();
		const bool isOfWindow =
			!windows.IsEmpty() && windows.Last()->GetActiveKeybindings().ContainsByPredicate(
									  [&pressed](const FQPKeybinding& key) { return key.Key == pressed.GetKey(); });
		if (isForTools && !isOfWindow && !windows.IsEmpty() && windows.Last()->IsA<USamplePauseWindow>())
		{
			return TEXT("This key has no effect while the menu is open. \"Press Escape\" closes it");
		}
		return isForFeet && !isOfWindow ? TEXT("You cannot move while a window is open. \"Press Escape\" closes it") : TEXT("");
	}
	AQPPlayerController* const player = seeker ? seeker->GetPerson().Player.Get() : nullptr;
	const AQPCharacterPlayer* const body = player ? Cast<AQPCharacterPlayer>(player->GetPawn()) : nullptr;
	// In photo mode, a click takes a photo.
	if (!body || player->GetIsPhotoMode())
	{
		return FString();
	}
	// The dead can still open the menu, the chat and the map.
	const bool isForLiving = isForFeet || isForTools || pressed.IsClick() || pressed.GetKey() == EKeys::Tab;
	if (isForLiving && !body->IsAliveAndWell() && !player->IsRespawning())
	{
		const bool isForRespawn = pressed.GetKey() == seeker->GetPerson().GetKey(TEXT("PlayerActions_Respawn"));
		return isForRespawn ? FString() : NameKeys(YouAreDead, seeker);
	}
	if (pressed.IsClick() && body->IsBuildGunEquipped())
	{
		const FString reason = TellWhyClickFails(*body->GetBuildGun(), isHeld);
		return reason.IsEmpty() ? reason : TEXT("The click has no effect: ") + reason;
	}
	const bool isForHands = body->IsAliveAndWell() && body->CanInteractWithEnvironment() &&
							pressed.GetKey() == seeker->GetPerson().GetKey(TEXT("PlayerActions_Use"));
	return isForHands ? TellWhyNothingIsUsed(*body, *seeker) : FString();
}

FString TellObstacle(const FVector& direction, const FThingSeeker& seeker)
{
	constexpr double AFewSteps = 300.;
	// The player may touch a wall on the left or right.
	constexpr float Margin = 4.f;
	const AQPCharacterPlayer& body = *GetBody(&seeker);
	const UQPCharacterMovementComponent& movement = *body.GetQPMovementComponent();
	float radius, halfHeight;
	body.GetCapsuleComponent()->GetScaledCapsuleSize(radius, halfHeight);
	// Ignores what the player can step onto.
	const float overStep = movement.MaxStepHeight / 2;
	const FVector way = direction.GetSafeNormal2D();
	if ((movement.GetConveyorVelocity() | way) < -movement.MaxWalkSpeed)
	{
		const TCHAR* const advice =
			TEXT(" carries you back. To run against it, look there and type \"Press Hold {MoveForward} + {Sprint} 15\"");
		return GetThingName(*movement.GetMovementBase()->GetOwner()) + NameKeys(advice, &seeker);
	}
	FHitResult hit;
	const FCollisionQueryParams params(TEXT("SampleObstacle"), false, &body);
	if (movement.IsClimbingOnLadder())
	{
		const FVector start = body.GetActorLocation();
		const bool isShut = body.GetWorld()->SweepSingleByChannel(hit, start, start + FVector(0, 0, overStep), FQuat::Identity,
			ECC_Pawn, FCollisionShape::MakeCapsule(radius - Margin, halfHeight), params);
		const AActor* const cover = isShut ? FindThing(hit) : nullptr;
		return cover ? GetThingName(*cover) + TEXT(" is in the way above the ladder") : FString();
	}
	const auto isBlocked = [&](double height, const FCollisionShape& shape)
	{
		const FVector start = body.GetActorLocation() + FVector(0, 0, height);
		return body.GetWorld()->SweepSingleByChannel(
			hit, start, start + way * AFewSteps, FQuat::Identity, ECC_Pawn, shape, params);
	};
	if (!movement.IsMovingOnGround() ||
		!isBlocked(overStep, FCollisionShape::MakeCapsule(radius - Margin, halfHeight - overStep)))
	{
		return FString();
	}
	const AActor* const thing = FindThing(hit);
	const FString name = thing ? GetThingName(*thing) : FString();
	const FString obstacle = FString::Printf(TEXT("%s is in the way, %s"), name.IsEmpty() ? TEXT("Something") : *name,
		*TellWay(body, body.GetActorLocation() + way * (hit.Distance + radius)));
	// Heights above the player's center at which there is room below a high belt or above a low one
	constexpr double BelowBelt = 0., AboveBelt = 75.;
	const FCollisionShape room = FCollisionShape::MakeSphere(radius - Margin);
	// A player who jumps before reaching the belt has to jump again.
	constexpr float OneJump = 50.f;
	const bool isNear = hit.Distance < OneJump;
	const TCHAR* const advice = !isBlocked(BelowBelt, room)
									? TEXT(". To get below it, look there and type \"Press Hold {MoveForward} + {Crouch} 2\"")
								: isBlocked(AboveBelt, room) ? TEXT("")
								: !IsSafeToJump(body, way, isNear ? 2.f : 4.f)
									? TEXT(". Do not jump over it, because you might fall from the edge behind it. "
										   "Build it elsewhere, or find another way")
								: isNear ? TEXT(". To get over it, look there and type \"Press Hold {MoveForward} + {Jump} 2\"")
										 : TEXT(". To get over it, look there and type \"Press Hold {MoveForward} + {Jump} 4\"");
	return obstacle + NameKeys(advice, &seeker);
}

FString TellOfMissing(const FString& name, const FThingSeeker* seeker)
{
	// A building that was dismantled and built again has another number.
	int32 end = INDEX_NONE;
	const bool hasNumber = GetBody(seeker) && name.FindLastChar(' ', end) && name.Mid(end + 1).IsNumeric();
	FNamedThings::FThing other;
	const bool hasOther = hasNumber && FNamedThings(*seeker->GetPerson().Player).Find(name.Left(end), other) && other.Actor;
	return TEXT(". Nothing with this name was found. ") + (hasOther ? TEXT("The nearest one is ") + GetFullName(*other.Actor)
																	: FString(TEXT("\"Press\" lists everything nearby")));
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

/** Returns true if the topmost window only takes a text, such as the chat. Its other keys and buttons have no effect. */
static bool IsTyping()
{
	return FindWindow() && FindWindow()->IsA<USampleLineWindow>();
}

/** Returns true if the player's inventory contains no item with this name. */
static bool IsWithout(const AQPCharacterPlayer& body, const FString& item)
{
	TArray<FInventoryStack> stacks;
	body.GetInventory()->GetInventoryStacks(stacks);
	return !stacks.ContainsByPredicate([&item](const FInventoryStack& stack)
		{ return GetItemName(stack.Item.GetItemClass()).Equals(item, ESearchCase::IgnoreCase); });
}

/**
 * Returns a hint with buttons whose names contain `words`. If there is no such button, the hint quotes a text with these words from an open
 * window. Empty if there is neither.
 *
 * @param verb   if not empty, the hint only contains buttons whose names begin with this word
 */
static FString TellOfSimilar(const TArray<FScreenLine>& screen, const FString& words, const FString& verb = FString())
{
	constexpr int32 MostToRead = 3;
	// Nearly every button contains a single letter, as in "Press Press E".
	constexpr int32 FewestLetters = 3;
	if (words.Len() < FewestLetters)
	{
		return FString();
	}
	TArray<FString> buttons;
	FString text;
	for (const FScreenLine& line : screen)
	{
		for (const FScreenPart& part : line.Parts)
		{
			TArray<FString> names;
			if (part.Kind == FScreenPart::EKind::Button)
			{
				names.Add(part.Name);
			}
			else if (part.Kind == FScreenPart::EKind::Text && verb.IsEmpty() && line.Window.StartsWith(TEXT("Window_")) &&
					 part.Text.Contains(words))
			{
				text = part.Text.Replace(TEXT("\n"), TEXT(" "));
			}
			for (const FString& option : part.Options)
			{
				names.Add(part.Name + TEXT(" ") + option);
			}
			for (const FString& name : names)
			{
				// Details follow after a colon, as in "Choose Iron Plate: 1 Iron Plate out of 1 Iron Ingot".
				int32 end = INDEX_NONE;
				const FString button = name.FindChar(':', end) ? name.Left(end) : name;
				if (button.StartsWith(verb) && button.Contains(words) && buttons.Num() < MostToRead)
				{
					buttons.AddUnique(TEXT("\"") + button + TEXT("\""));
				}
			}
		}
	}
	return !buttons.IsEmpty() ? FString::Printf(TEXT(". Did you mean %s?"), *FString::Join(buttons, TEXT(" or ")))
		   : !text.IsEmpty()  ? FString::Printf(TEXT(". The window says: \"%s\""), *text)
							  : FString();
}

FString TellWhyImpossible(
	const TArray<FString>& words, const FString& known, const TArray<FScreenLine>& screen, const FThingSeeker* seeker)
{
	const TArray<FScreenLine> question =
		screen.FilterByPredicate([](const FScreenLine& line) { return line.Window.StartsWith(TEXT("Popup")); });
	if (!question.IsEmpty())
	{
		// "Close" is also part of "Change Move closer", a button of the options.
		const bool isClose = words[0].Equals(TEXT("Close"), ESearchCase::IgnoreCase);
		const FString similar = isClose ? FString() : TellOfSimilar(question, JoinWords(words, 0, words.Num()));
		if (!similar.IsEmpty())
		{
			return similar;
		}
		// The title, or else the text.
		const FScreenPart* const text =
			question[0].Parts.FindByPredicate([](const FScreenPart& part) { return part.Kind == FScreenPart::EKind::Text; });
		return FString::Printf(TEXT(". First answer the question%s. \"Press Escape\" closes it"),
			text ? *FString::Printf(TEXT(" \"%s\""), *text->Text) : TEXT(""));
	}
	if (!known.IsEmpty())
	{
		return known;
	}
	if (IsTyping())
	{
		return TEXT(", because a text field is open. \"Press Line TEXT\" writes into it, and \"Press Escape\" closes it");
	}
	FString hint = TellOfSimilar(screen, JoinWords(words, 0, words.Num()));
	const FString forGun = hint.IsEmpty() ? FindForGun(words, seeker) : FString();
	if (!forGun.IsEmpty())
	{
		return FString::Printf(
			TEXT(". To build it, type \"Press %s %s\""), *NameKeys(TEXT("{PlayerActions_ToggleQuickSearch}"), seeker), *forGun);
	}
	const UQPGameUI* const game = Cast<UQPGameUI>(GetScreen());
	const bool isWindowOpen = game && game->HasActiveInteractWidget();
	if (hint.IsEmpty() && words.Num() > 1)
	{
		FString thing = JoinWords(words, 1, words.Num());
		// "Put half of Iron Plate" is no longer offered if only one is left.
		thing.RemoveFromStart(TEXT("half of "));
		const bool isForWearing =
			thing.RemoveFromStart(TEXT("on ")) || thing.RemoveFromStart(TEXT("away ")) || thing.RemoveFromStart(TEXT("off "));
		const bool isTaking = !isForWearing && words[0].Equals(TEXT("Take"), ESearchCase::IgnoreCase);
		const bool isPutting = !isForWearing && words[0].Equals(TEXT("Put"), ESearchCase::IgnoreCase);
		const AQPCharacterPlayer* const body = GetBody(seeker);
		// Does not suggest buttons that move the item in the other direction.
		hint = TellOfSimilar(screen, thing, isTaking || isPutting ? words[0] : FString());
		// The delivery tower has other buttons than containers.
		hint = hint.IsEmpty() && isPutting ? TellOfSimilar(screen, thing, TEXT("Deliver")) : hint;
		if (hint.IsEmpty() && isPutting && body && IsWithout(*body, thing))
		{
			hint = FString::Printf(TEXT(". You have no \"%s\""), *thing);
		}
		else if (hint.IsEmpty() && isWindowOpen && (isTaking || isPutting))
		{
			hint = FString::Printf(
				isTaking ? TEXT(". There is no \"%s\" to take here") : TEXT(". \"%s\" cannot be put in here"), *thing);
		}
	}
	if (!hint.IsEmpty())
	{
		return hint;
	}
	return game && !isWindowOpen ? TEXT(". \"Press\" lists what is on the screen and nearby, and \"Press Escape\" opens the menu")
								 : TEXT(". \"Press\" lists what is on the screen and nearby");
}
