#include "ThingSeeker.h"

#include "Buildables/QPConnectionComponent.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPUseableInterface.h"
#include "Components/PrimitiveComponent.h"
#include "Decor/QPBuildableDoor.h"
#include "Decor/QPBuildableLadder.h"
#include "Decor/QPBuildableStair.h"
#include "Directions.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/WorldSettings.h"
#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Player/QPPlayerController.h"
#include "Power/QPBuildableWire.h"
#include "Railways/QPRailroadVehicle.h"
#include "Reasons.h"
#include "Resources/QPResourceNodeBase.h"
#include "SampleLadder.h"
#include "SampleSight.h"
#include "SampleSignpost.h"
#include "SampleTruckWay.h"
#include "ScreenText.h"
#include "Storage/QPBuildableStorage.h"
#include "ThingNames.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPWheeledVehicle.h"

// Seconds to look at an object before deciding whether it is visible, because the camera follows late.
static constexpr float UntilItIsSeen = 0.3f;
// Seconds to wait for a player who gets in or out of a vehicle, because the server may answer late.
static constexpr float UntilSeatChanges = 2.f;

void FThingSeeker::StartOver()
{
	Goal = {};
	Progress = {};
	if (Person.GetBody())
	{
		Person.StartOver();
	}
	else
	{
		Person.ForgetWay();
	}
}

bool FThingSeeker::TellSurroundings()
{
	if (!Person.GetBody())
	{
		return false;
	}
	const FNamedThings things(*Person.Player);
	const FString near = things.TellOfNear();
	const FString places = things.TellOfPlaces();
	const FString marks = things.TellOfMarks();
	LogScreenText(TEXT("Near"), near, TEXT("Near: ") + near);
	LogScreenText(TEXT("Places"), places, TEXT("Places: ") + places);
	LogScreenText(TEXT("Compass"), marks, TEXT("On the compass: ") + marks);
	return true;
}

bool FThingSeeker::FindGoal(const FString& name, bool isWalking)
{
	const AQPCharacterPlayer* const body = Person.GetBody();
	if (!body || HasGoal())
	{
		// Keeps the goal, because on the way there another object may become the nearest one.
		return body != nullptr;
	}
	// Searches repeatedly, because the thing may appear a moment later. In a large factory, each search takes long.
	constexpr float UntilItSearchesAgain = 0.5f;
	if (Goal.SearchTime && Clock.Time < *Goal.SearchTime + UntilItSearchesAgain)
	{
		return false;
	}
	Goal.SearchTime = Clock.Time;
	const FNamedThings things(*Person.Player);
	// After "WalkTo Iron Ore 2", "LookAt Iron Ore" means the same ore.
	const AActor* const last = FindLastThing();
	const bool isLastOne = !isWalking && last && name.Equals(GetThingName(*last), ESearchCase::IgnoreCase);
	const AActor* const trunk = things.FindWithTrunk(name);
	Goal.IsForTrunk = trunk != nullptr;
	FNamedThings::FThing thing;
	FVector end;
	if (isLastOne || trunk)
	{
		Goal.Thing = isLastOne ? last : trunk;
	}
	else if (things.Find(name, thing))
	{
		Goal.Thing = thing.Actor;
		Goal.Box = thing.Actor ? TOptional<FBox>() : TOptional<FBox>(thing.Box);
		Goal.Place = thing.Place;
	}
	else if (things.FindEnd(name, Person.GetPreview(), end))
	{
		Goal.End = end;
	}
	Goal.IsWithoutEnd = !HasGoal() && things.IsWithoutEnd(name);
	Goal.IsForWalk = isWalking;
	if (isWalking && HasGoal())
	{
		LastThing = Goal.Thing;
	}
	return HasGoal();
}

const AActor* FThingSeeker::FindLastThing() const
{
	constexpr double AFewSteps = 1000.;
	const AActor* const thing = LastThing.Get();
	const APawn* const pawn = Person.Player->GetPawn();
	return thing && FVector::Dist(GetNearestPoint(*thing, pawn->GetActorLocation()), pawn->GetActorLocation()) < AFewSteps
			   ? thing
			   : nullptr;
}

