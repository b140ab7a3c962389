#pragma once

#include "Components/StaticMeshComponent.h"
#include "Templates/SubclassOf.h"
#include "QPPipelineFlowIndicatorComponent.generated.h"

class AQPBuildablePipeline;
class UQPItemDescriptor;

/** A mesh on a pipe that shows the fluid in it. Used by Blueprint classes. */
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
	/** Called by Blueprint classes after they have changed the material of the mesh. C++ code does not call this event. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnMaterialInstanceUpdated();

private:
	UPROPERTY(Transient)
	TObjectPtr<AQPBuildablePipeline> mPipeline;
};
