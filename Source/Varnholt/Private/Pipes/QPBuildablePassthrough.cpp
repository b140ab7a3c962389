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
	MarkChanged(mTopSnappedConnection);
}

void AQPBuildablePassthrough::SetBottomSnappedConnection(UQPConnectionComponent* connection)
{
	mBottomSnappedConnection = connection;
	MarkChanged(mBottomSnappedConnection);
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

void AQPBuildablePassthrough::OnAttachedBuildableReplaced(const AQPBuildable* buildable, UQPConnectionComponent* connection)
{
	if (mBottomSnappedConnection && mBottomSnappedConnection->GetOwner() == buildable)
	{
		SetBottomSnappedConnection(connection);
	}
	else if (mTopSnappedConnection && mTopSnappedConnection->GetOwner() == buildable)
	{
		SetTopSnappedConnection(connection);
	}
}

// Buildings at the two ends of the passthrough, which are dismantled together with it

TArray<AActor*, TInlineAllocator<2>> AQPBuildablePassthrough::GetSnappedActors() const
{
	TArray<AActor*, TInlineAllocator<2>> actors;
	for (const UQPConnectionComponent* const connection : {mBottomSnappedConnection, mTopSnappedConnection})
	{
		if (connection && IsValid(connection->GetOwner()))
		{
			actors.AddUnique(connection->GetOwner());
		}
	}
	return actors;
}

void AQPBuildablePassthrough::GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const
{
	Super::GetChildDismantleActors_Implementation(out_childDismantleActors);
	for (AActor* const actor : GetSnappedActors())
	{
		out_childDismantleActors.AddUnique(actor);
	}
}

void AQPBuildablePassthrough::StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter)
{
	Super::StartIsLookedAtForDismantle_Implementation(byCharacter);
	for (AActor* const actor : GetSnappedActors())
	{
		Execute_StartIsLookedAtForDismantle(actor, byCharacter);
	}
}

void AQPBuildablePassthrough::StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter)
{
	Super::StopIsLookedAtForDismantle_Implementation(byCharacter);
	for (AActor* const actor : GetSnappedActors())
	{
		Execute_StopIsLookedAtForDismantle(actor, byCharacter);
	}
}

void AQPBuildablePassthrough::GetIgnoredBuildablesForClearance(TArray<AQPBuildable*>& inout_buildables) const
{
	Super::GetIgnoredBuildablesForClearance(inout_buildables);
	for (AActor* const actor : GetSnappedActors())
	{
		if (AQPBuildable* const building = Cast<AQPBuildable>(actor))
		{
			inout_buildables.AddUnique(building);
		}
	}
}
