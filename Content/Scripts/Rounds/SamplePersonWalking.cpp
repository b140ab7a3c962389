#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPUseableInterface.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/QPBuildableDoor.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableLadder.h"
#include "Engine/World.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "Misc/Optional.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Player/QPPlayerController.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadVehicle.h"
#include "Resources/QPResourceNodeBase.h"
#include "SampleLadder.h"
#include "SamplePerson.h"
#include "SampleSight.h"
#include "Vehicles/QPVehicle.h"

/** Distance in cm from which on the player has reached a location. */
static constexpr double AStep = 20.;

bool FSamplePerson::WalkTo(const AActor* thing, bool isForTrunk)
{
	if (!CloseWindow(thing))
	{
		return false;
	}
	constexpr float UntilItGoesElsewhere = 1.f;
	constexpr double SamePlace = 45.;
	const AQPCharacterPlayer* const body = GetBody();
	// Of all floors, only those in drafting rooms have an actor.
	const bool isFloor = thing->IsA<AQPBuildableFoundation>();
	if (isFloor && !Way.IsBesideFloor)
	{
		const bool isOnFloor = WalkTo(GetThingBox(*thing));
		if (isOnFloor)
		{
			FVector aim;
			GetSight().FindAim(*thing, aim);
			LookAt(aim);
		}
		if (!Way.IsBesideFloor)
		{
			return isOnFloor;
		}
	}
	if (thing != Way.Goal || isForTrunk != Way.IsForTrunk)
	{
		// If there is no way onto a floor, a place from which the player sees it is enough.
		Way = FWay{.Goal = thing, .IsForTrunk = isForTrunk, .IsBesideFloor = isFloor};
	}
	const FBox box = GetThingBox(*thing);
	const bool isUsable = thing->Implements<UQPUseableInterface>() && IQPUseableInterface::Execute_IsUseable(thing);
	constexpr double ArmsLength = 250.;
	const AQPBuildableLadder* const ladder = Cast<AQPBuildableLadder>(thing);
	FVector aim = box.GetCenter();
	const auto findAim = [&](const FVector& eyes)
	{
		if (ladder && IsAtTop(*ladder, *body, eyes))
		{
			// Players climb down backward. Their eyes may already be above the ladder.
			const bool isInFront =
				((body->GetActorLocation() - ladder->GetActorLocation()) | ladder->GetActorForwardVector()) > 0;
			aim = eyes + ladder->GetActorForwardVector() * (isInFront ? 1000. : -1000.);
			return true;
		}
		const FSampleSight sight(*body, eyes);
		return isUsable ? sight.FindUse(*thing, isForTrunk, aim) : sight.FindAim(*thing, aim);
	};
	const auto isBlind = [&](const FVector& eyes) {
		return Way.BlindPlaces.ContainsByPredicate(
			[&](const FVector& place) { return FVector::Dist2D(place, eyes) < SamePlace; });
	};
	// True if the use key would open the trunk instead of taking the seat, or the other way round.
	const bool seesOtherPart = thing->IsA<AQPVehicle>() && body->GetBestUsableActor() == thing &&
							   (body->GetCachedUseState().State == UQPUseState_WorkBench::StaticClass()) != isForTrunk;
	// A player who was pushed a little does not have to go back if the object can still be used. Swimmers always have to brake.
	const bool isOffered = Way.HasStopped && isUsable && !seesOtherPart && body->GetBestUsableActor() == thing &&
						   !body->GetCharacterMovement()->IsSwimming();
	if (isOffered)
	{
		Hold(GetKey(TEXT("MoveForward")), false);
	}
	// Players on the upper floor would hardly walk around the building to the lower end. If something blocks the upper end, they want to know.
	constexpr double SameFloor = 2000.;
	const bool isFromTop = ladder && IsAtTop(*ladder, *body, body->GetPawnViewLocation()) &&
						   FVector::Dist2D(ladder->GetActorLocation(), body->GetActorLocation()) < SameFloor;
	const auto canClimb = [&](const FVector& eyes)
	{ return (!isFromTop || IsAtTop(*ladder, *body, eyes)) && CanClimbFrom(*ladder, *body, eyes); };
	const auto isEnough = [&](const FVector& eyes) { return !isBlind(eyes) && (!ladder || canClimb(eyes)) && findAim(eyes); };
	// From there, players walk straight through the door.
	constexpr double HalfOpening = 50.;
	const auto isBeforeOpening = [thing](const FVector& eyes)
	{ return FMath::Abs(thing->GetActorTransform().InverseTransformPosition(eyes).Y) < HalfOpening; };
	Way.HasStopped = isOffered || GoOn(box, ArmsLength, AStep, isEnough,
									  thing->IsA<AQPBuildableDoor>() ? isBeforeOpening : TFunction<bool(const FVector&)>());
	// Checks the distance too, because the player may have stopped at a corner of the path. At the goal, players may stop a step short of it.
	const FVector here = body->GetActorLocation();
	const bool isNear = FVector::Dist2D(box.GetClosestPointTo(here), here) < body->GetUseDistance() + AStep;
	bool isThere = isOffered || (Way.HasStopped && isNear);
	Way.NumFramesLooked = isThere ? Way.NumFramesLooked : 0;
	if (isThere)
	{
		FVector eyes;
		FRotator view;
		Player->GetPlayerViewPoint(eyes, view);
		const bool isSeen = isOffered || findAim(eyes);
		// Turns the view only every few frames, because turning also moves the eyes, and the game updates the usable object some frames
		// later. Once the object can be used, the view stays, because a better point may not be found from here.
		// Looks at other objects in each frame, because a player who still slides would otherwise look past a pole.
		const int32 untilItIsKnown = isUsable ? 4 : 1;
		if (!isOffered && Way.NumFramesLooked++ % untilItIsKnown == 0)
		{
			Player->SetControlRotation((aim - eyes).Rotation());
		}
		// True while the object cannot be used, because it has moved or somebody stands in between. A player on top of the object only sees
		// it for a moment at each turn.
		const bool isIdle = isUsable && !(isSeen && !seesOtherPart && body->GetBestUsableActor() == thing);
		// The eyes are a little in front of the location that the search has checked, so a corner may hide the object.
		const bool isHidden = !isUsable && !isSeen && Way.IsFound;
		Way.IdleTime = FMath::Max(0.f, Way.IdleTime + (isIdle || isHidden ? DeltaSeconds : -DeltaSeconds));
		isThere = !isHidden;
	}
	if (Way.IdleTime > UntilItGoesElsewhere)
	{
		Way.IdleTime = 0.f;
		if (isBlind(body->GetActorLocation()))
		{
			// All locations were tried. A player who blocked one of them may be gone.
			Way.BlindPlaces.Empty();
		}
		Way.BlindPlaces.Add(body->GetActorLocation());
	}
	return isThere && !seesOtherPart;
}

