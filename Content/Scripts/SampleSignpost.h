#pragma once

#include "GameFramework/Actor.h"
#include "SampleSignpost.generated.h"

/** Gives a place on a map a name, which the map lists with its direction. Invisible and without collision. */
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
