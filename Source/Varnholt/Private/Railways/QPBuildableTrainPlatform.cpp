#include "Railways/QPBuildableTrainPlatform.h"

#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPBuildableTrainPlatform::AQPBuildableTrainPlatform()
{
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

void AQPBuildableTrainPlatform::PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	using enum ETrainPlatformDockingStatus;
	Super::PreSaveGame_Implementation(saveVersion, gameVersion);
	// What it is in the middle of begins anew after the load; what is moved already shall not be moved again.
	mSavedDockingStatus = mPlatformDockingStatus == ETPDS_IdleWaitForTime ? ETPDS_Complete
						  : mPlatformDockingStatus == ETPDS_None || mPlatformDockingStatus == ETPDS_Complete
							  ? mPlatformDockingStatus
							  : ETPDS_WaitingToStart;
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
		FinishDockingSequence();
	}
}

// Its track.

void AQPBuildableTrainPlatform::AssignRailroadTrack(AQPBuildableRailroadTrack* track)
{
	check(track);
	checkf(mRailroadTrack == nullptr, TEXT("Track was assigned twice."));
	mRailroadTrack = track;
	SetupRailroadTrack();
}

void AQPBuildableTrainPlatform::SetupRailroadTrack()
{
	if (!mRailroadTrack)
	{
		return;
	}
	mRailroadTrack->SetIsOwnedByPlatform(true);
	mRailroadTrack->SetParentBuildableActor(this);
	for (int32 index = 0; index < mPlatformConnections.Num(); ++index)
	{
		mPlatformConnections[index]->SetRailroadTrackConnection(mRailroadTrack->GetConnection(index));
	}
}

int32 AQPBuildableTrainPlatform::GetTrackGraphID() const
{
	return mRailroadTrack ? mRailroadTrack->GetTrackGraphID() : INDEX_NONE;
}

FRailroadTrackPosition AQPBuildableTrainPlatform::GetTrackPosition() const
{
	return mRailroadTrack ? FRailroadTrackPosition(mRailroadTrack, mRailroadTrack->GetLength(), 1)
						  : FRailroadTrackPosition::InvalidTrackPosition;
}

// Its row.

AQPBuildableTrainPlatform* AQPBuildableTrainPlatform::GetConnectedPlatformInDirectionOf(uint8 direction) const
{
	for (const UQPTrainPlatformConnection* const connection : mPlatformConnections)
	{
		if (connection->GetComponentDirection() == direction)
		{
			UQPTrainPlatformConnection* const next = connection->GetConnectedTo();
			return next ? next->GetPlatformOwner() : nullptr;
		}
	}
	UE_LOG(LogRailroad, Warning,
		TEXT("No platform connection found matching the direction of the target for GetConnectedPlatform!"));
	return nullptr;
}

void AQPBuildableTrainPlatform::ReverseConnectionDirections()
{
	for (UQPTrainPlatformConnection* const connection : mPlatformConnections)
	{
		connection->ReverseComponentDirection();
	}
}

// A vehicle beside it.

void AQPBuildableTrainPlatform::NotifyTrainDocked(AQPRailroadVehicle* vehicle, AQPBuildableRailroadStation* station)
{
	if (vehicle && station)
	{
		mDockedRailroadVehicle = vehicle;
		mStationDockingMaster = station;
		mPlatformDockingStatus = ETrainPlatformDockingStatus::ETPDS_WaitingToStart;
		UpdateDockingSequenceNextTick();
		FlushNetDormancy();
	}
}

void AQPBuildableTrainPlatform::UpdateDockingSequenceNextTick()
{
	GetWorldTimerManager().SetTimerForNextTick(this, &AQPBuildableTrainPlatform::UpdateDockingSequence);
}

void AQPBuildableTrainPlatform::UpdateDockingSequence()
{
	FinishDockingSequence();
}

void AQPBuildableTrainPlatform::CancelDockingSequence()
{
	FlushNetDormancy();
	mDockWasCancelled = true;
}

void AQPBuildableTrainPlatform::FinishDockingSequence()
{
	FlushNetDormancy();
	mPlatformDockingStatus = ETrainPlatformDockingStatus::ETPDS_None;
	mDockedRailroadVehicle = nullptr;
	mDockWasCancelled = false;
	if (AQPBuildableRailroadStation* const station = Exchange(mStationDockingMaster, nullptr))
	{
		station->NotifyPlatformDockingComplete(this);
	}
}

bool AQPBuildableTrainPlatform::IsUseable_Implementation() const
{
	return Super::IsUseable_Implementation() && mPlatformDockingStatus == ETrainPlatformDockingStatus::ETPDS_None;
}

// Taking it down.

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

void AQPBuildableTrainPlatform::Dismantle_Implementation()
{
	for (const UQPTrainPlatformConnection* const connection : mPlatformConnections)
	{
		if (UQPTrainPlatformConnection* const neighbour = connection->GetConnectedTo())
		{
			neighbour->DetachFromConnection();
		}
	}
	// The train beside it does not wait for it.
	FinishDockingSequence();
	Super::Dismantle_Implementation();
}
