#include "Progression/QPStingerWidgetRewardData.h"

#include "Common/QPClassDefaults.h"

FText UQPStingerWidgetRewardData::GetIconText(TSubclassOf<UQPStingerWidgetRewardData> inClass)
{
	const UQPStingerWidgetRewardData* const reward = FindClassDefaults(inClass, TEXT("QPStingerWidgetRewardData::GetIconText"));
	return reward ? reward->mIconText : FText::FromString(TEXT("N/A"));
}

UTexture2D* UQPStingerWidgetRewardData::GetIconTexture(TSubclassOf<UQPStingerWidgetRewardData> inClass)
{
	const UQPStingerWidgetRewardData* const reward =
		FindClassDefaults(inClass, TEXT("QPStingerWidgetRewardData::GetIconTexture"));
	return reward ? reward->mIconTexture.Get() : nullptr;
}
