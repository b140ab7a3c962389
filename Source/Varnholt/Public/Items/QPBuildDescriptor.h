#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPBuildDescriptor.generated.h"

class AActor;
class AQPHologram;
class UQPBuildCategory;

/** Represents something that players can build, in the build menu. Cannot be held as an item. */
UCLASS(Abstract)
class VARNHOLT_API UQPBuildDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UQPBuildDescriptor();

	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPBuildCategory> GetBuildCategory(TSubclassOf<UQPBuildDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static float GetBuildMenuPriority(TSubclassOf<UQPBuildDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static TSubclassOf<AActor> GetBuildClass(TSubclassOf<UQPBuildDescriptor> inClass);
	/** Class of the preview with which players place the actor. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<AQPHologram> GetHologramClass(TSubclassOf<UQPBuildDescriptor> inClass);

protected:
	virtual TSubclassOf<AQPHologram> GetHologramClassInternal() const;
	virtual TSubclassOf<AActor> GetBuildClassInternal() const;
};
