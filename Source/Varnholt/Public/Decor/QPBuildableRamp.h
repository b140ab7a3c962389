#pragma once

#include "Decor/QPBuildableFoundation.h"
#include "QPBuildableRamp.generated.h"

UCLASS()
class VARNHOLT_API AQPBuildableRamp : public AQPBuildableFoundation
{
	GENERATED_BODY()
public:
	AQPBuildableRamp(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** In degrees. */
	UFUNCTION(BlueprintPure)
	float CalculateRampAngle() const;

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsDoubleRamp = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsRoof = false;
	/** True if the slope is on the underside. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsInverted = false;
};

UCLASS()
class VARNHOLT_API AQPBuildableRampLightweight : public AQPBuildableRamp
{
	GENERATED_BODY()
public:
	AQPBuildableRampLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get())
		: Super(initializer.DoNotCreateDefaultSubobject(MeshComponentFName))
	{
	}
};
