#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableSpeedSign.generated.h"

/** A sign with a speed limit. Players change the limit in a window, which is a widget Blueprint. */
UCLASS()
class VARNHOLT_API AQPBuildableSpeedSign : public AQPBuildable
{
	GENERATED_BODY()
public:
	bool IsUseable_Implementation() const override { return true; }
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
};
