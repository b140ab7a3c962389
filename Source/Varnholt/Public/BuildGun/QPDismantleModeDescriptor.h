#pragma once

#include "BuildGun/QPBuildGunModeDescriptor.h"
#include "QPDismantleModeDescriptor.generated.h"

/** A way of taking things down: one by one, or many at once. */
UCLASS()
class VARNHOLT_API UQPDismantleModeDescriptor : public UQPBuildGunModeDescriptor
{
	GENERATED_BODY()
public:
	/** How many players may choose before they take them all down. */
	int32 GetMultiDismantleLimit() const { return mMultiDismantleLimit; }

protected:
	UPROPERTY(EditDefaultsOnly)
	int32 mMultiDismantleLimit = 0;
};
