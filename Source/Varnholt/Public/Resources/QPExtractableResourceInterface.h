#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "QPExtractableResourceInterface.generated.h"

class UQPResourceDescriptor;

UINTERFACE()
class VARNHOLT_API UQPExtractableResourceInterface : public UInterface
{
	GENERATED_BODY()
};

/** Whatever gives a resource to the extractor that stands on it. */
class VARNHOLT_API IQPExtractableResourceInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	virtual void SetIsOccupied(bool occupied) = 0;
	UFUNCTION(BlueprintCallable)
	virtual bool IsOccupied() const = 0;
	UFUNCTION(BlueprintCallable)
	virtual bool CanBecomeOccupied() const = 0;
	UFUNCTION(BlueprintCallable)
	virtual bool HasAnyResources() const = 0;
	UFUNCTION(BlueprintCallable)
	virtual TSubclassOf<UQPResourceDescriptor> GetResourceClass() const = 0;
	/** Answers how many there were to take. On factory workers, the extractor that occupies it may ask. */
	UFUNCTION(BlueprintCallable)
	virtual int32 ExtractResource(int32 amount) = 0;
	/** On the time that an extraction takes. */
	UFUNCTION(BlueprintCallable)
	virtual float GetExtractionSpeedMultiplier() const = 0;
	/** Where an extractor stands that is aimed at that place. */
	UFUNCTION(BlueprintCallable)
	virtual FVector GetPlacementLocation(const FVector& hitLocation) const = 0;
	UFUNCTION(BlueprintCallable)
	virtual bool CanPlaceResourceExtractor() const = 0;
};
