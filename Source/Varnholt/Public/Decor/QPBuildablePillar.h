#pragma once

#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildablePillar.generated.h"

UCLASS()
class VARNHOLT_API AQPBuildablePillar : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	/** All of it, with its place in the middle. */
	UPROPERTY(EditDefaultsOnly)
	FVector mSize = FVector::ZeroVector;
	/** Its end, which carries something. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsSupport = false;
};
