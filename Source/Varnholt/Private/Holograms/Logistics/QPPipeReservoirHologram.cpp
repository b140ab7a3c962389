#include "Holograms/Logistics/QPPipeReservoirHologram.h"

#include "Buildables/QPFactoryLegsComponent.h"
#include "Engine/HitResult.h"
#include "Pipes/QPBuildablePipeReservoir.h"

static bool IsStackable(const AQPBuildablePipeReservoir* tank)
{
	return IsValid(tank) && tank->GetStackingHeight() > UE_KINDA_SMALL_NUMBER;
}

bool AQPPipeReservoirHologram::CanStack() const
{
	return IsStackable(GetDefaultBuildable<AQPBuildablePipeReservoir>());
}

AQPBuildablePipeReservoir* AQPPipeReservoirHologram::FindTankBelow(const FHitResult& hitResult) const
{
	AQPBuildablePipeReservoir* const tank = Cast<AQPBuildablePipeReservoir>(hitResult.GetActor());
	return IsStackable(tank) && CanStack() ? tank : nullptr;
}

bool AQPPipeReservoirHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	const AActor* const actor = hitResult.GetActor();
	return IsValid(actor) && actor->IsA<AQPBuildablePipeReservoir>() ? FindTankBelow(hitResult) != nullptr
																	 : Super::IsValidHitResult(hitResult);
}

bool AQPPipeReservoirHologram::StandsOnLegs() const
{
	return Super::StandsOnLegs() && !Cast<AQPBuildablePipeReservoir>(mSnappedBuilding.Get());
}

bool AQPPipeReservoirHologram::TrySnapToActor(const FHitResult& hitResult)
{
	AQPBuildablePipeReservoir* const below = FindTankBelow(hitResult);
	if (!below)
	{
		return false;
	}
	SetActorLocationAndRotation(below->GetActorLocation() + FVector(0, 0, below->GetStackingHeight()),
		FRotator(0, ApplyScrollRotationTo(float(below->GetActorRotation().Yaw)), 0));
	if (mLegs)
	{
		mLegs->ClearFeetOffsets();
	}
	mSnappedBuilding = below;
	return true;
}
