#include "Railways/QPBuildableTrainPlatform.h"

#include "Holograms/Logistics/QPTrainPlatformHologram.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPBuildableTrainPlatform::AQPBuildableTrainPlatform()
{
	mHologramClass = AQPTrainPlatformHologram::StaticClass();
	mShouldShowAttachmentPointVisuals = true;
	mHasInventoryPotential = false;
	const TCHAR* const names[] = {TEXT("PlatformConnection0"), TEXT("PlatformConnection1")};
	TObjectPtr<UQPTrainPlatformConnection>* const members[] = {&mPlatformConnection0, &mPlatformConnection1};
	for (int32 index = 0; index < 2; ++index)
	{
		UQPTrainPlatformConnection* const connection = CreateDefaultSubobject<UQPTrainPlatformConnection>(names[index]);
		connection->SetupAttachment(RootComponent);
		connection->SetMobility(EComponentMobility::Static);
		*members[index] = connection;
		mPlatformConnections.Add(connection);
	}
}

void AQPBuildableTrainPlatform::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableTrainPlatform, mRailroadTrack);
	DOREPLIFETIME(AQPBuildableTrainPlatform, mDockedRailroadVehicle);
	DOREPLIFETIME(AQPBuildableTrainPlatform, mPlatformDockingStatus);
	DOREPLIFETIME(AQPBuildableTrainPlatform, mDockWasCancelled);
}

void AQPBuildableTrainPlatform::BeginPlay()
{
	Super::BeginPlay();
	SetupRailroadTrack();
}

void AQPBuildableTrainPlatform::Destroyed()
{
	if (HasAuthority() && mStationDockingMaster)
	{
		AQPBuildableTrainPlatform::FinishDockingSequence();
	}
	Super::Destroyed();
}

// Track of the platform

int32 AQPBuildableTrainPlatform::GetTrackGraphID() const
{
	return mRailroadTrack ? mRailroadTrack->GetTrackGraphID() : INDEX_NONE;
}

FRailroadTrackPosition AQPBuildableTrainPlatform::GetTrackPosition() const
{
	return mRailroadTrack ? FRailroadTrackPosition(mRailroadTrack, mRailroadTrack->GetLength(), 1)
						  : FRailroadTrackPosition::InvalidTrackPosition;
}

void AQPBuildableTrainPlatform::AssignRailroadTrack(AQPBuildableRailroadTrack* track)
{
	check(track);
	checkf(mRailroadTrack == nullptr, TEXT("Track was assigned twice."));
	mRailroadTrack = track;
	SetupRailroadTrack();
}

void AQPBuildableTrainPlatform::SetupRailroadTrack()
{
	if (mRailroadTrack)
	{
		mRailroadTrack->SetIsOwnedByPlatform(true);
		mRailroadTrack->SetParentBuildableActor(this);
		mPlatformConnection0->SetRailroadTrackConnection(mRailroadTrack->GetConnection(0));
		mPlatformConnection1->SetRailroadTrackConnection(mRailroadTrack->GetConnection(1));
	}
}

// Row of platforms

AQPBuildableTrainPlatform* AQPBuildableTrainPlatform::GetConnectedPlatformInDirectionOf(uint8 direction) const
{
	const TObjectPtr<UQPTrainPlatformConnection>* const connection = mPlatformConnections.FindByPredicate(
		[direction](const UQPTrainPlatformConnection* candidate) { return candidate->GetComponentDirection() == direction; });
	if (!connection)
	{
		UE_LOG(LogRailroad, Warning,
			TEXT("No platform connection found matching the direction of the target for GetConnectedPlatform!"));
		return nullptr;
	}
	UQPTrainPlatformConnection* const neighbour = (*connection)->GetConnectedTo();
	return neighbour ? neighbour->GetPlatformOwner() : nullptr;
}

void AQPBuildableTrainPlatform::ReverseConnectionDirections()
{
	for (UQPTrainPlatformConnection* const connection : mPlatformConnections)
	{
		connection->ReverseComponentDirection();
	}
}

// Docking

