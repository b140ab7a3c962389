#pragma once

#include "Animation/AnimTypes.h"
#include "UObject/Object.h"
#include "AnimNotify.generated.h"

class UAnimSequenceBase;
class USkeletalMeshComponent;

/** Event at a certain time of an animation, for example a footstep. Used only on the game thread. */
UCLASS(Abstract, Blueprintable, Const, EditInlineNew)
class ENGINE_API UAnimNotify : public UObject
{
	GENERATED_BODY()

public:
	/** Returns the name that is displayed for this notify. */
	UFUNCTION(BlueprintNativeEvent)
	FString GetNotifyName() const;
	virtual FString GetNotifyName_Implementation() const;

	/** Called when the animation reaches the notify. Other code may also call this function, and may then pass a null animation. */
	virtual void Notify(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference);
	virtual void Notify(USkeletalMeshComponent* mesh, UAnimSequenceBase* animation) {}
	/** Called for notifies that are implemented in scripts. */
	UFUNCTION(BlueprintImplementableEvent)
	bool Received_Notify(USkeletalMeshComponent* MeshComp, UAnimSequenceBase* Animation) const;
};
