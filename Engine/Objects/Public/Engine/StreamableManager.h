#pragma once

#include "Containers/Array.h"
#include "Delegates/Delegate.h"
#include "Templates/SharedPointer.h"
#include "UObject/ObjectPtr.h"
#include "UObject/GCObject.h"
#include "UObject/SoftObjectPath.h"

DECLARE_DELEGATE(FStreamableDelegate);

/**
 * One request to load content, which keeps what it loaded alive as long as somebody holds it.
 *
 * The callback runs on the game thread, after the call that made or started the request has returned. Game thread.
 */
class ENGINE_API FStreamableHandle : public TSharedFromThis<FStreamableHandle>, public FGCObject
{
public:
	/** Begins a request that was made stalled. */
	void StartStalledHandle();
	/** In place of the callback given with the request. False when it is over already. */
	bool BindCompleteDelegate(FStreamableDelegate callback);
	/** The callback will not run, and what was loaded is let go. */
	void CancelHandle();
	/** Loads what is missing now, and runs the callback. */
	void WaitUntilComplete();

	bool IsStalled() const { return State == EState::Stalled; }

	/** The first of the requested assets; null when it could not be loaded. */
	UObject* GetLoadedAsset() const { return Assets.IsEmpty() ? nullptr : Assets[0].Get(); }
	const FString& GetDebugName() const { return DebugName; }

	void AddReferencedObjects(FReferenceCollector& collector) override;
	FString GetReferencerName() const override { return TEXT("FStreamableHandle: ") + DebugName; }

private:
	friend class FStreamableManager;
	enum class EState : uint8
	{
		Stalled,
		Waiting,
		Done,
		Canceled,
	};

	void Complete();

	TArray<FSoftObjectPath> Paths;
	TArray<TObjectPtr<UObject>> Assets;
	FStreamableDelegate Callback;
	FString DebugName;
	EState State = EState::Stalled;
};

/** Loads soft references without holding up the caller. Reached through UAssetManager. Game thread. */
class ENGINE_API FStreamableManager
{
public:
	static constexpr int32 DefaultAsyncLoadPriority = 0;
	static constexpr int32 AsyncLoadHighPriority = 100;

	/** Null when no path is given. The callback may hold the handle. */
	TSharedPtr<FStreamableHandle> RequestAsyncLoad(TArray<FSoftObjectPath> paths,
		FStreamableDelegate callback = FStreamableDelegate(), int32 priority = DefaultAsyncLoadPriority,
		bool manageActiveHandle = false, bool startStalled = false, FString debugName = TEXT("RequestAsyncLoad"));
	TSharedPtr<FStreamableHandle> RequestAsyncLoad(const FSoftObjectPath& path,
		FStreamableDelegate callback = FStreamableDelegate(), int32 priority = DefaultAsyncLoadPriority,
		bool manageActiveHandle = false, bool startStalled = false, FString debugName = TEXT("RequestAsyncLoad"));

	TSharedPtr<FStreamableHandle> RequestSyncLoad(
		TArray<FSoftObjectPath> paths, bool manageActiveHandle = false, FString debugName = TEXT("RequestSyncLoad"));
	UObject* LoadSynchronous(const FSoftObjectPath& path);
};
