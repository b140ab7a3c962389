#pragma once

#include "Containers/Array.h"
#include "HAL/CriticalSection.h"
#include "Templates/UniquePtr.h"
#include "UObject/WeakObjectPtr.h"

#include <atomic>

class FPrimitiveSceneProxy;
class FViewHistory;
class UActorComponent;
class UPrimitiveComponent;
class UWorld;

/** Rule by which a component counts as drawn. Calls of `SetLastRenderTime` always count. */
enum class EDrawnRule : uint8
{
	/** Only through `SetLastRenderTime`. */
	ByHand,
	/** All registered components. */
	All,
	/** Components that the first local player could see from the camera location: not hidden and within their draw distance. */
	NearView
};

/**
 * Drawing data of a world. Nothing is drawn, but the scene tracks changes and what would be visible.
 *
 * Game thread, unless a function says otherwise. EndFrame is called at the end of each frame.
 */
class ENGINE_API FSceneInterface
{
public:
	explicit FSceneInterface(UWorld& world);
	~FSceneInterface();

	UWorld* GetWorld() const { return &World; }
	/** Returns false on dedicated servers. There are then no proxies and effects, and nothing counts as drawn. */
	bool CanRender() const;

	EDrawnRule DrawnRule = EDrawnRule::NearView;
	/**
	 * Returns the time of the last view that showed the component, or -1000 if there was none. Only for components that are drawable now.
	 * Any thread, as long as no other thread moves the component.
	 */
	float GetLastViewTime(const UPrimitiveComponent& component) const;
	/** Returns the time of the last complete frame. Any thread. */
	float GetTime() const;
	/** Returns true if the render time is not longer ago than the tolerance. */
	static bool IsRecent(float now, float lastRenderTime, float tolerance);
	/** Returns the number of frames in which a local player had a view. */
	uint32 GetNumViews() const;

	/** Called when the instances of a proxy were overwritten. Any thread. */
	void UpdatePrimitiveInstances(FPrimitiveSceneProxy* proxy) { ++NumInstanceUpdates; }
	int32 GetNumInstanceUpdates() const { return NumInstanceUpdates; }

	/** Creates the component's render state again at the end of the frame. Any thread. */
	void AddDirtyComponent(UActorComponent* component);
	/** Destroys the proxy when no thread can be using it any more. The component must not refer to it any more. */
	void RetireProxy(FPrimitiveSceneProxy* proxy);
	/** Called when the component's render state was created. */
	void AddPrimitive(UPrimitiveComponent* component);

	/** Called after the cameras were updated. Stores the view, calls ReportVisibility on visible components and applies changes. */
	void EndFrame();

private:
	void NoteView();
	void ReportVisibility();

	UWorld& World;
	TUniquePtr<FViewHistory> Views;
	FCriticalSection DirtySection;
	TArray<TWeakObjectPtr<UActorComponent>> DirtyComponents;
	TArray<TUniquePtr<FPrimitiveSceneProxy>> RetiredProxies;
	/** Components for which ReportVisibility is called. */
	TArray<TWeakObjectPtr<UPrimitiveComponent>> Reporters;
	int32 NextReporter = 0;
	std::atomic<int32> NumInstanceUpdates = 0;
};
