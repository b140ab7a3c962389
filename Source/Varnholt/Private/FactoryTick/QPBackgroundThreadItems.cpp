// Items of the pool (places where buildings can show a shared light or mesh), and which of them get a component

#include "Buildables/QPBuildable.h"
#include "Components/SceneComponent.h"
#include "Environment/QPDecorationTemplate.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "FactoryTick/QPPoolableProxyComponentBase.h"
#include "HAL/IConsoleManager.h"
#include "Misc/CoreGlobals.h"
#include "UObject/GarbageCollection.h"
#include "VarnholtLog.h"

namespace
{
	TAutoConsoleVariable<int32> EnvironmentAware(TEXT("pool.EnvironmentAware"), 0, TEXT(""), ECVF_Cheat);

	/** Some lights and meshes reach down to the ground. Their length is updated when buildings change within this distance, in cm. */
	constexpr double SurroundingsRadius = 10000.;
}

// Requests from buildings

void FQPBackgroundThread::RegisterActor(AActor* actor)
{
	AQPBuildable* const building = Cast<AQPBuildable>(actor);
	if (IsValid(building) && (Runnable || InitVarnholtBackgroundThread(building->GetWorld())))
	{
		UE_LOG(LogPoolSystem, Verbose, TEXT(" Registering actor of name %s "), *building->GetName());
		Runnable->mRegisterActorQueue.Enqueue({building, building->GetActorTransform()});
	}
}

void FQPBackgroundThread::RemoveHandles(const TArray<FPoolHandle*>& handles, const FVector& location)
{
	if (!Runnable)
	{
		return;
	}
	check(IsInGameThread());
	Runnable->mRemovedLocationQueue.Enqueue(location);
	for (FPoolHandle* const handle : handles)
	{
		Runnable->mRemoveHandleQueue.Enqueue(handle);
	}
}

void FQPBackgroundThread::UpdateItemStateViaHandle(FPoolHandle* handle, bool state)
{
	check(Runnable);
	UE_LOG(LogPoolSystem, Verbose, TEXT(" Enqueue handle %p to %s"), handle, state ? TEXT("True") : TEXT("False"));
	Runnable->mHandleStateQueue.Enqueue({handle, state});
}

void FQPBackgroundThread::UpdateItemStateViaHandle(const TArray<FPoolHandle*>& handles, bool state)
{
	for (FPoolHandle* const handle : handles)
	{
		UpdateItemStateViaHandle(handle, state);
	}
}

void FQPBackgroundThread::UpdateItemFlags(const TArray<FPoolHandle*>& handles, EPoolInstanceFlags flags)
{
	if (Runnable)
	{
		for (FPoolHandle* const handle : handles)
		{
			Runnable->mHandleFlagQueue.Enqueue({handle, flags});
		}
	}
}

// Handling of the requests that buildings have queued

void FQPBackgroundThread::ResolveHandles_internal()
{
	check(!IsInGameThread());
	if (mRemoveHandleQueue.IsEmpty())
	{
		return;
	}
	UE_LOG(LogPoolSystem, VeryVerbose, TEXT("Start handle removal"));
	for (FPoolHandle* handle; mRemoveHandleQueue.Dequeue(handle);)
	{
		RemoveItem(handle);
	}
	UE_LOG(LogPoolSystem, VeryVerbose, TEXT("Finished handle removal"));
}

void FQPBackgroundThread::RemoveItem(FPoolHandle* handle)
{
	const int32 index = handle->GetHandleId();
	if (!mItems.IsValidIndex(index))
	{
		return;
	}
	FPoolItem& last = *mItems.Last();
	UE_LOG(LogPoolSystem, VeryVerbose, TEXT("Handle remove / remap: "));
	UE_LOG(LogPoolSystem, VeryVerbose, TEXT("Removing handle[%p] of id %d. \tRemap with handle[%p] of id %d"), handle, index,
		last.Handle, last.Handle->GetHandleId());
	if (last.Handle == handle)
	{
		UE_LOG(LogPoolSystem, VeryVerbose, TEXT(" last == first"));
	}
	else
	{
		UE_LOG(LogPoolSystem, VeryVerbose, TEXT("Swapping info from [%p]last of id %d to removed index %d."), &last,
			last.Handle->GetHandleId(), index);
	}
	mItems[index]->TryReleaseInstance();
	// The last item moves to `index`. Releases its component, which refers to the old index. UpdateItems() assigns another one.
	last.TryReleaseInstance();
	last.Handle->SetHandle(index);
	handle->Release();
	mFreeHandles.Add(handle);
	mItems.RemoveAtSwap(index);
}

