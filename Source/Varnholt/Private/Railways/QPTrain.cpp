#include "Railways/QPTrain.h"

#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPTrainReplicationActor.h"

void AQPTrain::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTrain, mTrainName);
	DOREPLIFETIME(AQPTrain, mClientTrainData);
	DOREPLIFETIME(AQPTrain, mTrackGraphID);
	DOREPLIFETIME(AQPTrain, mMultipleUnitMaster);
	DOREPLIFETIME(AQPTrain, mIsSelfDrivingEnabled);
	DOREPLIFETIME(AQPTrain, mSelfDrivingError);
	DOREPLIFETIME(AQPTrain, TimeTable);
	DOREPLIFETIME(AQPTrain, mTrainStatus);
	DOREPLIFETIME(AQPTrain, mDockingState);
	DOREPLIFETIME(AQPTrain, mIsDerailed);
	DOREPLIFETIME(AQPTrain, mDockedAtStation);
	DOREPLIFETIME(AQPTrain, mTrainReplicationActor);
}
