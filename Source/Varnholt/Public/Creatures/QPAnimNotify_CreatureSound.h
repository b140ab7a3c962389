#pragma once

#include "Animation/AnimNotifies/AnimNotify.h"
#include "UObject/SoftObjectPtr.h"
#include "QPAnimNotify_CreatureSound.generated.h"

class AQPCreature;
class UAkAudioEvent;

/** Sound of one class of creatures. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FCreatureSound
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSoftClassPtr<AQPCreature> CreatureClass;
	/** True if the sound is also used for subclasses of CreatureClass. */
	UPROPERTY(EditAnywhere)
	bool OrChildOf = false;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> AudioEvent;
};

/** Plays a sound that depends on the creature's class. Uses the first matching entry of mCreatureSounds. */
UCLASS()
class VARNHOLT_API UQPAnimNotify_CreatureSound : public UAnimNotify
{
	GENERATED_BODY()
public:
	using UAnimNotify::Notify;
	void Notify(USkeletalMeshComponent* meshComp, UAnimSequenceBase* animation) override;

private:
	UPROPERTY(EditAnywhere)
	TArray<FCreatureSound> mCreatureSounds;
	UPROPERTY(EditAnywhere)
	bool bFollowBone = false;
	UPROPERTY(EditAnywhere)
	FName mBoneName;
};
