#include "Railways/QPRailroadVehicle.h"

#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPTrain.h"

void AQPRailroadVehicle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPRailroadVehicle, mTrain);
	DOREPLIFETIME(AQPRailroadVehicle, mCoupledVehicleFront);
	DOREPLIFETIME(AQPRailroadVehicle, mCoupledVehicleBack);
	DOREPLIFETIME(AQPRailroadVehicle, mIsOrientationReversed);
	DOREPLIFETIME_CONDITION(AQPRailroadVehicle, mTrackPosition, COND_InitialOnly);
	DOREPLIFETIME(AQPRailroadVehicle, mIsDerailed);
}

void AQPRailroadVehicle::BeginPlay()
{
	Super::BeginPlay();
	// So whoever stands on it moves after the railway.
	AddTickPrerequisiteActor(AQPRailroadSubsystem::Get(GetWorld()));
	if (mTrackPosition.IsValid())
	{
		mTrackPosition.Track->OnVehicleEntered(this);
	}
}

void AQPRailroadVehicle::OnRep_TrackPosition()
{
	if (HasActorBegunPlay() && mTrackPosition.IsValid())
	{
		mTrackPosition.Track->OnVehicleEntered(this);
	}
}

void AQPRailroadVehicle::Destroyed()
{
	if (mTrackPosition.IsValid())
	{
		mTrackPosition.Track->OnVehicleExited(this);
	}
	Super::Destroyed();
}

// Its train.

bool AQPRailroadVehicle::IsDocked() const
{
	return mTrain && mTrain->IsDocked();
}

// Its neighbours.

void AQPRailroadVehicle::CoupleVehicleAt(AQPRailroadVehicle* vehicle, ERailroadVehicleCoupler coupler)
{
	check(vehicle);
	(coupler == ERailroadVehicleCoupler::RVC_FRONT ? mCoupledVehicleFront : mCoupledVehicleBack) = vehicle;
}

void AQPRailroadVehicle::DecoupleVehicleAt(ERailroadVehicleCoupler coupler)
{
	(coupler == ERailroadVehicleCoupler::RVC_FRONT ? mCoupledVehicleFront : mCoupledVehicleBack) = nullptr;
}

// Its place.

void AQPRailroadVehicle::SetTrackPosition(const FRailroadTrackPosition& position)
{
	if (HasActorBegunPlay() && position.Track != mTrackPosition.Track)
	{
		if (position.IsValid())
		{
			position.Track->OnVehicleEntered(this);
		}
		if (mTrackPosition.IsValid())
		{
			mTrackPosition.Track->OnVehicleExited(this);
		}
	}
	mTrackPosition = position;
}

int32 AQPRailroadVehicle::GetTrackGraphID() const
{
	return mTrackPosition.IsValid() ? mTrackPosition.Track->GetTrackGraphID() : INDEX_NONE;
}
