#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Framework/QPUnits.h"
#include "Railways/QPRailroadVehicle.h"
#include "Vehicles/QPWheeledVehicle.h"

// A train moves by about a meter per frame, and nothing stops it. If it simply collided with an object, the object would soon be deep
// inside the train, and could come out anywhere, also below the ground. So the train pushes objects off the rails before it reaches them.

/** Returns true for a character who stands on a train, not on the rails. */
static bool IsRiding(const AActor& actor)
{
	const AQPCharacterBase* const character = Cast<AQPCharacterBase>(&actor);
	const UPrimitiveComponent* const floor = character ? character->GetMovementBase() : nullptr;
	return IsValid(floor) && floor->GetOwner() && floor->GetOwner()->IsA<AQPRailroadVehicle>();
}

void AQPRailroadVehicle::PushAside(const FVector& velocity, float dt)
{
	constexpr double FramesAhead = 3;
	constexpr double Longest = 1. / 15;
	constexpr double NoseLength = 300;
	// Makes the search box smaller than the vehicle, to spare characters beside the rails or on the roof.
	constexpr double Margin = 20;
	constexpr double ShareAside = 0.4;
	constexpr double SlowestAside = 150;
	constexpr double FastestAside = 800;
	constexpr double TurnsPerSecond = 6;
	const FBox body = mMesh->CalcBounds(FTransform::Identity).GetBox();
	const double speed = velocity.Size();
	const FVector way = velocity.GetSafeNormal();
	const bool isForwards = (way | GetActorForwardVector()) > 0;
	const double nose = isForwards ? body.Max.X : -body.Min.X;
	// Looks ahead at least as far as the train moves in this frame.
	const double ahead = speed * FMath::Max(FMath::Min(FramesAhead * dt, Longest), double(dt));
	const FVector extent((NoseLength + ahead) / 2, body.GetExtent().Y - Margin, body.GetExtent().Z - Margin);
	const FVector middle = GetActorLocation() + way * (nose - NoseLength + extent.X) + GetActorUpVector() * body.GetCenter().Z;

	FCollisionObjectQueryParams types;
	types.AddObjectTypesToQuery(ECC_Pawn);
	types.AddObjectTypesToQuery(ECC_Vehicle);
	types.AddObjectTypesToQuery(ECC_PhysicsBody);
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByObjectType(overlaps, middle, GetActorQuat(), types, FCollisionShape::MakeBox(extent),
		FCollisionQueryParams(TEXT("RunOver"), false, this));
	TArray<AActor*, TInlineAllocator<4>> met;
	for (const FOverlapResult& overlap : overlaps)
	{
		AActor* const actor = overlap.GetActor();
		if (!IsValid(actor) || met.Contains(actor) || IsRiding(*actor))
		{
			continue;
		}
		met.Add(actor);
		const FVector side =
			GetActorRightVector() * (((actor->GetActorLocation() - middle) | GetActorRightVector()) < 0 ? -1 : 1);
		const FVector aside = side * FMath::Clamp(speed * ShareAside, SlowestAside, FastestAside);
		USkeletalMeshComponent* thrown = nullptr;
		if (AQPCharacterBase* const character = HasAuthority() ? Cast<AQPCharacterBase>(actor) : nullptr)
		{
			RunOver(*character, (way + side).GetSafeNormal(), character->GetActorLocation(), velocity,
				float(FUnits::CmSToKmH(speed)));
			thrown = character->IsRagdolled() ? character->GetMesh3P() : nullptr;
		}
		else if (const AQPWheeledVehicle* const vehicle = Cast<AQPWheeledVehicle>(actor))
		{
			thrown = vehicle->IsMovedHere() && !vehicle->IsSimulated() ? vehicle->GetMesh() : nullptr;
		}
		if (thrown)
		{
			const double fall = thrown->GetPhysicsLinearVelocity().Z;
			thrown->SetPhysicsLinearVelocity(FVector(velocity.X + aside.X, velocity.Y + aside.Y, FMath::Max(fall, velocity.Z)));
			// Turns trucks parallel to the track, so that they roll along instead of tipping over.
			double turn = FRotator::NormalizeAxis(way.Rotation().Yaw - thrown->GetComponentRotation().Yaw);
			turn -= FMath::Abs(turn) > 90 ? FMath::Sign(turn) * 180 : 0;
			thrown->SetPhysicsAngularVelocityInDegrees(FVector(0, 0, turn * TurnsPerSecond));
		}
	}
}