FVector FThingSeeker::GetGoalPlace() const
{
	return Goal.Thing.IsValid() ? GetNearestPoint(*Goal.Thing, Person.Player->GetPawn()->GetActorLocation())
		   : Goal.Box           ? Goal.Place
								: *Goal.End;
}

void FThingSeeker::Turn(double right, const TOptional<double>& pitch)
{
	FRotator view = Person.GetView();
	view.Yaw += right;
	view.Pitch = pitch.Get(view.Pitch);
	Person.TurnTo(view);
	Clock.RestTime = FPressClock::UntilPreviewFollows;
}

EPressResult FThingSeeker::TellOfCover(const FString& name) const
{
	const AActor* const thing = FindCover();
	const FString cover = thing ? GetThingName(*thing) : FString();
	const FString advice =
		Goal.IsForWalk && IsOnOtherStorey() ? TEXT("It is ") + TellWayToGoal()
		: Goal.IsForWalk
			? NameKeys(TEXT("Go around it, for example with \"Press Turn 60\" and \"Press Hold {MoveForward} 2\""), this)
			: FString::Printf(TEXT("\"Press WalkTo %s\" looks for a place from which you can see it"), *name);
	UE_LOG(LogScreen, Warning, TEXT("%s hides %s. %s"), cover.IsEmpty() ? TEXT("Something") : *cover, *name, *advice);
	return EPressResult::Failed;
}

const AActor* FThingSeeker::FindCover() const
{
	FVector eyes;
	FRotator view;
	Person.Player->GetPlayerViewPoint(eyes, view);
	FHitResult hit;
	const bool isCovered = Person.GetBody()->GetWorld()->LineTraceSingleByChannel(
		hit, eyes, GetGoalPlace(), ECC_Visibility, FCollisionQueryParams(TEXT("SampleCover"), false, Person.GetBody()));
	const AActor* const cover = isCovered ? FindThing(hit) : nullptr;
	return cover != Goal.Thing ? cover : nullptr;
}

EPressResult FThingSeeker::LookAt(const FString& name)
{
	if (!FindGoal(name, false))
	{
		return EPressResult::Impossible;
	}
	if (!Goal.Thing.IsValid())
	{
		return LookAtPlace(name);
	}
	FVector eyes;
	FRotator view;
	Person.Player->GetPlayerViewPoint(eyes, view);
	FVector aim;
	const FSampleSight sight = Person.GetSight();
	const UPrimitiveComponent* const trunk = Goal.IsForTrunk ? FindTrunk(*Goal.Thing) : nullptr;
	const bool isSeen = trunk ? sight.FindUse(*Goal.Thing, true, aim) || sight.FindAim(trunk->Bounds.GetBox(), false, aim)
							  : sight.FindAim(*Goal.Thing, aim);
	// The preview snaps to the end that is nearest to the aim. The aim is a little inside of the machine, so that the player does not look
	// past it.
	constexpr double NearEnd = 250.;
	constexpr double Inside = 0.1;
	FVector end, place;
	if (Person.GetPreview() && FNamedThings(*Person.Player).FindFittingEnd(*Goal.Thing, *Person.GetPreview(), end))
	{
		end = FMath::Lerp(end, GetThingBox(*Goal.Thing).GetCenter(), Inside);
		aim = sight.FindAim(FBox(end, end).ExpandBy(NearEnd), false, place) && place.Equals(end) ? end : aim;
	}
	Person.TurnTo((aim - eyes).Rotation());
	if (Clock.Time <= UntilItIsSeen)
	{
		return EPressResult::Later;
	}
	// Players look at named places to learn the direction, whatever is in between.
	return isSeen || Goal.Thing->IsA<ASampleSignpost>() ? EPressResult::Done : TellOfCover(name);
}

EPressResult FThingSeeker::LookAtPlace(const FString& name)
{
	FVector aim = GetGoalPlace();
	const bool isSeen = Goal.End ? Person.SeesEnd(aim) : Person.GetSight().FindAim(*Goal.Box, true, aim);
	Person.LookAt(aim);
	Clock.RestTime = FPressClock::UntilPreviewFollows;
	return isSeen ? EPressResult::Done : TellOfCover(name);
}

