#include "Buildables/QPLightweightBuildableSubsystem.h"

#include "Blueprints/QPBlueprintProxy.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Buildables/QPLightweightBuildableRepProxy.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Environment/QPProximitySubsystem.h"
#include "Framework/QPGameState.h"
#include "Framework/QPWorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "ProxmeshManager.h"
#include "Recipes/QPRecipe.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<bool> AllowLightweightManagement(TEXT("QP.AllowLightweightManagement"), true,
	TEXT("If true the lightweight management subsystem will be invoked for eligiable buildables. False and it will just treat "
		 "them "
		 "as buildables"));

/** Width of a grid cell, in cm */
static constexpr double CellSize = 3000;
static constexpr int32 NumCustomFloats = 20;
static constexpr int32 NumRecoloredPerFrame = 500;

AQPLightweightBuildableSubsystem::AQPLightweightBuildableSubsystem()
{
	bReplicates = false;
	// Enabled because traces have to hit the instanced meshes, which belong to this actor.
	SetActorEnableCollision(true);
	PrimaryActorTick.bCanEverTick = true;
}

AQPLightweightBuildableSubsystem* AQPLightweightBuildableSubsystem::Get(const UWorld* world)
{
	const AQPWorldSettings* const settings =
		IsValid(world) && !world->bIsTearingDown ? Cast<AQPWorldSettings>(world->GetWorldSettings()) : nullptr;
	return settings ? settings->GetLightweightBuildableSubsystem() : nullptr;
}

AQPLightweightBuildableSubsystem* AQPLightweightBuildableSubsystem::Get(const UObject* worldContext)
{
	return Get(GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull));
}

bool AQPLightweightBuildableSubsystem::IsManagementAllowed()
{
	return AllowLightweightManagement.GetValueOnGameThread();
}

void AQPLightweightBuildableSubsystem::BeginPlay()
{
	Super::BeginPlay();
	ApplyLoadedRecords();
	NotifyGamestateReceived();
}

void AQPLightweightBuildableSubsystem::Tick(float dt)
{
	Super::Tick(dt);
	if (IsManagementAllowed())
	{
		RefreshColors();
		UpdateTemporaries(dt);
	}
}

int32 AQPLightweightBuildableSubsystem::AddFromBuildable(
	AQPBuildable* buildable, AActor* buildEffectInstigator, AQPBlueprintProxy* blueprintProxy)
{
	if (!buildable)
	{
		return INDEX_NONE;
	}
	// BeginPlay restores saved records at their old indices, so it has to run before new records are added.
	DispatchBeginPlay();
	FRuntimeBuildableInstanceData record;
	record.Transform = buildable->GetActorTransform();
	record.CustomizationData = buildable->GetCustomizationData_Native();
	record.BuiltWithRecipe = buildable->GetBuiltWithRecipe();
	record.BlueprintProxy = blueprintProxy;
	return AddFromBuildableInstanceData(buildable->GetClass(), MoveTemp(record), buildable->GetNetConstructionID(),
		buildEffectInstigator, buildable->GetBlueprintBuildEffectID());
}

int32 AQPLightweightBuildableSubsystem::AddFromBuildableInstanceData(TSubclassOf<AQPBuildable> buildableClass,
	FRuntimeBuildableInstanceData record, const FNetConstructionID& constructionID, AActor* buildEffectInstigator,
	int32 blueprintBuildEffectID)
{
	if (record.BuiltWithRecipe)
	{
		MakeInstances(buildableClass, record);
	}
	if (!record.IsValid())
	{
		return INDEX_NONE;
	}
	TArray<FRuntimeBuildableInstanceData>& records = mBuildableClassToRuntimeData.FindOrAdd(buildableClass);
	const FLightweightBuildableID id{buildableClass, records.Add(MoveTemp(record))};
	EnterRecord(id, records.Last());
	CreateBuildEffectForRuntimeData(id, buildEffectInstigator, blueprintBuildEffectID);
	for (AQPLightweightBuildableRepProxy* const proxy : mAllLightweightReplicationProxies)
	{
		proxy->AddConstructedRuntimeDataForIndex(id, constructionID, buildEffectInstigator, blueprintBuildEffectID);
	}
	return id.RuntimeIndex;
}

