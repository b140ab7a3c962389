#include "SamplePerson.h"

#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPConstructDisqualifier.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/PlayerInput.h"
#include "GameFramework/SpringArmComponent.h"
#include "Holograms/QPHologram.h"
#include "Interface/QPEditableText.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Recipes/QPRecipe.h"
#include "SampleChoice.h"
#include "SampleContent.h"
#include "SampleLineWindow.h"
#include "ScreenReader.h"
#include "Vehicles/QPVehicle.h"

FSamplePerson::FSamplePerson(AQPPlayerController* player)
	: Player(player), Name(player->PlayerState ? player->PlayerState->GetPlayerName() : FString(TEXT("Somebody")))
{
}

void FSamplePerson::Live(float deltaSeconds)
{
	DeltaSeconds = deltaSeconds;
	TaskTime += GetTaskStep();
}

void FSamplePerson::StartOver()
{
	HoldUse(false);
	HoldButton(FString(), false);
	for (const FKey& key : TArray<FKey>(HeldKeys.Array()))
	{
		Hold(key, false);
	}
	NumClicks = 0;
	TaskTime = LookTime = RestTime = NextTry = 0.f;
	// Lets the player look for a better location, and for a new route of the truck, because the situation may have changed.
	Way.HasStopped = false;
	Way.Road.Empty();
	if (Way.IsBesideFloor)
	{
		// Maybe the door to the floor is open now.
		ForgetWay();
	}
}

// Mouse and keyboard

void FSamplePerson::Hold(const FKey& key, bool isHeld)
{
	if (!key.IsValid() || HeldKeys.Contains(key) == isHeld)
	{
		return;
	}
	if (isHeld)
	{
		HeldKeys.Add(key);
		Player->InputKey(FInputKeyParams(key, IE_Pressed));
	}
	else
	{
		HeldKeys.Remove(key);
		Player->InputKey(FInputKeyParams(key, IE_Released, 0.));
	}
}

FKey FSamplePerson::GetKey(FName action) const
{
	FKey key;
	TArray<FKey> heldWith;
	UQPInputLibrary::GetCurrentMappingForAction(Player.Get(), action, key, heldWith);
	return key;
}

void FSamplePerson::HoldUse(bool isHeld)
{
	if (Exchange(IsUsing, isHeld) == isHeld)
	{
		return;
	}
	FKey key;
	TArray<FKey> keys;
	UQPInputLibrary::GetCurrentMappingForAction(Player.Get(), TEXT("PlayerActions_Use"), key, keys);
	keys.Add(key);
	for (const FKey& each : keys)
	{
		Hold(each, isHeld);
	}
}

void FSamplePerson::Tap(const FKey& key)
{
	Hold(key, !HeldKeys.Contains(key) && IsTimeToTry());
}

void FSamplePerson::Write(const FKey& key, const FString& line)
{
	const UQPGameUI* const screen = Player->GetGameUI();
	if (!screen || !screen->ContainsInteractWidgetOfClass(USampleLineWindow::StaticClass()))
	{
		if (CloseWindow())
		{
			Tap(key);
		}
		return;
	}
	TypeOnScreen(line);
	HoldKey(EKeys::Enter, true);
	HoldKey(EKeys::Enter, false);
}

TSharedPtr<SWidget> FSamplePerson::FindButton(const FString& name) const
{
	return Player->GetGameUI() ? FindButtonOnScreen(*Player->GetGameUI(), name) : nullptr;
}

void FSamplePerson::WriteAndClick(const FString& line, const TCHAR* button)
{
	UQPEditableText* const place =
		Player->GetGameUI() ? Cast<UQPEditableText>(FindOnScreen(*Player->GetGameUI(), TEXT("Line"))) : nullptr;
	if (place)
	{
		place->SetKeyboardFocusAndSelectAllText();
		TypeOnScreen(line);
		Click(button);
	}
}

bool FSamplePerson::Reads(const TCHAR* words) const
{
	return Player->GetGameUI() &&
		   ReadScreen(*Player->GetGameUI())
			   .ContainsByPredicate([words](const FScreenLine& line) { return line.Text.Contains(words); });
}

bool FSamplePerson::Click(const FString& button)
{
	const TSharedPtr<SWidget> widget = FindButton(button);
	if (widget)
	{
		HoldOnScreen(widget, true);
		HoldOnScreen(widget, false);
	}
	return widget.IsValid();
}

