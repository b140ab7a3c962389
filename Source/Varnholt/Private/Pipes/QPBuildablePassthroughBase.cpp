#include "Pipes/QPBuildablePassthroughBase.h"

#include "Net/Replication.h"

void AQPBuildablePassthroughBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePassthroughBase, mSnappedBuildingThickness);
}

void AQPBuildablePassthroughBase::BeginPlay()
{
	if (mSnappedBuildingThickness <= 0)
	{
		mSnappedBuildingThickness = mClearanceHeightMin;
	}
	Super::BeginPlay();
}

int32 AQPBuildablePassthroughBase::GetDismantleRefundReturnsMultiplier() const
{
	return GetCostMultiplierForLength(mSnappedBuildingThickness, mCostSegmentLength);
}
