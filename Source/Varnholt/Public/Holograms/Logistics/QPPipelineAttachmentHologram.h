#pragma once

#include "Holograms/Logistics/QPPipeAttachmentHologram.h"
#include "QPPipelineAttachmentHologram.generated.h"

/** The preview of a pump, valve or junction. In the middle of a pipe it cuts the pipe in two. */
UCLASS()
class VARNHOLT_API AQPPipelineAttachmentHologram : public AQPPipeAttachmentHologram
{
	GENERATED_BODY()
public:
	AQPPipelineAttachmentHologram();
	void BeginPlay() override;

protected:
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	/** Shows where fluid comes out. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseProducerDirectionalArrow = true;
	UPROPERTY(EditDefaultsOnly)
	FVector mProducerArrowRelativeLocation = FVector(0, 0, 200);

private:
	void JoinPipe(AQPBuildable* built) const;
};

/** The preview of a junction, which has no direction. */
UCLASS()
class VARNHOLT_API AQPPipelineJunctionHologram : public AQPPipelineAttachmentHologram
{
	GENERATED_BODY()
public:
	AQPPipelineJunctionHologram();
	int32 GetRotationStep() const override;
};
