#include "Railways/QPTrainReplicationActor.h"

#include "Net/Replication.h"
#include "Railways/QPRailroadVehicle.h"

void AQPTrainReplicationActor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTrainReplicationActor, mVehicles);
	DOREPLIFETIME(AQPTrainReplicationActor, mLastServerSimulationState);
}

bool FTrainReplicatedSimulationData::NetSerialize(FArchive& archive, UPackageMap*, bool& out_success)
{
	UObject* vehicle = FirstVehicle;
	archive << vehicle;
	if (archive.IsLoading())
	{
		FirstVehicle = Cast<AQPRailroadVehicle>(vehicle);
	}
	FirstVehiclePosition.Serialize(archive);
	archive << Velocity;
	out_success = true;
	return true;
}
