#pragma once

#include "Buildables/QPBuildable.h"
#include "Pipes/QPFluidBox.h"
#include "QPBuildablePipeline.generated.h"

class UQPPipeConnectionComponent;

/** A pipe between two connections. */
UCLASS()
class VARNHOLT_API AQPBuildablePipeline : public AQPBuildable, public IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipeline();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	FFluidBox* GetFluidBox() override { return &mFluidBox; }
	FPipeConnections GetPipeConnections() const override { return {mConnection0, mConnection1}; }
	UQPPipeConnectionComponent* GetPipeConnection0() const { return mConnection0; }
	UQPPipeConnectionComponent* GetPipeConnection1() const { return mConnection1; }
	/** Cubic metres a second. */
	UFUNCTION(BlueprintPure)
	float GetFlowLimit() const { return mFlowLimit; }
	UFUNCTION(BlueprintPure)
	float GetMaxContent() const { return mFluidBox.MaxContent; }

protected:
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPPipeConnectionComponent> mConnection0;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPPipeConnectionComponent> mConnection1;
	UPROPERTY(EditDefaultsOnly)
	float mRadius = 65;
	UPROPERTY(EditDefaultsOnly)
	float mFlowLimit = FFluidBox::DEFAULT_FLOW_LIMIT;

private:
	UPROPERTY(SaveGame)
	FFluidBox mFluidBox;
};
