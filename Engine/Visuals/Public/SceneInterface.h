#pragma once

#include "Containers/Array.h"
#include "HAL/CriticalSection.h"
#include "Templates/Atomic.h"
#include "Templates/UniquePtr.h"
#include "UObject/WeakObjectPtr.h"

#include <atomic>

class FPrimitiveSceneProxy;
class UActorComponent;
class UPrimitiveComponent;
class UWorld;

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

	/**
	 * Returns true if the first local player's camera was within the component's draw distance in the last frame. Any thread may call this
	 * while the component does not move.
	 */
	bool IsInView(const UPrimitiveComponent& component) const;
	/** Returns the world time of the last complete frame. May be called on any thread. */
	float GetTime() const { return Time; }
	/** `lastRenderTime` is when the object was last drawn. `tolerance` is the maximum number of seconds since then. */
	static bool IsRecent(float now, float lastRenderTime, float tolerance);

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
	TAtomic<float> Time = 0.f;
	/** True if there was a local player in the last frame. */
	TAtomic<bool> bHasView = false;
	/**
	 * Camera location of the first local player in the last frame. Another thread may read coordinates of two different frames. IsInView
	 * may then be wrong once, which does no harm.
	 */
	TAtomic<double> ViewLocation[3];
	FCriticalSection DirtySection;
	TArray<TWeakObjectPtr<UActorComponent>> DirtyComponents;
	TArray<TUniquePtr<FPrimitiveSceneProxy>> RetiredProxies;
	/** Components on which ReportVisibility is called while they are visible. */
	TArray<TWeakObjectPtr<UPrimitiveComponent>> Reporters;
	int32 NextReporter = 0;
	std::atomic<int32> NumInstanceUpdates = 0;
};
