#pragma once

#include "Async/TaskGraphInterfaces.h"
#include "Containers/Map.h"
#include "Containers/Queue.h"
#include "FactoryTick/PoolInstance.h"
#include "FactoryTick/QPPoolSettings.h"
#include "HAL/Event.h"
#include "HAL/Runnable.h"
#include "HAL/ThreadSafeCounter.h"
#include "Misc/Optional.h"
#include "Templates/SharedPointer.h"

class APoolRoot;
class AQPBuildable;
class FRunnableThread;
class UQPItemDescriptor;
class UWorld;

/**
 * Lends a world's pooled lights and meshes to the buildings that are nearest to the player, and counts what machines produce.
 *
 * One thread at the lowest priority. Others only post requests, through the static functions. Once a frame it goes through them,
 * finds out which items matter most, and has the game thread bring the components up to date.
 *
 * There are no locks: the pool belongs to this thread, and to tasks of the game thread while this one waits for them.
 */
class VARNHOLT_API FQPBackgroundThread final : public FRunnable
{
public:
	// Life. Game thread.

	/** Starts the thread for a world. If it serves another one already, it goes on doing so. Null for a world that ends. */
	static FQPBackgroundThread* InitVarnholtBackgroundThread(UWorld* world);
	/** Ends the thread, unless it serves another world. Buildings have no handles any more. */
	static void Shutdown(const UWorld* world);
	/** The thread there is, or null. */
	static FQPBackgroundThread* Runnable;

	// Requests of buildings. Game thread.

	/** Has the lights and meshes of the building's decoration template shown. The building is given its handles later. */
	static void RegisterActor(AActor* actor);
	/** @param location   where the building was */
	static void RemoveHandles(const TArray<FPoolHandle*>& handles, const FVector& location);
	/** Shows or hides items. */
	static void UpdateItemStateViaHandle(FPoolHandle* handle, bool state);
	static void UpdateItemStateViaHandle(const TArray<FPoolHandle*>& handles, bool state);
	/** Has what shows the items brought up to date. */
	static void UpdateItemFlags(const TArray<FPoolHandle*>& handles, EPoolInstanceFlags flags);

	/** A machine has made something. Any thread. */
	static void EnqueueProductionEntry(TSubclassOf<UQPItemDescriptor> itemClass, uint64 amount);

	UWorld* GetWorldContext() const { return mWorldContext.Get(); }
	/** Nobody has asked it to stop. */
	bool IsThreadHealthy() const { return mStopTaskCounter->GetValue() == 0; }
	/** Stops it and waits until it has. What it counted may be read from then on. Game thread. */
	void EnsureCompletion();
	/** All that was made of an item since the thread began. */
	uint64 GetProductionTotal(TSubclassOf<UQPItemDescriptor> itemClass) const;

	bool Init() override;
	uint32 Run() override;
	void Stop() override;
	~FQPBackgroundThread() override;

private:
	struct FProductionEntry
	{
		/** Only its address counts: the class may be gone by now. */
		const UClass* ItemClass = nullptr;
		uint64 Amount = 0;
	};
	struct FRegistration
	{
		TWeakObjectPtr<AQPBuildable> Building;
		/** Taken along, since the building may go while this thread reads. */
		FTransform Transform;
	};
	struct FNewHandles
	{
		TWeakObjectPtr<AQPBuildable> Building;
		TArray<FPoolHandle*> Handles;
	};

	explicit FQPBackgroundThread(UWorld* world);
	void Cleanup();

	void RunPass();
	void ResolveProductionQueue();
	/** Waits for a task of the game thread. False when the thread shall stop instead: the task may then be skipped. */
	bool RunOnGameThread(TUniqueFunction<void()> task);
	void FindView();

	// Items (QPBackgroundThreadItems.cpp)

	void ResolveHandles_internal();
	void ResolveHandleStates_internal();
	void ResolveUpdates_internal();
	void ResolveRegisterActor_internal();
	void ResolveEnvironmentAwareness_internal();
	TArray<FPoolHandle*> CreateItems(AQPBuildable& building, const FTransform& transform);
	void HandOver(const FNewHandles& newHandles);
	void RemoveItem(FPoolHandle* handle);
	/** Has the ground looked for again by what is shown near these places. */
	void MarkSurroundings(const TArray<FVector>& locations);
	void UpdateItems(const FVector& view);
	void LendInstances(const FQPPoolType& type, const FPoolInstanceType& instances, TArray<FPoolItem*>& items);

	// Components (QPBackgroundThreadComponents.cpp)

	void InitializeDefaultPoolComponents();
	void SpawnPoolRoot();
	void CreateComponent(const FQPPoolType& type, FPoolInstanceBase& instance);
	void UpdateComponents();
	void RefreshScalabilityVariables();
	void ApplyScalability();
	void ChangeInstanceCounts();

	TQueue<FProductionEntry, EQueueMode::Mpsc> mProductionQueue;
	TMap<const UClass*, uint64> mProductionTotals;
	TWeakObjectPtr<UWorld> mWorldContext;
	TUniquePtr<FRunnableThread> mThread;
	TWeakObjectPtr<APoolRoot> mPoolOwner;
	/** Above 0 once the thread shall stop. Shared with its tasks, which may come when it is gone. */
	const TSharedRef<FThreadSafeCounter> mStopTaskCounter = MakeShared<FThreadSafeCounter>();
	/** Ends a rest of the thread early. */
	FEventRef mNews;

	TQueue<FRegistration, EQueueMode::Mpsc> mRegisterActorQueue;
	TQueue<FPoolHandle*, EQueueMode::Mpsc> mRemoveHandleQueue;
	TQueue<FVector, EQueueMode::Mpsc> mRemovedLocationQueue;
	TQueue<TPair<FPoolHandle*, bool>, EQueueMode::Mpsc> mHandleStateQueue;
	TQueue<TPair<FPoolHandle*, EPoolInstanceFlags>, EQueueMode::Mpsc> mHandleFlagQueue;
	/** Those that the thread waits for. */
	TArray<FGraphEventRef> mTasks;

	/** A copy of the settings. A kind has the same index in all three lists. */
	TArray<FQPPoolType> mPoolTypes;
	TArray<FPoolInstanceType> mInstanceTypes;
	/** The items in range. */
	TArray<TArray<FPoolItem*>> mCandidates;
	FPoolItems mItems;
	TArray<TUniquePtr<FPoolHandle>> mHandles;
	TArray<FPoolHandle*> mFreeHandles;
	/** Where the first player looks from, as the game thread last said; none without a player. */
	TOptional<FVector> mView;
	uint64 mLastFrameCounter;
};
