#include "Holograms/Structures/QPStairHologram.h"

#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableStair.h"
#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"

void AQPStairHologram::BeginPlay()
{
	Super::BeginPlay();
	if (const AQPBuildableStair* const stair = GetDefaultBuildable<AQPBuildableStair>())
	{
		mStairDirection = stair->mStairDirection;
		mHeight = stair->mHeight;
	}
}

void AQPStairHologram::AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation)
{
	Super::AdjustForGround(out_adjustedLocation, out_adjustedRotation);
	out_adjustedLocation.Z += mHeight * 0.5;
}

bool AQPStairHologram::TrySnapToActor(const FHitResult& hitResult)
{
	Unsnap();
	AQPBuildableFoundation* const floor = Cast<AQPBuildableFoundation>(hitResult.GetActor());
	if (!IsValid(floor))
	{
		return Super::TrySnapToActor(hitResult);
	}
	mSnappedBuilding = floor;
	SetActorLocationAndRotation(
		floor->GetActorLocation() + FVector(0, 0, (mHeight + floor->mHeight) * 0.5), TurnWithPlayer(floor->GetActorRotation()));
	return true;
}

bool AQPStairHologram::IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const
{
	const AQPBuildableStair* const other = Cast<AQPBuildableStair>(actor);
	return other && other->mStairDirection == mStairDirection &&
		   (GetActorForwardVector() | other->GetActorForwardVector()) > 0.99 &&
		   Super::IsHologramIdenticalToActor(actor, hologramLocationOffset);
}

void AQPStairHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (!mSnappedBuilding)
	{
		AddConstructDisqualifier(UQPCDMustSnap::StaticClass());
	}
}
