#include "Pipes/QPBuildablePassthrough.h"

#include "Buildables/QPConnectionComponent.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

void AQPBuildablePassthrough::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePassthrough, mBottomSnappedConnection);
	DOREPLIFETIME(AQPBuildablePassthrough, mTopSnappedConnection);
}

void AQPBuildablePassthrough::SetTopSnappedConnection(UQPConnectionComponent* connection)
{
	mTopSnappedConnection = connection;
	FlushNetDormancy();
}

void AQPBuildablePassthrough::SetBottomSnappedConnection(UQPConnectionComponent* connection)
{
	mBottomSnappedConnection = connection;
	FlushNetDormancy();
}

void AQPBuildablePassthrough::OnAttachedBuildableDismantled(const AQPBuildable* buildable)
{
	if (mBottomSnappedConnection && mBottomSnappedConnection->GetOwner() == buildable)
	{
		SetBottomSnappedConnection(nullptr);
	}
	else if (mTopSnappedConnection && mTopSnappedConnection->GetOwner() == buildable)
	{
		SetTopSnappedConnection(nullptr);
	}
	else
	{
		UE_LOG(LogGame, Warning, TEXT("OnAttachedBuildableDismantled called from (%s) but no registered buildable was found! "),
			*GetFullName());
	}
}

bool AQPBuildablePassthrough::GetValidAttachDirection(FVector& out_direction) const
{
	if (mBottomSnappedConnection && mTopSnappedConnection)
	{
		return false;
	}
	out_direction = mBottomSnappedConnection ? FVector::UpVector
					: mTopSnappedConnection  ? FVector::DownVector
											 : FVector::ZeroVector;
	return true;
}

void AQPBuildablePassthrough::GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const
{
	Super::GetChildDismantleActors_Implementation(out_childDismantleActors);
	for (const UQPConnectionComponent* const connection : {mBottomSnappedConnection, mTopSnappedConnection})
	{
		if (connection)
		{
			out_childDismantleActors.AddUnique(connection->GetOwner());
		}
	}
}