EPressResult FThingSeeker::WalkTo(const FString& name)
{
	const APawn* const pawn = Person.Player->GetPawn();
	if (pawn && pawn != Person.GetBody() && !pawn->IsA<AQPWheeledVehicle>())
	{
		if (Clock.Time < UntilSeatChanges)
		{
			return EPressResult::Later;
		}
		UE_LOG(LogScreen, Warning, TEXT("%s"),
			*NameKeys(TEXT("You cannot walk while you sit in a vehicle. \"Press {Vehicle_LeaveVehicle}\" gets out"), this));
		return EPressResult::Failed;
	}
	if (pawn && pawn == Person.GetBody() && Person.GetBody()->GetQPMovementComponent()->IsInHyperPipe())
	{
		// Begins to walk when the player has left the tube.
		return EPressResult::Later;
	}
	const EPressResult result = GoTo(name);
	const AQPBuildableLadder* const ladder = Cast<AQPBuildableLadder>(Goal.Thing.Get());
	if (result == EPressResult::Done && ladder && IsAtTop(*ladder, *Person.GetBody(), Person.GetBody()->GetPawnViewLocation()))
	{
		UE_LOG(LogScreen, Display, TEXT("You stand at the upper end of %s. To climb down backward, type %s"), *name,
			*TellClimbing(*ladder, false));
		return result;
	}
	if (result == EPressResult::Done && !ladder && IsOnOtherStorey())
	{
		const bool isUsable = Goal.Thing.IsValid() && Person.Sees(Goal.Thing.Get());
		UE_LOG(LogScreen, Warning, TEXT("%s. %s is %s"),
			isUsable ? TEXT("You are on another floor, but near enough to use it") : TEXT("\"WalkTo\" found no way up or down"),
			*name, *TellWayToGoal());
	}
	return result;
}

EPressResult FThingSeeker::DriveTo(const FString& name)
{
	const APawn* const pawn = Person.Player->GetPawn();
	if (pawn && !pawn->IsA<AQPWheeledVehicle>())
	{
		if (Clock.Time < UntilSeatChanges)
		{
			return EPressResult::Later;
		}
		UE_LOG(LogScreen, Warning, TEXT("%s"),
			*NameKeys(
				pawn == Person.GetBody() && !Person.GetBody()->IsAliveAndWell() ? YouAreDead
				: pawn == Person.GetBody()
					? TEXT("You are not in a vehicle. Type \"Press WalkTo Truck\", then \"Press {PlayerActions_Use}\" to get in")
				: pawn->IsA<AQPRailroadVehicle>()
					? TEXT("A train can only follow its track. \"Press Hold {Train_Throttle} 10\" drives, \"Press Hold "
						   "{Train_Brake} 10\" brakes or reverses, and \"Press {Train_Menu}\" opens the timetable, where "
						   "you can also turn on the autopilot")
					: TEXT("You cannot steer this vehicle. \"Press {Vehicle_LeaveVehicle}\" gets out"),
				this));
		return EPressResult::Failed;
	}
	const AQPWheeledVehicle* const truck = Cast<AQPWheeledVehicle>(pawn);
	if (truck && !truck->HasFuel())
	{
		UE_LOG(LogScreen, Warning, TEXT("%s"),
			*NameKeys(
				TEXT("The tank is empty. Type \"Press {Vehicle_LeaveVehicle}\" to get out, \"Press WalkTo Trunk of Truck\", and "
					 "\"Press {PlayerActions_Use}\". Then press \"Refuel with\" and the name of a fuel"),
				this));
		return EPressResult::Failed;
	}
	const EPressResult result = GoTo(name);
	constexpr double SomeSteps = 2000.;
	// The pawn is missing if the player has lost truck and body on the way.
	if (pawn && result == EPressResult::Impossible && HasSetOut() && HasGoal() &&
		!Cast<AQPBuildableDockingStation>(Goal.Thing.Get()) &&
		FVector::Dist2D(GetGoalPlace(), pawn->GetActorLocation()) < SomeSteps)
	{
		UE_LOG(LogScreen, Warning, TEXT("You cannot get closer to %s. It is %s"), *name, *TellWay(*pawn, GetGoalPlace()));
		return EPressResult::Done;
	}
	UE_CLOG(result == EPressResult::Done, LogScreen, Display, TEXT("Arrived: %s is %s"), *name, *TellWay(*pawn, GetGoalPlace()));
	return result;
}

