#pragma once

#include "Machines/QPBuildableResourceExtractorBase.h"
#include "QPBuildableFrackingActivator.generated.h"

class AQPBuildableFrackingExtractor;
class AQPResourceNodeFrackingCore;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnCurrentPotentialChanged, float, newPotential);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnConnectedExtractorCountChanged, int32, newExtractorCount);

/**
 * Stands on the core of a resource well and keeps its satellites active while it works.
 *
 * Only the activator needs power, and its potential applies to all extractors of the well.
 */
UCLASS()
class VARNHOLT_API AQPBuildableFrackingActivator : public AQPBuildableResourceExtractorBase
{
	GENERATED_BODY()
public:
	AQPBuildableFrackingActivator(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Sets the speed of the machine. Unlike in other machines, the new speed takes effect immediately, not with the next cycle. */
	void SetPendingPotential(float newPendingPotential) override;
	/** Called when a satellite gets or loses an extractor. */
	void OnExtractorSet();

	// Satellite count and expected extraction are 0 until the activator has produced for the first time.

	UFUNCTION(BlueprintPure)
	int32 GetSatelliteNodeCount() const { return mSatelliteNodeCount; }
	UFUNCTION(BlueprintPure)
	int32 GetConnectedExtractorCount() const { return mConnectedExtractorCount; }
	/** Amount that the well yields per minute with an extractor on every satellite and a potential of 1. */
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

	/** Seconds for which the activator has to produce before it activates the satellites for the first time. */
	UPROPERTY(EditDefaultsOnly)
	float mActivationStartupTime = 0;
	/** Class of the extractors that players build on the satellites. Used to calculate the expected extraction. */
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
