#pragma once

#include "Holograms/Logistics/QPPowerPolePlacement.h"
#include "Holograms/Structures/QPWallAttachmentHologram.h"
#include "QPPowerPoleWallHologram.generated.h"

UCLASS()
class VARNHOLT_API AQPPowerPoleWallHologram : public AQPWallAttachmentHologram
{
	GENERATED_BODY()
public:
	AQPPowerPoleWallHologram();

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
	void PostHologramPlacement(const FHitResult& hitResult) override;
	void OnInvalidHitResult() override { mPlacement.LoseAim(*this); }
	bool DoMultiStepPlacement(bool isInputFromARelease) override { return mPlacement.TakeBuildStep(*this, isInputFromARelease); }
	AActor* GetUpgradedActor() const override { return mPlacement.mUpgradeTarget; }
	void PostConstructMessageDeserialization() override;
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

	/** Connection of this preview to which a new wire can be attached */
	UQPCircuitConnectionComponent* GetSnapConnection() const { return mPlacement.mSnapConnection; }

protected:
	void CheckValidPlacement() override;

	UPROPERTY(Replicated, CustomSerialization)
	FQPPowerPolePlacement mPlacement;
	/** Recipe of the two new wires if the pole is placed into an existing wire */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultPowerLineRecipe;
};
