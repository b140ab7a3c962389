#include "Resources/QPFoliageResourceUserData.h"

#include "Environment/QPFoliageIdentifier.h"

void UQPFoliageResourceUserData::PostLoad()
{
	Super::PostLoad();
	if (mFoliageIdentifiers.IsEmpty())
	{
		mFoliageIdentifiers.Add(UQPFoliageIdentifier_Pickupable::StaticClass());
	}
	mFoliageIdentifiers.RemoveAll([](const TSubclassOf<UQPFoliageIdentifier>& identifier) { return !identifier; });
}