void AQPLightweightBuildableSubsystem::MakeInstances(
	TSubclassOf<AQPBuildable> buildableClass, FRuntimeBuildableInstanceData& record)
{
	const AQPBuildable* const defaults = buildableClass.GetDefaultObject();
	record.Handles.Reset();
	AProxmeshManager::SetInstancedStatic(
		this, record.Transform, defaults->GetLightweightInstanceData(), record.Handles, false, buildableClass);
}

void AQPLightweightBuildableSubsystem::EnterRecord(const FLightweightBuildableID& id, FRuntimeBuildableInstanceData& record)
{
	for (FInstanceHandle* const handle : record.Handles)
	{
		handle->SetOwnerIndex(id.RuntimeIndex);
	}
	ShowCustomization(record);
	const FVector location = record.Transform.GetLocation();
	const FIntVector cell = GetCell(location);
	mInstanceGridHash.FindOrAdd(cell).Add({id, FVector3f(location - FVector(cell) * CellSize)});
	AQPBuildable* const defaults = id.BuildableClass->GetDefaultObject<AQPBuildable>();
	AQPProximitySubsystem* const proximity =
		defaults->ShouldBeConsideredForBase() ? AQPProximitySubsystem::GetProximitySubsystem(this) : nullptr;
	if (proximity)
	{
		proximity->RegisterFactoryBuildingToProximitySystem(location, defaults->GetConsideredForBaseWeight());
	}
	mOnBuildableAdded.Broadcast(id);
}

void AQPLightweightBuildableSubsystem::RemoveByInstanceIndex(TSubclassOf<AQPBuildable> buildableClass, int32 index)
{
	const FRuntimeBuildableInstanceData* const record = GetRuntimeDataForBuildableClassAndIndex(buildableClass, index);
	if (!record || !record->IsValid())
	{
		return;
	}
	const FLightweightBuildableID id{buildableClass, index};
	if (AQPBuildable* const temporary = FindTemporaryByBuildableClassAndIndex(buildableClass, index))
	{
		RemoveTemporary(temporary);
	}
	CreateDismantleEffectForRuntimeData(id);
	ForgetRecord(id);
}

void AQPLightweightBuildableSubsystem::RemoveByBuildable(AQPBuildable* buildable)
{
	const int32 index = GetRuntimeDataIndexForBuildable(buildable);
	if (index == INDEX_NONE)
	{
		UE_LOG(LogGame, Error,
			TEXT("AQPLightweightBuildableSubsystem::RemoveByBuildable FAILED! Invalid runtime data index %i (this should never "
				 "happen, fix it.)"),
			buildable ? buildable->GetRuntimeDataIndex() : INDEX_NONE);
		return;
	}
	mTemporaryBuildables.Remove(buildable);
	ForgetRecord({buildable->GetClass(), index});
}

void AQPLightweightBuildableSubsystem::ForgetRecord(const FLightweightBuildableID& id)
{
	mOnBuildableRemoved.Broadcast(id);
	FRuntimeBuildableInstanceData& stored = mBuildableClassToRuntimeData[id.BuildableClass][id.RuntimeIndex];
	FRuntimeBuildableInstanceData record = MoveTemp(stored);
	stored = {.IsRemoved = true};
	const FVector location = record.Transform.GetLocation();
	const FIntVector cell = GetCell(location);
	TArray<FGridEntry>& neighbours = mInstanceGridHash[cell];
	neighbours.RemoveAtSwap(neighbours.IndexOfByPredicate([&id](const FGridEntry& entry) { return entry.ID == id; }));
	if (neighbours.IsEmpty())
	{
		mInstanceGridHash.Remove(cell);
	}
	AQPBuildable* const defaults = id.BuildableClass->GetDefaultObject<AQPBuildable>();
	AQPProximitySubsystem* const proximity =
		defaults->ShouldBeConsideredForBase() ? AQPProximitySubsystem::GetProximitySubsystem(this) : nullptr;
	if (proximity)
	{
		proximity->RemoveFactoryBuildingToProximitySystem(location, defaults->GetConsideredForBaseWeight());
	}

	TWeakObjectPtr<AQPBuildEffectActor> effect;
	if (mActiveBuildEffectToRuntimeData.RemoveAndCopyValue(id, effect) && effect.IsValid())
	{
		effect->RemoveAbstractDataEntry(id);
	}
	if (record.BlueprintProxy.IsValid())
	{
		record.BlueprintProxy->UnregisterLightweightInstance(id.BuildableClass, id.RuntimeIndex);
	}
	for (AQPLightweightBuildableRepProxy* const proxy : mAllLightweightReplicationProxies)
	{
		proxy->AddRemovedRuntimeDataForIndex(id);
	}
	AQPItemPickup_Spawnable::LetFall(GetWorld(), defaults->GetInstanceBounds(record.Transform));
	// Called last, because this notifies all actors that touch the instances. They must find the building already removed.
	AProxmeshManager::RemoveInstances(this, record.Handles, true);
}

