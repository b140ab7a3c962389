#pragma once

#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildablePillar.generated.h"

UCLASS()
class VARNHOLT_API AQPBuildablePillar : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildablePillar(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Full size of the pillar, in cm. The actor's location is at the center of the pillar. */
	UPROPERTY(EditDefaultsOnly)
	FVector mSize = FVector::ZeroVector;
	/** True if walls can snap to the lower end of the pillar. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsSupport = false;

private:
	/** Swatch that these buildings had by default in older saves. Loading replaces it with the swatch of the building's group. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> mLegacySwatch;
};

UCLASS()
class VARNHOLT_API AQPBuildablePillarLightweight : public AQPBuildablePillar
{
	GENERATED_BODY()
public:
	AQPBuildablePillarLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get())
		: Super(initializer.DoNotCreateDefaultSubobject(MeshComponentFName))
	{
	}
};
