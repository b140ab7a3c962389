#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableSpeedSign.generated.h"

/** A sign with a speed limit. Content defines the window in which players change the limit. */
UCLASS()
class VARNHOLT_API AQPBuildableSpeedSign : public AQPBuildable
{
	GENERATED_BODY()
public:
	bool IsUseable_Implementation() const override { return true; }
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
};
