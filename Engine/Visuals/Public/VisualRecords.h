#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Math/Transform.h"
#include "UObject/NameTypes.h"
#include "UObject/WeakObjectPtr.h"

class UObject;
class UWorld;

/** Kind of a visual or audio event. */
enum class EVisualRecord : uint8
{
	/** A UParticleSystem or UNiagaraSystem. */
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
	/** The graphics device has finished all work so far. */
	RenderFlush,
	LoadingScreen
};

/** A recorded event. Members that do not apply are empty. */
struct FVisualRecord
{
	EVisualRecord Kind;
	TWeakObjectPtr<const UWorld> World;
	/** World time in seconds. */
	double Time = 0;
	/** Object that the event belongs to, such as the new component. */
	TWeakObjectPtr<const UObject> Object;
	/** Asset that was played, posted or shown. */
	TWeakObjectPtr<const UObject> Asset;
	FTransform Transform;
	/** Name of the socket, parameter or shape. */
	FName Name;
	FString Text;
	TArray<float, TInlineAllocator<4>> Values;
};

/**
 * List of events that would be visible or audible, for tests and tools. Keeps only the latest few thousand. Any thread.
 *
 * Objects with their own state, such as meshes and playing sounds, should be queried directly.
 */
namespace VisualRecords
{
	/** Adds a record and sets its time. If the record has no world, uses the world of its object. */
	ENGINE_API void Add(FVisualRecord record);
	ENGINE_API TArray<FVisualRecord> Get();
	ENGINE_API TArray<FVisualRecord> Get(EVisualRecord kind);
	ENGINE_API void Clear();
}
