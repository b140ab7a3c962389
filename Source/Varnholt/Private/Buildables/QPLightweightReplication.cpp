// Client: replicated changes to lightweight buildings

#include "Blueprints/QPBlueprintProxy.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableRepProxy.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Recipes/QPRecipe.h"

bool AQPLightweightBuildableSubsystem::IsReadyForReplicatedData() const
{
	return HasActorBegunPlay() && AQPGameState::Find(GetWorld());
}

void AQPLightweightBuildableSubsystem::NotifyRepProxyCreated(AQPLightweightBuildableRepProxy* proxy)
{
	mCachedLocalRepProxy = proxy;
	NotifyGamestateReceived();
}

void AQPLightweightBuildableSubsystem::NotifyGamestateReceived()
{
	if (mCachedLocalRepProxy && IsReadyForReplicatedData())
	{
		mCachedLocalRepProxy->AcceptBundles();
	}
}

void AQPLightweightBuildableSubsystem::AddFromReplicatedData(TSubclassOf<AQPBuildable> buildableClass,
	const FLightweightBuildableReplicationItem& item, int32 expectedCount, AActor* buildEffectInstigator,
	int32 blueprintBuildEffectID)
{
	// More than any world has of one class. Otherwise, a malicious server could fill the memory of the client with a single building.
	constexpr int32 MaxRecords = 1 << 22;
	if (!buildableClass || item.Index < 0 || item.Index >= MaxRecords || expectedCount > MaxRecords)
	{
		return;
	}
	TArray<FRuntimeBuildableInstanceData>& records = mBuildableClassToRuntimeData.FindOrAdd(buildableClass);
	if (!records.IsValidIndex(item.Index))
	{
		records.SetNum(FMath::Max(expectedCount, item.Index + 1));
	}
	else if (records[item.Index].IsValid())
	{
		// Should not happen: the building has arrived before. Removes its old data and its old meshes.
		ForgetRecord({buildableClass, item.Index});
	}
	const FLightweightBuildableID id{buildableClass, item.Index};
	FRuntimeBuildableInstanceData& record = records[item.Index];
	record = item.Record;
	MakeInstances(buildableClass, record);
	EnterRecord(id, record);

	FAwaitedBuildable awaited;
	if (mAwaited.RemoveAndCopyValue(id, awaited))
	{
		if (awaited.IsRemoved)
		{
			ForgetRecord(id);
			return;
		}
		SetCustomizationDataOnInstance(buildableClass, awaited.CustomizationData, item.Index);
	}
	CreateBuildEffectForRuntimeData(id, buildEffectInstigator, blueprintBuildEffectID);
}

bool AQPLightweightBuildableSubsystem::HasArrived(const FLightweightBuildableID& id)
{
	const FRuntimeBuildableInstanceData* const record =
		GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex);
	return record && (record->IsValid() || record->IsRemoved);
}

void AQPLightweightBuildableSubsystem::RemoveReplicated(const FLightweightBuildableID& id)
{
	if (HasArrived(id))
	{
		RemoveByInstanceIndex(id.BuildableClass, id.RuntimeIndex);
	}
	else
	{
		mAwaited.FindOrAdd(id).IsRemoved = true;
	}
}

void AQPLightweightBuildableSubsystem::CustomizeReplicated(
	const FLightweightBuildableID& id, const FFactoryCustomizationData& customizationData)
{
	if (HasArrived(id))
	{
		SetCustomizationDataOnInstance(id.BuildableClass, customizationData, id.RuntimeIndex);
	}
	else
	{
		mAwaited.FindOrAdd(id).CustomizationData = customizationData;
	}
}
