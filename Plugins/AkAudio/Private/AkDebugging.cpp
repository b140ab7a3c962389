#include "AkDebugging.h"

#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "DrawDebugHelpers.h"
#include "Engine/Canvas.h"
#include "UObject/ObjectIterator.h"

DEFINE_LOG_CATEGORY_STATIC(LogAkAudio, Log, All);

template <typename Predicate>
static void ListComponents(const UObject* worldContext, bool byClass, Predicate counts)
{
	const UWorld* const world = worldContext ? worldContext->GetWorld() : nullptr;
	TMap<FString, int32> groups;
	for (TObjectIterator<UAkComponent> component; component; ++component)
	{
		if (component->GetWorld() == world && counts(**component))
		{
			const UObject* const of = byClass ? static_cast<const UObject*>(component->GetClass()) : component->GetOuter();
			++groups.FindOrAdd(GetNameSafe(of));
		}
	}
	for (const auto& [name, count] : groups)
	{
		UE_LOG(LogAkAudio, Log, TEXT("%s: %d sound components"), *name, count);
	}
}

void UAkDebugging::TrackAkComponents(const UObject* worldContext, bool byClass)
{
	ListComponents(worldContext, byClass, [](const UAkComponent&) { return true; });
}

void UAkDebugging::TrackAkComponentsWithNoPositionOrOwner(const UObject* worldContext)
{
	ListComponents(worldContext, false,
		[](const UAkComponent& component) { return !component.GetOwner() || component.GetComponentLocation().IsZero(); });
}

void FAkAudioDevice::DisplayDebug(const UWorld* world, UCanvas* canvas, bool showAttenuation) const
{
	for (const auto& [id, playing] : Playing)
	{
		const UAkAudioEvent* const event = playing.Event.Get();
		const UAkGameObject* const object = playing.Object.Get();
		if (playing.World.Get() != world || !event || !object)
		{
			continue;
		}
		canvas->DisplayDebugManager.DrawString(FString::Printf(
			TEXT("%s of %s at %s"), *event->GetName(), *GetNameSafe(object->GetOuter()), *object->SoundLocation.ToString()));
		if (showAttenuation && event->MaxAttenuationRadius > 0.f)
		{
			DrawDebugSphere(world, object->SoundLocation, event->MaxAttenuationRadius, 16, FColor::White);
		}
	}
}
