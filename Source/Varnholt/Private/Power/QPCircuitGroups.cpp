// Groups of circuits that share their power, because switches between them are on.

#include "Power/QPBuildableCircuitBridge.h"
#include "Power/QPCircuit.h"
#include "Power/QPCircuitSubsystem.h"

void AQPCircuitSubsystem::AddCircuitBridge(const TWeakObjectPtr<AQPBuildableCircuitBridge>& circuitBridge)
{
	if (HasAuthority())
	{
		mCircuitBridges.Add(circuitBridge);
		mCircuitBridgesModified = true;
	}
}

void AQPCircuitSubsystem::RemoveCircuitBridge(const TWeakObjectPtr<AQPBuildableCircuitBridge>& circuitBridge)
{
	if (HasAuthority())
	{
		mCircuitBridges.Remove(circuitBridge);
		mCircuitBridgesModified = true;
	}
}

void AQPCircuitSubsystem::SetCircuitBridgesModified()
{
	if (HasAuthority())
	{
		mCircuitBridgesModified = true;
	}
}

/** Finds out which circuits are joined. Each group is a tree of circuit indices, represented by its root (union-find). */
namespace
{
	class FJoinedCircuits
	{
	public:
		explicit FJoinedCircuits(int32 count)
		{
			Parents.SetNumUninitialized(count);
			for (int32 index = 0; index < count; ++index)
			{
				Parents[index] = index;
			}
		}

		int32 FindRoot(int32 index)
		{
			while (Parents[index] != index)
			{
				Parents[index] = Parents[Parents[index]];
				index = Parents[index];
			}
			return index;
		}

		/** Joins the groups of two circuits. The root with the lower index becomes the root of the joined group. */
		void Join(int32 first, int32 second)
		{
			const int32 rootOfFirst = FindRoot(first);
			const int32 rootOfSecond = FindRoot(second);
			Parents[FMath::Max(rootOfFirst, rootOfSecond)] = FMath::Min(rootOfFirst, rootOfSecond);
		}

	private:
		TArray<int32> Parents;
	};
}

void AQPCircuitSubsystem::RebuildCircuitGroups()
{
	// For now, mCircuitGroupID is the circuit's index in `circuits`. It gets its final value further below.
	TArray<UQPCircuit*> circuits;
	for (const auto& [id, circuit] : mCircuits)
	{
		circuit->mCircuitGroupID = circuits.Add(circuit);
	}
	FJoinedCircuits joined(circuits.Num());
	TArray<UQPCircuit*> bridged;
	for (const TWeakObjectPtr<AQPBuildableCircuitBridge>& bridge : mCircuitBridges)
	{
		if (bridge.IsValid() && bridge->IsBridgeActive() && bridge->IsBridgeConnected())
		{
			check(bridge->GetCircuitID0() != INDEX_NONE);
			check(bridge->GetCircuitID1() != INDEX_NONE);
			UQPCircuit* const first = FindCircuit(bridge->GetCircuitID0());
			UQPCircuit* const second = FindCircuit(bridge->GetCircuitID1());
			// A damaged save may lack the circuit of a connection.
			if (first && second)
			{
				joined.Join(first->mCircuitGroupID, second->mCircuitGroupID);
				bridged.Add(first);
			}
		}
	}

	for (UQPCircuitGroup* const group : mCircuitGroups)
	{
		group->Reset();
	}
	mCircuitGroups.Reset();
	TArray<int32> groupOfRoot;
	groupOfRoot.Init(INDEX_NONE, circuits.Num());
	const auto numberGroup = [&](int32 root, UQPCircuit* circuit)
	{
		if (groupOfRoot[root] == INDEX_NONE)
		{
			// Does not create new groups each time, because they would fill the memory if a player turned a switch in each frame.
			circuit->mOwnGroup = circuit->mOwnGroup ? circuit->mOwnGroup.Get() : circuit->CreateCircuitGroup(this);
			groupOfRoot[root] = mCircuitGroups.Add(circuit->mOwnGroup);
		}
	};
	// Numbers the groups with active bridges first, then all others.
	for (UQPCircuit* const circuit : bridged)
	{
		numberGroup(joined.FindRoot(circuit->mCircuitGroupID), circuit);
	}
	for (int32 index = 0; index < circuits.Num(); ++index)
	{
		const int32 root = joined.FindRoot(index);
		numberGroup(root, circuits[index]);
		circuits[index]->mCircuitGroupID = groupOfRoot[root];
		mCircuitGroups[groupOfRoot[root]]->PushCircuit(circuits[index]);
	}

	for (const TWeakObjectPtr<AQPBuildableCircuitBridge>& bridge :
		TSet<TWeakObjectPtr<AQPBuildableCircuitBridge>>(mCircuitBridges))
	{
		if (bridge.IsValid())
		{
			bridge->OnCircuitGroupCreated();
		}
	}
}
