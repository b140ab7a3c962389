#include "Power/QPBuildableControlPanelHost.h"

#include "Power/QPCircuit.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Power/QPCircuitSubsystem.h"
#include "VarnholtLog.h"

void AQPBuildableControlPanelHost::BeginPlay()
{
	Super::BeginPlay();
	for (UQPCircuitConnectionComponent* const connection : mConnections)
	{
		if (HasAuthority() && connection->GetFName() == TEXT("DownstreamConnection"))
		{
			mDownstreamConnection = connection;
		}
	}
}

void AQPBuildableControlPanelHost::OnCircuitsRebuilt()
{
	Super::OnCircuitsRebuilt();
	// Does not search yet. Otherwise, hundreds of panels at one large circuit would search it for each new wire.
	mControlledBuildables.Empty();
	mIsSearchNeeded = true;
	ControlledBuildablesChanged();
	mOnControlledBuildablesChanged.Broadcast();
}

void AQPBuildableControlPanelHost::SearchDownstreamCircuit() const
{
	const AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld());
	const UQPCircuit* const circuit =
		subsystem && mDownstreamConnection ? subsystem->FindCircuit(mDownstreamConnection->GetCircuitID()) : nullptr;
	const int32 numConnections = circuit ? circuit->GetComponents().Num() : 0;
	for (int32 index = 0; index < numConnections; ++index)
	{
		const UQPCircuitConnectionComponent* const connection = circuit->GetComponents()[index];
		AActor* const owner = connection ? connection->GetOwner() : nullptr;
		if (owner && mControlledBuildableType && owner->IsA(mControlledBuildableType))
		{
			mControlledBuildables.Add(CastChecked<AQPBuildable>(owner));
			UE_LOG(LogCircuit, Log, TEXT("Control panel host: found buildable in circuit: %s"), *owner->GetName());
		}
	}
}

const TArray<AQPBuildable*>& AQPBuildableControlPanelHost::GetControlledBuildables(TSubclassOf<AQPBuildable> outputType) const
{
	check(!mControlledBuildableType || mControlledBuildableType->IsChildOf(outputType));
	if (Exchange(mIsSearchNeeded, false))
	{
		SearchDownstreamCircuit();
	}
	return mControlledBuildables;
}
