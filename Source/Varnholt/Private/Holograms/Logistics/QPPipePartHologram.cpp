#include "Holograms/Logistics/QPPipePartHologram.h"

#include "Buildables/QPBuildable.h"
#include "Engine/HitResult.h"
#include "Holograms/ConnectionQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Math/RotationMatrix.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponentBase.h"

void AQPPipePartHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPipePartHologram, mSnappedConnectionComponent);
}

void AQPPipePartHologram::BeginPlay()
{
	Super::BeginPlay();
	mSnapConnection = FindComponentByClass<UQPPipeConnectionComponentBase>();
}

UQPPipeConnectionComponentBase* AQPPipePartHologram::FindEnd(const FHitResult& hitResult) const
{
	constexpr float SnapRadius = 300.f;
	return UQPPipeConnectionComponentBase::FindCompatibleOverlappingConnection(
		mSnapConnection, hitResult.Location, hitResult.GetActor(), SnapRadius);
}

bool AQPPipePartHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return FindEnd(hitResult) || Super::IsValidHitResult(hitResult);
}

void AQPPipePartHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	mSnappedConnectionComponent = FindEnd(hitResult);
	if (mSnappedConnectionComponent)
	{
		SnapToConnection(mSnappedConnectionComponent, hitResult.Location);
	}
	else
	{
		Super::SetHologramLocationAndRotation(hitResult);
	}
}

void AQPPipePartHologram::SnapToConnection(const UQPPipeConnectionComponentBase* connection, const FVector& aim)
{
	const FVector location = connection->GetConnectorLocation();
	FVector direction = -connection->GetConnectorNormal();
	if (connection->GetPipeConnectionType() == EPipeConnectionType::PCT_SNAP_ONLY && ((aim - location) | direction) > 0)
	{
		direction = -direction;
	}
	const FTransform own = mSnapConnection->GetComponentTransform().GetRelativeTransform(GetActorTransform());
	SetActorTransform(own.Inverse() * FTransform(FRotationMatrix::MakeFromX(direction).ToQuat(), location));
}

bool AQPPipePartHologram::CanNudgeHologram() const
{
	return !IsValid(mSnappedConnectionComponent.Get()) && Super::CanNudgeHologram();
}

void AQPPipePartHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	Super::GetIgnoredClearanceActors(ignoredActors);
	AActor* const joined = mSnappedConnectionComponent ? mSnappedConnectionComponent->GetOwner() : nullptr;
	if (joined && !IsHologramIdenticalToActor(joined, FVector::ZeroVector))
	{
		ignoredActors.AddUnique(joined);
	}
}

void AQPPipePartHologram::CheckValidPlacement()
{
	const bool isFree = SnapToNewLine(mSnapConnection, mSnappedConnectionComponent);
	Super::CheckValidPlacement();
	if (mSnappedConnectionComponent &&
		(!isFree || !IsPartnerAt(mSnappedConnectionComponent, mSnapConnection->GetComponentLocation()) ||
			!mSnapConnection->CanSnapTo(mSnappedConnectionComponent) || mSnappedConnectionComponent->IsConnected()))
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

void AQPPipePartHologram::CheckValidFloor()
{
	if (!mSnappedConnectionComponent)
	{
		Super::CheckValidFloor();
	}
}

void AQPPipePartHologram::ConfigureComponents(AQPBuildable* inBuildable) const
{
	Super::ConfigureComponents(inBuildable);
	UQPPipeConnectionComponentBase* const connection = inBuildable->FindComponentByClass<UQPPipeConnectionComponentBase>();
	if (connection && mSnappedConnectionComponent && !mSnappedConnectionComponent->IsConnected() &&
		mSnappedConnectionComponent->GetPipeConnectionType() != EPipeConnectionType::PCT_SNAP_ONLY)
	{
		connection->SetConnection(mSnappedConnectionComponent);
	}
}
