#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "Resources/QPExtractableResourceInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPResourceExtractorHologram.generated.h"

class AQPBuildableResourceExtractorBase;

/**
 * The preview of what draws a resource: it goes onto the nearest free one that suits the building.
 *
 * Aimed at an extractor of the same type but another class, it takes that one's place and resource.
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
	/** One press replaces another extractor. */
	bool DoMultiStepPlacement(bool isInputFromARelease) override { return !mUpgradeTarget || !isInputFromARelease; }
	AActor* GetUpgradedActor() const override;
	/** Resources stay where they are. */
	bool CanNudgeHologram() const override { return false; }

protected:
	/** Finds the resource that the player means. Those who look for it along the line of sight move the location to it. */
	virtual void TrySnapToExtractableResource(const FHitResult& hitResult, FVector& out_location);
	/** It is free, too. */
	virtual bool CanOccupyResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const;
	virtual bool IsAllowedOnResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const;

	void CheckValidPlacement() override;
	/** Whether it may take the place of the one that the player aimed at. That may have changed since. */
	void CheckUpgradeTarget();
	void CheckResourcesAvailable();
	void ConfigureActor(AQPBuildable* inBuildable) const override;

	/** The defaults of what it builds. Null for generators, which are no extractors. */
	UPROPERTY()
	TObjectPtr<AQPBuildableResourceExtractorBase> mDefaultExtractor;
	UPROPERTY(Replicated, CustomSerialization)
	TScriptInterface<IQPExtractableResourceInterface> mSnappedExtractableResource;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableResourceExtractorBase> mUpgradeTarget;

private:
	/** Of the same type, but another class. */
	bool IsOtherOfSameType(const AActor* actor) const;
	bool CanReplace(const AActor* actor) const;
	void AddMissingResourceDisqualifier();
};
