#include "Machines/QPProductionIndicatorInstanceComponent.h"

#include "Buildables/QPBuildable.h"
#include "Machines/QPProductionStatus.h"

UQPProductionIndicatorInstanceComponent::UQPProductionIndicatorInstanceComponent()
{
	mBlockColoring = true;
	mNumCustomDataFloats = 4;
	SetCachedMaxDrawDistance(150000);
}

void UQPProductionIndicatorInstanceComponent::BeginPlay()
{
	Super::BeginPlay();
	if (AQPBuildable* const building = GetOwner<AQPBuildable>())
	{
		building->mOnProductionStatusChanged.AddUObject(
			this, &UQPProductionIndicatorInstanceComponent::OnProductionStatusChanged);
	}
	ForceUpdateVisuals();
}

void UQPProductionIndicatorInstanceComponent::OnProductionStatusChanged(EProductionStatus newStatus)
{
	if (newStatus != mStatus)
	{
		mStatus = newStatus;
		SetVisuals(newStatus);
	}
}

void UQPProductionIndicatorInstanceComponent::SetVisuals(EProductionStatus status)
{
	const auto choose = [&]() -> FQPIndicatorReaction
	{
		switch (status)
		{
		case EProductionStatus::IS_NONE:
			return mStateNoneData;
		case EProductionStatus::IS_PRODUCING:
			return mStateActiveData;
		case EProductionStatus::IS_PRODUCING_WITH_CRYSTAL:
			return mStateActiveWithCrystalData;
		case EProductionStatus::IS_STANDBY:
			return mStateStandbyData;
		case EProductionStatus::IS_ERROR:
			return mStateErrorData;
		default:
			return {};
		}
	};
	const FQPIndicatorReaction reaction = choose();
	SetCustomData({float(reaction.FlashingPattern), reaction.mColor.R, reaction.mColor.G, reaction.mColor.B});
}
