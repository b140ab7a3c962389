#include "AkGameplayStatics.h"

#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "AkRtpc.h"
#include "Engine/World.h"
#include "GameFramework/WorldSettings.h"

static UAkComponent* GetActorComponent(const AActor* actor)
{
	return actor && actor->GetRootComponent() ? UAkGameplayStatics::GetAkComponent(actor->GetRootComponent()) : nullptr;
}

UAkComponent* UAkGameplayStatics::SpawnAkComponentAtLocation(UObject* worldContext, UAkAudioEvent* event, FVector location,
	FRotator rotation, bool autoPost, const FString& eventName, bool autoDestroy)
{
	UWorld* const world = worldContext ? worldContext->GetWorld() : nullptr;
	// A component that is destroyed after its last sound would stay forever if it never plays one.
	const bool isSilent = !FAkAudioDevice::Get() || (autoPost && !event);
	if (!world || (autoDestroy && isSilent))
	{
		return nullptr;
	}
	UAkComponent* const component = NewObject<UAkComponent>(world->GetWorldSettings());
	component->AkAudioEvent = event;
	component->bAutoDestroy = autoDestroy;
	component->SetWorldLocationAndRotation(location, rotation);
	component->RegisterComponentWithWorld(world);
	if (autoPost)
	{
		component->PostAkEvent(event, 0, FOnAkPostEventCallback(), eventName);
	}
	return component;
}

UAkComponent* UAkGameplayStatics::GetAkComponent(
	USceneComponent* attachTo, FName socket, FVector location, EAttachLocation::Type locationType, bool* outCreated)
{
	if (outCreated)
	{
		*outCreated = false;
	}
	if (!attachTo)
	{
		return nullptr;
	}
	for (USceneComponent* child : attachTo->GetAttachChildren())
	{
		UAkComponent* const known = Cast<UAkComponent>(child);
		if (known && known->GetAttachSocketName() == socket)
		{
			return known;
		}
	}

	const FVector relative = locationType == EAttachLocation::KeepWorldPosition
								 ? attachTo->GetSocketTransform(socket).InverseTransformPosition(location)
								 : location;
	UAkComponent* const component = NewObject<UAkComponent>(attachTo->GetOwner());
	component->SetupAttachment(attachTo, socket);
	component->SetRelativeLocation(relative);
	component->RegisterComponent();
	if (outCreated)
	{
		*outCreated = true;
	}
	return component;
}

uint32 UAkGameplayStatics::PostAkEvent(
	UAkAudioEvent* event, AActor* actor, int32 callbackMask, const FOnAkPostEventCallback& callback, bool stopWhenActorDies)
{
	FAkAudioDevice* const device = FAkAudioDevice::Get();
	UAkComponent* const component = device ? GetActorComponent(actor) : nullptr;
	return component ? device->Post(event, *component, callbackMask, callback, !stopWhenActorDies) : 0;
}

UAkComponent* UAkGameplayStatics::PostEventAttached(
	UAkAudioEvent* event, USceneComponent* attachTo, FName socket, bool stopWhenDestroyed)
{
	UAkComponent* const component = GetAkComponent(attachTo, socket);
	FAkAudioDevice* const device = FAkAudioDevice::Get();
	if (component && device)
	{
		device->Post(event, *component, 0, FOnAkPostEventCallback(), !stopWhenDestroyed);
	}
	return component;
}

UAkComponent* UAkGameplayStatics::PostEventAtLocation(
	UAkAudioEvent* event, FVector location, FRotator rotation, UObject* worldContext)
{
	return SpawnAkComponentAtLocation(worldContext, event, location, rotation, true, FString(), true);
}

void UAkGameplayStatics::SetRTPCValue(
	const UAkRtpc* parameter, float value, int32 interpolationMilliseconds, AActor* actor, const FString& name)
{
	if (UAkComponent* const component = GetActorComponent(actor))
	{
		component->SetRTPCValue(parameter, value, interpolationMilliseconds, name);
	}
}

void UAkGameplayStatics::SetGlobalRTPCValue(const UAkRtpc* parameter, float value, int32, const FString& name)
{
	if (FAkAudioDevice* const device = FAkAudioDevice::Get())
	{
		device->SetParameter(GetParameterName(parameter, name), value, nullptr);
	}
}

void UAkGameplayStatics::StopActor(AActor* actor)
{
	if (actor)
	{
		actor->ForEachComponent<UAkGameObject>(false, [](UAkGameObject* component) { component->Stop(); });
	}
}
