#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Math/Transform.h"
#include "UObject/NameTypes.h"
#include "UObject/WeakObjectPtr.h"

class UObject;
class UWorld;

/** Kind of a recorded event. The player would see or hear all of these events. */
enum class EVisualRecord : uint8
{
	/** A particle effect was started. Its asset is a UParticleSystem or a UNiagaraSystem. */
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
	/** The program has waited for the graphics device (see FlushRenderingCommands). */
	RenderFlush,
	LoadingScreen
};

/** Recorded event. Members that this kind of event does not need are empty. */
struct FVisualRecord
{
	EVisualRecord Kind;
	TWeakObjectPtr<const UWorld> World;
	/** World time of the event, in seconds. */
	double Time = 0;
	/** Object to which the event belongs, for example the component that was created. */
	TWeakObjectPtr<const UObject> Object;
	/** Asset that was played or shown. */
	TWeakObjectPtr<const UObject> Asset;
	FTransform Transform;
	/** Name of the debug shape, or of the socket to which the effect is attached. */
	FName Name;
	FString Text;
	TArray<float, TInlineAllocator<4>> Values;
};

/** List of the last few thousand visible or audible events. Used by tests and tools. Any thread. */
namespace VisualRecords
{
	/** Adds an event and sets its time. If the event has no world, it gets the world of its object. */
	ENGINE_API void Add(FVisualRecord record);
	ENGINE_API TArray<FVisualRecord> Get();
	ENGINE_API TArray<FVisualRecord> Get(EVisualRecord kind);
	ENGINE_API void Clear();
}
