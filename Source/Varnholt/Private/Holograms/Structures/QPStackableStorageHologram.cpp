#include "Holograms/Structures/QPStackableStorageHologram.h"

#include "Buildables/QPFactoryLegsComponent.h"
#include "Engine/HitResult.h"
#include "Storage/QPBuildableStorage.h"

static bool IsStackable(float stackingHeight)
{
	return stackingHeight > UE_KINDA_SMALL_NUMBER;
}

void AQPStackableStorageHologram::BeginPlay()
{
	Super::BeginPlay();
	if (const AQPBuildableStorage* const storage = GetDefaultBuildable<AQPBuildableStorage>())
	{
		mStackingHeight = storage->mStackingHeight;
	}
}

bool AQPStackableStorageHologram::CanStack() const
{
	return IsStackable(mStackingHeight);
}

AQPBuildableStorage* AQPStackableStorageHologram::FindStackBelow(const FHitResult& hitResult) const
{
	AQPBuildableStorage* const storage = Cast<AQPBuildableStorage>(hitResult.GetActor());
	return IsValid(storage) && CanStack() && IsStackable(storage->mStackingHeight) ? storage : nullptr;
}

bool AQPStackableStorageHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	const AActor* const actor = hitResult.GetActor();
	return IsValid(actor) && actor->IsA<AQPBuildableStorage>() ? FindStackBelow(hitResult) != nullptr
															   : Super::IsValidHitResult(hitResult);
}

bool AQPStackableStorageHologram::IsStacked() const
{
	return mSnappedBuilding && mSnappedBuilding->IsA<AQPBuildableStorage>();
}

int32 AQPStackableStorageHologram::GetRotationStep() const
{
	return IsStacked() ? 180 : Super::GetRotationStep();
}

bool AQPStackableStorageHologram::TrySnapToActor(const FHitResult& hitResult)
{
	// Once snapped, the preview stays snapped until the player aims this much below the snapping height, in cm.
	constexpr float Hold = 80.f;
	constexpr float LeastShare = 0.65f;

	AQPBuildableStorage* const below = FindStackBelow(hitResult);
	const float height = below ? float(hitResult.Location.Z - below->GetActorLocation().Z) : 0.f;
	const float held = below && mSnappedBuilding == below ? Hold : 0.f;
	if (!below || height + held <= below->mStackingHeight * LeastShare)
	{
		mSnappedBuilding = nullptr;
		mUseBuildClearanceOverlapSnapp = true;
		return false;
	}
	Unsnap();
	mSnappedBuilding = below;
	mUseBuildClearanceOverlapSnapp = false;
	SetActorLocationAndRotation(below->GetActorLocation() + FVector(0, 0, below->mStackingHeight),
		FRotator(0, ApplyScrollRotationTo(float(below->GetActorRotation().Yaw)), 0));
	if (mLegs)
	{
		mLegs->ClearFeetOffsets();
	}
	return true;
}
