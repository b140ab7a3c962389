#pragma once

#include "GameFramework/Actor.h"
#include "QPMinimapCaptureActor.generated.h"

class UQPMapAreaTexture;

/** Defines which part of a level the map shows. */
UCLASS()
class VARNHOLT_API AQPMinimapCaptureActor : public AActor
{
	GENERATED_BODY()
public:
	/** Opposite corners of the captured area, in cm. mWorldMin has the smaller coordinates. */
	UPROPERTY(EditInstanceOnly)
	FVector2D mWorldMin = FVector2D(0, 0);
	UPROPERTY(EditInstanceOnly)
	FVector2D mWorldMax = FVector2D(1, 1);
	UPROPERTY(EditInstanceOnly)
	TObjectPtr<UQPMapAreaTexture> mMapAreaTexture;
};
