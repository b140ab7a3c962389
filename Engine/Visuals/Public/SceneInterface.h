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

/** Determines which components count as recently drawn, besides those for which SetLastRenderTime was called. */
enum class EDrawnRule : uint8
{
	/** Only components for which SetLastRenderTime was called count as drawn. */
	ByHand,
	/** All registered components count as drawn. */
	All,
	/** Components near the first local player's camera count as drawn, up to their draw distance. Hidden components do not. */
	NearView
};

/**
 * Keeps track of changed components and determines which ones would be visible. Draws nothing.
 *
 * Call all functions on the game thread, unless their comment says otherwise.
 */
class ENGINE_API FSceneInterface
{
public:
	explicit FSceneInterface(UWorld& world);
	~FSceneInterface();

	UWorld* GetWorld() const { return &World; }
	/** Returns false on a dedicated server. There are then no scene proxies or particle effects, and no component counts as drawn. */
	bool CanRender() const;

	EDrawnRule DrawnRule = EDrawnRule::NearView;
	/**
	 * Returns the world time at which the component was last visible. -1000 if never, or if it cannot be drawn now. Any thread may call
	 * this while the component does not move.
	 */
	float GetLastViewTime(const UPrimitiveComponent& component) const;
	/** Returns the world time of the last complete frame. May be called on any thread. */
	float GetTime() const;
	/** `lastRenderTime` is when the object was last drawn. `tolerance` is the maximum number of seconds since then. */
	static bool IsRecent(float now, float lastRenderTime, float tolerance);
	/** Returns the number of frames in which a local player has viewed the world. */
	uint32 GetNumViews() const;

	/** Called after a worker thread has overwritten the instance transforms of a proxy. May be called on any thread. */
	void UpdatePrimitiveInstances(FPrimitiveSceneProxy* proxy) { ++NumInstanceUpdates; }
	int32 GetNumInstanceUpdates() const { return NumInstanceUpdates; }

	/** Schedules the component's render state to be created again at the end of the frame. May be called on any thread. */
	void AddDirtyComponent(UActorComponent* component);
	/** Takes over a proxy that the component no longer uses. Destroys it later, when no other thread can be using it. */
	void RetireProxy(FPrimitiveSceneProxy* proxy);
	/** Called after the render state of a component was created. */
	void AddPrimitive(UPrimitiveComponent* component);

	/** Called at the end of each frame, after the cameras were updated. Notifies visible components and updates changed render states. */
	void EndFrame();

private:
	void NoteView();
	void ReportVisibility();

	UWorld& World;
	TUniquePtr<FViewHistory> Views;
	FCriticalSection DirtySection;
	TArray<TWeakObjectPtr<UActorComponent>> DirtyComponents;
	TArray<TUniquePtr<FPrimitiveSceneProxy>> RetiredProxies;
	/** Components on which ReportVisibility is called while they are visible. */
	TArray<TWeakObjectPtr<UPrimitiveComponent>> Reporters;
	int32 NextReporter = 0;
	std::atomic<int32> NumInstanceUpdates = 0;
};
