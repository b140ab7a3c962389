#pragma once

#include "Holograms/Logistics/QPPipeAttachmentHologram.h"
#include "QPPipeHyperAttachmentHologram.generated.h"

/** Preview of a booster or junction for travel tubes. In the middle of a tube, it replaces a piece of it. */
UCLASS()
class VARNHOLT_API AQPPipeHyperAttachmentHologram : public AQPPipeAttachmentHologram
{
	GENERATED_BODY()
public:
	AQPPipeHyperAttachmentHologram();
	void BeginPlay() override;

	/** Returns the length that the tube needs on both sides of the attachment if it is too short. Otherwise returns 0. */
	float GetMissingRoom() const;

protected:
	void CheckValidPlacement() override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	/** Length of the piece that is replaced, in cm */
	UPROPERTY(Transient)
	float mPipeSpliceLength = 300.f;
	/** Minimum length of the remaining piece on either side, in cm */
	UPROPERTY(EditDefaultsOnly)
	float mMinimumPipeSplitRemnantLength = 100.f;

private:
	void JoinEnd(AQPBuildable* built) const;
	void JoinTube(AQPBuildable* built) const;
};
