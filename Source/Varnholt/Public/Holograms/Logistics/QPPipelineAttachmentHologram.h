#pragma once

#include "Holograms/Logistics/QPPipeAttachmentHologram.h"
#include "QPPipelineAttachmentHologram.generated.h"

/** Preview of a pump, valve or junction. In the middle of a pipe, it splits the pipe. */
UCLASS()
class VARNHOLT_API AQPPipelineAttachmentHologram : public AQPPipeAttachmentHologram
{
	GENERATED_BODY()
public:
	AQPPipelineAttachmentHologram();
	void BeginPlay() override;

protected:
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	/** True if an arrow shows where the fluid flows out of the attachment. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseProducerDirectionalArrow = true;
	UPROPERTY(EditDefaultsOnly)
	FVector mProducerArrowRelativeLocation = FVector(0, 0, 200);

private:
	void JoinPipe(AQPBuildable* built) const;
};

/** Preview of a pipe junction, through which fluid can flow in any direction */
UCLASS()
class VARNHOLT_API AQPPipelineJunctionHologram : public AQPPipelineAttachmentHologram
{
	GENERATED_BODY()
public:
	AQPPipelineJunctionHologram();
	int32 GetRotationStep() const override;
};
