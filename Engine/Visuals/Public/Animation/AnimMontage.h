#pragma once

#include "Animation/AnimSequenceBase.h"
#include "AnimMontage.generated.h"

/** Animation that code starts and stops, such as a gesture. It is played in addition to the animation graph of the mesh. */
UCLASS()
class ENGINE_API UAnimMontage : public UAnimSequenceBase
{
	GENERATED_BODY()

public:
	/** Seconds in which the montage is blended in and out. */
	UPROPERTY()
	float BlendInTime = 0.25f;
	UPROPERTY()
	float BlendOutTime = 0.25f;
};

USTRUCT()
struct ENGINE_API FAnimMontageInstance
{
	GENERATED_BODY()

	float GetPosition() const { return Position; }
	void SetPosition(float position) { Position = position; }
	float GetPlayRate() const { return PlayRate; }
	void SetPlayRate(float rate) { PlayRate = rate; }
	bool IsPlaying() const { return bPlaying; }
	bool IsValid() const { return Montage != nullptr; }

	UPROPERTY()
	TObjectPtr<UAnimMontage> Montage;

private:
	friend class UAnimInstance;

	float Position = 0.f;
	float PlayRate = 1.f;
	/** Seconds until the montage has blended out. Unset until the montage is stopped. */
	TOptional<float> BlendOutTime;
	bool bPlaying = true;
};
