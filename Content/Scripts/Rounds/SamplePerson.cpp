#include "SamplePerson.h"

#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPConnectionComponent.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Character/QPUseableInterface.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Components/PrimitiveComponent.h"
#include "CompassMarks.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Directions.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Framework/CollisionChannels.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PlayerInput.h"
#include "GameFramework/SpringArmComponent.h"
#include "Holograms/QPConstructDisqualifier.h"
#include "Holograms/Logistics/QPRailroadSignalHologram.h"
#include "Holograms/QPHologram.h"
#include "Interface/QPEditableText.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Map/QPActorRepresentation.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Power/QPBuildableWire.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPRailroadVehicle.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SampleChoice.h"
#include "SampleLineWindow.h"
#include "SampleSignpost.h"
#include "SampleWay.h"
#include "ThingNames.h"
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
}

// With the mouse and keys.

void FSamplePerson::Hold(const FKey& key, bool isHeld)
{
	if (HeldKeys.Contains(key) == isHeld)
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
		// It is another one, or has no such button yet.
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
	// The first click leads to the line, the second one takes it.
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

/** Of a truck: it looks wherever it is turned, not where the controller does. */
static USceneComponent* FindArm(const APlayerController& player)
{
	// The dead, and those who are about to sit down, have no pawn for a while.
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

// Things and their windows.

/** Nearer than that to where it wants to stand, the player stands there. */
static constexpr double AStep = 20.;

/** All of a building whose meshes are instances that others keep. A point for one without size. */
static FBox GetBuildingBox(const AQPBuildable& building, const FTransform& place)
{
	// Walls stand out of their clearance a little.
	constexpr double BeyondClearance = 10.;
	const FBox clearance = building.GetCombinedClearanceBox();
	const FBox shape = clearance.IsValid ? clearance.ExpandBy(BeyondClearance) : FBox(FVector::ZeroVector, FVector::ZeroVector);
	return shape.TransformBy(place);
}

/** Some things are but a place. */
static FBox GetBox(const AActor& thing)
{
	const FBox box = thing.GetComponentsBoundingBox();
	const AQPBuildable* const building = Cast<AQPBuildable>(&thing);
	if (building && (!box.IsValid || box.GetSize().IsNearlyZero()))
	{
		return GetBuildingBox(*building, thing.GetActorTransform());
	}
	return box.IsValid ? box : FBox(thing.GetActorLocation(), thing.GetActorLocation());
}

bool FSamplePerson::WalkTo(const AActor* thing, bool isForTrunk)
{
	if (!CloseWindow(thing))
	{
		return false;
	}
	constexpr float UntilItGoesElsewhere = 1.f;
	constexpr double SamePlace = 45.;
	const AQPCharacterPlayer* const body = GetBody();
	if (thing != Goal || isForTrunk != IsGoalTrunk)
	{
		Goal = thing;
		IsGoalTrunk = isForTrunk;
		WayTime = 0.f;
		HasStopped = false;
		BlindPlaces.Empty();
	}
	const FBox box = GetBox(*thing);
	const bool isUsable = thing->Implements<UQPUseableInterface>() && IQPUseableInterface::Execute_IsUseable(thing);
	constexpr double ArmsLength = 250.;
	FVector aim = box.GetCenter();
	const auto isBlind = [&](const FVector& eyes)
	{ return BlindPlaces.ContainsByPredicate([&](const FVector& place) { return FVector::Dist2D(place, eyes) < SamePlace; }); };
	// The use key would still open the trunk, or take the seat.
	const bool seesOtherPart = thing->IsA<AQPVehicle>() && body->GetBestUsableActor() == thing &&
							   (body->GetCachedUseState().State == UQPUseState_WorkBench::StaticClass()) != isForTrunk;
	// Whoever stands before it and is pushed a little need not go back, only look at it. Swimmers always have to brake.
	const bool isOffered = HasStopped && isUsable && !seesOtherPart && body->GetBestUsableActor() == thing &&
						   !body->GetCharacterMovement()->IsSwimming();
	if (isOffered)
	{
		Hold(EKeys::W, false);
	}
	HasStopped =
		isOffered || GoOn(box, ArmsLength, AStep,
						 [&](const FVector& eyes)
						 { return !isBlind(eyes) && (isUsable ? FindUse(*thing, eyes, aim) : FindAim(*thing, eyes, aim)); });
	// The way also has corners.
	const FVector here = body->GetActorLocation();
	const bool isThere = HasStopped && FVector::Dist2D(box.GetClosestPointTo(here), here) < body->GetUseDistance();
	NumFramesLooked = isThere ? NumFramesLooked : 0;
	if (isThere)
	{
		FVector eyes;
		FRotator view;
		Player->GetPlayerViewPoint(eyes, view);
		const bool isSeen = isOffered || (isUsable ? FindUse(*thing, eyes, aim) : FindAim(*thing, eyes, aim));
		// The head moves with the eyes, and what can be used there is known some frames later. Whoever sees that it is the thing keeps
		// their eyes there: a better point may not be found from here.
		constexpr int32 UntilItIsKnown = 4;
		if (!isOffered && NumFramesLooked++ % UntilItIsKnown == 0)
		{
			Player->SetControlRotation((aim - eyes).Rotation());
		}
		// It moves, or somebody has come in between.
		IdleTime = !isUsable || (isSeen && !seesOtherPart && body->GetBestUsableActor() == thing) ? 0.f : IdleTime + DeltaSeconds;
	}
	if (IdleTime > UntilItGoesElsewhere)
	{
		IdleTime = 0.f;
		if (isBlind(body->GetActorLocation()))
		{
			// There was no other. Whoever stood in the way may be gone.
			BlindPlaces.Empty();
		}
		BlindPlaces.Add(body->GetActorLocation());
	}
	return isThere && !seesOtherPart;
}

bool FSamplePerson::WalkTo(const FVector& place)
{
	if (!CloseWindow())
	{
		return false;
	}
	constexpr double Near = 100;
	WayTime = Goal.IsValid() ? 0.f : WayTime;
	Goal = nullptr;
	if (FVector::Dist2D(place, GetBody()->GetActorLocation()) < Near)
	{
		Hold(EKeys::W, false);
		return true;
	}
	return GoOn(FBox(place, place), Near / 2, AStep, [](const FVector&) { return true; }) &&
		   FVector::Dist2D(place, GetBody()->GetActorLocation()) < 2 * Near;
}

static bool IsOnTrack(const AQPCharacterPlayer& body, const FVector& eyes)
{
	const FVector deeper(0, 0, 2 * body.GetDefaultHalfHeight());
	FHitResult hit;
	return body.GetWorld()->LineTraceSingleByChannel(
			   hit, eyes, eyes - deeper, ECC_Pawn, FCollisionQueryParams(TEXT("SampleTrack"), false, &body)) &&
		   hit.GetActor() && hit.GetActor()->IsA<AQPBuildableRailroadTrack>();
}

bool FSamplePerson::GoOn(const FBox& thing, double reach, double nearEnough, TFunctionRef<bool(const FVector&)> isEnough)
{
	constexpr float UntilItLooksAgain = 0.3f;
	AQPCharacterPlayer* const body = GetBody();
	WayTime -= DeltaSeconds;
	if (WayTime <= 0.f)
	{
		WayTime = UntilItLooksAgain;
		// Nobody waits on the rails, but for who wants to get into a train.
		const bool isPlace = thing.GetSize().IsZero();
		const bool mayBeOnTrack = isPlace || (Goal.IsValid() && Goal->IsA<AQPRailroadVehicle>());
		const auto isGood = [&](const FVector& eyes) { return isEnough(eyes) && (mayBeOnTrack || !IsOnTrack(*body, eyes)); };
		bool isFound = false;
		NextPlace = FindSampleWay(*body, thing, reach,
			[&](const FVector& eyes)
			{
				isFound = isGood(eyes);
				return isFound;
			});
		// From a little farther away, where nobody can come as near as they like.
		constexpr double Near = 1500.;
		const double farthest = body->GetUseDistance();
		if (!isFound && !isPlace && reach < farthest &&
			thing.ComputeSquaredDistanceToPoint(body->GetActorLocation()) < Near * Near)
		{
			NextPlace = FindSampleWay(*body, thing, farthest, isGood);
		}
	}
	const FVector way = (NextPlace - body->GetActorLocation()) * FVector(1, 1, 0);
	// Nobody stops at once in the water.
	constexpr double AStroke = 100.;
	const UCharacterMovementComponent* const movement = body->GetCharacterMovement();
	const bool isThere = way.Size() < (movement->IsSwimming() ? FMath::Max(nearEnough, AStroke) : nearEnough);
	if (isThere && movement->IsSwimming())
	{
		body->AddMovementInput(
			-movement->Velocity.GetSafeNormal2D(), float(movement->Velocity.Size2D() / movement->GetMaxSpeed()));
	}
	// Where frames are long, whoever holds the key until the next one runs past the place.
	const double share = way.Size() / (2 * movement->GetMaxSpeed() * DeltaSeconds);
	if (!isThere)
	{
		Player->SetControlRotation(way.Rotation());
	}
	if (!isThere && share < 1)
	{
		body->AddMovementInput(way.GetSafeNormal(), float(share));
	}
	Hold(EKeys::W, !isThere && share >= 1);
	return isThere;
}

FHitResult FSamplePerson::TraceWithGun(const FVector& eyes, const FVector& place, double beyond, bool isForWire) const
{
	const AQPCharacterPlayer* const body = GetBody();
	const AQPBuildGun* const gun = body->GetBuildGun();
	const FVector way = place - eyes;
	// Whoever looks before they take the gun out may want to take something down: then wires are in the way.
	return gun ? gun->TraceFrom(*body, eyes, way.GetSafeNormal(), way.Size() + beyond,
					 isForWire || !gun->IsEquipped() || gun->IsRayWireMeshHitAllowed())
			   : FHitResult();
}

bool FSamplePerson::SeesPlace(const FVector& end) const
{
	return SeesPlace(GetBody()->GetPawnViewLocation(), end);
}

bool FSamplePerson::SeesPlace(const FVector& eyes, const FVector& end) const
{
	constexpr double OnIt = 100.;
	const FHitResult hit = TraceWithGun(eyes, end, 0., false);
	// Nothing can be joined to a platform but by its track.
	return !hit.bBlockingHit || (FVector::Dist(hit.ImpactPoint, end) < OnIt && !Cast<AQPBuildableTrainPlatform>(hit.GetActor()));
}

bool FSamplePerson::WalkToSee(const FVector& end)
{
	// Whoever stands on it is in the way of what they want to build there.
	constexpr double OnIt = 300.;
	constexpr double BesideIt = 700.;
	if (!CloseWindow())
	{
		return false;
	}
	WayTime = Goal.IsValid() ? 0.f : WayTime;
	Goal = nullptr;
	return GoOn(FBox(end, end).ExpandBy(1.), BesideIt, AStep,
			   [&](const FVector& eyes) { return FVector::Dist2D(eyes, end) > OnIt && SeesPlace(eyes, end); }) &&
		   SeesPlace(end);
}

void FSamplePerson::Use(const AActor* thing)
{
	constexpr float Moment = 0.3f;
	// Whoever presses again before the first time has shown takes something else as well.
	constexpr float UntilItHasShown = 2.f;
	const AQPCharacterPlayer* const body = GetBody();
	RestTime -= DeltaSeconds;
	if (!thing || !body)
	{
		Hold(EKeys::W, false);
		LookTime = 0.f;
		return;
	}
	// The key does nothing for those who have the gun in their hands. Where the server is slow, it may come out again.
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
	// A slow server may open it for a window that has given up waiting, and closes it again.
	const UQPInteractWidget* const window = GetWindow();
	if (!thing || !requests || requests->GetOpened() != thing || !window || window->mInteractObject != thing)
	{
		Use(thing);
		return false;
	}
	// What is in it comes a little later. Nothing in the camp is empty for long.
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
	// What the game tells lies over everything else, and keeps all keys until somebody has read it.
	if (Player->GetGameUI() && Player->GetGameUI()->GetPopup())
	{
		// To a question, this is no answer.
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

/** Only there while somebody handles it: the record is what lasts. */
static bool IsOnlyRecord(const AActor& thing)
{
	const AQPBuildable* const building = Cast<AQPBuildable>(&thing);
	return building && building->GetIsLightweightTemporary();
}

/** Takes the number off its end: 2 for "Iron Ore 2", 1 for "Iron Ore". */
static int32 TakeNumber(FString& name)
{
	int32 end = INDEX_NONE;
	const bool hasNumber = name.FindLastChar(' ', end) && name.Mid(end + 1).IsNumeric();
	const int32 number = hasNumber ? FCString::Atoi(*name.Mid(end + 1)) : 1;
	name = hasNumber ? name.Left(end) : name;
	return number;
}

/** What a vehicle has beside its seat, by that name: "Trunk of Truck". */
static constexpr const TCHAR* TrunkOf = TEXT("Trunk of ");
static const UPrimitiveComponent* FindTrunkOf(const AActor& thing)
{
	const UPrimitiveComponent* trunk = nullptr;
	if (const AQPVehicle* const vehicle = Cast<AQPVehicle>(&thing))
	{
		vehicle->ForEachComponent<UPrimitiveComponent>(
			false, [&](const UPrimitiveComponent* part) { trunk = vehicle->IsWorkBench(part) ? part : trunk; });
	}
	return trunk;
}

bool FSamplePerson::FindThing(const FString& name, FSight& outSight) const
{
	FString kind = name;
	const int32 number = TakeNumber(kind);
	const FVector here = GetBody()->GetActorLocation();
	TArray<FSight> found;
	int32 bestRank = 1;
	const auto add = [&](int32 rank, const TArray<FSight>& sights)
	{
		if (rank > bestRank)
		{
			found.Reset();
			bestRank = rank;
		}
		if (rank == bestRank)
		{
			found.Append(sights);
		}
	};
	for (const auto& [called, sights] : name.IsEmpty() ? TMap<FString, TArray<FSight>>() : FindKinds())
	{
		add(called.Equals(name, ESearchCase::IgnoreCase)   ? 4
			: called.Equals(kind, ESearchCase::IgnoreCase) ? 3
			: called.Contains(kind)                        ? 2
														   : 0,
			sights);
		for (const FSight& sight : sights)
		{
			if (sight.Thing && GetOwnName(*sight.Thing).Equals(name, ESearchCase::IgnoreCase))
			{
				add(5, {sight});
			}
		}
	}
	found.Sort([&here](const FSight& a, const FSight& b)
		{ return FVector::DistSquared(here, a.Place) < FVector::DistSquared(here, b.Place); });
	const int32 index = bestRank >= 4 ? 0 : number - 1;
	outSight = found.IsValidIndex(index) ? found[index] : FSight();
	return found.IsValidIndex(index);
}

AActor* FSamplePerson::FindTrunk(const FString& name) const
{
	FSight sight;
	const bool isFound = name.StartsWith(TrunkOf) && FindThing(name.Mid(FString(TrunkOf).Len()), sight);
	return isFound && sight.Thing && FindTrunkOf(*sight.Thing) ? sight.Thing : nullptr;
}

TMap<FString, TArray<FSamplePerson::FSight>> FSamplePerson::FindKinds() const
{
	TMap<FString, TArray<FSight>> kinds;
	for (AActor* const thing : TActorRange<AActor>(Player->GetWorld()))
	{
		const FString name = thing == GetBody() || IsOnlyRecord(*thing) ? FString() : GetThingName(*thing);
		if (!name.IsEmpty())
		{
			kinds.FindOrAdd(name).Add({thing, thing->GetActorLocation()});
		}
	}
	AddPlants(kinds);
	AddRecords(kinds);
	return kinds;
}

void FSamplePerson::AddPlants(TMap<FString, TArray<FSight>>& kinds) const
{
	constexpr float Far = 20000.f;
	const struct
	{
		TSubclassOf<UQPFoliageIdentifier> Kind;
		double Height;
	} identifiers[] = {
		{UQPFoliageIdentifier_Pickupable::StaticClass(), 50.}, {UQPFoliageIdentifier_Chainsawable::StaticClass(), 150.}};
	const AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(Player->GetWorld());
	for (const auto& [kind, height] : identifiers)
	{
		UHierarchicalInstancedStaticMeshComponent* component = nullptr;
		int32 instance = INDEX_NONE;
		FVector place;
		EProximityEffectTypes type;
		if (foliage && foliage->GetClosestFoliage(GetBody()->GetActorLocation(), Far, kind, component, instance, place, type))
		{
			const UQPFoliageResourceUserData* const data = UQPFoliageResourceUserData::Find(component->GetStaticMesh());
			place += FVector(0, 0, height);
			kinds
				.FindOrAdd(
					type == EProximityEffectTypes::PET_Tree || !data ? FString(TEXT("Tree")) : data->GetLookAtText().ToString())
				.Add({nullptr, place, FBox(place, place)});
		}
	}
}

void FSamplePerson::AddRecords(TMap<FString, TArray<FSight>>& kinds) const
{
	const AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(Player->GetWorld());
	for (const TSubclassOf<AQPBuildable>& kind : records ? records->GetBuildableClasses() : TArray<TSubclassOf<AQPBuildable>>())
	{
		const AQPBuildable* const building = static_cast<const AQPBuildable*>(kind->GetDefaultObject());
		const FString name = GetThingName(*building);
		TArray<FSight>* const sights = name.IsEmpty() ? nullptr : &kinds.FindOrAdd(name);
		for (const FRuntimeBuildableInstanceData& record : records->GetRecords(kind))
		{
			if (sights && record.IsValid())
			{
				const FBox box = GetBuildingBox(*building, record.Transform);
				sights->Add({nullptr, box.GetCenter(), box});
			}
		}
	}
}

bool FSamplePerson::WalkTo(const FBox& thing)
{
	constexpr double ArmsLength = 220.;
	const FVector here = GetBody()->GetActorLocation();
	const FVector nearest = thing.GetClosestPointTo(here);
	if (FVector::Dist2D(nearest, here) > ArmsLength)
	{
		WalkTo(FVector(nearest.X, nearest.Y, here.Z));
		return false;
	}
	Hold(EKeys::W, false);
	return true;
}

FString FSamplePerson::TellOfThings() const
{
	constexpr int32 MostKinds = 25;
	constexpr int32 MostOfAKind = 3;
	const FVector here = GetBody()->GetActorLocation();
	TMap<FString, TArray<FSight>> kinds = FindKinds();
	for (AQPVehicle* const vehicle : TActorRange<AQPVehicle>(Player->GetWorld()))
	{
		if (const UPrimitiveComponent* const trunk = FindTrunkOf(*vehicle))
		{
			kinds.FindOrAdd(TrunkOf + GetThingName(*vehicle)).Add({vehicle, trunk->GetComponentLocation()});
		}
	}
	const auto isNearer = [&here](const FSight& a, const FSight& b)
	{ return FVector::DistSquared(here, a.Place) < FVector::DistSquared(here, b.Place); };
	for (auto it = kinds.CreateIterator(); it; ++it)
	{
		// Places have a list of their own.
		it->Value.RemoveAll([](const FSight& sight) { return sight.Thing && sight.Thing->IsA<ASampleSignpost>(); });
		it->Value.Sort(isNearer);
		if (it->Value.IsEmpty())
		{
			it.RemoveCurrent();
		}
	}
	kinds.ValueSort([&](const TArray<FSight>& a, const TArray<FSight>& b) { return isNearer(a[0], b[0]); });
	TArray<FString> texts;
	for (const auto& [name, sights] : kinds)
	{
		FString text = name;
		for (int32 index = 0; index < FMath::Min(sights.Num(), MostOfAKind); ++index)
		{
			text += (index > 0 ? TEXT(", ") : TEXT(" ")) + TellWay(*Player->GetPawn(), sights[index].Place);
		}
		if (texts.Num() < MostKinds)
		{
			texts.Add(text);
		}
	}
	return FString::Join(texts, TEXT("; "));
}

FString FSamplePerson::TellOfPlaces() const
{
	TArray<FString> texts;
	for (const ASampleSignpost* const post : TActorRange<ASampleSignpost>(Player->GetWorld()))
	{
		texts.Add(GetThingName(*post) + TEXT(" ") + TellWay(*Player->GetPawn(), post->GetActorLocation()));
	}
	return FString::Join(texts, TEXT("; "));
}

FString FSamplePerson::TellOfMarks() const
{
	TArray<FString> texts;
	for (const UQPActorRepresentation* const mark : FindCompassMarks(*Player))
	{
		texts.AddUnique(GetMarkName(*mark) + TEXT(" ") + TellWay(*Player->GetPawn(), mark->GetActorLocation()));
	}
	return FString::Join(texts, TEXT("; "));
}

static bool IsJoined(const UQPConnectionComponent& end)
{
	const auto* const track = Cast<UQPRailroadTrackConnectionComponent>(&end);
	const auto* const pipe = Cast<UQPPipeConnectionComponentBase>(&end);
	const auto* const belt = Cast<UQPFactoryConnectionComponent>(&end);
	return track ? track->IsConnected() : pipe ? pipe->IsConnected() : belt && belt->IsConnected();
}

bool FSamplePerson::FindEnd(const FString& name, FVector& outPlace) const
{
	constexpr double SamePlace = 50.;
	constexpr double BehindCar = 500.;
	FString kind = name;
	const int32 number = TakeNumber(kind);
	const FVector here = GetBody()->GetActorLocation();
	// Signals stand where two tracks meet. All else goes where nothing is yet. Whoever builds nothing means the nearest.
	const AQPHologram* const preview = GetPreview();
	const bool wantsJoined = preview && preview->IsA<AQPRailroadSignalHologram>();
	TArray<FVector> wanted, others;
	const auto add = [&](const FVector& place, bool isJoined)
	{
		TArray<FVector>& ends = !preview || isJoined == wantsJoined ? wanted : others;
		if (!ends.ContainsByPredicate([&](const FVector& other) { return other.Equals(place, SamePlace); }))
		{
			ends.Add(place);
		}
	};
	for (const AActor* const thing : TActorRange<AActor>(Player->GetWorld()))
	{
		const AQPRailroadVehicle* const car = Cast<AQPRailroadVehicle>(thing);
		if ((!car && !thing->IsA<AQPBuildable>()) || !GetThingName(*thing).Equals(kind, ESearchCase::IgnoreCase))
		{
			continue;
		}
		thing->ForEachComponent<UQPConnectionComponent>(
			false, [&](const UQPConnectionComponent* end) { add(end->GetComponentLocation(), IsJoined(*end)); });
		for (const double side : {1., -1.})
		{
			if (car)
			{
				// On the rails, where the next car has its place.
				add(thing->GetActorLocation() + thing->GetActorForwardVector() * side * (car->GetLength() / 2 + BehindCar),
					car->IsCoupledAt(side > 0 ? ERailroadVehicleCoupler::RVC_FRONT : ERailroadVehicleCoupler::RVC_BACK));
			}
		}
	}
	const auto isNearer = [&here](const FVector& a, const FVector& b)
	{ return FVector::DistSquared(here, a) < FVector::DistSquared(here, b); };
	wanted.Sort(isNearer);
	others.Sort(isNearer);
	wanted.Append(others);
	outPlace = wanted.IsValidIndex(number - 1) ? wanted[number - 1] : outPlace;
	return wanted.IsValidIndex(number - 1);
}

/** Those of its parts that can be met on that channel. Of a hollow thing, they are where something is. */
static TArray<FBox> GetSolidParts(const AActor& thing, ECollisionChannel channel)
{
	TArray<FBox> parts;
	thing.ForEachComponent<UPrimitiveComponent>(false,
		[&](const UPrimitiveComponent* part)
		{
			const bool isSolid =
				part->IsCollisionEnabled() && part->GetCollisionResponseToChannels().GetResponse(channel) != ECR_Ignore;
			if (isSolid && !part->Bounds.GetBox().GetSize().IsZero())
			{
				parts.Add(part->Bounds.GetBox());
			}
		});
	return parts.IsEmpty() ? TArray<FBox>{GetBox(thing)} : parts;
}

/** Its middle may be hidden: then there is what is nearest. */
static TArray<FVector> GetAims(const FBox& part, const FVector& eyes)
{
	constexpr double Inside = 10.;
	const FVector edge = FVector::Min(part.GetExtent() / 2, FVector(Inside));
	return {part.GetCenter(), part.ExpandBy(-edge).GetClosestPointTo(eyes)};
}

/** What shows of the largest part to the left and right of something narrow that hides the rest. */
static TArray<FVector> GetSides(const TArray<FBox>& parts, const FVector& eyes)
{
	const FBox* largest = nullptr;
	for (const FBox& part : parts)
	{
		largest = largest && largest->GetVolume() >= part.GetVolume() ? largest : &part;
	}
	TArray<FVector> sides;
	if (largest)
	{
		const FVector middle = largest->GetCenter(), extent = largest->GetExtent();
		const FVector right = FRotator(0, 90, 0).RotateVector((middle - eyes).GetSafeNormal2D()) * FMath::Min(extent.X, extent.Y);
		// Of a thing that is turned within its box, the outer ones miss it.
		for (const double aside : {0.65, -0.65, 0.95, -0.95})
		{
			sides.Add(middle + right * aside + FVector(0, 0, extent.Z * 0.9));
			sides.Add(middle + right * aside - FVector(0, 0, extent.Z * 0.8));
		}
	}
	return sides;
}

const AActor* FSamplePerson::FindUseAhead() const
{
	constexpr double AsFarAsOneReads = 15000.;
	FVector eyes;
	FRotator view;
	Player->GetPlayerViewPoint(eyes, view);
	FHitResult hit;
	return GetBody()->FindUsableFrom(eyes, view.Vector(), AsFarAsOneReads, hit);
}

bool FSamplePerson::FindUse(const AActor& thing, const FVector& eyes, FVector& outAim) const
{
	const AQPCharacterPlayer& body = *GetBody();
	const AQPVehicle* const vehicle = Cast<AQPVehicle>(&thing);
	// Past the edge of the trunk, one would take the seat.
	const UPrimitiveComponent* const trunk = IsGoalTrunk ? FindTrunkOf(thing) : nullptr;
	for (const FBox& part : trunk ? TArray<FBox>{trunk->Bounds.GetBox()} : GetSolidParts(thing, InteractChannel))
	{
		for (const FVector& aim : GetAims(part, eyes))
		{
			FHitResult hit;
			if (body.FindUsableFrom(eyes, (aim - eyes).GetSafeNormal(), body.GetUseDistance(), hit) == &thing &&
				(!vehicle || vehicle->IsWorkBench(hit.GetComponent()) == IsGoalTrunk))
			{
				outAim = aim;
				return true;
			}
		}
	}
	return false;
}

bool FSamplePerson::FindAim(const AActor& thing, FVector& outPlace) const
{
	FVector eyes;
	FRotator view;
	Player->GetPlayerViewPoint(eyes, view);
	return FindAim(thing, eyes, outPlace);
}

bool FSamplePerson::FindAim(const AActor& thing, const FVector& eyes, FVector& outPlace) const
{
	constexpr int32 Parts = 8;
	const FBox box = GetBox(thing);
	outPlace = box.GetCenter();
	TArray<FVector> places = {outPlace};
	const AQPBuildableWire* const wire = Cast<AQPBuildableWire>(&thing);
	for (int32 part = 1; part < Parts; ++part)
	{
		const double share = double(part) / Parts;
		places.Add(wire ? FMath::Lerp(wire->GetConnectionLocation(0), wire->GetConnectionLocation(1), share)
						: FVector(outPlace.X, outPlace.Y, FMath::Lerp(box.Min.Z, box.Max.Z, share)));
	}
	const TArray<FBox> solidParts = wire ? TArray<FBox>() : GetSolidParts(thing, BuildGunChannel);
	for (const FBox& part : solidParts)
	{
		places.Append(GetAims(part, eyes));
	}
	return FindAim(&thing, solidParts, places, eyes, outPlace);
}

bool FSamplePerson::FindAim(const FBox& thing, FVector& outPlace) const
{
	FVector eyes;
	FRotator view;
	Player->GetPlayerViewPoint(eyes, view);
	// People look onto a floor, not into it.
	const FVector size = thing.GetSize();
	const bool isFlat = size.Z < FMath::Min(size.X, size.Y);
	outPlace = isFlat ? FVector(thing.GetCenter().X, thing.GetCenter().Y, thing.Max.Z) : thing.GetCenter();
	TArray<FVector> places = {outPlace};
	places.Append(GetAims(thing, eyes));
	// Plants are in nobody's way.
	return size.IsZero() || FindAim(nullptr, {thing}, places, eyes, outPlace);
}

bool FSamplePerson::FindAim(
	const AActor* thing, const TArray<FBox>& parts, const TArray<FVector>& places, const FVector& eyes, FVector& outPlace) const
{
	constexpr double OnIt = 1.;
	constexpr double Behind = 100.;
	const auto isOn = [](const FBox& part, const FVector& place) { return part.ExpandBy(OnIt).IsInside(place); };
	// Best where the thing itself is met. Buildings without actors are not, but something is met where they stand.
	TArray<FVector> placesOfItself = places;
	placesOfItself.Append(thing ? GetSides(parts, eyes) : TArray<FVector>());
	for (const bool wantsItself : {true, false})
	{
		for (const FVector& place : wantsItself ? placesOfItself : places)
		{
			// Ore and the like let the gun through, to the ground below.
			const FHitResult hit = TraceWithGun(eyes, place, Behind, thing && thing->IsA<AQPBuildableWire>());
			// What stands in a hollow thing is something else.
			const bool isThere =
				!hit.bBlockingHit || parts.ContainsByPredicate([&](const FBox& part) { return isOn(part, hit.ImpactPoint); });
			if ((thing && hit.GetActor() == thing) || (!wantsItself && isThere))
			{
				outPlace = place;
				return true;
			}
		}
	}
	return false;
}

bool FSamplePerson::Sees(const AActor* thing) const
{
	return thing && GetBody()->GetBestUsableActor() == thing;
}

// The build gun.

static const FKey FireKey = EKeys::LeftMouseButton;

void FSamplePerson::TakeIntoGun(const FString& name)
{
	Write(EKeys::N, name);
}

bool FSamplePerson::TakePaint(TSubclassOf<UQPCustomizationRecipe> paint)
{
	const AQPBuildGun* const gun = GetBody()->GetBuildGun();
	const bool isTaken = gun->IsEquipped() && gun->CompareActiveCustomizationRecipeTo(paint);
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
	// Also whoever stands still may be moved, when the server has them elsewhere: then the preview lies beside the aim.
	const bool wasHere = Exchange(LookedFrom, body->GetActorLocation()).Equals(body->GetActorLocation(), 1.);
	// The preview follows a frame later, however long that takes.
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

// What it knows.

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
		if (body && isWanted(thing) && (!nearest || body->GetDistanceTo(thing) < body->GetDistanceTo(nearest)))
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
