#pragma once

#include "AkGameplayTypes.h"
#include "SoundListener.generated.h"

/** Records the playing ids of sounds that have ended. */
UCLASS()
class USoundListener : public UObject
{
	GENERATED_BODY()

public:
	UFUNCTION()
	void OnEnd(EAkCallbackType type, UAkCallbackInfo* info) { Ended.Add(info->PlayingID); }

	FOnAkPostEventCallback GetCallback()
	{
		FOnAkPostEventCallback callback;
		callback.BindUFunction(this, TEXT("OnEnd"));
		return callback;
	}

	TArray<uint32> Ended;
};
