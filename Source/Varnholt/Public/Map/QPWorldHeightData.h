#pragma once

#include "Containers/Array.h"
#include "Engine/DataAsset.h"
#include "Math/Vector2D.h"
#include "QPWorldHeightData.generated.h"

/** How high the ground is, for places of the map that are not loaded. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPWorldHeightData : public UDataAsset
{
	GENERATED_BODY()
public:
	/** At a place of the map, where (0, 0) and (1, 1) are opposite corners. 0 where nothing was measured. */
	UFUNCTION(BlueprintPure)
	float GetZValueFromNormalizedPosition(FVector2D normalizedPosition) const;

private:
	/** Row by row from the smallest coordinates on. */
	UPROPERTY(EditDefaultsOnly)
	TArray<float> mHeightData;
	/** Measured places in a row, and rows. */
	UPROPERTY(EditDefaultsOnly)
	int32 mHeightDataResolution = 0;
};
