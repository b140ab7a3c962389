#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPFluidBox.h"
#include "QPBuildablePipelineAttachment.generated.h"

class UQPPipeConnectionComponent;

/**
 * Stands between pipes: a junction, a pump or a valve.
 *
 * Whoever builds it onto a pipe cuts the pipe in two, and joins the parts to "Connection0" and "Connection1". They become one pipe again
 * when it is taken down.
 */
UCLASS()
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
	/** Centimetres. */
	UPROPERTY(EditDefaultsOnly)
	float mRadius = 75;
	/** Cubic metres. */
	UPROPERTY(EditDefaultsOnly)
	float mFluidBoxVolume = FFluidBox::MINIMUM_VOLUME;
	UPROPERTY(SaveGame)
	FFluidBox mFluidBox;
	/** By name. */
	UPROPERTY(VisibleInstanceOnly)
	TArray<TObjectPtr<UQPPipeConnectionComponent>> mPipeConnections;

private:
	void MergePipesBesideIt();
};