void FSamplePerson::GoTowards(const FVector& place)
{
	// Ignores small changes of the location, because some goals move a little all the time.
	constexpr double SamePlace = 100.;
	if (Way.Goal.IsValid() || FVector::Dist(Way.Place, place) > SamePlace)
	{
		Way = FWay{nullptr, false, place};
	}
}

bool FSamplePerson::WalkTo(const FVector& place)
{
	if (!CloseWindow())
	{
		return false;
	}
	constexpr double Near = 100;
	GoTowards(place);
	if (FVector::Dist2D(place, GetBody()->GetActorLocation()) < Near)
	{
		Hold(GetKey(TEXT("MoveForward")), false);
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

namespace
{
	/** Finds unconnected inlets and outlets, because a player who stands in front of one blocks the next belt or pipe. */
	class FFreeEnds
	{
	public:
		/** @param goal   object that the player walks to; may be null */
		FFreeEnds(const UWorld& world, const FVector& place, const AActor* goal)
		{
			constexpr float Near = 2000.f;
			TArray<AQPBuildable*> buildings;
			if (const AQPBuildableSubsystem* const all = AQPBuildableSubsystem::Get(&world))
			{
				all->GetNearestBuildables(buildings, place, Near);
			}
			for (const AQPBuildable* const building : buildings)
			{
				building->ForEachComponent<UQPConnectionComponent>(false,
					[&](const UQPConnectionComponent* end)
					{
						const auto* const belt = Cast<UQPFactoryConnectionComponent>(end);
						const auto* const pipe = Cast<UQPPipeConnectionComponent>(end);
						const bool isFree =
							(belt && !belt->IsConnected() &&
								belt->GetDirection() != EFactoryConnectionDirection::FCD_SNAP_ONLY) ||
							(pipe && !pipe->IsConnected() && pipe->GetPipeConnectionType() != EPipeConnectionType::PCT_SNAP_ONLY);
						if (!isFree)
						{
							return;
						}
						Ends.Add(end->GetComponentTransform());
						// Prefers outlets, because players mostly build belts from the machine that they went to.
						const bool isOutlet = belt && belt->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT;
						if (building == goal && (isOutlet || !EndOfGoal))
						{
							EndOfGoal = end->GetComponentLocation();
						}
					});
			}
		}

		/** Returns true if a belt can be built from there: the goal's free end is in view, and the player does not block any end. */
		bool AreServedFrom(const AQPCharacterPlayer& body, const FVector& eyes) const
		{
			return !IsInTheWay(eyes) && (!EndOfGoal || FSampleSight(body, eyes).SeesEnd(*EndOfGoal));
		}

	private:
		bool IsInTheWay(const FVector& eyes) const
		{
			// Half the width of a belt and a player. The area gets wider with the distance, because belts may bend.
			constexpr double HalfWidth = 150.;
			constexpr double Bend = 0.15;
			constexpr double Length = 1000.;
			constexpr double Height = 400.;
			return Ends.ContainsByPredicate(
				[&eyes](const FTransform& end)
				{
					const FVector place = end.InverseTransformPosition(eyes);
					return place.X > 0 && place.X < Length && FMath::Abs(place.Y) < HalfWidth + place.X * Bend &&
						   FMath::Abs(place.Z) < Height;
				});
		}

		TArray<FTransform> Ends;
		TOptional<FVector> EndOfGoal;
	};
}

bool FSamplePerson::GoOn(const FBox& thing, double reach, double nearEnough, TFunctionRef<bool(const FVector&)> isEnough,
	const TFunction<bool(const FVector&)>& isBetter)
{
	constexpr float UntilItLooksAgain = 0.3f;
	AQPCharacterPlayer* const body = GetBody();
	const UCharacterMovementComponent* const movement = body->GetCharacterMovement();
	// Does not turn during a jump, because the player would land beside the belt.
	const bool isJumping = Way.Next.IsHigh && movement->IsFalling();
	// Long frames count less. Otherwise, the game would search in each of them, which makes them even longer.
	Way.UntilItLooks = isJumping ? 0.f : Way.UntilItLooks - GetTaskStep();
	if (Way.UntilItLooks <= 0.f && !isJumping)
	{
		// The player must not wait on a track, except to enter a train.
		const bool isPlace = thing.GetSize().IsZero();
		const bool mayBeOnTrack = isPlace || (Way.Goal.IsValid() && Way.Goal->IsA<AQPRailroadVehicle>());
		const auto isGood = [&](const FVector& eyes) { return isEnough(eyes) && (mayBeOnTrack || !IsOnTrack(*body, eyes)); };
		const FFreeEnds ends(*body->GetWorld(), thing.GetCenter(), Way.Goal.Get());
		// A drill can only be placed if no building hides the ground below the resource.
		const AActor* const resource = Way.Goal.IsValid() && Way.Goal->IsA<AQPResourceNodeBase>() ? Way.Goal.Get() : nullptr;
		// Distance from the resource at which the player does not block a drill, whichever way the drill is rotated.
		constexpr double BesideDrill = 350.;
		const auto hasRoomForDrill = [&](const FVector& eyes)
		{
			FVector aim;
			return FVector::Dist2D(eyes, resource->GetActorLocation()) > BesideDrill &&
				   FSampleSight(*body, eyes).FindAim(*resource, aim);
		};
		const auto isBest = [&](const FVector& eyes) {
			return isPlace ||
				   (isBetter ? isBetter(eyes) : ends.AreServedFrom(*body, eyes) && (!resource || hasRoomForDrill(eyes)));
		};
		// Keeps the grid while the player moves. Otherwise, the search might find a narrow gap only from some locations, and the player would
		// turn back and forth.
		constexpr double HasMoved = 5.;
		const FVector here = body->GetActorLocation();
		if (!Way.IsFound || FVector::Dist2D(Way.SearchedFrom, here) < HasMoved)
		{
			// Players who stand beside the middle of a ladder might miss it.
			Way.GridStart = Way.Goal.IsValid() && Way.Goal->IsA<AQPBuildableLadder>() ? Way.Goal->GetActorLocation() : here;
		}
		Way.SearchedFrom = here;
		Way.IsFound = false;
		const auto findsEnd = [&](const FVector& eyes)
		{
			const bool isEnd = isGood(eyes);
			Way.IsFound |= isEnd;
			return isEnd;
		};
		// If no location on land is near enough, accepts any location within use distance. Remembers this, because the way may lead farther
		// away at first. From afar, players only do this if they cannot even get nearer, for example because they would have to drop from a
		// stair.
		constexpr double Near = 1500.;
		const double farthest = body->GetUseDistance();
		Way.Next = FindSampleWay(*body, thing, Way.IsFromAfar ? farthest : reach, findsEnd, isBest, Way.GridStart);
		if ((!Way.IsFound || Way.Next.IsHard) && !Way.IsFromAfar && !isPlace && reach < farthest &&
			(Way.Next.IsShut || thing.ComputeSquaredDistanceToPoint(here) < Near * Near))
		{
			Way.Next = FindSampleWay(*body, thing, farthest, findsEnd, isBest, Way.GridStart);
			Way.IsFromAfar = Way.IsFound;
		}
		// Goes closer only if that helps to see the goal.
		constexpr double SomeSteps = 600.;
		FVector aim;
		const bool isSeen = Way.Goal.IsValid() && FVector::Dist2D(Way.Next.Eyes, here) > AStep &&
							FSampleSight(*body, Way.Next.Eyes).FindAim(*Way.Goal, aim) &&
							FVector::Dist(Way.Next.Eyes, aim) < SomeSteps;
		Way.Next.IsShut &= !isPlace && !isSeen;
		// A search takes longest if there is no way.
		Way.UntilItLooks = Way.Next.IsShut ? 2 * UntilItLooksAgain : UntilItLooksAgain;
	}
	if (Way.Next.IsShut)
	{
		Hold(GetKey(TEXT("MoveForward")), false);
		return false;
	}
	const FVector way = (Way.Next.Place - body->GetActorLocation()) * FVector(1, 1, 0);
	// Swimmers need some distance to stop.
	constexpr double AStroke = 100.;
	const bool isBraking = movement->IsSwimming() && Way.Next.IsLast && Way.Next.IsHard;
	const bool isThere = way.Size() < (isBraking ? FMath::Max(nearEnough, AStroke) : nearEnough);
	if (isThere && isBraking)
	{
		body->AddMovementInput(
			-movement->Velocity.GetSafeNormal2D(), float(movement->Velocity.Size2D() / movement->GetMaxSpeed()));
	}
	// Stops before a jump in another direction, because players cannot turn in the air.
	constexpr double Slowly = 100.;
	const FVector ahead = way.GetSafeNormal();
	const FVector aside = movement->Velocity - ahead * FMath::Max(movement->Velocity | ahead, 0.);
	const bool isTurning = Way.Next.IsHigh && !movement->IsFalling() && aside.Size2D() > Slowly;
	// With long frames, holding the key until the next frame would carry the player past the location. A jump needs the full speed.
	double share = Way.Next.IsHigh ? 1. : way.Size() / (2 * movement->GetMaxSpeed() * DeltaSeconds);
	// Slows down before a steep edge, because players can neither brake nor turn in the air.
	constexpr float UntilSlow = 0.1f;
	constexpr double OverEdge = 150.;
	const double brakingDistance = movement->GetMaxSpeed() * (UntilSlow + DeltaSeconds);
	if (Way.Next.Edge && ((*Way.Next.Edge - body->GetActorLocation()) | ahead) < brakingDistance)
	{
		share = FMath::Min(share, OverEdge / movement->GetMaxSpeed());
	}
	if (!isThere)
	{
		Player->SetControlRotation(way.Rotation());
	}
	if (!isThere && share < 1)
	{
		body->AddMovementInput(way.GetSafeNormal(), float(share));
	}
	Hold(GetKey(TEXT("MoveForward")), !isThere && share >= 1 && !isTurning);
	Hold(GetKey(TEXT("Crouch")), !isThere && Way.Next.IsLow);
	// Releases the key in the air. Otherwise, a rocket pack would lift the player.
	Hold(GetKey(TEXT("Jump")), !isThere && Way.Next.IsHigh && !isTurning && !movement->IsFalling());
	Way.UntilItLooks = isThere && !Way.Next.IsLast ? 0.f : Way.UntilItLooks;
	return isThere && Way.Next.IsLast && !movement->IsFalling();
}

bool FSamplePerson::WalkToSee(const FVector& end)
{
	// Keeps some distance, because a player on top of the end would block the new building.
	constexpr double OnIt = 300.;
	constexpr double BesideIt = 700.;
	if (!CloseWindow())
	{
		return false;
	}
	GoTowards(end);
	constexpr double Aside = 150.;
	const auto isBlocking = [&](const FVector& eyes)
	{ return Way.BlindPlaces.ContainsByPredicate([&](const FVector& place) { return FVector::Dist2D(place, eyes) < Aside; }); };
	const auto isEnough = [&](const FVector& eyes)
	{ return FVector::Dist2D(eyes, end) > OnIt && !isBlocking(eyes) && FSampleSight(*GetBody(), eyes).SeesEnd(end); };
	const bool hasArrived = GoOn(FBox(end, end).ExpandBy(1.), BesideIt, AStep, isEnough);
	if (!Way.IsFound && !Way.BlindPlaces.IsEmpty() && FVector::Dist2D(GetBody()->GetActorLocation(), end) < BesideIt)
	{
		// There is no other place, so the player has to decide what to do.
		Hold(GetKey(TEXT("MoveForward")), false);
		return SeesEnd(end);
	}
	if (!hasArrived || (!Way.IsFound && !SeesEnd(end)))
	{
		LookTime = 0.f;
		return false;
	}
	// The belt or pipe in the player's hands may lead through the player. The preview shows that as soon as it has followed the view. The eyes
	// move with the view, too, so the end may be hidden only then.
	constexpr float UntilPreviewFollows = 0.3f;
	constexpr int32 MostPlaces = 5;
	LookAt(end);
	LookTime += DeltaSeconds;
	if (LookTime < UntilPreviewFollows)
	{
		return false;
	}
	LookTime = 0.f;
	const bool isBadPlace = (IsInWayOfLine() || !SeesEnd(end) || !GetSight().HitsEnd(end)) && Way.BlindPlaces.Num() < MostPlaces;
	if (isBadPlace)
	{
		Way.BlindPlaces.Add(GetBody()->GetActorLocation());
	}
	return !isBadPlace;
}

bool FSamplePerson::IsInWayOfLine() const
{
	TArray<const AActor*> things;
	if (const auto* const line = Cast<AQPSupportedSplineHologram>(GetPreview()))
	{
		line->GetThingsInTheWay(things);
	}
	return things.Contains(GetBody());
}

bool FSamplePerson::WalkTo(const FBox& thing)
{
	if (!CloseWindow())
	{
		return false;
	}
	constexpr double ArmsLength = 220.;
	const AQPCharacterPlayer* const body = GetBody();
	const FVector here = body->GetActorLocation();
	const FVector size = thing.GetSize();
	const bool isFloor = size.Z < FMath::Min(size.X, size.Y);
	if (isFloor)
	{
		GoTowards(thing.GetCenter());
		// If there is no way onto the floor, a place beside it is enough. A machine may cover the whole floor.
		constexpr double SameHeight = 60.;
		const FVector toFeet(0, 0, here.Z - body->GetPawnViewLocation().Z - body->GetSimpleCollisionHalfHeight());
		// Players who fly can come down onto the floor from any height.
		const double height = body->GetCharacterMovement()->IsFlying() ? UE_BIG_NUMBER : SameHeight;
		const FBox above(thing.Min, thing.Max + FVector(0, 0, height));
		// At the edge, the player might stop a little before the floor.
		const double margin = body->GetSimpleCollisionRadius();
		const FBox inside = above.ExpandBy(-FVector(margin, margin, 0));
		const auto isOnIt = [&](const FVector& eyes) { return inside.IsInside(eyes + toFeet); };
		const auto isBeside = [&](const FVector& eyes) { return FMath::Abs(eyes.Z + toFeet.Z - thing.Max.Z) < SameHeight; };
		// Prefers the middle, from where the player does not fall.
		const FBox middle = above.ExpandBy(size * FVector(-0.25, -0.25, 0));
		const bool isThere = GoOn(
			thing, ArmsLength, AStep, [&](const FVector& eyes) { return isOnIt(eyes) || (Way.IsBesideFloor && isBeside(eyes)); },
			[&](const FVector& eyes) { return middle.IsInside(eyes + toFeet); });
		if (Way.Next.IsShut && !Way.IsBesideFloor)
		{
			Way.IsBesideFloor = true;
			Way.UntilItLooks = 0.f;
		}
		// The first searches may end early. Then, the player has only come nearer.
		return isThere && Way.IsFound;
	}
	const FVector nearest = thing.GetClosestPointTo(here);
	if (FVector::Dist2D(nearest, here) > ArmsLength)
	{
		WalkTo(FVector(nearest.X, nearest.Y, here.Z));
		return false;
	}
	Hold(GetKey(TEXT("MoveForward")), false);
	return true;
}

bool FSamplePerson::SeesEnd(const FVector& end) const
{
	return FSampleSight(*GetBody(), GetBody()->GetPawnViewLocation()).SeesEnd(end);
}
