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
	SearchDownstreamCircuit();
}

void AQPBuildableControlPanelHost::SearchDownstreamCircuit()
{
	mControlledBuildables.Empty();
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
	ControlledBuildablesChanged();
	mOnControlledBuildablesChanged.Broadcast();
}

const TArray<AQPBuildable*>& AQPBuildableControlPanelHost::GetControlledBuildables(TSubclassOf<AQPBuildable> outputType) const
{
	check(!mControlledBuildableType || mControlledBuildableType->IsChildOf(outputType));
	return mControlledBuildables;
}
