#pragma once

#include "Common/QPSaveInterface.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "QPGasPillarCloud.generated.h"

class AQPGasPillar;
class UNiagaraComponent;
class UNiagaraSystem;

/** Gas of a region as seen from far away. A single effect shows the gas of all pillars that are not destroyed. */
UCLASS()
class VARNHOLT_API AQPGasPillarCloud : public AQPStaticReplicatedActor, public IQPSignificanceInterface, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }

	float GetSignificanceRange() override { return mSignificanceRange; }
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

	/** Server only. */
	void NotifyGasPillarDestroyed(const AQPGasPillar* pillar);
	/** Called when no pillar is left. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnAllLocationsRemoved();
	const UNiagaraComponent* GetNiagaraComponent() const { return mNiagaraComponent; }

private:
	UFUNCTION()
	void OnRep_RemovedWorldLocations() { UpdateNiagaraSystems(); }
	void UpdateNiagaraSystems();
	void CalculateRemainingPillarLocations();
	void RemoveEffect();

	UPROPERTY()
	TObjectPtr<UNiagaraComponent> mNiagaraComponent;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UNiagaraSystem> mLongRangeNiagaraSystem;
	TArray<FVector> mRemainingRelevantWorldLocations;
	/** Locations of the gas pillars that this cloud represents. */
	UPROPERTY(EditAnywhere)
	TArray<FVector> mProximityPillarWorldLocations;
	UPROPERTY(ReplicatedUsing = OnRep_RemovedWorldLocations, SaveGame)
	TArray<FVector> mRemovedWorldLocations;
	/** Radius of the region, in cm. Not used by this module. For Blueprint classes, which can set and read it. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mOverlapRadius = 8000.f;
	UPROPERTY(EditAnywhere)
	float mGlobalEffectZOffset = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 80000.f;
	bool mIsSignificant = false;
	bool mHasPendingRefreshOfSystems = false;
};
