#pragma once

#include "Animation/AnimNotifies/AnimNotify.h"
#include "UObject/SoftObjectPtr.h"
#include "QPAnimNotify_CreatureSound.generated.h"

class AQPCreature;
class UAkAudioEvent;

/** What one kind of creature sounds like. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FCreatureSound
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSoftClassPtr<AQPCreature> CreatureClass;
	/** Also for classes below that one. */
	UPROPERTY(EditAnywhere)
	bool OrChildOf = false;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> AudioEvent;
};

/** Along an animation that several kinds of creatures share: each makes its own sound, the first that fits. */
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
