#include "SampleLadder.h"

#include "Character/QPCharacterPlayer.h"
#include "Decor/QPBuildableLadder.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PlayerController.h"
#include "SampleSight.h"
#include "SampleWay.h"
#include "ThingNames.h"

/** Distance in cm at which a floor and the end of a ladder are still at the same height. */
static constexpr double SameHeight = 150.;

static double GetFeet(const AQPCharacterPlayer& body)
{
	return body.GetActorLocation().Z - body.GetSimpleCollisionHalfHeight();
}

bool IsAtTop(const AQPBuildableLadder& ladder, const AQPCharacterPlayer& body, const FVector& eyes)
{
	const double feet = GetFeet(body) + eyes.Z - body.GetPawnViewLocation().Z;
	return !body.GetCurrentLadderComponent() &&
		   FMath::Abs(feet - ladder.GetActorLocation().Z - ladder.GetLadderHeight()) < SameHeight;
}

bool CanClimbFrom(const AQPBuildableLadder& ladder, const AQPCharacterPlayer& body, const FVector& eyes)
{
	constexpr double NearlyStraight = 0.95;
	constexpr double Aside = 25.;
	// Distances from the upper end. The player must not run over the edge in a long frame, and a belt has no room in between.
	constexpr double Nearest = 60., Farthest = 140.;
	const FVector place = ladder.GetActorTransform().InverseTransformPosition(eyes);
	// At the foot, players have to stand in front of the ladder, because there may be a floor above its other side.
	return IsAtTop(ladder, body, eyes)
			   ? FMath::Abs(place.Y) < Aside && FMath::Abs(place.X) > Nearest && FMath::Abs(place.X) < Farthest
			   : place.X > NearlyStraight * place.Size2D();
}

/** Returns the lower end, or the upper one to climb down. */
static FVector GetEnd(const AQPBuildableLadder& ladder, bool isLower)
{
	return ladder.GetActorLocation() + FVector(0, 0, isLower ? 0. : ladder.GetLadderHeight());
}

/** Returns true if a path leads to the end of the ladder from which players climb up or down. */
static bool CanWalkTo(const AQPBuildableLadder& ladder, const AQPCharacterPlayer& body, bool isUp)
{
	bool isFound = false;
	const auto isEnough = [&](const FVector& eyes)
	{
		isFound |= (isUp || IsAtTop(ladder, body, eyes)) && CanClimbFrom(ladder, body, eyes);
		return isFound;
	};
	FindSampleWay(
		body, GetThingBox(ladder), body.GetUseDistance(), isEnough, [](const FVector&) { return true; }, body.GetActorLocation());
	return isFound;
}

/** Returns true if there is a floor at the upper end, on either side of the ladder. */
static bool HasFloorAtTop(const AQPBuildableLadder& ladder, const AQPCharacterPlayer& body)
{
	constexpr double AStep = 100.;
	const FVector toGround(0, 0, SameHeight);
	const FCollisionQueryParams params(TEXT("SampleLadder"), false, &body);
	for (const double side : {AStep, -AStep})
	{
		FHitResult hit;
		const FVector place = GetEnd(ladder, false) + ladder.GetActorForwardVector() * side;
		if (body.GetWorld()->LineTraceSingleByChannel(hit, place + toGround, place - toGround, ECC_Pawn, params))
		{
			return true;
		}
	}
	return false;
}

const AQPBuildableLadder* FindLadder(const AQPCharacterPlayer& body, bool isUp)
{
	constexpr double Farthest = 5000.;
	// Each search for a path takes long if there is none.
	constexpr int32 MostSearches = 3;
	TArray<const AQPBuildableLadder*> ladders;
	const auto getDistance = [&](const AQPBuildableLadder& ladder)
	{ return FVector::Dist(GetEnd(ladder, isUp), body.GetActorLocation()); };
	for (const AQPBuildableLadder* const ladder : TActorRange<AQPBuildableLadder>(body.GetWorld()))
	{
		if (FMath::Abs(GetEnd(*ladder, isUp).Z - GetFeet(body)) < SameHeight && getDistance(*ladder) < Farthest &&
			(!isUp || HasFloorAtTop(*ladder, body)))
		{
			ladders.Add(ladder);
		}
	}
	ladders.Sort([&](const AQPBuildableLadder& a, const AQPBuildableLadder& b) { return getDistance(a) < getDistance(b); });
	ladders.SetNum(FMath::Min(ladders.Num(), MostSearches));
	const AQPBuildableLadder* const* const found =
		ladders.FindByPredicate([&](const AQPBuildableLadder* ladder) { return CanWalkTo(*ladder, body, isUp); });
	return found ? *found : nullptr;
}

FString FindObstacleAtTop(const AQPBuildableLadder& ladder, const AQPCharacterPlayer& body)
{
	constexpr double AFewSteps = 300.;
	// Ignores what the player can step onto.
	const float overStep = body.GetCharacterMovement()->MaxStepHeight / 2;
	const float halfHeight = body.GetDefaultHalfHeight();
	const FVector start = GetEnd(ladder, false) + FVector(0, 0, halfHeight + overStep);
	const FVector way = ((body.GetActorLocation() - start) * FVector(1, 1, 0)).GetClampedToMaxSize(AFewSteps);
	FCollisionQueryParams params(TEXT("SampleLadder"), false, &body);
	params.AddIgnoredActor(&ladder);
	FHitResult hit;
	const bool isBlocked = body.GetWorld()->SweepSingleByChannel(hit, start, start + way, FQuat::Identity, ECC_Pawn,
		FCollisionShape::MakeCapsule(body.GetSimpleCollisionRadius(), halfHeight - overStep), params);
	const AActor* const thing = isBlocked ? FindThing(hit) : nullptr;
	return thing ? GetThingName(*thing) : FString();
}

FString TellClimbing(const AQPBuildableLadder& ladder, bool isUp)
{
	// Includes the few steps to the ladder and onto the floor.
	constexpr float SecondsToWalk = 0.7f;
	constexpr float ClimbSpeed = 500.f;
	const APlayerController* const player = GEngine->GetFirstLocalPlayerController(ladder.GetWorld());
	return FString::Printf(TEXT("\"Press Hold %s %d\""),
		*GetKeyName(player ? player->GetPawn() : nullptr, isUp ? TEXT("MoveForward") : TEXT("MoveBackward")),
		FMath::CeilToInt(ladder.GetLadderHeight() / ClimbSpeed + SecondsToWalk));
}
