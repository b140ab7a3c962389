#pragma once

#include "Components/StaticMeshComponent.h"
#include "Templates/SubclassOf.h"
#include "QPPipelineFlowIndicatorComponent.generated.h"

class AQPBuildablePipeline;
class UQPItemDescriptor;

/** For content: a mesh of a pipe that shows what flows in it. */
UCLASS()
class VARNHOLT_API UQPPipelineFlowIndicatorComponent : public UStaticMeshComponent
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	UFUNCTION(BlueprintPure)
	AQPBuildablePipeline* GetPipeline() const { return mPipeline; }
	UFUNCTION(BlueprintNativeEvent)
	void OnFluidDescriptorSet(TSubclassOf<UQPItemDescriptor> fluidDescriptor);
	virtual void OnFluidDescriptorSet_Implementation(TSubclassOf<UQPItemDescriptor> fluidDescriptor) {}
	/** Scripts raise it themselves when they have changed the material; the game never does. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnMaterialInstanceUpdated();

private:
	UPROPERTY(Transient)
	TObjectPtr<AQPBuildablePipeline> mPipeline;
};
