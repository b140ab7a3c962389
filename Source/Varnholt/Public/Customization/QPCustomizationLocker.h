#pragma once

#include "Buildables/QPBuildable.h"
#include "QPCustomizationLocker.generated.h"

/** A locker at which players change the look of their character. Only the part of the locker at which the player looks is outlined. */
UCLASS()
class VARNHOLT_API AQPCustomizationLocker : public AQPBuildable
{
	GENERATED_BODY()
public:
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
};
