#include "Creatures/QPAnimNotify_CreatureSound.h"

#include "AkGameplayStatics.h"
#include "Components/SkeletalMeshComponent.h"
#include "Creatures/QPCreature.h"

void UQPAnimNotify_CreatureSound::Notify(USkeletalMeshComponent* meshComp, UAnimSequenceBase*)
{
	const AQPCreature* const creature = meshComp->GetOwner<AQPCreature>();
	const FCreatureSound* const sound =
		!creature ? nullptr
				  : mCreatureSounds.FindByPredicate(
						[creature](const FCreatureSound& one)
						{
							const UClass* const type = one.CreatureClass.Get();
							return type && (one.OrChildOf ? creature->IsA(type) : creature->GetClass() == type);
						});
	if (!sound || !sound->AudioEvent)
	{
		return;
	}
	if (bFollowBone)
	{
		UAkGameplayStatics::PostEventAttached(sound->AudioEvent, meshComp, mBoneName);
	}
	else
	{
		UAkGameplayStatics::PostEventAtLocation(
			sound->AudioEvent, meshComp->GetSocketLocation(mBoneName), FRotator::ZeroRotator, meshComp);
	}
}
