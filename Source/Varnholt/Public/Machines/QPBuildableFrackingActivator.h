#pragma once

#include "Machines/QPBuildableResourceExtractorBase.h"
#include "QPBuildableFrackingActivator.generated.h"

class AQPBuildableFrackingExtractor;
class AQPResourceNodeFrackingCore;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnCurrentPotentialChanged, float, newPotential);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnConnectedExtractorCountChanged, int32, newExtractorCount);

/**
 * Stands on the core of a well and keeps its satellites active for as long as it works.
 *
 * It alone needs power, and its speed is that of all extractors of the well.
 */
UCLASS()
class VARNHOLT_API AQPBuildableFrackingActivator : public AQPBuildableResourceExtractorBase
{
	GENERATED_BODY()
public:
	AQPBuildableFrackingActivator(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Takes effect at once. */
	void SetPendingPotential(float newPendingPotential) override;
	/** A satellite got an extractor, or lost it. */
	void OnExtractorSet();

	// Known once it has worked.

	UFUNCTION(BlueprintPure)
	int32 GetSatelliteNodeCount() const { return mSatelliteNodeCount; }
	UFUNCTION(BlueprintPure)
	int32 GetConnectedExtractorCount() const { return mConnectedExtractorCount; }
	/** With an extractor on every satellite, at normal speed. */
	UFUNCTION(BlueprintPure)
	float GetDefaultPotentialExtractionPerMinute() const { return mDefaultPotentialExtractionPerMinute; }
	UFUNCTION(BlueprintPure)
	float GetPotentialExtractionPerMinute() const { return mDefaultPotentialExtractionPerMinute * GetCurrentPotential(); }

	UPROPERTY(BlueprintAssignable)
	FOnCurrentPotentialChanged CurrentPotentialChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnConnectedExtractorCountChanged ConnectedExtractorCountChangedDelegate;

protected:
	void OnExtractableResourceSet() override;
	void Factory_StartProducing() override;
	void Factory_TickProducing(float dt) override;
	void Factory_StopProducing() override;
	void OnRep_CurrentPotential() override;
	UFUNCTION()
	void OnRep_ConnectedExtractorCount() { ConnectedExtractorCountChangedDelegate.Broadcast(mConnectedExtractorCount); }

	/** How long it works before untouched satellites open. */
	UPROPERTY(EditDefaultsOnly)
	float mActivationStartupTime = 0;
	/** What players build on the satellites, to tell beforehand what the well gives. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildableFrackingExtractor> mExtractorClass;

private:
	void CalculateConnectedExtractorCount();
	void CalculateDefaultPotentialExtractionPerMinute();
	bool AreAllNodesActivated() const;

	float mActivationStartupTimer = 0;
	UPROPERTY(SaveGame)
	bool mSatelliteActivationComplete = false;
	TWeakObjectPtr<AQPResourceNodeFrackingCore> mCoreNode;
	UPROPERTY(Replicated)
	int32 mSatelliteNodeCount = 0;
	UPROPERTY(ReplicatedUsing = OnRep_ConnectedExtractorCount)
	int32 mConnectedExtractorCount = 0;
	UPROPERTY(Replicated)
	float mDefaultPotentialExtractionPerMinute = 0;
};
