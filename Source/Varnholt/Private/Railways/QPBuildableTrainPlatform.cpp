#include "Railways/QPBuildableTrainPlatform.h"

#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrainPlatformConnection.h"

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

// Its track.

int32 AQPBuildableTrainPlatform::GetTrackGraphID() const
{
	return mRailroadTrack ? mRailroadTrack->GetTrackGraphID() : INDEX_NONE;
}

FRailroadTrackPosition AQPBuildableTrainPlatform::GetTrackPosition() const
{
	return mRailroadTrack ? FRailroadTrackPosition(mRailroadTrack, mRailroadTrack->GetLength(), 1)
						  : FRailroadTrackPosition::InvalidTrackPosition;
}
