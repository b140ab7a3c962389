#pragma once

#include "GameFramework/Actor.h"
#include "SampleSignpost.generated.h"

/** Gives a place of a map its name, so that players find there. It stands in nobody's way. */
UCLASS()
class SAMPLESCRIPTS_API ASampleSignpost : public AActor
{
	GENERATED_BODY()
public:
	ASampleSignpost();

	const FText& GetPlaceName() const { return PlaceName; }

private:
	UPROPERTY(EditAnywhere)
	FText PlaceName;
};
