#pragma once

#include "Animation/AnimNotifies/AnimNotify.h"
#include "UObject/ScriptDelegates.h"
#include "QPAnimNotify.generated.h"

class AActor;
class UQPAnimNotify;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FNotifyTrigger, UQPAnimNotify*, notify, AActor*, owner);

/** An animation notify that other objects can listen to. */
UCLASS(Abstract)
class VARNHOLT_API UQPAnimNotify : public UAnimNotify
{
	GENERATED_BODY()
public:
	using UAnimNotify::Notify;
	void Notify(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference) override;

	/** Called when the animation reaches the notify. Passes the notify and the owner of the animated mesh. */
	UPROPERTY(BlueprintAssignable)
	FNotifyTrigger mOnNotifyTriggered;
};

/** Marks the frame in which a foot touches the ground. */
UCLASS()
class VARNHOLT_API UQPAnimNotify_FootDown : public UQPAnimNotify
{
	GENERATED_BODY()
public:
	FString GetNotifyName_Implementation() const override;
	using UAnimNotify::Notify;
	void Notify(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference) override;

	/** Index in AQPCharacterBase::mFeetNames. */
	UPROPERTY(EditAnywhere)
	int32 mFootIndex = 0;
	UPROPERTY(EditAnywhere)
	bool mPlaySound = true;
};

/** Marks the frame in which the character lands after a fall. */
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

/** Marks the frame in which a creature's attack hits. */
UCLASS()
class VARNHOLT_API UQPAnimNotify_Attack : public UQPAnimNotify
{
	GENERATED_BODY()
public:
	FString GetNotifyName_Implementation() const override { return TEXT("Attack"); }
};
