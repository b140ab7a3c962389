#pragma once

#include "Animation/AnimTypes.h"
#include "UObject/Object.h"
#include "AnimNotify.generated.h"

class UAnimSequenceBase;
class USkeletalMeshComponent;

/** An event at one time of an animation. Game thread. */
UCLASS(Abstract, Blueprintable, Const, EditInlineNew)
class ENGINE_API UAnimNotify : public UObject
{
	GENERATED_BODY()

public:
	/** Returns the name that is displayed for this notify. */
	UFUNCTION(BlueprintNativeEvent)
	FString GetNotifyName() const;
	virtual FString GetNotifyName_Implementation() const;

	/** Called when playback passes the notify, or by code. In the second case, the animation may be null. */
	virtual void Notify(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference);
	virtual void Notify(USkeletalMeshComponent* mesh, UAnimSequenceBase* animation) {}
	/** Implemented by scripts. */
	UFUNCTION(BlueprintImplementableEvent)
	bool Received_Notify(USkeletalMeshComponent* MeshComp, UAnimSequenceBase* Animation) const;
};
