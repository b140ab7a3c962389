#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPBuildGunModeDescriptor.generated.h"

/** Mode of a build gun state, for example building in rows. Each mode is a class; there are no instances. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPBuildGunModeDescriptor : public UObject
{
	GENERATED_BODY()
public:
	/** Returns an empty text if the class is null. */
	UFUNCTION(BlueprintPure)
	static FText GetDisplayName(TSubclassOf<UQPBuildGunModeDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	FText GetDisplayNameInternal() const { return mDisplayName; }

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
};
