#pragma once

#include "AkGameplayTypes.h"
#include "Components/SceneComponent.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "AkGameplayStatics.generated.h"

class UAkAudioEvent;
class UAkComponent;
class UAkRtpc;

/** Functions that play or change sounds in one call. */
UCLASS()
class AKAUDIO_API UAkGameplayStatics : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	/**
	 * Creates a component at the location. Returns null if autoDestroy is true and there is nothing to play, because the component would
	 * never be destroyed.
	 */
	static UAkComponent* SpawnAkComponentAtLocation(UObject* worldContext, UAkAudioEvent* event, FVector location,
		FRotator rotation, bool autoPost, const FString& eventName, bool autoDestroy);
	/**
	 * Returns the component that is already attached to this parent and socket, even if it was moved. Otherwise creates one at the
	 * location.
	 */
	static UAkComponent* GetAkComponent(USceneComponent* attachTo, FName socket = NAME_None,
		FVector location = FVector::ZeroVector, EAttachLocation::Type locationType = EAttachLocation::KeepRelativeOffset,
		bool* outCreated = nullptr);

	static uint32 PostAkEvent(UAkAudioEvent* event, AActor* actor, int32 callbackMask = 0,
		const FOnAkPostEventCallback& callback = FOnAkPostEventCallback(), bool stopWhenActorDies = false);
	static UAkComponent* PostEventAttached(
		UAkAudioEvent* event, USceneComponent* attachTo, FName socket = NAME_None, bool stopWhenDestroyed = false);
	static UAkComponent* PostEventAtLocation(UAkAudioEvent* event, FVector location, FRotator rotation, UObject* worldContext);

	static void SetRTPCValue(
		const UAkRtpc* parameter, float value, int32 interpolationMilliseconds, AActor* actor, const FString& name);
	static void SetGlobalRTPCValue(const UAkRtpc* parameter, float value, int32 interpolationMilliseconds, const FString& name);
	static void StopActor(AActor* actor);
};
