#pragma once

#include "Animation/AnimTypes.h"
#include "UObject/Object.h"
#include "AnimNotify.generated.h"

class UAnimSequenceBase;
class USkeletalMeshComponent;

/** Something that happens at a moment of an animation. Game thread. */
UCLASS(Abstract, Blueprintable, Const, EditInlineNew)
class ENGINE_API UAnimNotify : public UObject
{
	GENERATED_BODY()

public:
	/** What it is called in lists. */
	UFUNCTION(BlueprintNativeEvent)
	FString GetNotifyName() const;
	virtual FString GetNotifyName_Implementation() const;

	/** Playback has passed it, or somebody fires it by hand, then perhaps without an animation. */
	virtual void Notify(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference);
	virtual void Notify(USkeletalMeshComponent* mesh, UAnimSequenceBase* animation) {}
	/** The script's half. */
	UFUNCTION(BlueprintImplementableEvent)
	bool Received_Notify(USkeletalMeshComponent* MeshComp, UAnimSequenceBase* Animation) const;
};
