#pragma once

#include "Animation/AnimNotifies/AnimNotify.h"
#include "QPAnimNotify_AutoAkEvent.generated.h"

class UAkAudioEvent;
class UAkComponent;
class UAkRtpc;

/** A sound that was started by an animation. */
USTRUCT()
struct VARNHOLT_API FPlayingAudioEventInfo
{
	GENERATED_BODY()

	uint32 PlayingID = 0;
	/** World time at which the sound started, in seconds. While paused, the number of seconds already played. */
	double StartTime = 0;
	UPROPERTY()
	TObjectPtr<UAkComponent> Component;
};

/** Plays a sound at a socket of the animated mesh. Paused together with the animation, see UQPFAnimInstanceFactory. */
UCLASS()
class VARNHOLT_API UQPAnimNotify_AutoAkEvent : public UAnimNotify
{
	GENERATED_BODY()
public:
	FString GetNotifyName_Implementation() const override { return TEXT("Post AkEvent"); }
	using UAnimNotify::Notify;
	void Notify(USkeletalMeshComponent* meshComp, UAnimSequenceBase* animation) override;

	UAkAudioEvent* GetAudioEvent() const { return AudioEvent; }
	FName GetSocketName() const { return SocketName; }
	bool ShouldFollow() const { return bFollow; }

protected:
	virtual void PostNotify(USkeletalMeshComponent* mesh, UAkComponent* audio) {}
	virtual void OnBeforePostEvent(USkeletalMeshComponent* mesh, UAkComponent* audio) {}

	/** If None, the sound plays at the location of the mesh. */
	UPROPERTY(EditAnywhere)
	FName SocketName;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> AudioEvent;
	/** True if the sound moves with the socket. */
	UPROPERTY(EditAnywhere)
	bool bFollow = true;
};

/** Sets a parameter (RTPC) of the sound before it starts. */
UCLASS(Abstract)
class VARNHOLT_API UQPAnimNotify_AkEventSetRTPC : public UQPAnimNotify_AutoAkEvent
{
	GENERATED_BODY()
public:
	FString GetNotifyName_Implementation() const override { return TEXT("Post AkEvent Set RTPC"); }

protected:
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkRtpc> mRTPCValue;
	/** Name of the parameter. Used if mRTPCValue is null. */
	UPROPERTY(EditAnywhere)
	FString mRTPC;
	UPROPERTY(EditAnywhere)
	int32 mInterpolationTimeMs = 0;
};

/** Sets the sound parameter mRTPC to the speed of the machine: 0 for slow, 1 for normal, 2 for fast. */
UCLASS()
class VARNHOLT_API UQPAnimNotify_AkEventCurrentPotential : public UQPAnimNotify_AkEventSetRTPC
{
	GENERATED_BODY()
public:
	FString GetNotifyName_Implementation() const override { return TEXT("Post AkEvent Current Potential"); }

protected:
	void OnBeforePostEvent(USkeletalMeshComponent* mesh, UAkComponent* audio) override;
};
