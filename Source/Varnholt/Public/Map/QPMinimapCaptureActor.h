#pragma once

#include "GameFramework/Actor.h"
#include "QPMinimapCaptureActor.generated.h"

class UQPMapAreaTexture;

/** Says which part of a level its map shows. */
UCLASS()
class VARNHOLT_API AQPMinimapCaptureActor : public AActor
{
	GENERATED_BODY()
public:
	/** Opposite corners, the smaller coordinates first. */
	UPROPERTY(EditInstanceOnly)
	FVector2D mWorldMin = FVector2D(0, 0);
	UPROPERTY(EditInstanceOnly)
	FVector2D mWorldMax = FVector2D(1, 1);
	UPROPERTY(EditInstanceOnly)
	TObjectPtr<UQPMapAreaTexture> mMapAreaTexture;
};
