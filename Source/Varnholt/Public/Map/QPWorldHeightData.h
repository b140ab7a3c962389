#pragma once

#include "Containers/Array.h"
#include "Engine/DataAsset.h"
#include "Math/Vector2D.h"
#include "QPWorldHeightData.generated.h"

/** Heights of the ground, for parts of the map that are not loaded. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPWorldHeightData : public UDataAsset
{
	GENERATED_BODY()
public:
	/** Returns the height of the ground. X and Y go from 0 to 1 across the map. 0 if no height was recorded. */
	UFUNCTION(BlueprintPure)
	float GetZValueFromNormalizedPosition(FVector2D normalizedPosition) const;

private:
	/** Each row runs along the X axis. The first row has the smallest Y. */
	UPROPERTY(EditDefaultsOnly)
	TArray<float> mHeightData;
	/** Number of heights per row. The grid is square, so there are as many rows. */
	UPROPERTY(EditDefaultsOnly)
	int32 mHeightDataResolution = 0;
};
