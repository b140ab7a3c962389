#include "Progression/QPGamePhase.h"

#include "Progression/QPLoadAssets.h"

TArray<UQPGamePhase*> UQPGamePhase::GetAllGamePhaseAssetsSorted()
{
	TArray<UQPGamePhase*> phases = LoadAllAssets<UQPGamePhase>();
	phases.StableSort([](const UQPGamePhase& a, const UQPGamePhase& b) { return a < b; });
	return phases;
}

bool UQPGamePhase::operator==(const UQPGamePhase& other) const
{
	return mLastTierOfPhase == other.mLastTierOfPhase && FMath::IsNearlyEqual(mPriority, other.mPriority);
}

bool UQPGamePhase::operator<(const UQPGamePhase& other) const
{
	return mLastTierOfPhase != other.mLastTierOfPhase ? mLastTierOfPhase < other.mLastTierOfPhase : mPriority < other.mPriority;
}
