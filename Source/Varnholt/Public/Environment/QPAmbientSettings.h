#pragma once

#include "UObject/Object.h"
#include "QPAmbientSettings.generated.h"

class UAkAudioEvent;
class UAkComponent;
class UAkRtpc;

/**
 * Sounds of a place. One sound is heard near the place (outer volume), another one inside the place (inner volume). Each place has a class
 * in the game's `Content` folder.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPAmbientSettings : public UObject
{
	GENERATED_BODY()
public:
	/** Returns the sound that starts when the listener enters the volume. Null if there is none. */
	UFUNCTION(BlueprintNativeEvent)
	UAkAudioEvent* GetEnterInnerVolumeEvent() const;
	virtual UAkAudioEvent* GetEnterInnerVolumeEvent_Implementation() const { return mOnEnterInnerVolumeEvent; }
	/** Sound that is heard near the volume, within the sound's own range. Null if there is none. */
	UFUNCTION(BlueprintNativeEvent)
	UAkAudioEvent* GetEnterOuterVolumeEvent() const;
	virtual UAkAudioEvent* GetEnterOuterVolumeEvent_Implementation() const { return mOnEnterOuterVolumeEvent; }

	UFUNCTION(BlueprintNativeEvent)
	void OnEnterOuterVolume(UAkComponent* audioComponent) const;
	virtual void OnEnterOuterVolume_Implementation(UAkComponent* audioComponent) const;
	UFUNCTION(BlueprintNativeEvent)
	void OnExitOuterVolume(UAkComponent* audioComponent) const;
	virtual void OnExitOuterVolume_Implementation(UAkComponent* audioComponent) const;
	UFUNCTION(BlueprintNativeEvent)
	void OnEnterInnerVolume(UAkComponent* audioComponent) const;
	virtual void OnEnterInnerVolume_Implementation(UAkComponent* audioComponent) const;
	UFUNCTION(BlueprintNativeEvent)
	void OnExitInnerVolume(UAkComponent* audioComponent) const;
	virtual void OnExitInnerVolume_Implementation(UAkComponent* audioComponent) const;

	/** Returns true if the sound keeps its direction in the world when the listener turns. */
	UFUNCTION(BlueprintNativeEvent)
	bool ShouldIgnoreListenerRotation() const;
	virtual bool ShouldIgnoreListenerRotation_Implementation() const { return mIgnoreListenerRotation; }

private:
	/** Set to mCaveRTPCValue while the listener is inside the volume, so that other sounds can react to the cave. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkRtpc> mCaveRTPC;
	UPROPERTY(EditDefaultsOnly)
	float mCaveRTPCValue = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mOnEnterOuterVolumeEvent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mOnExitOuterVolumeEvent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mOnEnterInnerVolumeEvent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mOnExitInnerVolumeEvent;
	UPROPERTY(EditDefaultsOnly)
	bool mIgnoreListenerRotation = false;
};
