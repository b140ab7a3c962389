// How a train stops at a station and leaves it.

#include "Railways/QPTrain.h"

void AQPTrain::OnDocked(AQPBuildableRailroadStation* station)
{
	mDockingState = ETrainDockingState::TDS_Docked;
	mDockedAtStation = station;
	mOnDockingStateChanged.Broadcast(mDockingState);
}

void AQPTrain::OnDockingComplete()
{
	mDockingState = ETrainDockingState::TDS_None;
	mDockedAtStation = nullptr;
	mOnDockingStateChanged.Broadcast(mDockingState);
}