EPressResult FThingSeeker::GoTo(const FString& name)
{
	if (!FindGoal(name, true))
	{
		return EPressResult::Impossible;
	}
	constexpr float AWhile = 10.f;
	constexpr double LongWay = 10000.;
	const bool isLongWay =
		!Progress.ToldTime && FVector::Dist(GetGoalPlace(), Person.Player->GetPawn()->GetActorLocation()) > LongWay;
	if (isLongWay || Clock.RealTime - Progress.ToldTime.Get(0.f) > AWhile)
	{
		Progress.ToldTime = Clock.RealTime;
		// Names the number, because the player may have meant another one.
		const FString fullName = Goal.Thing.IsValid() && !Goal.IsForTrunk ? GetFullName(*Goal.Thing) : name;
		UE_LOG(LogScreen, Display, TEXT("On the way: %s is %s"), *fullName, *TellWay(*Person.Player->GetPawn(), GetGoalPlace()));
	}
	const AActor* const thing = Goal.Thing.Get();
	if (Person.Player->GetPawn()->IsA<AQPWheeledVehicle>())
	{
		const FBox box = Goal.Box ? *Goal.Box : FBox(GetGoalPlace(), GetGoalPlace());
		return (thing ? Person.DriveTo(*thing) : Person.DriveTo(box)) ? EPressResult::Done : GoOn();
	}
	if (HasSetOut() && Person.GetPreview() && Person.IsWayWet() && SeesGoal())
	{
		// Players cannot build while they swim. From the shore, looking at the goal is enough.
		Person.Hold(Person.GetKey(TEXT("MoveForward")), false);
		Clock.RestTime = FPressClock::UntilPreviewFollows;
		return LookAt(name);
	}
	if (thing)
	{
		return WalkToThing(*thing, name);
	}
	const bool isThere = Goal.End ? Person.WalkToSee(*Goal.End) : Person.WalkTo(*Goal.Box);
	if (isThere && Goal.Box && Person.IsBesideFloor())
	{
		UE_LOG(LogScreen, Warning, TEXT("You cannot get onto %s%s"), *name, *TellOfWay());
	}
	return isThere ? LookAtPlace(name) : GoOn();
}

bool FThingSeeker::SeesGoal() const
{
	constexpr double SomeSteps = 2500.;
	FVector aim;
	return FVector::Dist(GetGoalPlace(), Person.Player->GetPawn()->GetActorLocation()) < SomeSteps &&
		   (Goal.Thing.IsValid() ? Person.GetSight().FindAim(*Goal.Thing, aim)
			   : Goal.End        ? Person.SeesEnd(*Goal.End)
								 : Person.GetSight().FindAim(*Goal.Box, true, aim));
}

EPressResult FThingSeeker::WalkToThing(const AActor& thing, const FString& name)
{
	// The player has to see usable objects. For others, such as wires, standing next to them is enough.
	const bool isUsable = thing.Implements<UQPUseableInterface>() && IQPUseableInterface::Execute_IsUseable(&thing);
	if (Person.WalkTo(&thing, Goal.IsForTrunk) && (!isUsable || Person.Sees(&thing)))
	{
		Progress.SeenSince = Progress.SeenSince ? Progress.SeenSince : Clock.Time;
		if (Clock.Time - *Progress.SeenSince <= UntilItIsSeen)
		{
			return EPressResult::Later;
		}
		const AQPSupportedSplineHologram* const line = Cast<AQPSupportedSplineHologram>(Person.GetPreview());
		const UQPConnectionComponent* const end = line && Person.IsInWayOfLine() ? line->GetSnappedConnection(1) : nullptr;
		if (end)
		{
			// Walks on to a place where the player does not block the belt or pipe in their hands.
			Goal = {.End = end->GetComponentLocation()};
		}
		return end ? EPressResult::Later : EPressResult::Done;
	}
	Progress.SeenSince.Reset();
	return !IsStuck()                                      ? EPressResult::Later
		   : !IsOnOtherStorey() && StopBefore(thing, name) ? EPressResult::Done
														   : EPressResult::Impossible;
}

