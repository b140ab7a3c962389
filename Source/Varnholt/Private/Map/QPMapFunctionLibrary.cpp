#include "Map/QPMapFunctionLibrary.h"

#include "Framework/QPWorldSettings.h"
#include "Map/QPMinimapCaptureActor.h"

AQPMinimapCaptureActor* UQPMapFunctionLibrary::GetMinimapCaptureActor(const UObject* worldContext)
{
	const AQPWorldSettings* const settings = AQPWorldSettings::Get(worldContext);
	return settings ? settings->GetMinimapCaptureActor() : nullptr;
}

void UQPMapFunctionLibrary::GetWorldBounds(const UObject* worldContext, FVector2D& out_min, FVector2D& out_max)
{
	const AQPMinimapCaptureActor* const capture = GetMinimapCaptureActor(worldContext);
	out_min = capture ? capture->mWorldMin : FVector2D(0, 0);
	out_max = capture ? capture->mWorldMax : FVector2D(1, 1);
}

FVector2D UQPMapFunctionLibrary::GetWorldPosition(const AQPMinimapCaptureActor* captureActor, FVector2D normalizedPosition)
{
	return captureActor->mWorldMin + (captureActor->mWorldMax - captureActor->mWorldMin) * normalizedPosition;
}

FVector2D UQPMapFunctionLibrary::GetNormalizedPosition(const AQPMinimapCaptureActor* captureActor, FVector worldLocation)
{
	const FVector2D place =
		(FVector2D(worldLocation) - captureActor->mWorldMin) / (captureActor->mWorldMax - captureActor->mWorldMin);
	return FVector2D(FMath::Clamp(place.X, 0., 1.), FMath::Clamp(place.Y, 0., 1.));
}
