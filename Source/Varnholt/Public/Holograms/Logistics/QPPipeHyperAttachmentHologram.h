#pragma once

#include "Holograms/Logistics/QPPipeAttachmentHologram.h"
#include "QPPipeHyperAttachmentHologram.generated.h"

/** Preview of a booster or junction for travel tubes. In the middle of a tube, the building replaces a piece of the tube. */
UCLASS()
class VARNHOLT_API AQPPipeHyperAttachmentHologram : public AQPPipeAttachmentHologram
{
	GENERATED_BODY()
public:
	AQPPipeHyperAttachmentHologram();
	void BeginPlay() override;

	/** Returns the minimum distance from the tube's ends, in cm, if the attachment is too near. Otherwise returns 0. */
	float GetMissingRoom() const;

protected:
	void CheckValidPlacement() override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	/** Length of the piece of the tube that the building replaces, in cm */
	UPROPERTY(Transient)
	float mPipeSpliceLength = 300.f;
	/** Minimum length of the tube that remains on each side of the building, in cm */
	UPROPERTY(EditDefaultsOnly)
	float mMinimumPipeSplitRemnantLength = 100.f;

private:
	void JoinEnd(AQPBuildable* built) const;
	void JoinTube(AQPBuildable* built) const;
};
