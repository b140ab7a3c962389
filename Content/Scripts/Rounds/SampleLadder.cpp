#include "SampleLadder.h"

#include "Character/QPCharacterPlayer.h"
#include "Decor/QPBuildableLadder.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/PlayerController.h"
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
	const FVector place = ladder.GetActorTransform().InverseTransformPosition(eyes);
	// At the foot, players have to stand in front of the ladder, because there may be a floor above its other side.
	return IsAtTop(ladder, body, eyes) ? FMath::Abs(place.Y) < Aside : place.X > NearlyStraight * place.Size2D();
}

const AQPBuildableLadder* FindLadder(const AQPCharacterPlayer& body, bool isUp)
{
	const AQPBuildableLadder* nearest = nullptr;
	double distance = 5000.;
	for (const AQPBuildableLadder* const ladder : TActorRange<AQPBuildableLadder>(body.GetWorld()))
	{
		const FVector end = ladder->GetActorLocation() + FVector(0, 0, isUp ? 0. : ladder->GetLadderHeight());
		const double candidate = FVector::Dist(end, body.GetActorLocation());
		if (FMath::Abs(end.Z - GetFeet(body)) < SameHeight && candidate < distance)
		{
			nearest = ladder;
			distance = candidate;
		}
	}
	return nearest;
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