FRuntimeBuildableInstanceData* AQPLightweightBuildableSubsystem::GetRuntimeDataForBuildableClassAndIndex(
	TSubclassOf<AQPBuildable> buildableClass, int32 index)
{
	TArray<FRuntimeBuildableInstanceData>* const records = mBuildableClassToRuntimeData.Find(buildableClass);
	return records && records->IsValidIndex(index) ? &(*records)[index] : nullptr;
}

int32 AQPLightweightBuildableSubsystem::GetRuntimeDataIndexForBuildable(const AQPBuildable* buildable) const
{
	const int32 index = buildable && buildable->GetIsLightweightTemporary() ? buildable->GetRuntimeDataIndex() : INDEX_NONE;
	return index != INDEX_NONE && FindTemporaryByBuildableClassAndIndex(buildable->GetClass(), index) == buildable ? index
																												   : INDEX_NONE;
}

FRuntimeBuildableInstanceData* AQPLightweightBuildableSubsystem::GetRuntimeDataForHandle(const FInstanceHandle& handle)
{
	FRuntimeBuildableInstanceData* const record =
		GetRuntimeDataForBuildableClassAndIndex(handle.GetOwnerClass(), handle.GetOwnerIndex());
	const auto isIt = [&handle](const FInstanceHandle* own) { return *own == handle; };
	return record && record->Handles.ContainsByPredicate(isIt) ? record : nullptr;
}

TSubclassOf<UQPRecipe> AQPLightweightBuildableSubsystem::GetBuiltWithRecipeForBuildableClass(
	TSubclassOf<AQPBuildable> buildableClass) const
{
	for (const FRuntimeBuildableInstanceData& record : GetRecords(buildableClass))
	{
		if (record.BuiltWithRecipe)
		{
			return record.BuiltWithRecipe;
		}
	}
	return nullptr;
}

TArrayView<const FRuntimeBuildableInstanceData> AQPLightweightBuildableSubsystem::GetRecords(
	TSubclassOf<AQPBuildable> buildableClass) const
{
	const TArray<FRuntimeBuildableInstanceData>* const records = mBuildableClassToRuntimeData.Find(buildableClass);
	return records ? TArrayView<const FRuntimeBuildableInstanceData>(*records)
				   : TArrayView<const FRuntimeBuildableInstanceData>();
}

TArray<TSubclassOf<AQPBuildable>> AQPLightweightBuildableSubsystem::GetBuildableClasses() const
{
	TArray<TSubclassOf<AQPBuildable>> classes;
	mBuildableClassToRuntimeData.GetKeys(classes);
	return classes;
}

FIntVector AQPLightweightBuildableSubsystem::GetCell(const FVector& location)
{
	return FIntVector(FMath::FloorToInt(location.X / CellSize), FMath::FloorToInt(location.Y / CellSize),
		FMath::FloorToInt(location.Z / CellSize));
}

