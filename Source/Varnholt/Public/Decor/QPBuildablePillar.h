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

	/** All of it, with its place in the middle. */
	UPROPERTY(EditDefaultsOnly)
	FVector mSize = FVector::ZeroVector;
	/** Its end, which carries something. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsSupport = false;

private:
	/** What pillars of this class wore before all buildings took the swatch of their group. */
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
