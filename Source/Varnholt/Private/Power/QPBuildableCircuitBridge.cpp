#include "Power/QPBuildableCircuitBridge.h"

#include "Net/Replication.h"
#include "Power/QPCircuit.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Power/QPCircuitSubsystem.h"

void AQPBuildableCircuitBridge::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableCircuitBridge, mIsBridgeConnected);
}

void AQPBuildableCircuitBridge::BeginPlay()
{
	Super::BeginPlay();
	ForEachComponent<UQPCircuitConnectionComponent>(
		false, [this](UQPCircuitConnectionComponent* connection) { mConnections.Add(connection); });
	check(mConnections.Num() >= 2);
	// The components of the class come first. A damaged save may add others.
	mConnections.SetNum(2);
	if (HasAuthority())
	{
		if (AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld()))
		{
			subsystem->AddCircuitBridge(this);
		}
		CalculateBridgeConnected();
	}
}

void AQPBuildableCircuitBridge::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld()); subsystem && HasAuthority())
	{
		subsystem->RemoveCircuitBridge(this);
	}
}

int32 AQPBuildableCircuitBridge::GetCircuitID0() const
{
	return mConnections[0]->GetCircuitID();
}

int32 AQPBuildableCircuitBridge::GetCircuitID1() const
{
	return mConnections[1]->GetCircuitID();
}

void AQPBuildableCircuitBridge::TellSubsystemOfChange() const
{
	if (AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld()))
	{
		subsystem->SetCircuitBridgesModified();
	}
}

void AQPBuildableCircuitBridge::CalculateBridgeConnected()
{
	check(mConnections.Num() == 2);
	const bool isConnected = GetCircuitID0() != INDEX_NONE && GetCircuitID1() != INDEX_NONE;
	if (isConnected != mIsBridgeConnected)
	{
		mIsBridgeConnected = isConnected;
		MarkChanged(mIsBridgeConnected);
		TellSubsystemOfChange();
		OnRep_IsBridgeConnected();
	}
}

void AQPBuildableCircuitBridge::OnCircuitGroupCreated()
{
	AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld());
	if (mIsBridgeConnected && IsBridgeActive() && subsystem)
	{
		const UQPCircuit* const first = subsystem->FindCircuit(GetCircuitID0());
		const UQPCircuit* const second = subsystem->FindCircuit(GetCircuitID1());
		// A damaged save may lack the circuit of a connection.
		if (first && second)
		{
			check(first->GetCircuitGroupID() != INDEX_NONE && first->GetCircuitGroupID() == second->GetCircuitGroupID());
			subsystem->GetCircuitGroup(first->GetCircuitGroupID())->VisitCircuitBridge(this);
		}
	}
	mOnCircuitsChanged.Broadcast();
}