void AQPLightweightBuildableSubsystem::ForEachNear(
	const FBox& box, double reach, TFunctionRef<void(const FLightweightBuildableID&, FRuntimeBuildableInstanceData&)> visitor)
{
	// Records of the class that was visited last. Cached, because neighboring buildings are mostly of the same class.
	const UClass* type = nullptr;
	TArray<FRuntimeBuildableInstanceData>* records = nullptr;
	const FIntVector first = GetCell(box.Min);
	const FIntVector last = GetCell(box.Max);
	for (int32 x = first.X; x <= last.X; ++x)
	{
		for (int32 y = first.Y; y <= last.Y; ++y)
		{
			for (int32 z = first.Z; z <= last.Z; ++z)
			{
				const FIntVector cell(x, y, z);
				const TArray<FGridEntry>* const entries = mInstanceGridHash.Find(cell);
				const FVector offset = FVector(cell) * CellSize;
				const FVector3f center(box.GetCenter() - offset);
				const FBox3f inside(FVector3f(box.Min - offset), FVector3f(box.Max - offset));
				for (int32 index = 0; entries && index < entries->Num(); ++index)
				{
					const FGridEntry& entry = (*entries)[index];
					if (FVector3f::DistSquared(entry.OffsetInCell, center) > float(reach * reach) ||
						!inside.IsInsideOrOn(entry.OffsetInCell))
					{
						continue;
					}
					if (Exchange(type, entry.ID.BuildableClass) != entry.ID.BuildableClass)
					{
						records = &mBuildableClassToRuntimeData[entry.ID.BuildableClass];
					}
					visitor(entry.ID, (*records)[entry.ID.RuntimeIndex]);
				}
			}
		}
	}
}

void AQPLightweightBuildableSubsystem::ShowCustomization(FRuntimeBuildableInstanceData& record) const
{
	FFactoryCustomizationData& customization = record.CustomizationData;
	customization.Initialize(AQPGameState::Find(GetWorld()), NumCustomFloats);
	AProxmeshManager::SetCustomPrimitiveDataOnHandles(record.Handles, customization.Data, true);
	// Frees the custom data, because the instances have their own copy.
	customization.Data.Empty();
}

void AQPLightweightBuildableSubsystem::SetCustomizationDataOnInstance(
	TSubclassOf<AQPBuildable> buildableClass, const FFactoryCustomizationData& customizationData, int32 index)
{
	FRuntimeBuildableInstanceData* const record = GetRuntimeDataForBuildableClassAndIndex(buildableClass, index);
	if (!record || !record->IsValid())
	{
		return;
	}
	record->CustomizationData = customizationData;
	ShowCustomization(*record);
	if (AQPBuildable* const temporary = FindTemporaryByBuildableClassAndIndex(buildableClass, index))
	{
		temporary->SetCustomizationData_Native(customizationData, true);
	}
}

void AQPLightweightBuildableSubsystem::CopyCustomizationDataFromTemporaryToInstance(AQPBuildable* temporary)
{
	const FLightweightBuildableID id{temporary->GetClass(), GetRuntimeDataIndexForBuildable(temporary)};
	FRuntimeBuildableInstanceData* const record = GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex);
	if (!record)
	{
		return;
	}
	record->CustomizationData = temporary->GetCustomizationData_Native();
	ShowCustomization(*record);
	for (AQPLightweightBuildableRepProxy* const proxy : mAllLightweightReplicationProxies)
	{
		proxy->AddCustomizationDataForIndex(id, record->CustomizationData);
	}
}

void AQPLightweightBuildableSubsystem::RefreshColors()
{
	if (Exchange(mColorSlotDataDirty, false))
	{
		mClassesPendingColorRefresh = GetBuildableClasses();
		mColorRefreshResumeIndex = 0;
	}
	for (int32 count = 0; count < NumRecoloredPerFrame && !mClassesPendingColorRefresh.IsEmpty(); ++count)
	{
		FRuntimeBuildableInstanceData* const record =
			GetRuntimeDataForBuildableClassAndIndex(mClassesPendingColorRefresh.Last(), mColorRefreshResumeIndex++);
		if (!record)
		{
			mClassesPendingColorRefresh.Pop();
			mColorRefreshResumeIndex = 0;
		}
		else if (record->IsValid())
		{
			ShowCustomization(*record);
		}
	}
}
