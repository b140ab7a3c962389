// Graph of the connections: adding and removing links, merging and splitting circuits.

#include "Framework/QPFreeID.h"
#include "Power/QPBuildableCircuitBridge.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuit.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Power/QPCircuitSubsystem.h"
#include "VarnholtLog.h"

// Links between connections

void AQPCircuitSubsystem::ConnectComponents(UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second)
{
	if (!HasAuthority())
	{
		return;
	}
	check(first);
	check(second);
	check(first->GetCircuitType() == second->GetCircuitType());
	const int32 idOfFirst = first->GetCircuitID();
	const int32 idOfSecond = second->GetCircuitID();
	if (idOfFirst == INDEX_NONE && idOfSecond == INDEX_NONE)
	{
		const int32 circuitID = CreateCircuit(first->GetCircuitType());
		AddComponentToCircuit(first, circuitID, false);
		AddComponentToCircuit(second, circuitID, false);
	}
	else if (idOfSecond == INDEX_NONE)
	{
		AddComponentToCircuit(second, idOfFirst, true);
	}
	else if (idOfFirst == INDEX_NONE)
	{
		AddComponentToCircuit(first, idOfSecond, true);
	}
	else if (idOfFirst != idOfSecond)
	{
		MergeCircuits(idOfFirst, idOfSecond);
	}
}

void AQPCircuitSubsystem::DisconnectComponents(UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second)
{
	if (!HasAuthority())
	{
		return;
	}
	check(first);
	check(second);
	const int32 circuitID = first->GetCircuitID();
	if (circuitID != second->GetCircuitID())
	{
		UE_LOG(LogCircuit, Warning,
			TEXT("DisconnectComponents, '%s' and '%s' do not belong to the same circuit, skip. First %i, Second %i"),
			*first->GetDebugName(), *second->GetDebugName(), circuitID, second->GetCircuitID());
		return;
	}
	if (circuitID == INDEX_NONE)
	{
		// Not an error: poles that are connected to no machine may belong to no circuit.
		UE_LOG(LogCircuit, Log, TEXT("DisconnectComponents, '%s' nor '%s' is connected to a circuit, skip."),
			*first->GetDebugName(), *second->GetDebugName());
		return;
	}
	UQPCircuit* const circuit = FindCircuit(circuitID);
	if (!circuit)
	{
		UE_LOG(LogCircuit, Warning,
			TEXT("DisconnectComponents failed to disconnect '%s' and '%s' in circuit '%i', circuit not found."),
			*first->GetDebugName(), *second->GetDebugName(), circuitID);
		return;
	}
	UE_LOG(LogCircuit, Log, TEXT("DisconnectComponents, disconnect '%s' and '%s' in circuit '%i'."), *first->GetDebugName(),
		*second->GetDebugName(), circuitID);
	const auto isLoose = [](const UQPCircuitConnectionComponent* component)
	{ return component->GetNumConnections() == 0 && component->GetNumHiddenConnections() == 0; };
	if (isLoose(first) != isLoose(second) && RemoveLeaf(isLoose(first) ? first : second, circuit))
	{
		return;
	}
	for (UQPCircuitConnectionComponent* const component : {first, second})
	{
		if (isLoose(component))
		{
			RemoveComponentFromCircuit(component);
		}
	}
	circuit->mNeedFullRebuild = true;
}

bool AQPCircuitSubsystem::RemoveLeaf(UQPCircuitConnectionComponent* leaf, UQPCircuit* circuit)
{
	if (circuit->mNeedFullRebuild || circuit->mHasChanged || Cast<AQPBuildableCircuitBridge>(leaf->GetOwner()))
	{
		return false;
	}
	circuit->LeaveGap(leaf);
	const bool isDone = circuit->OnLeafLeft(leaf);
	leaf->SetCircuitID(INDEX_NONE);
	if (circuit->mNumGaps > circuit->mComponents.Num() / 2)
	{
		circuit->CloseGaps();
	}
	mCircuitsChanged = true;
	// Creates new groups, which do not know how much power there was before. Otherwise, removing the only generator would blow the fuse.
	mCircuitBridgesModified = true;
	return isDone;
}

