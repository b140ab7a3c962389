#include "Holograms/Logistics/QPRailroadSignalHologram.h"

#include "Engine/HitResult.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "VarnholtLog.h"

void AQPRailroadSignalHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPRailroadSignalHologram, mSnappedConnection);
	DOREPLIFETIME(AQPRailroadSignalHologram, mSnappedRailroadTrack);
	DOREPLIFETIME(AQPRailroadSignalHologram, mUpgradeTarget);
}

void AQPRailroadSignalHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildableRailroadTrack::StaticClass());
	AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld());
	if (railways && IsLocalHologram())
	{
		railways->EnableBlockVisualization(this);
	}
}

void AQPRailroadSignalHologram::EndPlay(const EEndPlayReason::Type reason)
{
	// Always disables the visualization. IsLocalHologram cannot be checked here, because it returns false if the player has died.
	if (AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld()))
	{
		railways->DisableBlockVisualization(this);
	}
	Super::EndPlay(reason);
}

// Replacing signals and snapping to tracks

bool AQPRailroadSignalHologram::CanTakePlaceOf(const AActor* signal) const
{
	return IsValid(signal) && signal->IsA<AQPBuildableRailroadSignal>() && signal->GetClass() != mBuildClass;
}

bool AQPRailroadSignalHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return CanTakePlaceOf(hitResult.GetActor()) || Super::IsValidHitResult(hitResult);
}

void AQPRailroadSignalHologram::PreHologramPlacement(const FHitResult& hitResult)
{
	Super::PreHologramPlacement(hitResult);
	if (IsHologramLocked())
	{
		// Another player may have dismantled or split the track since the preview was locked.
		FindPlaceAgain();
		return;
	}
	mUpgradeTarget = nullptr;
	mSnappedConnection = nullptr;
	mSnappedRailroadTrack = nullptr;
	mSignalTrackOffset = 0;
}

AActor* AQPRailroadSignalHologram::GetUpgradedActor() const
{
	return mUpgradeTarget;
}

bool AQPRailroadSignalHologram::TryUpgrade(const FHitResult& hitResult)
{
	if (!CanTakePlaceOf(hitResult.GetActor()))
	{
		return false;
	}
	mUpgradeTarget = CastChecked<AQPBuildableRailroadSignal>(hitResult.GetActor());
	TakePlaceOfSignal();
	return true;
}

void AQPRailroadSignalHologram::TakePlaceOfSignal()
{
	SetActorTransform(mUpgradeTarget->GetActorTransform());
	const TArray<UQPRailroadTrackConnectionComponent*> guarded = mUpgradeTarget->GetGuardedConnections();
	mSnappedConnection = guarded.IsEmpty() ? nullptr : guarded[0];
}

bool AQPRailroadSignalHologram::TrySnapToActor(const FHitResult& hitResult)
{
	AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(hitResult.GetActor());
	if (!IsValid(track))
	{
		return Super::TrySnapToActor(hitResult);
	}
	const float distance = track->FindTrackPositionClosestToWorldLocation(hitResult.Location).Offset;
	const float rest = track->GetLength() - distance;
	const float margin = track->GetMeshLength();
	// Snaps to the nearer end of the track if the track cannot be split at this location.
	if (distance < margin || rest < margin || track->GetIsOwnedByPlatform())
	{
		mSnappedConnection = track->GetConnection(distance >= rest ? 1 : 0);
		SetActorLocationAndRotation(mSnappedConnection->GetComponentLocation(), mSnappedConnection->GetComponentRotation());
		return true;
	}
	constexpr float Metre = 100;
	mSnappedRailroadTrack = track;
	mSignalTrackOffset = mSnapToGuideLines ? FMath::GridSnap(distance, Metre) : distance;
	FVector location;
	FVector direction;
	track->GetWorldLocationAndDirectionAtDistance(mSignalTrackOffset, location, direction);
	SetActorLocationAndRotation(location, (mIsSignalFlipped ? -direction : direction).Rotation());
	return true;
}

void AQPRailroadSignalHologram::ScrollRotate(int32 delta, int32 step)
{
	if (IsValid(mSnappedRailroadTrack.Get()))
	{
		mIsSignalFlipped = !mIsSignalFlipped;
	}
	else
	{
		Super::ScrollRotate(delta, step);
	}
}

void AQPRailroadSignalHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	if (CanTakePlaceOf(mUpgradeTarget))
	{
		mSnappedRailroadTrack = nullptr;
		TakePlaceOfSignal();
	}
	else
	{
		mUpgradeTarget = nullptr;
		FindPlaceAgain();
	}
}

