#include "Map/QPMapAreaTexture.h"

#include "Map/QPMinimapCaptureActor.h"

void UQPMapAreaTexture::InitMapAreaTexture(const AQPMinimapCaptureActor* captureActor)
{
	mWorldMin = captureActor->mWorldMin;
	mWorldMax = captureActor->mWorldMax;
}

void UQPMapAreaTexture::GetMapAreaForWorldLocation(const FVector& location, TSubclassOf<UQPMapArea>& out_mapArea) const
{
	out_mapArea = nullptr;
	const int32 height = mDataWidth > 0 ? mAreaData.Num() / mDataWidth : 0;
	const FVector2D place = (FVector2D(location) - mWorldMin) / (mWorldMax - mWorldMin);
	if (height > 0 && place.X >= 0 && place.Y >= 0 && place.X < 1 && place.Y < 1)
	{
		const int32 area = mAreaData[int32(place.Y * height) * mDataWidth + int32(place.X * mDataWidth)];
		out_mapArea = mAreas.IsValidIndex(area) ? mAreas[area] : nullptr;
	}
}
