#pragma once

#include "Animation/AnimTypes.h"
#include "UObject/Object.h"
#include "AnimNotifyState.generated.h"

class UAnimSequenceBase;
class USkeletalMeshComponent;

/** A state that lasts for a part of an animation. Game thread. */
UCLASS(Abstract, Blueprintable, Const, EditInlineNew)
class ENGINE_API UAnimNotifyState : public UObject
{
	GENERATED_BODY()

public:
	virtual void NotifyBegin(USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, float totalDuration,
		const FAnimNotifyEventReference& eventReference)
	{
	}
	virtual void NotifyTick(USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, float deltaTime,
		const FAnimNotifyEventReference& eventReference)
	{
	}
	/** Called when the state ends, or if playback stops during the state. */
	virtual void NotifyEnd(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference)
	{
	}
};
