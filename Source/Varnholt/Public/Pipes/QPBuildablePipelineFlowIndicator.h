#pragma once

#include "Buildables/QPBuildable.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "QPBuildablePipelineFlowIndicator.generated.h"

class AQPBuildablePipeline;
class UQPColoredInstanceMeshProxy;

/** A gauge on a pipe. Shows the fill level, the flow and the colors of the fluid. Owned by the pipe. */
UCLASS()
class VARNHOLT_API AQPBuildablePipelineFlowIndicator : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipelineFlowIndicator();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	/** Enabled only while a player is near. */
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GainedSignificance_Implementation() override { SetActorTickEnabled(true); }
	void LostSignificance_Implementation() override { SetActorTickEnabled(false); }
	float GetSignificanceRange() override { return 9000; }

	AQPBuildablePipeline* GetPipeline() const { return mOwningPipeline; }
	/** Server only. */
	void SetPipeline(AQPBuildablePipeline* pipeline);
	/** Advances the displayed values by `dt` seconds. */
	void UpdateVisuals(float dt);

private:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPColoredInstanceMeshProxy> mIndicatorComponent;
	UPROPERTY(Replicated)
	TObjectPtr<AQPBuildablePipeline> mOwningPipeline;
	float mSmoothedFill = 0;
	float mSmoothedFlow = 0;
};
