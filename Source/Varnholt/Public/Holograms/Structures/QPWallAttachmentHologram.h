#pragma once

#include "Holograms/QPGenericBuildableHologram.h"
#include "QPWallAttachmentHologram.generated.h"

/** Preview of a building that must be attached to a wall, or to a ceiling. Its forward axis points away from the wall. */
UCLASS()
class VARNHOLT_API AQPWallAttachmentHologram : public AQPGenericBuildableHologram
{
	GENERATED_BODY()
public:
	AQPWallAttachmentHologram();
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	/** Also takes over the wall or ceiling, because the bracket at the start of a pipe is not placed again. */
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	bool IsForCeilings() const { return !mCanSnapToWalls; }

protected:
	void CheckValidPlacement() override;
};