void FQPBackgroundThread::ResolveHandleStates_internal()
{
	check(!IsInGameThread());
	for (TPair<FPoolHandle*, bool> request; mHandleStateQueue.Dequeue(request);)
	{
		const auto& [handle, isShown] = request;
		if (!handle || !handle->GetOwner() || !mItems.IsValidIndex(handle->GetHandleId()))
		{
			continue;
		}
		FPoolItem& item = *mItems[handle->GetHandleId()];
		if (item.IsActive() != isShown)
		{
			item.Relevance = isShown ? 1.f : FPoolItem::Inactive;
			item.TryReleaseInstance();
		}
	}
}

void FQPBackgroundThread::ResolveUpdates_internal()
{
	check(!IsInGameThread());
	for (TPair<FPoolHandle*, EPoolInstanceFlags> request; mHandleFlagQueue.Dequeue(request);)
	{
		const int32 id = request.Key->GetHandleId();
		if (mItems.IsValidIndex(id) && mItems[id]->Instance)
		{
			mItems[id]->Instance->SetFlags(request.Value);
		}
	}
}

void FQPBackgroundThread::ResolveRegisterActor_internal()
{
	check(!IsInGameThread());
	if (mRegisterActorQueue.IsEmpty())
	{
		return;
	}
	UE_LOG(LogPoolSystem, VeryVerbose, TEXT("Thread of %p is resolving actors"), this);
	TArray<FNewHandles> newHandles;
	TArray<FVector> locations;
	{
		const FGCScopeGuard guard;
		for (FRegistration registration; mRegisterActorQueue.Dequeue(registration);)
		{
			if (AQPBuildable* const building = registration.Building.Get())
			{
				locations.Add(registration.Transform.GetLocation());
				newHandles.Add({registration.Building, CreateItems(*building, registration.Transform)});
			}
		}
		MarkSurroundings(locations);
	}
	RunOnGameThread(
		[this, newHandles = MoveTemp(newHandles)]
		{
			for (const FNewHandles& handles : newHandles)
			{
				HandOver(handles);
			}
		});
}

TArray<FPoolHandle*> FQPBackgroundThread::CreateItems(AQPBuildable& building, const FTransform& transform)
{
	TArray<FPoolHandle*> handles;
	for (const UQPPoolableProxyComponentBase* const proxy :
		AQPDecorationTemplate::GetPoolAbleComponentsFromSubclass(building.GetDecorationTemplate()))
	{
		const FQPPoolType* const type = mPoolTypes.FindByPredicate(
			[proxy](const FQPPoolType& candidate) { return candidate.mProxyComponent == proxy->GetClass(); });
		if (!type)
		{
			continue;
		}
		if (mFreeHandles.IsEmpty())
		{
			mFreeHandles.Add(mHandles[mHandles.Add(MakeUnique<FPoolHandle>())].Get());
		}
		FPoolHandle* const handle = mFreeHandles.Pop();
		const int32 id = mItems.Add(MakeUnique<FPoolItem>(*type, proxy->GetRelativeTransform() * transform, handle));
		handle->SetHandle(id, &building);
		handles.Add(handle);
	}
	return handles;
}

