#pragma once

#include "Containers/Array.h"
#include "Delegates/Delegate.h"
#include "Templates/SharedPointer.h"
#include "UObject/GCObject.h"
#include "UObject/ObjectPtr.h"
#include "UObject/SoftObjectPath.h"

DECLARE_DELEGATE(FStreamableDelegate);

/**
 * Request to load content. The loaded content stays in memory as long as this handle exists.
 *
 * The callback is called on the game thread, but never during the call that creates or starts the request. Game thread only.
 */
class ENGINE_API FStreamableHandle : public TSharedFromThis<FStreamableHandle>, public FGCObject
{
public:
	/** Starts a request that was created with the parameter `startStalled`. */
	void StartStalledHandle();
	/** Replaces the callback of the request. Returns false if the request has already ended. */
	bool BindCompleteDelegate(FStreamableDelegate callback);
	/** Releases the loaded content. If the callback was not called yet, it will not be called any more. */
	void CancelHandle();

	/** Returns the first requested asset, or null if it is not loaded. */
	UObject* GetLoadedAsset() const { return Assets.IsEmpty() ? nullptr : Assets[0].Get(); }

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

/** Loads objects for soft references without blocking the caller. Available through UAssetManager. Game thread only. */
class ENGINE_API FStreamableManager
{
public:
	static constexpr int32 DefaultAsyncLoadPriority = 0;

	/** Returns null if there are no paths. */
	TSharedPtr<FStreamableHandle> RequestAsyncLoad(TArray<FSoftObjectPath> paths,
		FStreamableDelegate callback = FStreamableDelegate(), int32 priority = DefaultAsyncLoadPriority,
		bool manageActiveHandle = false, bool startStalled = false, FString debugName = TEXT("RequestAsyncLoad"));
	TSharedPtr<FStreamableHandle> RequestAsyncLoad(const FSoftObjectPath& path,
		FStreamableDelegate callback = FStreamableDelegate(), int32 priority = DefaultAsyncLoadPriority,
		bool manageActiveHandle = false, bool startStalled = false, FString debugName = TEXT("RequestAsyncLoad"));
};
