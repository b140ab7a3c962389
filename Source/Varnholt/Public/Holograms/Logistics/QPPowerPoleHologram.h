#pragma once

#include "Holograms/Logistics/QPPowerPolePlacement.h"
#include "Holograms/QPBuildableHologram.h"
#include "QPPowerPoleHologram.generated.h"

UCLASS()
class VARNHOLT_API AQPPowerPoleHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator) override
	{
		mPlacement.SpawnWires(*this, mDefaultPowerLineRecipe, hologramOwner, spawnLocation);
	}

	float GetBuildGunRangeOverride_Implementation() const override { return mPlacement.GetRange(*this); }
	bool ShouldBuildGunHitWireMeshes() const override { return true; }
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TryUpgrade(const FHitResult& hitResult) override { return mPlacement.TryUpgrade(*this, hitResult); }
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void PostHologramPlacement(const FHitResult& hitResult) override;
	void OnInvalidHitResult() override { mPlacement.LoseAim(*this); }
	bool DoMultiStepPlacement(bool isInputFromARelease) override { return mPlacement.TakeBuildStep(*this, isInputFromARelease); }
	AActor* GetUpgradedActor() const override { return mPlacement.mUpgradeTarget; }
	void PostConstructMessageDeserialization() override;
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

	/** Connection of this pole to which new wires are attached */
	UQPCircuitConnectionComponent* GetSnapConnection() const { return mPlacement.mSnapConnection; }

protected:
	void CheckValidPlacement() override;

	UPROPERTY(Replicated, CustomSerialization)
	FQPPowerPolePlacement mPlacement;
	/** Recipe of the two new wires if the pole is placed into an existing wire */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultPowerLineRecipe;

private:
	/** Moves the pole to the ground below the wire into which it is placed. */
	void RealignWithWire(const FHitResult& hitResult);
};
