#pragma once

#include "Animation/AnimNotifies/AnimNotify.h"
#include "UObject/ScriptDelegates.h"
#include "QPAnimNotify.generated.h"

class AActor;
class UQPAnimNotify;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FNotifyTrigger, UQPAnimNotify*, notify, AActor*, owner);

/** A moment of an animation that others want to hear of. */
UCLASS(Abstract)
class VARNHOLT_API UQPAnimNotify : public UAnimNotify
{
	GENERATED_BODY()
public:
	using UAnimNotify::Notify;
	void Notify(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference) override;

	/** With the one whose animation it is. */
	UPROPERTY(BlueprintAssignable)
	FNotifyTrigger mOnNotifyTriggered;
};

/** A foot comes down. */
UCLASS()
class VARNHOLT_API UQPAnimNotify_FootDown : public UQPAnimNotify
{
	GENERATED_BODY()
public:
	FString GetNotifyName_Implementation() const override;
	using UAnimNotify::Notify;
	void Notify(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference) override;

	/** In the character's list of feet. */
	UPROPERTY(EditAnywhere)
	int32 mFootIndex = 0;
	UPROPERTY(EditAnywhere)
	bool mPlaySound = true;
};

/** The feet hit the ground after a fall. */
UCLASS()
class VARNHOLT_API UQPAnimNotify_Landed : public UQPAnimNotify
{
	GENERATED_BODY()
public:
	FString GetNotifyName_Implementation() const override { return TEXT("Play Land effects"); }
	using UAnimNotify::Notify;
	void Notify(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference) override;
};

/** The blow of an attack: creatures wait for it. */
UCLASS()
class VARNHOLT_API UQPAnimNotify_Attack : public UQPAnimNotify
{
	GENERATED_BODY()
public:
	FString GetNotifyName_Implementation() const override { return TEXT("Attack"); }
};
