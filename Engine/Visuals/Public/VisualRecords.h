#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Math/Transform.h"
#include "UObject/NameTypes.h"
#include "UObject/WeakObjectPtr.h"

class UObject;
class UWorld;

/** What would have been seen or heard. */
enum class EVisualRecord : uint8
{
	/** An effect, of either kind. */
	Effect,
	Decal,
	SoundPost,
	SoundStop,
	SoundParameter,
	SoundSwitch,
	CameraAnimation,
	CameraAnimationStop,
	DebugShape,
	Screenshot,
	/** Everything that was asked of the graphics device so far is done. */
	RenderFlush,
	LoadingScreen
};

/** One entry of the list, in the order of the calls. What does not apply is empty. */
struct FVisualRecord
{
	EVisualRecord Kind;
	TWeakObjectPtr<const UWorld> World;
	/** The world's. */
	double Time = 0;
	/** What it happened to or hangs on, such as the new component. */
	TWeakObjectPtr<const UObject> Object;
	/** What was played, posted or shown. */
	TWeakObjectPtr<const UObject> Asset;
	FTransform Transform;
	/** The socket, parameter or shape. */
	FName Name;
	FString Text;
	TArray<float, TInlineAllocator<4>> Values;
};

/**
 * The list of what would have been seen or heard, for tests and tools. Only the latest few thousand are kept. Any thread.
 *
 * What has state of its own, such as a mesh or a sound that plays, is asked directly.
 */
namespace VisualRecords
{
	/** Fills in the world of the record's object, if there is none yet, and the time. */
	ENGINE_API void Add(FVisualRecord record);
	ENGINE_API TArray<FVisualRecord> Get();
	ENGINE_API TArray<FVisualRecord> Get(EVisualRecord kind);
	ENGINE_API void Clear();
}
