#include "Components/SkeletalMeshComponent.h"

FBodyInstance* USkeletalMeshComponent::GetBodyInstance(FName bone, bool, int32 index) const
{
	if (Bodies.IsValidIndex(index))
	{
		return Bodies[index];
	}
	// Without a bone the first body stands for all
	FBodyInstance* const* const found =
		Bodies.FindByPredicate([bone](const FBodyInstance* body) { return bone.IsNone() || body->BoneName == bone; });
	return found ? *found : nullptr;
}
