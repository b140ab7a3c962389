#pragma once

#include "AkGameplayTypes.h"
#include "Components/SceneComponent.h"
#include "AkGameObject.generated.h"

class UAkAudioEvent;
class UAkRtpc;

/** Where sounds come from. Without a sound device its calls do nothing. */
UCLASS()
class AKAUDIO_API UAkGameObject : public USceneComponent
{
	GENERATED_BODY()

public:
	explicit UAkGameObject(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Gives the id of what plays now; 0 when nothing does. The callback comes in a later frame. */
	uint32 PostAkEvent(UAkAudioEvent* event, int32 callbackMask = 0,
		const FOnAkPostEventCallback& callback = FOnAkPostEventCallback(), const FString& eventName = FString());
	uint32 PostAssociatedAkEvent(int32 callbackMask = 0, const FOnAkPostEventCallback& callback = FOnAkPostEventCallback());
	/** The parameter's own name counts when none is given. */
	void SetRTPCValue(const UAkRtpc* parameter, float value, int32 interpolationMilliseconds, const FString& name);
	/** Ends all that plays here. */
	void Stop();
	/** Something that was posted here has not ended. */
	bool HasActiveEvents() const { return !PlayingIds.IsEmpty(); }

	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> AkAudioEvent;

protected:
	void OnComponentDestroyed(bool destroyingHierarchy) override;

	/** Where the device takes the sounds to come from. */
	FVector SoundLocation;

private:
	friend class FAkAudioDevice;

	/** What plays here, in the order of posting. */
	TArray<uint32> PlayingIds;
	/** The last values sent. */
	TMap<FName, float> Parameters;
};
