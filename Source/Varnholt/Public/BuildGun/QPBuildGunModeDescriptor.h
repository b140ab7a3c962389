#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPBuildGunModeDescriptor.generated.h"

/** One of several ways to do what the build gun does. The class itself is the mode; there are no instances. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPBuildGunModeDescriptor : public UObject
{
	GENERATED_BODY()
public:
	/** Empty without a class. */
	UFUNCTION(BlueprintPure)
	static FText GetDisplayName(TSubclassOf<UQPBuildGunModeDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	FText GetDisplayNameInternal() const { return mDisplayName; }

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
};
