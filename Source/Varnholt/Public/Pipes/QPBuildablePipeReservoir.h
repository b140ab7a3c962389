#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPFluidBox.h"
#include "QPBuildablePipeReservoir.generated.h"

class UQPPipeConnectionComponent;

/** Fill level, inflow and outflow of a tank, as fractions in one byte each */
USTRUCT()
struct VARNHOLT_API FQuantizedReservoirIndicatorData
{
	GENERATED_BODY()

	static uint8 Pack(float share) { return uint8(FMath::RoundToInt(FMath::Clamp(share, 0.f, 1.f) * 255)); }
	void SetFlowFillPct(float share) { PackedFlowFill = Pack(share); }
	void SetFlowDrainPct(float share) { PackedFlowDrain = Pack(share); }
	void SetContentPct(float share) { PackedContent = Pack(share); }
	float GetFlowFillPct() const { return float(PackedFlowFill) / 255; }
	float GetFlowDrainPct() const { return float(PackedFlowDrain) / 255; }
	float GetContentPct() const { return float(PackedContent) / 255; }
	bool operator==(const FQuantizedReservoirIndicatorData&) const = default;

	UPROPERTY()
	uint8 PackedFlowFill = 0;
	UPROPERTY()
	uint8 PackedFlowDrain = 0;
	UPROPERTY()
	uint8 PackedContent = 0;
};

/** A tank that stores fluid. Tanks can be stacked. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePipeReservoir : public AQPBuildableFactory, public IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipeReservoir(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;
	void Factory_Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	FFluidBox* GetFluidBox() override { return &mFluidBox; }
	FPipeConnections GetPipeConnections() const override { return FPipeConnections(mPipeConnections); }
	/** Height at which another tank can stand on this one, in cm. 0 if nothing can be stacked on this tank. */
	float GetStackingHeight() const { return mStackingHeight; }

	// Smoothed values for the display on server and clients. Volumes are in cubic meters, flows in cubic meters per second

	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetFluidDescriptor() const;
	/** Flow limit of all connections together. */
	UFUNCTION(BlueprintPure)
	float GetFlowLimit() const { return float(mPipeConnections.Num()) * mFluidBox.FlowLimit; }
	UFUNCTION(BlueprintPure)
	float GetFlowFill() const { return GetFlowLimit() * mSmoothedFlowFillPct; }
	UFUNCTION(BlueprintPure)
	float GetFlowDrain() const { return GetFlowLimit() * mSmoothedFlowDrainPct; }
	UFUNCTION(BlueprintPure)
	float GetFluidContent() const { return mSmoothedContentPct * mStorageCapacity; }
	UFUNCTION(BlueprintPure)
	float GetFluidContentMax() const { return mStorageCapacity; }

protected:
	/** Height at which another tank can stand on this one, in cm. Also the height of the tank itself. If 0, tanks cannot be stacked. */
	UPROPERTY(EditDefaultsOnly)
	float mStackingHeight = 400;
	UPROPERTY(EditDefaultsOnly)
	float mStorageCapacity = 500;

private:
	UPROPERTY(SaveGame)
	FFluidBox mFluidBox;
	UPROPERTY(VisibleInstanceOnly)
	TArray<TObjectPtr<UQPPipeConnectionComponent>> mPipeConnections;
	UPROPERTY(Replicated)
	FQuantizedReservoirIndicatorData mIndicatorData;
	float mSmoothedFlowFillPct = 0;
	float mSmoothedFlowDrainPct = 0;
	float mSmoothedContentPct = 0;
};
