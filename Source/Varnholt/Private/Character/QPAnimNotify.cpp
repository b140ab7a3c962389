#include "Character/QPAnimNotify.h"

#include "Character/QPCharacterBase.h"
#include "Components/SkeletalMeshComponent.h"
#include "VarnholtLog.h"

void UQPAnimNotify::Notify(
	USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference)
{
	Super::Notify(mesh, animation, eventReference);
	mOnNotifyTriggered.Broadcast(this, mesh ? mesh->GetOwner() : nullptr);
}

static FString GetOwnerName(const USkeletalMeshComponent& mesh)
{
	return mesh.GetOwner() ? mesh.GetOwner()->GetFullName() : FString(TEXT("None"));
}

FString UQPAnimNotify_FootDown::GetNotifyName_Implementation() const
{
	return FString::Printf(TEXT("Foot %i down"), mFootIndex);
}

void UQPAnimNotify_FootDown::Notify(
	USkeletalMeshComponent* MeshComp, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference)
{
	check(MeshComp);
	Super::Notify(MeshComp, animation, eventReference);
	if (AQPCharacterBase* const character = Cast<AQPCharacterBase>(MeshComp->GetOwner()))
	{
		character->PlayFootstepEffect(mFootIndex, mPlaySound);
	}
	else
	{
		UE_LOG(LogGame, Verbose,
			TEXT("QPAnimNotify_FootDown: Trying to play footstep for actor (%s) which doesn't inherit from QPCharacterBase"),
			*GetOwnerName(*MeshComp));
	}
}

void UQPAnimNotify_Landed::Notify(
	USkeletalMeshComponent* MeshComp, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference)
{
	check(MeshComp);
	Super::Notify(MeshComp, animation, eventReference);
	if (AQPCharacterBase* const character = Cast<AQPCharacterBase>(MeshComp->GetOwner()))
	{
		character->PlayLandEffects();
	}
	else
	{
		UE_LOG(LogGame, Warning,
			TEXT("UQPAnimNotify_Landed: Trying to play land effect on actor actor (%s) that doesn't inherit from "
				 "QPCharacterBase"),
			*GetOwnerName(*MeshComp));
	}
}
