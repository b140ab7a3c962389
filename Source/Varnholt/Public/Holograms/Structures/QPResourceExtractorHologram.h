#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "Resources/QPExtractableResourceInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPResourceExtractorHologram.generated.h"

class AQPBuildableResourceExtractorBase;

/**
 * Preview of a resource extractor. It is placed on the nearest free resource that is suitable for the building.
 *
 * If the player aims at an extractor with the same GetExtractorTypeName() but another class, the preview replaces that extractor.
 */
UCLASS()
class VARNHOLT_API AQPResourceExtractorHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	AQPResourceExtractorHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TryUpgrade(const FHitResult& hitResult) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	/** Returns true if the extractor is built now. A replacement is not built when the button is released, only when it is pressed. */
	bool DoMultiStepPlacement(bool isInputFromARelease) override { return !mUpgradeTarget || !isInputFromARelease; }
	AActor* GetUpgradedActor() const override;
	/** Returns false, because an extractor has to stay at its resource. */
	bool CanNudgeHologram() const override { return false; }

protected:
	/** Sets mSnappedExtractableResource to the free resource that is nearest to the location at which the player aims. */
	virtual void TrySnapToExtractableResource(const FHitResult& hitResult, FVector& out_location);
	/** Like IsAllowedOnResource, but the resource must also be free. */
	virtual bool CanOccupyResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const;
	virtual bool IsAllowedOnResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const;

	void CheckValidPlacement() override;
	/** Adds a disqualifier if mUpgradeTarget, the extractor to replace, can no longer be replaced. */
	void CheckUpgradeTarget();
	void CheckResourcesAvailable();
	void ConfigureActor(AQPBuildable* inBuildable) const override;

	/** Default object of the building. Null if it is not an extractor, for example a generator on a geyser. */
	UPROPERTY()
	TObjectPtr<AQPBuildableResourceExtractorBase> mDefaultExtractor;
	UPROPERTY(Replicated, CustomSerialization)
	TScriptInterface<IQPExtractableResourceInterface> mSnappedExtractableResource;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableResourceExtractorBase> mUpgradeTarget;

private:
	/** Returns true if the actor is an extractor with the same GetExtractorTypeName() as the preview's building, but another class. */
	bool IsOtherOfSameType(const AActor* actor) const;
	bool CanReplace(const AActor* actor) const;
	void AddMissingResourceDisqualifier();
};
