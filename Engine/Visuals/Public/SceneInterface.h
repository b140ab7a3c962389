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

/** When a component counts as drawn. Calls to `SetLastRenderTime` count in any case. */
enum class EDrawnRule : uint8
{
	/** Only by those calls. */
	ByHand,
	/** Whatever is registered, wherever it is. */
	All,
	/** What the first local player could see from where the camera is: neither hidden nor beyond its draw distance. */
	NearView
};

/**
 * The drawing side of one world, in which nothing is drawn: what changed in this frame, and what would have been on screen.
 *
 * Game thread, apart from what says otherwise. Ends each frame of its world.
 */
class ENGINE_API FSceneInterface
{
public:
	explicit FSceneInterface(UWorld& world);
	~FSceneInterface();

	UWorld* GetWorld() const { return &World; }
	/** Never on a dedicated server. Without it there are no proxies and no effects, and nothing counts as drawn. */
	bool CanRender() const;

	EDrawnRule DrawnRule = EDrawnRule::NearView;
	/**
	 * The time of the last view that showed a component which could be drawn all along; -1000 = never. Any thread, as long as nobody
	 * moves the component.
	 */
	float GetLastViewTime(const UPrimitiveComponent& component) const;
	/** Of the last frame that is over. Any thread. */
	float GetTime() const;
	/** Whether what was last drawn then was so in one of the frames before "now", as far back as the tolerance. */
	static bool IsRecent(float now, float lastRenderTime, float tolerance);
	/** One for each frame in which a local player saw something. */
	uint32 GetNumViews() const;

	/** The instances that a proxy holds were overwritten. Any thread. */
	void UpdatePrimitiveInstances(FPrimitiveSceneProxy* proxy) { ++NumInstanceUpdates; }
	int32 GetNumInstanceUpdates() const { return NumInstanceUpdates; }

	/** Its render state is made anew at the end of the frame. Any thread. */
	void AddDirtyComponent(UActorComponent* component);
	/** Nobody finds the proxy any more; it goes once nobody can still be reading it. */
	void RetireProxy(FPrimitiveSceneProxy* proxy);
	/** Its render state begins. */
	void AddPrimitive(UPrimitiveComponent* component);

	/** After the cameras: notes the view, tells components that were seen, and puts changes into place. */
	void EndFrame();

private:
	void NoteView();
	void ReportVisibility();

	UWorld& World;
	TUniquePtr<FViewHistory> Views;
	FCriticalSection DirtySection;
	TArray<TWeakObjectPtr<UActorComponent>> DirtyComponents;
	TArray<TUniquePtr<FPrimitiveSceneProxy>> RetiredProxies;
	/** Those that want to know when they are seen. */
	TArray<TWeakObjectPtr<UPrimitiveComponent>> Reporters;
	int32 NextReporter = 0;
	std::atomic<int32> NumInstanceUpdates = 0;
};
