#pragma once

#include "Buildables/QPBuildable.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "QPBuildablePipelineFlowIndicator.generated.h"

class AQPBuildablePipeline;
class UQPColoredInstanceMeshProxy;

/** A gauge on a pipe: how full it is, how much flows, and the colours of the fluid. Its owner is the pipe. */
UCLASS()
class VARNHOLT_API AQPBuildablePipelineFlowIndicator : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipelineFlowIndicator();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	/** Only while a player is near. */
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GainedSignificance_Implementation() override { SetActorTickEnabled(true); }
	void LostSignificance_Implementation() override { SetActorTickEnabled(false); }
	float GetSignificanceRange() override { return 9000; }

	/** Whose it is from now on. Server. */
	void SetPipeline(AQPBuildablePipeline* pipeline);
	/** Moves the needles on by so many seconds, and shows them. */
	void UpdateVisuals(float dt);

private:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPColoredInstanceMeshProxy> mIndicatorComponent;
	UPROPERTY(Replicated)
	TObjectPtr<AQPBuildablePipeline> mOwningPipeline;
	float mSmoothedFill = 0;
	float mSmoothedFlow = 0;
};
