#pragma once

#include "UObject/Object.h"
#include "QPAmbientSettings.generated.h"

class UAkAudioEvent;
class UAkComponent;
class UAkRtpc;

/** What is heard of a place: near it (the outer volume) and in it (the inner one). Content has a class for each. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPAmbientSettings : public UObject
{
	GENERATED_BODY()
public:
	/** Null where being inside changes nothing. */
	UFUNCTION(BlueprintNativeEvent)
	UAkAudioEvent* GetEnterInnerVolumeEvent() const;
	virtual UAkAudioEvent* GetEnterInnerVolumeEvent_Implementation() const { return mOnEnterInnerVolumeEvent; }
	/** It also says how far away it is heard. Null where nothing is heard from outside. */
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

	/** Whether it turns with the listener who is inside. */
	UFUNCTION(BlueprintNativeEvent)
	bool ShouldIgnoreListenerRotation() const;
	virtual bool ShouldIgnoreListenerRotation_Implementation() const { return mIgnoreListenerRotation; }

private:
	/** Says how much of a cave it is, to whatever else is heard there. */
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