void AQPCircuitSubsystem::RemoveComponent(UQPCircuitConnectionComponent* component)
{
	check(component);
	UE_LOG(LogCircuit, Log, TEXT("RemoveComponent, remove '%s' from circuit '%i'."), *component->GetDebugName(),
		component->GetCircuitID());
	RemoveComponentFromCircuit(component);
}

// Circuits

int32 AQPCircuitSubsystem::AddCircuit(UQPCircuit* circuit)
{
	circuit->mCircuitID = TakeFreeID(mIDCounter, mCircuits);
	mCircuits.Add(circuit->mCircuitID, circuit);
	mReplicatedCircuitsOutdated = true;
	AddReplicatedSubObject(circuit);
	return circuit->mCircuitID;
}

int32 AQPCircuitSubsystem::CreateCircuit(UClass* type)
{
	check(type);
	const int32 circuitID = AddCircuit(NewObject<UQPCircuit>(this, type));
	UE_LOG(LogCircuit, Log, TEXT("CreateCircuit, created circuit '%i'."), circuitID);
	return circuitID;
}

int32 AQPCircuitSubsystem::SplitCircuit(const UQPCircuit* circuit)
{
	UQPCircuit* const part = circuit->SplitCircuit(this);
	if (!part)
	{
		UE_LOG(LogCircuit, Error, TEXT("CloneCircuit, failed to create circuit."));
		return INDEX_NONE;
	}
	const int32 circuitID = AddCircuit(part);
	UE_LOG(LogCircuit, Log, TEXT("CloneCircuit, created circuit '%i'."), circuitID);
	return circuitID;
}

void AQPCircuitSubsystem::RemoveCircuit(int32 circuitID)
{
	UQPCircuit* const circuit = FindCircuit(circuitID);
	if (!circuit)
	{
		UE_LOG(LogCircuit, Warning, TEXT("RemoveCircuit failed, no circuit found, id was '%i'."), circuitID);
		return;
	}
	mCircuits.Remove(circuitID);
	mReplicatedCircuitsOutdated = true;
	RemoveReplicatedSubObject(circuit);
	UE_LOG(LogCircuit, Log, TEXT("RemoveCircuit, removed circuit '%i'."), circuitID);
	const TArray<TObjectPtr<UQPCircuitConnectionComponent>> components = MoveTemp(circuit->mComponents);
	for (UQPCircuitConnectionComponent* const component : components)
	{
		if (component)
		{
			component->mIndexInCircuit = INDEX_NONE;
			component->SetCircuitID(INDEX_NONE);
		}
	}
	circuit->mNumGaps = 0;
	circuit->OnRemoved();
	RemovePowerCircuitStabilityData(circuitID);
}

// Connections of a circuit

void AQPCircuitSubsystem::AddComponentToCircuit(UQPCircuitConnectionComponent* component, int32 circuitID, bool rebuildIfLinked)
{
	check(IsValid(component));
	check(circuitID != INDEX_NONE);
	if (component->GetCircuitID() != INDEX_NONE)
	{
		if (component->GetCircuitID() != circuitID)
		{
			MergeCircuits(component->GetCircuitID(), circuitID);
		}
		return;
	}
	UQPCircuit* const circuit = FindCircuit(circuitID);
	if (!circuit)
	{
		UE_LOG(LogCircuit, Warning,
			TEXT("AddComponentToCircuit failed, failed to find circuit '%i', we're in a bad state here that can be fixed "
				 "minually by connecting to a known good circuit."),
			circuitID);
		component->SetCircuitID(INDEX_NONE);
		return;
	}
	UE_LOG(LogCircuit, Log, TEXT("AddComponentToCircuit, add '%s' to circuit '%i'."), *component->GetDebugName(), circuitID);
	const bool isSettled = !circuit->mNeedFullRebuild && !circuit->mHasChanged;
	MoveToCircuit(component, circuit);
	// A second link may lead to connections that belong to no circuit yet. Rebuilding the circuit adds them.
	if (rebuildIfLinked && component->GetNumConnections() + component->GetNumHiddenConnections() >= 2)
	{
		circuit->mNeedFullRebuild = true;
	}
	else if (isSettled && circuit->OnLeafJoined(component))
	{
		circuit->mHasChanged = false;
		mCircuitsChanged = true;
	}
}