bool FThingSeeker::StopBefore(const AActor& thing, const FString& name)
{
	constexpr double SomeSteps = 600.;
	FVector eyes;
	FRotator view;
	Person.Player->GetPlayerViewPoint(eyes, view);
	FVector aim;
	const bool isSeen = Person.GetSight().FindAim(thing, aim) && FVector::Dist(eyes, aim) < SomeSteps;
	if (isSeen)
	{
		Person.LookAt(aim);
		UE_LOG(
			LogScreen, Warning, TEXT("You cannot get closer to %s. It is %s"), *name, *TellWay(*Person.Player->GetPawn(), aim));
	}
	return isSeen;
}

bool FThingSeeker::IsStuck()
{
	constexpr float Patience = 8.f;
	constexpr double AFewSteps = 150.;
	const APawn* const pawn = Person.Player->GetPawn();
	const FVector place = pawn->GetActorLocation();
	const auto isHere = [&place](const FVector& passed) { return FVector::Dist(place, passed) < AFewSteps; };
	if (!Progress.PassedPlaces.ContainsByPredicate(isHere))
	{
		// Trucks sometimes have to drive back, so only their last location is stored.
		if (pawn != Person.GetBody())
		{
			Progress.PassedPlaces.Empty();
		}
		Progress.PassedPlaces.Add(place);
		Progress.StuckSince = Clock.Time;
	}
	// If there is no way, waiting does not help. A building may still be missing for a moment on a slow connection.
	constexpr float UntilAllIsThere = 0.8f;
	const bool isShut = pawn == Person.GetBody() && Person.IsWayShut();
	Progress.ShutSince = !isShut ? TOptional<float>() : Progress.ShutSince ? Progress.ShutSince : Clock.RealTime;
	return Clock.Time - *Progress.StuckSince > Patience || (isShut && Clock.RealTime - *Progress.ShutSince > UntilAllIsThere);
}

bool FThingSeeker::IsOnOtherStorey() const
{
	// Players reach wires, the ends of belts and ceiling lamps from below, too. Machines can be used through a floor, but players expect to
	// stand beside them.
	const AActor* const thing = Goal.Thing.Get();
	const bool isMachine = Cast<AQPBuildableManufacturer>(thing) || Cast<AQPBuildableStorage>(thing);
	const bool isOverhead = Goal.End || Cast<AQPBuildableWire>(thing) || (Person.GetBody() && Person.Sees(thing) && !isMachine);
	if (!HasGoal() || isOverhead)
	{
		return false;
	}
	// The location of a stair is halfway up, but it begins on the lower floor and ends on the upper one.
	const APawn& pawn = *Person.Player->GetPawn();
	const bool isStair = thing && thing->IsA<AQPBuildableStair>();
	return GetRise(pawn, isStair ? GetThingBox(*thing).GetClosestPointTo(pawn.GetActorLocation()) : GetGoalPlace()) != 0.;
}

FString FThingSeeker::TellClimb() const
{
	const AQPCharacterPlayer* const body = Person.GetBody();
	const bool isUp = GetRise(*Person.Player->GetPawn(), GetGoalPlace()) > 0;
	if (body && body->GetCharacterMovement()->IsFlying())
	{
		return NameKeys(isUp ? TEXT("type \"Press Hold {Jump} 1\"") : TEXT("type \"Press Hold {Crouch} 1\""), this);
	}
	const AQPBuildableLadder* const ladder = body ? FindLadder(*body, isUp) : nullptr;
	if (ladder && ladder == Goal.Thing)
	{
		return TEXT("walk a few steps and try it again");
	}
	return ladder
			   ? FString::Printf(TEXT("type \"Press WalkTo %s\", then %s"), *GetFullName(*ladder), *TellClimbing(*ladder, isUp))
		   : Cast<AQPBuildableLadder>(Goal.Thing.Get()) ? FString(TEXT("use or build another ladder"))
														: FString(TEXT("use stairs, a ramp or a ladder"));
}