bool FSamplePerson::OpenOwn(const FKey& key)
{
	const UQPInteractWidget* const window = GetWindow();
	if (window && !window->mInteractObject)
	{
		Hold(key, false);
		return IsTimeToTry();
	}
	if (CloseWindow())
	{
		Tap(key);
	}
	return false;
}

void FSamplePerson::ClickIn(const FKey& key, const FString& button)
{
	if (OpenOwn(key) && !Click(button))
	{
		// Another window is open, or the button is not there yet.
		CloseWindow();
	}
}

void FSamplePerson::HoldButton(const FString& button, bool isHeld)
{
	const TSharedPtr<SWidget> widget = isHeld ? FindButton(button) : nullptr;
	const TSharedPtr<SWidget> before = Exchange(HeldButton, widget);
	if (before == widget)
	{
		return;
	}
	if (before)
	{
		HoldOnScreen(before, false);
	}
	if (widget)
	{
		HoldOnScreen(widget, true);
	}
}

void FSamplePerson::ClickForAll(const UQPInventoryComponent* inventory, const TCHAR* verb)
{
	TArray<FInventoryStack> stacks;
	inventory->GetInventoryStacks(stacks);
	TSet<FString> names;
	for (const FInventoryStack& stack : stacks)
	{
		names.Add(UQPItemDescriptor::GetItemName(stack.Item.GetItemClass()).ToString());
	}
	for (const FString& name : names)
	{
		Click(verb + (TEXT(" ") + name));
	}
}

void FSamplePerson::WriteBeside(const FString& button, const FString& line)
{
	// The first click focuses the text field, the second one accepts the text.
	if (Click(button))
	{
		TypeOnScreen(line);
		Click(button);
	}
}

bool FSamplePerson::Choose(const FString& what, const FString& option)
{
	const UWidget* const widget = Player->GetGameUI() ? FindOnScreen(*Player->GetGameUI(), what) : nullptr;
	const USampleChoice* const choice = Cast<USampleChoice>(widget);
	if (choice)
	{
		ChooseOnScreen(*choice, option);
	}
	return choice != nullptr;
}

/** Returns the camera arm of a truck, which turns independently of the controller. Null for other pawns. */
static USceneComponent* FindArm(const APlayerController& player)
{
	// Players who are dead or about to enter a vehicle have no pawn for a while.
	const AQPVehicle* const vehicle = Cast<AQPVehicle>(player.GetPawn());
	USpringArmComponent* const arm = vehicle ? vehicle->FindComponentByClass<USpringArmComponent>() : nullptr;
	return arm && !arm->bUsePawnControlRotation ? arm : nullptr;
}

FRotator FSamplePerson::GetView() const
{
	const USceneComponent* const arm = FindArm(*Player);
	return arm ? arm->GetRelativeRotation() + FRotator(0, Player->GetPawn()->GetActorRotation().Yaw, 0)
			   : Player->GetControlRotation();
}

void FSamplePerson::TurnTo(const FRotator& view)
{
	if (USceneComponent* const arm = FindArm(*Player))
	{
		arm->SetRelativeRotation(FRotator(view.Pitch, view.Yaw - Player->GetPawn()->GetActorRotation().Yaw, 0));
	}
	else
	{
		Player->SetControlRotation(view);
	}
}

void FSamplePerson::LookAt(const FVector& place)
{
	Player->SetControlRotation((place - GetBody()->GetPawnViewLocation()).Rotation());
}

void FSamplePerson::LookAtGround()
{
	Player->SetControlRotation(FRotator(-30, Player->GetControlRotation().Yaw, 0));
}

bool FSamplePerson::IsTimeToTry()
{
	constexpr float untilItHasFailed = 2.f;
	const bool isTime = TaskTime >= NextTry;
	NextTry = isTime ? TaskTime + untilItHasFailed : NextTry;
	return isTime;
}

// Objects and their windows

void FSamplePerson::Use(const AActor* thing)
{
	constexpr float Moment = 0.3f;
	// Waits for the effect of the first press. Pressing again too early would use something else.
	constexpr float UntilItHasShown = 2.f;
	const AQPCharacterPlayer* const body = GetBody();
	RestTime -= DeltaSeconds;
	if (!thing || !body)
	{
		Hold(GetKey(TEXT("MoveForward")), false);
		LookTime = 0.f;
		return;
	}
	// The key has no effect while the build gun is out. On a slow server, the gun may come out again.
	const bool isReady = PutGunAway() && WalkTo(thing) && (IsUsing || (body->GetBestUsableActor() == thing && RestTime <= 0.f));
	LookTime = isReady ? LookTime + DeltaSeconds : 0.f;
	if (LookTime >= Moment)
	{
		LookTime = 0.f;
		RestTime = UntilItHasShown;
		HoldUse(!IsUsing);
	}
}

