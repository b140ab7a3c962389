#pragma once

#include "Animation/AnimTypes.h"
#include "UObject/Object.h"
#include "AnimNotifyState.generated.h"

class UAnimSequenceBase;
class USkeletalMeshComponent;

/** Event that lasts for a part of an animation, with a begin and an end. Used only on the game thread. */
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
	/** Called when the animation reaches the end of the notify state, or when the animation is stopped before that. */
	virtual void NotifyEnd(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference)
	{
	}
};
