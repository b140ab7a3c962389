#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildablePowerStorage.generated.h"

class UQPBatteryInfo;
class UQPColoredInstanceMeshProxy;

UENUM(BlueprintType)
enum class EBatteryStatus : uint8
{
	BS_Idle,
	BS_IdleEmpty,
	BS_IdleFull,
	BS_PowerIn,
	BS_PowerOut
};

/**
 * A battery.
 *
 * The circuit group charges and drains the battery through UQPBatteryInfo. This building shows the charge and saves it.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePowerStorage : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildablePowerStorage(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	bool CanProduce_Implementation() const override;
	EProductionStatus GetProductionIndicatorStatus() const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	UFUNCTION(BlueprintPure)
	EBatteryStatus GetBatteryStatus() const { return mBatteryStatus; }
	UFUNCTION(BlueprintPure)
	uint8 GetIndicatorLevelMax() const { return mIndicatorLevelMax; }
	/** Stored energy in MWh. */
	UFUNCTION(BlueprintPure)
	float GetPowerStore() const { return mPowerStore; }
	UFUNCTION(BlueprintPure)
	float GetPowerStoreCapacity() const { return mPowerStoreCapacity; }
	UFUNCTION(BlueprintPure)
	float GetPowerStorePercent() const { return mPowerStoreCapacity > 0 ? mPowerStore / mPowerStoreCapacity : 0; }
	UFUNCTION(BlueprintPure)
	float GetPowerInput() const { return FMath::Max(mPowerInput, 0.f); }
	UFUNCTION(BlueprintPure)
	float GetPowerOutput() const { return FMath::Max(-mPowerInput, 0.f); }
	/** Seconds until the battery is empty, or the largest float while it is not being drained. */
	UFUNCTION(BlueprintPure)
	float GetTimeUntilEmpty() const { return GetSeconds(mPowerStore, GetPowerOutput()); }
	UFUNCTION(BlueprintPure)
	float GetTimeUntilFull() const { return GetSeconds(mPowerStoreCapacity - mPowerStore, GetPowerInput()); }

protected:
	void Factory_StartProducing() override;
	void Factory_TickProducing(float dt) override;
	void Factory_StopProducing() override;

	UFUNCTION(BlueprintImplementableEvent)
	void StatusChanged(EBatteryStatus newStatus);
	UFUNCTION(BlueprintImplementableEvent)
	void IndicatorLevelChanged(uint8 newLevel);

	/** Index of the battery status in the mesh's custom primitive data, from which the material reads it. */
	UPROPERTY(EditDefaultsOnly)
	int32 mStatusPrimitiveID = 13;
	/** Index of the charge in the mesh's custom primitive data, from which the material reads it. */
	UPROPERTY(EditDefaultsOnly)
	int32 mChargePrimitiveID = 14;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPColoredInstanceMeshProxy> mMeshMesh;
	UPROPERTY(EditDefaultsOnly)
	float mPowerStoreCapacity = 0;
	UPROPERTY(EditDefaultsOnly)
	float mPowerInputCapacity = 0;
	/** Number of charge levels that the indicator can show. */
	UPROPERTY(EditDefaultsOnly)
	uint8 mIndicatorLevelMax = 0;

private:
	static float GetSeconds(float store, float flow) { return flow > 0 ? store / flow * 3600 : TNumericLimits<float>::Max(); }
	uint8 CalculateIndicatorLevel() const;
	/** If the status or the indicator level has changed, schedules an update on the game thread. */
	void Show(EBatteryStatus status);
	void UpdateProperties(EBatteryStatus status, uint8 level);
	void SetMirrored(float& member, float value, const TCHAR* name);
	UFUNCTION()
	void OnRep_Status();
	UFUNCTION()
	void OnRep_IndicatorLevel();

	UPROPERTY(Transient)
	TObjectPtr<UQPBatteryInfo> mBatteryInfo;
	UPROPERTY(ReplicatedUsing = OnRep_Status)
	EBatteryStatus mBatteryStatus = EBatteryStatus::BS_Idle;
	UPROPERTY(ReplicatedUsing = OnRep_IndicatorLevel)
	uint8 mIndicatorLevel = 0;
	UPROPERTY(SaveGame)
	float mPowerStore = 0;
	UPROPERTY()
	float mPowerInput = 0;
};