bool FSamplePerson::OpenWindow(const AActor* thing)
{
	const UQPInteractWidget* const window = GetWindow();
	if (window && window->mInteractObject == thing)
	{
		HoldUse(false);
		return true;
	}
	Use(thing);
	return false;
}

bool FSamplePerson::Open(const AActor* thing)
{
	const USampleRequests* const requests = GetRequests();
	// Also checks the window, because a slow server may open the object after its window was closed again.
	const UQPInteractWidget* const window = GetWindow();
	if (!thing || !requests || requests->GetOpened() != thing || !window || window->mInteractObject != thing)
	{
		Use(thing);
		return false;
	}
	// Waits until the items are replicated. Until then, the window shows an empty container.
	constexpr float UntilItIsSeen = 0.5f;
	LookTime += DeltaSeconds;
	return LookTime > UntilItIsSeen;
}

bool FSamplePerson::OpenNearest(TSubclassOf<AActor> type)
{
	return Open(FindNearest(type, [](const AActor*) { return true; }));
}

const UQPInteractWidget* FSamplePerson::GetWindow() const
{
	const UQPGameUI* const screen = Player->GetGameUI();
	return screen ? screen->GetInteractWidgetOfClass(UQPInteractWidget::StaticClass()) : nullptr;
}

bool FSamplePerson::CloseWindow(const AActor* thing)
{
	// Popups cover everything else and block all keys until they are closed.
	if (Player->GetGameUI() && Player->GetGameUI()->GetPopup())
	{
		// Cancels questions instead of answering them.
		if (!Click(TEXT("Cancel")))
		{
			Click(TEXT("Okay"));
		}
		return false;
	}
	const UQPInteractWidget* const window = GetWindow();
	const bool isInTheWay = window && (!thing || window->mInteractObject != thing);
	Hold(EKeys::Escape, isInTheWay && !HeldKeys.Contains(EKeys::Escape));
	return !isInTheWay;
}

FSampleSight FSamplePerson::GetSight() const
{
	FVector eyes;
	FRotator view;
	Player->GetPlayerViewPoint(eyes, view);
	return FSampleSight(*GetBody(), eyes);
}

bool FSamplePerson::Sees(const AActor* thing) const
{
	return thing && GetBody()->GetBestUsableActor() == thing;
}

// Build gun

static const FKey FireKey = EKeys::LeftMouseButton;

void FSamplePerson::TakeIntoGun(const FString& name)
{
	Write(EKeys::N, name);
}

bool FSamplePerson::TakePaint(TSubclassOf<UQPCustomizationRecipe> paint)
{
	const AQPBuildGun* const gun = GetBody()->GetBuildGun();
	// After a respawn, the build gun arrives later than the character.
	const bool isTaken = gun && gun->IsEquipped() && gun->CompareActiveCustomizationRecipeTo(paint);
	if (!isTaken)
	{
		TakeIntoGun(UQPItemDescriptor::GetItemName(UQPCustomizationRecipe::GetCustomizationDescriptor(paint)).ToString());
	}
	return isTaken;
}

bool FSamplePerson::PutGunAway()
{
	const bool isAway = !GetBody()->IsBuildGunEquipped();
	if (!isAway && CloseWindow())
	{
		Tap(EKeys::Q);
	}
	return isAway;
}

void FSamplePerson::Build(const TCHAR* recipe, const TArray<FClick>& clicks)
{
	constexpr float Moment = 0.3f;
	constexpr float UntilItHasFailed = 5.f;
	AQPCharacterPlayer* const body = GetBody();
	const TSubclassOf<UQPRecipe> wanted = LoadClass<UQPRecipe>(nullptr, recipe);
	const AQPHologram* const preview = GetPreview();
	if (!preview || preview->GetRecipe() != wanted)
	{
		TakeIntoGun(UQPRecipe::GetRecipeName(wanted).ToString());
		NumClicks = 0;
		LookTime = 0.f;
		return;
	}
	// Waits while the player moves, because a correction by the server would move the preview away from the aim.
	const bool wasHere = Exchange(LookedFrom, body->GetActorLocation()).Equals(body->GetActorLocation(), 1.);
	// Counts several frames, because the preview follows the aim one frame later.
	LookTime += FMath::Min(DeltaSeconds, Moment / 3);
	if (HeldKeys.Contains(FireKey))
	{
		Hold(FireKey, false);
		++NumClicks;
		LookTime = 0.f;
	}
	else if (NumClicks == clicks.Num())
	{
		if (LookTime > UntilItHasFailed)
		{
			PutGunAway();
		}
	}
	else if (!WalkTo(clicks[NumClicks].Stand) || !wasHere)
	{
		LookTime = 0.f;
	}
	else
	{
		LookAt(clicks[NumClicks].Aim);
		Hold(FireKey, LookTime > Moment && !preview->IsHidden() && preview->CanTakeNextBuildStep());
	}
}

