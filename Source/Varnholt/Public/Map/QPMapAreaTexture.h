#pragma once

#include "Engine/DataAsset.h"
#include "Map/QPMapArea.h"
#include "Math/Vector2D.h"
#include "QPMapAreaTexture.generated.h"

class AQPMinimapCaptureActor;

/** An area as it was found in a picture, and the pixels that it lies between. Grows from an empty box. */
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

/** The map's areas as a picture: each pixel is a part of the world and names the area that it belongs to. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPMapAreaTexture : public UDataAsset
{
	GENERATED_BODY()
public:
	/** Before the first question: the picture covers what that level's map shows. */
	void InitMapAreaTexture(const AQPMinimapCaptureActor* captureActor);
	/** Null where there is no area. */
	UFUNCTION(BlueprintCallable)
	void GetMapAreaForWorldLocation(const FVector& location, TSubclassOf<UQPMapArea>& out_mapArea) const;

private:
	/** Row by row from the smallest coordinates on. Each is an index into the areas; beyond them there is none. */
	UPROPERTY(EditDefaultsOnly)
	TArray<uint8> mAreaData;
	/** Of a row. */
	UPROPERTY(EditDefaultsOnly)
	int32 mDataWidth = 0;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPMapArea>> mAreas;
	FVector2D mWorldMin = FVector2D(0, 0);
	FVector2D mWorldMax = FVector2D(1, 1);
};