void AQPRailroadSignalHologram::FindPlaceAgain()
{
	constexpr double Tolerance = 10;
	if (!IsPartnerAt(mSnappedConnection, GetActorLocation(), Tolerance))
	{
		mSnappedConnection = nullptr;
	}
	AQPBuildableRailroadTrack* const track = mSnappedRailroadTrack;
	if (mSnappedConnection || !IQPDismantleInterface::IsStillThere(track) || track->GetIsOwnedByPlatform())
	{
		mSnappedRailroadTrack = nullptr;
		return;
	}
	mSignalTrackOffset = track->FindTrackPositionClosestToWorldLocation(GetActorLocation()).Offset;
	FVector location;
	FVector direction;
	track->GetWorldLocationAndDirectionAtDistance(mSignalTrackOffset, location, direction);
	mIsSignalFlipped = (GetActorForwardVector() | direction) < 0;
	if (FVector::Dist(location, GetActorLocation()) > Tolerance)
	{
		mSnappedRailroadTrack = nullptr;
	}
}

// Placement checks

/** Returns true if this track end already has a signal that applies to trains leaving the track here. */
static bool HasSignal(const UQPRailroadTrackConnectionComponent& end)
{
	if (end.GetOwner()->HasAuthority())
	{
		return end.GetFacingSignal() != nullptr;
	}
	// Clients know only the locations of signals, not the track connections to which the signals belong.
	constexpr float Reach = 100;
	for (const AQPBuildable* const building : FindBuildingsAround(end.GetWorld(), end.GetComponentLocation(), 3 * Reach))
	{
		const AQPBuildableRailroadSignal* const signal = Cast<AQPBuildableRailroadSignal>(building);
		if (IQPDismantleInterface::IsStillThere(signal) &&
			FVector::Dist(signal->GetActorLocation(), end.GetComponentLocation()) < Reach &&
			(signal->GetActorForwardVector() | end.GetForwardVector()) > 0)
		{
			return true;
		}
	}
	return false;
}

void AQPRailroadSignalHologram::CheckValidPlacement()
{
	constexpr float Tolerance = 1;
	if (mUpgradeTarget)
	{
		return;
	}
	const UQPRailroadTrackConnectionComponent* const connection = mSnappedConnection;
	const AQPBuildableRailroadTrack* const track = mSnappedRailroadTrack;
	if (!connection && !track)
	{
		AddConstructDisqualifier(UQPCDMustHaveRailRoadTrack::StaticClass());
	}
	if (connection && HasSignal(*connection))
	{
		AddConstructDisqualifier(UQPCDSignalAlreadyPlaced::StaticClass());
	}
	if (connection && !connection->IsConnected())
	{
		AddConstructDisqualifier(UQPCDSignalCannotBePlaceAtTheEndOfATrack::StaticClass());
	}
	// Both pieces of the split track need at least the length of one mesh.
	if (track && FMath::Min(mSignalTrackOffset, track->GetLength() - mSignalTrackOffset) < track->GetMeshLength() - Tolerance)
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

void AQPRailroadSignalHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	AQPBuildableRailroadSignal* const signal = CastChecked<AQPBuildableRailroadSignal>(inBuildable);
	UQPRailroadTrackConnectionComponent* guarded = mSnappedConnection;
	if (!guarded && IsValid(mSnappedRailroadTrack.Get()))
	{
		const TArray<AQPBuildableRailroadTrack*> parts =
			AQPBuildableRailroadTrack::Split(mSnappedRailroadTrack, mSignalTrackOffset, true);
		guarded = parts.Num() != 2 ? nullptr : mIsSignalFlipped ? parts[1]->GetConnection(0) : parts[0]->GetConnection(1);
	}
	if (mUpgradeTarget)
	{
		// If the guarded track was dismantled, the new signal finds a new track there only through the tracks behind it.
		for (UQPRailroadTrackConnectionComponent* const observed : mUpgradeTarget->GetObservedConnections())
		{
			// Null if the tracks on both sides were dismantled.
			if (IsValid(observed))
			{
				signal->AddObservedConnection(observed);
			}
		}
	}
	if (IsValid(guarded))
	{
		signal->AddGuardedConnection(guarded);
	}
	else if (!mUpgradeTarget)
	{
		UE_LOG(LogRailroad, Warning, TEXT("%s: %s has no track to guard."), *GetName(), *signal->GetName());
	}
}
