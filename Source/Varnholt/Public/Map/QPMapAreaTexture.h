#pragma once

#include "Engine/DataAsset.h"
#include "Map/QPMapArea.h"
#include "Math/Vector2D.h"
#include "QPMapAreaTexture.generated.h"

class AQPMinimapCaptureActor;

/** An area that was found in a picture, and its bounds in pixels. The initial values are those of an empty box. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FColorMapAreaPair
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPMapArea> MapArea;
	int32 MinX = TNumericLimits<int32>::Max();
	int32 MinY = TNumericLimits<int32>::Max();
	int32 MaxX = 0;
	int32 MaxY = 0;
};

/** The areas of a map as a picture. Each pixel contains the area at its part of the world. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPMapAreaTexture : public UDataAsset
{
	GENERATED_BODY()
public:
	/** Has to be called before the first lookup. Sets the part of the world that the picture covers. */
	void InitMapAreaTexture(const AQPMinimapCaptureActor* captureActor);
	/** out_mapArea is null if there is no area at this location. */
	UFUNCTION(BlueprintCallable)
	void GetMapAreaForWorldLocation(const FVector& location, TSubclassOf<UQPMapArea>& out_mapArea) const;

private:
	/** Indices in mAreas, row by row, starting at the smallest coordinates. An index outside mAreas means that there is no area. */
	UPROPERTY(EditDefaultsOnly)
	TArray<uint8> mAreaData;
	/** Number of values in each row of mAreaData. */
	UPROPERTY(EditDefaultsOnly)
	int32 mDataWidth = 0;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPMapArea>> mAreas;
	FVector2D mWorldMin = FVector2D(0, 0);
	FVector2D mWorldMax = FVector2D(1, 1);
};
