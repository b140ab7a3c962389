#include "Railways/QPTrainPlatformConnection.h"

#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"

void UQPTrainPlatformConnection::AttachToConnection(UQPTrainPlatformConnection* connection)
{
	if (connection)
	{
		mConnectedTo = connection;
		mComponentDirection = connection->mComponentDirection ^ 1;
	}
}

bool UQPTrainPlatformConnection::IsConnected() const
{
	return IsValid(mConnectedTo.Get()) || (IsValid(mRailroadTrackConnection.Get()) && mRailroadTrackConnection->IsConnected());
}

AQPBuildableTrainPlatform* UQPTrainPlatformConnection::GetPlatformOwner()
{
	if (!platformOwner)
	{
		platformOwner = Cast<AQPBuildableTrainPlatform>(GetOwner());
	}
	return platformOwner;
}
