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
 * Assigns the pooled lights and meshes of a world to the buildings nearest to the player, and counts what machines produce.
 *
 * Other threads send requests through the static functions. Once per frame, the background thread handles them, and lets the game thread
 * update the components.
 *
 * There are no locks. The game thread uses the pool only while the background thread waits for it.
 */
class VARNHOLT_API FQPBackgroundThread final : public FRunnable
{
public:
	// Lifecycle, game thread only

	/**
	 * Starts the background thread. Returns the running thread if there is one, even for another world. Null if the world is being
	 * destroyed.
	 */
	static FQPBackgroundThread* InitVarnholtBackgroundThread(UWorld* world);
	/** Ends the thread, unless it runs for another world. The handles of all buildings become invalid. */
	static void Shutdown(const UWorld* world);
	/** The running background thread. Null if there is none. */
	static FQPBackgroundThread* Runnable;

	// Requests from buildings, game thread only

	/** Shows the pooled lights and meshes from the building's decoration template. The building later gets a handle for each of them. */
	static void RegisterActor(AActor* actor);
	/** Removes the pooled lights and meshes of a building that stood at `location`. */
	static void RemoveHandles(const TArray<FPoolHandle*>& handles, const FVector& location);
	/** Shows or hides the pooled light or mesh of each handle. */
	static void UpdateItemStateViaHandle(FPoolHandle* handle, bool state);
	static void UpdateItemStateViaHandle(const TArray<FPoolHandle*>& handles, bool state);
	/** Requests an update of the pooled lights and meshes of these handles. `flags` tells what has changed. */
	static void UpdateItemFlags(const TArray<FPoolHandle*>& handles, EPoolInstanceFlags flags);

	/** Adds `amount` to the number of items of this class that machines have produced. Can be called on any thread. */
	static void EnqueueProductionEntry(TSubclassOf<UQPItemDescriptor> itemClass, uint64 amount);

	UWorld* GetWorldContext() const { return mWorldContext.Get(); }
	/** True until the thread is told to stop. */
	bool IsThreadHealthy() const { return mStopTaskCounter->GetValue() == 0; }
	/** Stops the thread and waits until it has ended. Has to be called before GetProductionTotal(). Game thread only. */
	void EnsureCompletion();
	/** Number of items of a class produced since the thread started. */
	uint64 GetProductionTotal(TSubclassOf<UQPItemDescriptor> itemClass) const;

	bool Init() override;
	uint32 Run() override;
	void Stop() override;
	~FQPBackgroundThread() override;

private:
	struct FProductionEntry
	{
		/** Address of the class. Never dereferenced, because the class may no longer exist. */
		const UClass* ItemClass = nullptr;
		uint64 Amount = 0;
	};
	struct FRegistration
	{
		TWeakObjectPtr<AQPBuildable> Building;
		/** Transform of the building. Copied, because the building may be destroyed before the background thread needs the transform. */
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
	/** Runs a task on the game thread and waits for it. Returns false if the thread has to stop. The task may not have run then. */
	bool RunOnGameThread(TUniqueFunction<void()> task);
	void FindView();

	// Pool items: the lights and meshes that buildings request (QPBackgroundThreadItems.cpp)

	void ResolveHandles_internal();
	void ResolveHandleStates_internal();
	void ResolveUpdates_internal();
	void ResolveRegisterActor_internal();
	void ResolveEnvironmentAwareness_internal();
	TArray<FPoolHandle*> CreateItems(AQPBuildable& building, const FTransform& transform);
	void HandOver(const FNewHandles& newHandles);
	void RemoveItem(FPoolHandle* handle);
	/** Called when buildings near these locations were added or removed. Pooled lights and meshes there adjust their height again. */
	void MarkSurroundings(const TArray<FVector>& locations);
	void UpdateItems(const FVector& view);
	void LendInstances(const FQPPoolType& type, const FPoolInstanceType& instances, TArray<FPoolItem*>& items);

	// Components that show the pool items (QPBackgroundThreadComponents.cpp)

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
	/** Above 0 when the thread has to stop. Shared with its tasks, which may run after the thread is gone. */
	const TSharedRef<FThreadSafeCounter> mStopTaskCounter = MakeShared<FThreadSafeCounter>();
	/** Triggered to wake the thread before its next regular update. */
	FEventRef mNews;

	TQueue<FRegistration, EQueueMode::Mpsc> mRegisterActorQueue;
	TQueue<FPoolHandle*, EQueueMode::Mpsc> mRemoveHandleQueue;
	TQueue<FVector, EQueueMode::Mpsc> mRemovedLocationQueue;
	TQueue<TPair<FPoolHandle*, bool>, EQueueMode::Mpsc> mHandleStateQueue;
	TQueue<TPair<FPoolHandle*, EPoolInstanceFlags>, EQueueMode::Mpsc> mHandleFlagQueue;
	/** Tasks on the game thread for which the background thread is waiting. */
	TArray<FGraphEventRef> mTasks;

	/** Copy of the pool types from the settings. mInstanceTypes and mCandidates have an element with the same index for each type. */
	TArray<FQPPoolType> mPoolTypes;
	TArray<FPoolInstanceType> mInstanceTypes;
	/** Items that are close enough to the view to get a component, for each pool type. */
	TArray<TArray<FPoolItem*>> mCandidates;
	FPoolItems mItems;
	TArray<TUniquePtr<FPoolHandle>> mHandles;
	TArray<FPoolHandle*> mFreeHandles;
	/** View location of the first player, updated by the game thread. Not set if there is no player. */
	TOptional<FVector> mView;
	uint64 mLastFrameCounter;
};
