#pragma once

#include "Holograms/Logistics/QPPipeAttachmentHologram.h"
#include "QPPipeHyperAttachmentHologram.generated.h"

/** The preview of a booster or fork for travel tubes. In the middle of a tube it takes the place of a piece of it. */
UCLASS()
class VARNHOLT_API AQPPipeHyperAttachmentHologram : public AQPPipeAttachmentHologram
{
	GENERATED_BODY()
public:
	AQPPipeHyperAttachmentHologram();
	void BeginPlay() override;

	/** How far the tube that is aimed at has to go on either way, where it does not; else 0. */
	float GetMissingRoom() const;

protected:
	void CheckValidPlacement() override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	/** Of the tube that it replaces. */
	UPROPERTY(Transient)
	float mPipeSpliceLength = 300.f;
	/** No shorter piece may be left on either side. */
	UPROPERTY(EditDefaultsOnly)
	float mMinimumPipeSplitRemnantLength = 100.f;

private:
	void JoinEnd(AQPBuildable* built) const;
	void JoinTube(AQPBuildable* built) const;
};
