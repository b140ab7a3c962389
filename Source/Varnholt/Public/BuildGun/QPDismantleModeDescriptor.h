#pragma once

#include "Common/QPBuildGunModeDescriptor.h"
#include "QPDismantleModeDescriptor.generated.h"

/** Mode for dismantling, for example one actor at a time or many with one click */
UCLASS()
class VARNHOLT_API UQPDismantleModeDescriptor : public UQPBuildGunModeDescriptor
{
	GENERATED_BODY()
public:
	/** Maximum number of actors that players can select before they dismantle them */
	int32 GetMultiDismantleLimit() const { return mMultiDismantleLimit; }

protected:
	UPROPERTY(EditDefaultsOnly)
	int32 mMultiDismantleLimit = 0;
};
