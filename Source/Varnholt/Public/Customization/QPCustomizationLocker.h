#pragma once

#include "Buildables/QPBuildable.h"
#include "QPCustomizationLocker.generated.h"

/** Lets players change their look. Only the part that the player looks at is outlined. */
UCLASS()
class VARNHOLT_API AQPCustomizationLocker : public AQPBuildable
{
	GENERATED_BODY()
public:
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
};