void AQPBuildableTrainPlatform::NotifyTrainDocked(AQPRailroadVehicle* vehicle, AQPBuildableRailroadStation* station)
{
	if (vehicle && station)
	{
		mDockedRailroadVehicle = vehicle;
		mStationDockingMaster = station;
		SetDockingStatus(ETrainPlatformDockingStatus::ETPDS_WaitingToStart);
		UpdateDockingSequenceNextTick();
	}
}

void AQPBuildableTrainPlatform::SetDockingStatus(ETrainPlatformDockingStatus status)
{
	if (status != mPlatformDockingStatus)
	{
		mPlatformDockingStatus = status;
		MarkChanged(mPlatformDockingStatus);
	}
}

void AQPBuildableTrainPlatform::UpdateDockingSequenceNextTick()
{
	GetWorldTimerManager().ClearTimer(mIdleUpdateTimerHandle);
	mIdleUpdateTimerHandle = GetWorldTimerManager().SetTimerForNextTick(this, &AQPBuildableTrainPlatform::UpdateDockingSequence);
}

void AQPBuildableTrainPlatform::UpdateDockingSequence()
{
	// This base class transfers nothing, so the docking is finished immediately.
	SetDockingStatus(ETrainPlatformDockingStatus::ETPDS_None);
	FinishDockingSequence();
}

void AQPBuildableTrainPlatform::FinishDockingSequence()
{
	mDockedRailroadVehicle = nullptr;
	mDockWasCancelled = false;
	if (AQPBuildableRailroadStation* const station = Exchange(mStationDockingMaster, nullptr))
	{
		station->NotifyPlatformDockingComplete(this);
	}
}

void AQPBuildableTrainPlatform::PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PreSaveGame_Implementation(saveVersion, gameVersion);
	switch (mPlatformDockingStatus)
	{
	case ETrainPlatformDockingStatus::ETPDS_Loading:
	case ETrainPlatformDockingStatus::ETPDS_Unloading:
	case ETrainPlatformDockingStatus::ETPDS_WaitingForTransfer:
	case ETrainPlatformDockingStatus::ETPDS_WaitForTransferCondition:
		mSavedDockingStatus = ETrainPlatformDockingStatus::ETPDS_WaitingToStart;
		return;
	case ETrainPlatformDockingStatus::ETPDS_IdleWaitForTime:
		// The transfer is already complete.
		mSavedDockingStatus = ETrainPlatformDockingStatus::ETPDS_Complete;
		return;
	default:
		mSavedDockingStatus = mPlatformDockingStatus;
	}
}

void AQPBuildableTrainPlatform::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	mPlatformDockingStatus = mSavedDockingStatus;
	if (mPlatformDockingStatus != ETrainPlatformDockingStatus::ETPDS_None && mDockedRailroadVehicle && mStationDockingMaster)
	{
		UpdateDockingSequenceNextTick();
	}
	else
	{
		mPlatformDockingStatus = ETrainPlatformDockingStatus::ETPDS_None;
		FinishDockingSequence();
	}
}

// Dismantling

bool AQPBuildableTrainPlatform::CanDismantle_Implementation() const
{
	return Super::CanDismantle_Implementation() && !(mRailroadTrack && mRailroadTrack->IsOccupied());
}

void AQPBuildableTrainPlatform::GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const
{
	Super::GetChildDismantleActors_Implementation(out_childDismantleActors);
	if (mRailroadTrack)
	{
		out_childDismantleActors.Add(mRailroadTrack);
	}
}

void AQPBuildableTrainPlatform::GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const
{
	Super::GetDismantleDependencies_Implementation(out_dismantleDependencies);
	if (mRailroadTrack)
	{
		out_dismantleDependencies.Append(mRailroadTrack->GetVehicles());
	}
}

void AQPBuildableTrainPlatform::Dismantle_Implementation()
{
	for (const UQPTrainPlatformConnection* const connection : mPlatformConnections)
	{
		if (UQPTrainPlatformConnection* const neighbour = connection->GetConnectedTo())
		{
			neighbour->DetachFromConnection();
		}
	}
	Super::Dismantle_Implementation();
}

bool AQPBuildableTrainPlatform::IsUseable_Implementation() const
{
	return Super::IsUseable_Implementation() && mPlatformDockingStatus == ETrainPlatformDockingStatus::ETPDS_None;
}