const AQPHologram* FSamplePerson::GetPreview() const
{
	const AQPBuildGun* const gun = GetBody() ? GetBody()->GetBuildGun() : nullptr;
	const UQPBuildGunStateBuild* const state = gun ? Cast<UQPBuildGunStateBuild>(gun->GetCurrentState()) : nullptr;
	return state ? state->GetHologram() : nullptr;
}

FString FSamplePerson::TellOfPreview() const
{
	const AQPHologram* const preview = GetPreview();
	if (!preview)
	{
		return {};
	}
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	preview->GetConstructDisqualifiers(reasons);
	FString text =
		FString::Printf(TEXT(", after %d clicks%s"), NumClicks, preview->IsHidden() ? TEXT(": aims at nothing") : TEXT(""));
	for (const TSubclassOf<UQPConstructDisqualifier>& reason : reasons)
	{
		text += TEXT(": ") + UQPConstructDisqualifier::GetDisqualifyingText(reason).ToString();
	}
	return text;
}

// State of the player and the world

AQPCharacterPlayer* FSamplePerson::GetBody() const
{
	return AQPCharacterPlayer::FindBody(Player->GetPawn());
}

UQPInventoryComponent* FSamplePerson::GetPockets() const
{
	return GetBody()->GetInventory();
}

UQPInventoryComponent* FSamplePerson::GetOpened() const
{
	const AActor* const thing = GetRequests()->GetOpened();
	return IsValid(thing) ? thing->FindComponentByClass<UQPInventoryComponent>() : nullptr;
}

AActor* FSamplePerson::FindNearest(TSubclassOf<AActor> type, TFunctionRef<bool(const AActor*)> isWanted) const
{
	const AActor* const body = GetBody();
	AActor* nearest = nullptr;
	for (AActor* const thing : TActorRange<AActor>(Player->GetWorld(), type))
	{
		if (body && IQPDismantleInterface::IsStillThere(thing) && isWanted(thing) &&
			(!nearest || body->GetDistanceTo(thing) < body->GetDistanceTo(nearest)))
		{
			nearest = thing;
		}
	}
	return nearest;
}

AActor* FSamplePerson::FindNearest(const TCHAR* folder, const TCHAR* name, double lowest) const
{
	return FindNearest(
		LoadSample<AActor>(folder, name), [lowest](const AActor* thing) { return thing->GetActorLocation().Z >= lowest; });
}

const UQPFactoryConnectionComponent* FSamplePerson::FindPort(const AActor* machine, EFactoryConnectionDirection direction)
{
	const UQPFactoryConnectionComponent* found = nullptr;
	machine->ForEachComponent<UQPFactoryConnectionComponent>(false,
		[&](const UQPFactoryConnectionComponent* port) { found = !found && port->GetDirection() == direction ? port : found; });
	return found;
}

TSubclassOf<UQPItemDescriptor> FSamplePerson::FindItem(const TCHAR* name)
{
	return LoadSample<UQPItemDescriptor>(TEXT("Items"), name);
}

int32 FSamplePerson::Count(const UQPInventoryComponent* inventory, TSubclassOf<UQPItemDescriptor> item)
{
	return inventory ? inventory->GetNumItems(item) : 0;
}

FString FSamplePerson::List(const UQPInventoryComponent* inventory)
{
	TArray<FInventoryStack> stacks;
	inventory->GetInventoryStacks(stacks);
	FString text;
	for (const FInventoryStack& stack : stacks)
	{
		text += FString::Printf(TEXT("%s%d %s"), text.IsEmpty() ? TEXT("") : TEXT(", "), stack.NumItems,
			*UQPItemDescriptor::GetItemName(stack.Item.GetItemClass()).ToString());
	}
	return text.IsEmpty() ? FString(TEXT("nothing")) : text;
}
