#pragma once

#include "AkGameplayTypes.h"
#include "Components/SceneComponent.h"
#include "AkGameObject.generated.h"

class UAkAudioEvent;
class UAkRtpc;

/** An object that plays sounds. Without a sound device, its functions have no effect. */
UCLASS()
class AKAUDIO_API UAkGameObject : public USceneComponent
{
	GENERATED_BODY()

public:
	explicit UAkGameObject(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Plays the event. Returns its playing ID, or 0 if nothing plays. The callback is called in a later frame. */
	uint32 PostAkEvent(UAkAudioEvent* event, int32 callbackMask = 0,
		const FOnAkPostEventCallback& callback = FOnAkPostEventCallback(), const FString& eventName = FString());
	uint32 PostAssociatedAkEvent(int32 callbackMask = 0, const FOnAkPostEventCallback& callback = FOnAkPostEventCallback());
	/** Uses the name of the parameter asset if `name` is empty. */
	void SetRTPCValue(const UAkRtpc* parameter, float value, int32 interpolationMilliseconds, const FString& name);
	void Stop();
	/** Returns true while a sound of this object is playing. */
	bool HasActiveEvents() const { return !PlayingIds.IsEmpty(); }

	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> AkAudioEvent;

protected:
	void OnComponentDestroyed(bool destroyingHierarchy) override;

	/** Location that the sound device uses. */
	FVector SoundLocation;

private:
	friend class FAkAudioDevice;

	/** IDs of the playing sounds, in the order in which they were posted. */
	TArray<uint32> PlayingIds;
	/** Last value of each parameter. */
	TMap<FName, float> Parameters;
};
