#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPBuildDescriptor.generated.h"

class AActor;
class AQPHologram;
class UQPBuildCategory;

/** Stands for a thing that players build: a line in the build menu, never an item to hold. */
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
	/** What stands there in the end. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<AActor> GetBuildClass(TSubclassOf<UQPBuildDescriptor> inClass);
	/** The preview that places it. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<AQPHologram> GetHologramClass(TSubclassOf<UQPBuildDescriptor> inClass);

protected:
	virtual TSubclassOf<AQPHologram> GetHologramClassInternal() const;
	virtual TSubclassOf<AActor> GetBuildClassInternal() const;
};
