#include "Map/QPMapFunctionLibrary.h"

#include "Framework/QPWorldSettings.h"
#include "Map/QPMinimapCaptureActor.h"

void UQPMapFunctionLibrary::GetWorldBounds(const UObject* worldContext, FVector2D& out_min, FVector2D& out_max)
{
	const AQPWorldSettings* const settings = AQPWorldSettings::Get(worldContext);
	const AQPMinimapCaptureActor* const capture = settings ? settings->GetMinimapCaptureActor() : nullptr;
	out_min = capture ? capture->mWorldMin : FVector2D(0, 0);
	out_max = capture ? capture->mWorldMax : FVector2D(1, 1);
}

FVector2D UQPMapFunctionLibrary::GetWorldPosition(const UObject* worldContext, FVector2D normalizedPosition)
{
	FVector2D min;
	FVector2D max;
	GetWorldBounds(worldContext, min, max);
	return min + (max - min) * normalizedPosition;
}
