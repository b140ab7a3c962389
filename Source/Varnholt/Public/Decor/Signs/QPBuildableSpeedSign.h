#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableSpeedSign.generated.h"

/** Tells drivers how fast they may go. What stands on it is up to its window. */
UCLASS()
class VARNHOLT_API AQPBuildableSpeedSign : public AQPBuildable
{
	GENERATED_BODY()
public:
	bool IsUseable_Implementation() const override { return true; }
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
};