FString FThingSeeker::TellWayToGoal() const
{
	return TellWay(*Person.Player->GetPawn(), GetGoalPlace()) +
		   (IsOnOtherStorey() ? TEXT(". To get there, ") + TellClimb() : FString());
}

/** Returns true if there is a door within 50 m that is open or opens by itself. */
static bool HasOpenDoor(const AQPCharacterPlayer& body)
{
	constexpr double Near = 5000.;
	for (const AQPBuildableDoor* const door : TActorRange<AQPBuildableDoor>(body.GetWorld()))
	{
		const bool isLocked = door->CanBeLocked() && door->GetCurrentDoorConfiguration() == EDoorConfiguration::DC_Closed;
		if (!isLocked && FVector::Dist(door->GetActorLocation(), body.GetActorLocation()) < Near)
		{
			return true;
		}
	}
	return false;
}

FString FThingSeeker::TellOfWay() const
{
	const APawn* const pawn = Person.Player->GetPawn();
	if (!pawn)
	{
		return FString();
	}
	const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(pawn);
	if (body && !body->IsAliveAndWell())
	{
		return TEXT(". ") + NameKeys(YouAreDead, this);
	}
	// Somebody may have dismantled or taken the goal meanwhile.
	FString text = HasGoal() ? TEXT(". It is ") + TellWayToGoal() : FString(TEXT(". It is no longer there"));
	if (body && body->GetCharacterMovement()->IsSwimming())
	{
		text += TEXT(". You are in the water. Leave it where the shore is flat, maybe on the other side");
	}
	if (pawn->IsA<AQPWheeledVehicle>())
	{
		const AQPBuildableDockingStation* const station = Cast<AQPBuildableDockingStation>(Goal.Thing.Get());
		const FString obstacle = station ? TellWhatShutsDock(*station) : FString();
		text += Person.IsShutIn() ? TEXT(". The truck has no room to turn. Dismantle what is directly next to it") : TEXT("");
		text += obstacle.IsEmpty() ? FString() : TEXT(". ") + obstacle;
	}
	const AQPResourceNodeBase* const node = body ? Cast<AQPResourceNodeBase>(Goal.Thing.Get()) : nullptr;
	const AActor* const thing = body && HasGoal() ? FindCover() : nullptr;
	const FString cover = node && thing ? GetThingName(*thing) : FString();
	const auto* const ladder = body ? Cast<AQPBuildableLadder>(Goal.Thing.Get()) : nullptr;
	const FString atTop =
		ladder && IsAtTop(*ladder, *body, body->GetPawnViewLocation()) ? FindObstacleAtTop(*ladder, *body) : FString();
	const FString obstacle = !cover.IsEmpty()    ? cover + TEXT(" hides it")
							 : !atTop.IsEmpty()  ? atTop + TEXT(" is in the way at the ladder's upper end")
							 : body && HasGoal() ? TellObstacle(GetGoalPlace() - body->GetActorLocation(), *this)
												 : FString();
	const FString other = node ? FNamedThings(*Person.Player).FindNextNode(*node) : FString();
	text += obstacle.IsEmpty() ? FString() : TEXT(". ") + obstacle;
	const bool isWalledIn = Cast<AQPBuildableWall>(thing) && Person.IsWayShut() && !IsOnOtherStorey();
	text += isWalledIn && !HasOpenDoor(*body) ? TEXT(". There is no open door nearby") : TEXT("");
	text += other.IsEmpty() ? FString() : FString::Printf(TEXT(". Another one may be free: \"Press WalkTo %s\""), *other);
	if (!(body && Person.IsWayShut()) && pawn->GetWorld()->GetWorldSettings()->GetEffectiveTimeDilation() > 1.f)
	{
		// Guests cannot change the speed.
		text += TEXT(". The game runs too fast for walking and driving. ");
		text += pawn->GetNetMode() == NM_Client ? TEXT("Ask the host to type \"slomo 1\"") : TEXT("Type \"slomo 1\" first");
	}
	return text;
}