void AQPCircuitSubsystem::MoveToCircuit(UQPCircuitConnectionComponent* component, UQPCircuit* circuit)
{
	if (UQPCircuit* const former = FindCircuit(component->GetCircuitID()))
	{
		former->LeaveGap(component);
		former->mNeedFullRebuild = true;
	}
	circuit->AddComponent(component);
	component->SetCircuitID(circuit->mCircuitID);
	circuit->mHasChanged = true;
}

void AQPCircuitSubsystem::RemoveComponentFromCircuit(UQPCircuitConnectionComponent* component)
{
	check(component);
	const int32 circuitID = component->GetCircuitID();
	if (circuitID == INDEX_NONE || !HasAuthority())
	{
		return;
	}
	if (UQPCircuit* const circuit = FindCircuit(circuitID))
	{
		UE_LOG(LogCircuit, Log, TEXT("RemoveComponentFromCircuit, remove '%s' from circuit '%i'."), *component->GetDebugName(),
			circuitID);
		circuit->LeaveGap(component);
		circuit->mNeedFullRebuild = true;
	}
	else
	{
		UE_LOG(LogCircuit, Warning,
			TEXT("RemoveComponentFromCircuit failed to remove '%s' from circuit '%i', circuit not found."),
			*component->GetDebugName(), circuitID);
	}
	component->SetCircuitID(INDEX_NONE);
}

void AQPCircuitSubsystem::MergeCircuits(int32 first, int32 second)
{
	check(first != INDEX_NONE);
	check(second != INDEX_NONE);
	check(first != second);
	UQPCircuit* target = FindCircuit(first);
	UQPCircuit* source = FindCircuit(second);
	if (!target || !source)
	{
		const auto describe = [](const UQPCircuit* circuit)
		{ return circuit ? FString::FromInt(circuit->mCircuitID) : FString(TEXT("nullptr")); };
		UE_LOG(LogCircuit, Warning,
			TEXT("MergeCircuits failed, one or more circuits were not found. Target circuit '%s', source circuit '%s'."),
			*describe(target), *describe(source));
		if (UQPCircuit* const found = target ? target : source)
		{
			found->mNeedFullRebuild = true;
		}
		return;
	}
	if (target->GetNumComponents() < source->GetNumComponents())
	{
		Swap(target, source);
	}
	UE_LOG(LogCircuit, Log, TEXT("MergeCircuits, moving %i components from circuit '%i' to circuit '%i'."),
		source->GetNumComponents(), source->mCircuitID, target->mCircuitID);
	const TArray<TObjectPtr<UQPCircuitConnectionComponent>> components = MoveTemp(source->mComponents);
	source->mNumGaps = 0;
	for (UQPCircuitConnectionComponent* const component : components)
	{
		if (component)
		{
			check(IsValid(component));
			target->AddComponent(component);
			component->SetCircuitID(target->mCircuitID);
		}
	}
	// If a wire in `source` was removed in this frame, the moved components may not be connected to each other.
	target->mNeedFullRebuild |= source->mNeedFullRebuild;
	source->mNeedFullRebuild = true;
	target->mHasChanged = true;
}

