#include "Holograms/Structures/QPJumpPadHologram.h"

#include "Decor/QPBuildableJumppad.h"
#include "Engine/World.h"

AQPJumpPadHologram::AQPJumpPadHologram()
{
	PrimaryActorTick.bCanEverTick = true;
}

void AQPJumpPadHologram::BeginPlay()
{
	Super::BeginPlay();
	mSearchDone.BindUObject(this, &AQPJumpPadHologram::OnTraceCompleted);
}

void AQPJumpPadHologram::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	for (AQPBuildableJumppad* const pad : mNearbyJumpPads)
	{
		if (IsValid(pad))
		{
			pad->SetTrajectoryVisibility(false);
		}
	}
	mNearbyJumpPads.Empty();
}

void AQPJumpPadHologram::Tick(float dt)
{
	Super::Tick(dt);
	if (IsLocalHologram())
	{
		DisplayNearbyJumpPadTrajectories();
	}
}

void AQPJumpPadHologram::DisplayNearbyJumpPadTrajectories()
{
	mNearbyJumpPads.RemoveAll(
		[this](AQPBuildableJumppad* pad)
		{
			const bool isGone = !IsValid(pad);
			const bool isFar = !isGone && FVector::DistSquared(pad->GetActorLocation(), GetActorLocation()) >
											  FMath::Square(double(mTrajectorySearchRadius));
			if (isFar)
			{
				pad->SetTrajectoryVisibility(false);
			}
			return isGone || isFar;
		});
	if (!GetWorld()->IsTraceHandleValid(mSearch, true))
	{
		mSearch = GetWorld()->AsyncOverlapByChannel(GetActorLocation(), FQuat::Identity, ECC_WorldDynamic,
			FCollisionShape::MakeSphere(mTrajectorySearchRadius), FCollisionQueryParams::DefaultQueryParam,
			FCollisionResponseParams::DefaultResponseParam, &mSearchDone);
	}
}

void AQPJumpPadHologram::OnTraceCompleted(const FTraceHandle& handle, FOverlapDatum& found)
{
	for (const FOverlapResult& overlap : found.OutOverlaps)
	{
		AQPBuildableJumppad* const pad = Cast<AQPBuildableJumppad>(overlap.GetActor());
		if (IsValid(pad) && !mNearbyJumpPads.Contains(pad))
		{
			pad->SetTrajectoryVisibility(true);
			mNearbyJumpPads.Add(pad);
		}
	}
}