void FQPBackgroundThread::HandOver(const FNewHandles& newHandles)
{
	AQPBuildable* const building = newHandles.Building.Get();
	if (!building || !building->mIsRegisteredWithBackgroundThread)
	{
		// The building was destroyed or unregistered meanwhile.
		for (FPoolHandle* const handle : newHandles.Handles)
		{
			RemoveItem(handle);
		}
		return;
	}
	building->mPoolHandles = newHandles.Handles;
	// Applies the current state of the building, because the building could not report it before it got these handles.
	if (building->IsHidden() || !building->GetPoolHandleInitialState())
	{
		for (const FPoolHandle* const handle : newHandles.Handles)
		{
			mItems[handle->GetHandleId()]->Relevance = FPoolItem::Inactive;
		}
	}
}

void FQPBackgroundThread::ResolveEnvironmentAwareness_internal()
{
	TArray<FVector> locations;
	for (FVector location; mRemovedLocationQueue.Dequeue(location);)
	{
		locations.Add(location);
	}
	if (EnvironmentAware.GetValueOnAnyThread() == 1)
	{
		const FGCScopeGuard guard;
		MarkSurroundings(locations);
	}
}

void FQPBackgroundThread::MarkSurroundings(const TArray<FVector>& locations)
{
	for (int32 type = 0; type < mPoolTypes.Num(); ++type)
	{
		if (!mPoolTypes[type].bAdjustHeight)
		{
			continue;
		}
		for (const TUniquePtr<FPoolInstanceBase>& instance : mInstanceTypes[type].Instances)
		{
			const USceneComponent* const component = instance->IsFree() ? nullptr : instance->GetActorComponent();
			if (component && locations.ContainsByPredicate([place = component->GetComponentLocation()](const FVector& location)
								 { return FVector::DistSquared(place, location) < FMath::Square(SurroundingsRadius); }))
			{
				UE_LOG(LogPoolSystem, Verbose, TEXT("Instance will be updates: Dirty_EnvironmentContext"));
				instance->SetFlags(EPoolInstanceFlags::Dirty_EnvironmentContext);
				UE_LOG(LogPoolSystem, Verbose, TEXT(" Instance[ %p ], id %d, Dirty state: %d [%p]component name: %s"),
					instance.Get(), instance->GetPoolItemId(), int32(instance->GetFlags()), component, *component->GetName());
			}
		}
	}
}

// Assignment of components from the pool to the lights and meshes near the player

void FQPBackgroundThread::UpdateItems(const FVector& view)
{
	for (const TUniquePtr<FPoolItem>& item : mItems)
	{
		item->ComputeRelevance(view);
		if (item->IsActive() && item->Relevance <= 1.f)
		{
			mCandidates[item->VisualType - mPoolTypes.GetData()].Add(item.Get());
		}
		else
		{
			item->TryReleaseInstance();
		}
	}
	for (int32 type = 0; type < mPoolTypes.Num(); ++type)
	{
		LendInstances(mPoolTypes[type], mInstanceTypes[type], mCandidates[type]);
		mCandidates[type].Reset();
	}
}

void FQPBackgroundThread::LendInstances(const FQPPoolType& type, const FPoolInstanceType& instances, TArray<FPoolItem*>& items)
{
	int32 shown = items.Num();
	if (!type.bVisual_Instanced && shown > instances.GetMaxCount())
	{
		shown = instances.GetMaxCount();
		items.Sort([](const FPoolItem& a, const FPoolItem& b) { return a.Relevance < b.Relevance; });
		for (int32 index = shown; index < items.Num(); ++index)
		{
			items[index]->TryReleaseInstance();
		}
	}
	int32 next = 0;
	for (int32 index = 0; index < shown; ++index)
	{
		FPoolItem& item = *items[index];
		if (item.Instance)
		{
			continue;
		}
		while (next < instances.GetMaxCount() && !instances.Instances[next]->IsFree())
		{
			++next;
		}
		if (next == instances.GetMaxCount())
		{
			return;
		}
		UE_LOG(LogPoolSystem, VeryVerbose, TEXT("Finding instance for [%p]"), &item);
		item.Instance = instances.Instances[next].Get();
		item.Instance->Claim(item.Handle->GetHandleId());
	}
}
