#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Machines/QPBuildableResourceExtractorBase.h"
#include "QPBuildableResourceExtractor.generated.h"

class UQPPipeConnectionComponent;

/** Extracts a fixed amount from its resource in each cycle. Starts some time after it was built. */
UCLASS()
class VARNHOLT_API AQPBuildableResourceExtractor : public AQPBuildableResourceExtractorBase
{
	GENERATED_BODY()
public:
	AQPBuildableResourceExtractor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;
	bool CanProduce_Implementation() const override;
	void Factory_PushPipeOutput_Implementation(float dt) override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetOutputInventory() const { return mOutputInventory; }
	/** Amount that is extracted per minute, in items or, for fluids, in m³. */
	UFUNCTION(BlueprintPure)
	float GetExtractionPerMinute() const;
	UFUNCTION(BlueprintPure)
	int32 GetNumExtractedItemsPerCycle() const { return mItemsPerCycle; }
	UFUNCTION(BlueprintPure)
	float GetNumExtractedItemsPerCycleConverted() const;
	UFUNCTION(BlueprintPure)
	float GetDefaultExtractCycleTime() const { return mExtractCycleTime; }
	float GetProductionCycleTime() const override { return mCycleTime; }
	float GetProductionProgress() const override { return mCurrentExtractProgress; }
	float CalcProductionCycleTimeForPotential(float potential) const override;
	UFUNCTION(BlueprintPure)
	bool IsStartupComplete() const { return mExtractStartupTimer <= 0; }
	UFUNCTION(BlueprintPure)
	float GetExtractStartupTimer() const { return mExtractStartupTimer; }
	/** Maximum flow from the extractor into a pipe, in m³/s. */
	UFUNCTION(BlueprintPure)
	float GetMaxFlowRate() const;
	UFUNCTION(BlueprintPure)
	float GetFlowRateSmoothed() const { return mReplicatedFlowRate; }

protected:
	void Factory_TickProducing(float dt) override;
	void OnExtractableResourceSet() override;
	void OnRep_ExtractableResource() override { UpdateCycle(); }
	void OnRep_CurrentPotential() override;

	UPROPERTY(EditDefaultsOnly)
	float mExtractStartupTime = -10;
	UPROPERTY(EditDefaultsOnly)
	float mExtractCycleTime = 1;
	UPROPERTY(EditDefaultsOnly)
	int32 mItemsPerCycle = 1;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mOutputInventory;

private:
	void UpdateCycle();
	void UpdateFlowRate(float dt);

	UPROPERTY(SaveGame, Replicated)
	float mExtractStartupTimer = 10;
	UPROPERTY(SaveGame)
	float mCurrentExtractProgress = 0;
	UPROPERTY()
	float mReplicatedFlowRate = 0;
	TArray<UQPPipeConnectionComponent*> mPipeOutputConnections;
	/** Amount extracted per cycle, to check if there is room for it. */
	FInventoryStack mCycleStack;
	bool mIsFluid = false;
	float mCycleTime = 0;
	/** Amount that was pushed into pipes in the current factory step, in liters. */
	int32 mNumPushed = 0;
	float mSmoothedFlow = 0;
	float mFlowTimer = 0;
};
