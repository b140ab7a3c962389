#include "Power/QPCircuitConnectionComponent.h"

#include "Character/QPCharacterPlayer.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuit.h"
#include "Power/QPCircuitSubsystem.h"
#include "VarnholtLog.h"

UQPCircuitConnectionComponent::UQPCircuitConnectionComponent()
{
	SetIsReplicatedByDefault(true);
	SetNetAddressable();
}

void UQPCircuitConnectionComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(UQPCircuitConnectionComponent, mWires, pushed);
	DOREPLIFETIME_WITH_PARAMS(UQPCircuitConnectionComponent, mNumWiresConnected, pushed);
	DOREPLIFETIME_WITH_PARAMS(UQPCircuitConnectionComponent, mCircuitID, pushed);
}

void UQPCircuitConnectionComponent::OnComponentDestroyed(bool destroyingHierarchy)
{
	const int32 numNull = mHiddenConnections.RemoveAll([](const UQPCircuitConnectionComponent* other) { return !other; });
	UE_CLOG(numNull > 0, LogCircuit, Warning, TEXT("%s::OnComponentDestroyed, %i nulled hidden connections removed."),
		*GetDebugName(), numNull);
	ClearHiddenConnections();
	if (AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld()))
	{
		subsystem->RemoveComponent(this);
	}
	else
	{
		UE_LOG(LogCircuit, Verbose, TEXT("%s::OnComponentDestroyed, No subsystem found, nothing to clean up."), *GetDebugName());
	}
	Super::OnComponentDestroyed(destroyingHierarchy);
}

void UQPCircuitConnectionComponent::Serialize(FArchive& archive)
{
	const auto isLeftOut = [](const UQPCircuitConnectionComponent* other) { return other && other->HasAnyFlags(RF_Transient); };
	if (!archive.IsSaveGame() || !archive.IsSaving() || !mHiddenConnections.ContainsByPredicate(isLeftOut))
	{
		Super::Serialize(archive);
		return;
	}
	const TArray<TObjectPtr<UQPCircuitConnectionComponent>> all = mHiddenConnections;
	mHiddenConnections.RemoveAll(isLeftOut);
	Super::Serialize(archive);
	mHiddenConnections = all;
}

void UQPCircuitConnectionComponent::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	WarnOfLoadedNulls(mWires.RemoveAll([](const auto& wire) { return !wire; }), TEXT("mWires"));
	WarnOfLoadedNulls(mHiddenConnections.RemoveAll([](const auto& other) { return !other; }), TEXT("mHiddenConnections"));
	mNumWiresConnected = uint8(mWires.Num());
}

FString UQPCircuitConnectionComponent::GetDebugName() const
{
	return FString::Printf(TEXT("%s::%s"), GetOwner() ? *GetOwner()->GetName() : TEXT("None"), *GetName());
}

// Circuit to which the connection belongs

void UQPCircuitConnectionComponent::SetCircuitID(int32 circuitID)
{
	AActor* const owner = GetOwner();
	if (owner && owner->HasAuthority())
	{
		owner->ForceNetUpdate();
		const int32 former = Exchange(mCircuitID, circuitID);
		if (mShowsCircuitToUsers && former != circuitID)
		{
			TakeUsersAlong(former);
		}
		MARK_PROPERTY_DIRTY_FROM_NAME(UQPCircuitConnectionComponent, mCircuitID, this);
		OnRep_CircuitIDChanged();
	}
}

void UQPCircuitConnectionComponent::TakeUsersAlong(int32 formerCircuitID) const
{
	const AQPBuildable* const building = Cast<AQPBuildable>(GetOwner());
	const AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld());
	if (!building || !subsystem)
	{
		return;
	}
	UQPCircuit* const former = subsystem->FindCircuit(formerCircuitID);
	UQPCircuit* const present = subsystem->FindCircuit(mCircuitID);
	for (AQPCharacterPlayer* const player : building->GetInteractingPlayers())
	{
		if (former)
		{
			former->UnregisterInteractingPlayer(player);
		}
		if (present)
		{
			present->RegisterInteractingPlayer(player);
		}
	}
}

void UQPCircuitConnectionComponent::OnRep_CircuitIDChanged()
{
	OnCircuitIDChanged();
	ReceiveOnCircuitIDChanged();
}

// Wires, and hidden connections without a wire

void UQPCircuitConnectionComponent::GetWires(TArray<AQPBuildableWire*>& out_wires) const
{
	for (AQPBuildableWire* const wire : mWires)
	{
		// On clients, wires that have not been received yet are null.
		if (wire)
		{
			out_wires.Add(wire);
		}
	}
}

void UQPCircuitConnectionComponent::GetHiddenConnections(TArray<UQPCircuitConnectionComponent*>& out_connections) const
{
	out_connections.Append(mHiddenConnections);
}

void UQPCircuitConnectionComponent::GetConnections(TArray<UQPCircuitConnectionComponent*>& out_connections) const
{
	for (const AQPBuildableWire* const wire : mWires)
	{
		if (UQPCircuitConnectionComponent* const other = IsValid(wire) ? wire->GetOppositeConnection(this) : nullptr)
		{
			out_connections.Add(other);
		}
	}
}

void UQPCircuitConnectionComponent::AddConnection(AQPBuildableWire* wire)
{
	check(wire);
	mWires.AddUnique(wire);
	OnWiresChanged();
}

void UQPCircuitConnectionComponent::RemoveConnection(AQPBuildableWire* wire)
{
	check(wire);
	mWires.Remove(wire);
	OnWiresChanged();
}

void UQPCircuitConnectionComponent::OnWiresChanged()
{
	mNumWiresConnected = uint8(mWires.Num());
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPCircuitConnectionComponent, mWires, this);
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPCircuitConnectionComponent, mNumWiresConnected, this);
	mOnConnectionChanged.Broadcast(this);
	if (AActor* const owner = GetOwner())
	{
		owner->FlushNetDormancy();
	}
}

void UQPCircuitConnectionComponent::AddHiddenConnection(UQPCircuitConnectionComponent* other)
{
	check(other);
	if (other == this)
	{
		UE_LOG(LogCircuit, Warning, TEXT("%s::AddHiddenConnection, Tried to connect to self."), *GetDebugName());
		return;
	}
	mHiddenConnections.AddUnique(other);
	other->mHiddenConnections.AddUnique(this);
	if (AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld()))
	{
		subsystem->ConnectComponents(this, other);
	}
	else
	{
		UE_LOG(LogCircuit, Warning, TEXT("%s::AddHiddenConnection, No subsystem found."), *GetDebugName());
	}
}

void UQPCircuitConnectionComponent::RemoveHiddenConnection(UQPCircuitConnectionComponent* other)
{
	check(other);
	mHiddenConnections.Remove(other);
	other->mHiddenConnections.Remove(this);
	if (AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld()))
	{
		subsystem->DisconnectComponents(this, other);
	}
	else
	{
		UE_LOG(LogCircuit, Verbose, TEXT("%s::RemoveHiddenConnection, No subsystem found."), *GetDebugName());
	}
}

void UQPCircuitConnectionComponent::ClearHiddenConnections()
{
	while (!mHiddenConnections.IsEmpty())
	{
		RemoveHiddenConnection(mHiddenConnections.Last());
	}
}
