#pragma once

#include "Buildables/QPBuildable.h"
#include "QPCustomizationLocker.generated.h"

/** Where players change how they look. Only the part of it that a player looks at is outlined. */
UCLASS()
class VARNHOLT_API AQPCustomizationLocker : public AQPBuildable
{
	GENERATED_BODY()
public:
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
};
