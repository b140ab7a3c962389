#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPFluidBox.h"
#include "QPBuildablePipelineAttachment.generated.h"

class UQPPipeConnectionComponent;

/**
 * A building between pipes: a junction, a pump or a valve.
 *
 * When an attachment is built on a pipe, the pipe is split, and its parts are connected to "Connection0" and "Connection1". The parts are
 * merged again when the attachment is dismantled.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePipelineAttachment : public AQPBuildableFactory, public IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipelineAttachment(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Dismantle_Implementation() override;
	bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const override;

	FFluidBox* GetFluidBox() override { return &mFluidBox; }
	FPipeConnections GetPipeConnections() const override { return FPipeConnections(mPipeConnections); }

protected:
	/** In cm. */
	UPROPERTY(EditDefaultsOnly)
	float mRadius = 75;
	/** In cubic meters. */
	UPROPERTY(EditDefaultsOnly)
	float mFluidBoxVolume = FFluidBox::MINIMUM_VOLUME;
	UPROPERTY(SaveGame)
	FFluidBox mFluidBox;
	/** Sorted by name. */
	UPROPERTY(VisibleInstanceOnly)
	TArray<TObjectPtr<UQPPipeConnectionComponent>> mPipeConnections;

private:
	void MergePipesBesideIt();
};
