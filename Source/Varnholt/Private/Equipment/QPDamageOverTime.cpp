#include "Equipment/QPDamageOverTime.h"

#include "Equipment/QPDamageType.h"
#include "GameFramework/Actor.h"

bool UQPDamageOverTime::Concerns(const AActor* actor) const
{
	return mActorFilter.IsEmpty() ||
		   mActorFilter.ContainsByPredicate([actor](const TSubclassOf<AActor>& type) { return type && actor->IsA(type); });
}

bool UQPDamageOverTime::IsGas() const
{
	return mDamageTypes.ContainsByPredicate(
		[](const UQPDamageType* type) { return type && (type->mIsGasPointType || type->mIsGasRadialType); });
}
