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

/** Source of a resource, on which an extractor can stand. */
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
	/**
	 * Extracts up to `amount` resources, and returns the extracted number. The occupying extractor may call this on a factory worker
	 * thread.
	 */
	UFUNCTION(BlueprintCallable)
	virtual int32 ExtractResource(int32 amount) = 0;
	/** Factor for the duration of an extraction. In spite of the name, a higher value is slower. */
	UFUNCTION(BlueprintCallable)
	virtual float GetExtractionSpeedMultiplier() const = 0;
	/** Returns the location at which an extractor is built if the player aims at hitLocation. */
	UFUNCTION(BlueprintCallable)
	virtual FVector GetPlacementLocation(const FVector& hitLocation) const = 0;
	UFUNCTION(BlueprintCallable)
	virtual bool CanPlaceResourceExtractor() const = 0;
};