void AQPCircuitSubsystem::Walk(UQPCircuitConnectionComponent* start, TArray<UQPCircuitConnectionComponent*>& out_reached)
{
	mWalkStack.Reset();
	mWalkStack.Add(start);
	while (!mWalkStack.IsEmpty())
	{
		UQPCircuitConnectionComponent* const component = mWalkStack.Pop();
		if (Exchange(component->mLastWalk, mWalk) == mWalk)
		{
			continue;
		}
		out_reached.Add(component);
		const auto visit = [this](UQPCircuitConnectionComponent* neighbour)
		{
			if (neighbour && neighbour->mLastWalk != mWalk)
			{
				mWalkStack.Add(neighbour);
			}
		};
		for (const AQPBuildableWire* const wire : component->mWires)
		{
			if (IsValid(wire))
			{
				visit(wire->GetOppositeConnection(component));
			}
		}
		for (UQPCircuitConnectionComponent* const other : component->mHiddenConnections)
		{
			visit(other);
		}
	}
}

void AQPCircuitSubsystem::RebuildCircuit(int32 circuitID)
{
	UQPCircuit* const circuit = FindCircuit(circuitID);
	check(circuit);
	check(circuit->mCircuitID == circuitID);
	circuit->CloseGaps();
	UE_LOG(LogCircuit, Log, TEXT("Tick, rebuilding circuit '%i' with %i components."), circuitID, circuit->mComponents.Num());

	// Divides the circuit into connected parts. `reached` lists their connections, and `ends` the end of each part in `reached`.
	++mWalk;
	TArray<UQPCircuitConnectionComponent*> reached;
	reached.Reserve(circuit->mComponents.Num());
	TArray<int32> ends;
	for (UQPCircuitConnectionComponent* const component : circuit->mComponents)
	{
		if (component->mLastWalk != mWalk)
		{
			UE_LOG(
				LogCircuit, Log, TEXT("Tick, traversing circuit '%i', starting at '%s'."), circuitID, *component->GetDebugName());
			Walk(component, reached);
			ends.Add(reached.Num());
		}
	}
	// Not logged as a warning, because this happens whenever a row of poles gets its first machine: poles alone belong to no circuit.
	UE_CLOG(reached.Num() > circuit->mComponents.Num(), LogCircuit, Log,
		TEXT("Tick, circuit '%i' has %i reachable components but only %i listed. Re-adding reached components."), circuitID,
		reached.Num(), circuit->mComponents.Num());

	int32 begin = 0;
	for (int32 part = 0; part < ends.Num(); ++part)
	{
		const TArrayView<UQPCircuitConnectionComponent*> components(reached.GetData() + begin, ends[part] - begin);
		begin = ends[part];
		if (components.Num() == 1)
		{
			UE_LOG(LogCircuit, Log,
				TEXT("Tick, break out single component '%s', no new circuit is needed for single components."),
				*components[0]->GetDebugName());
			RemoveComponentFromCircuit(components[0]);
			continue;
		}
		UQPCircuit* target = circuit;
		if (part < ends.Num() - 1)
		{
			target = FindCircuit(SplitCircuit(circuit));
			check(target);
			UE_LOG(LogCircuit, Log, TEXT("Tick, break out %i components to a new circuit '%i'."), components.Num(),
				target->mCircuitID);
		}
		for (UQPCircuitConnectionComponent* const component : components)
		{
			if (component->GetCircuitID() != target->mCircuitID)
			{
				MoveToCircuit(component, target);
			}
		}
		target->mNeedFullRebuild = false;
	}
	circuit->CloseGaps();
	circuit->mNeedFullRebuild = false;
	circuit->mHasChanged = true;
	if (circuit->mComponents.IsEmpty())
	{
		UE_LOG(LogCircuit, Log, TEXT("Tick, removing empty circuit '%i'."), circuitID);
		RemoveCircuit(circuitID);
	}
	else
	{
		UE_LOG(LogCircuit, Log, TEXT("Tick, circuit '%i' rebuilt, now contains %i components."), circuitID,
			circuit->mComponents.Num());
	}
}
