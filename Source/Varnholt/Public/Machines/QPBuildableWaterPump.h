#pragma once

#include "Machines/QPBuildableResourceExtractor.h"
#include "QPBuildableWaterPump.generated.h"

/** Extracts water from the water on which the pump floats. */
UCLASS()
class VARNHOLT_API AQPBuildableWaterPump : public AQPBuildableResourceExtractor
{
	GENERATED_BODY()
public:
	AQPBuildableWaterPump(const FObjectInitializer& initializer = FObjectInitializer::Get());

	float GetMinimumDepthForPlacement() const { return mMinimumDepthForPlacement; }
	FVector GetDepthTraceOriginOffset() const { return mDepthTraceOriginOffset; }

protected:
	AActor* TryFindMissingResource() override;

	UPROPERTY(EditDefaultsOnly)
	float mMinimumDepthForPlacement = 0;
	/** Start of the trace that measures the depth of the water, relative to the pump. */
	UPROPERTY(EditDefaultsOnly)
	FVector mDepthTraceOriginOffset = FVector::ZeroVector;
};
