#pragma once

#include "Holograms/QPGenericBuildableHologram.h"
#include "QPWallAttachmentHologram.generated.h"

/** The preview of what hangs on a wall, and nowhere else. */
UCLASS()
class VARNHOLT_API AQPWallAttachmentHologram : public AQPGenericBuildableHologram
{
	GENERATED_BODY()
public:
	AQPWallAttachmentHologram();

	/** Where the player aims, for want of a wall. */
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;

protected:
	void CheckValidPlacement() override;
};
