#pragma once

#include "Holograms/QPGenericBuildableHologram.h"
#include "QPWallAttachmentHologram.generated.h"

/** The preview of what hangs on walls, or from ceilings, and nowhere else. Its forward axis points out of the wall. */
UCLASS()
class VARNHOLT_API AQPWallAttachmentHologram : public AQPGenericBuildableHologram
{
	GENERATED_BODY()
public:
	AQPWallAttachmentHologram();
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool IsForCeilings() const { return !mCanSnapToWalls; }

protected:
	void CheckValidPlacement() override;
};
