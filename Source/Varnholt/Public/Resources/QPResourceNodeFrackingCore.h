#pragma once

#include "Resources/QPResourceNodeBase.h"
#include "QPResourceNodeFrackingCore.generated.h"

class AQPBuildableFrackingActivator;
class AQPResourceNodeFrackingSatellite;

/**
 * The middle of a well.
 *
 * It gives nothing itself: the activator that stands on it opens the satellites around it, and keeps them active while it works.
 */
UCLASS()
class VARNHOLT_API AQPResourceNodeFrackingCore : public AQPResourceNodeBase
{
	GENERATED_BODY()
public:
	AQPResourceNodeFrackingCore() { mResourceNodeType = EResourceNodeType::FrackingCore; }
	void EndPlay(const EEndPlayReason::Type reason) override;
	bool CanPlaceResourceExtractor() const override { return true; }

	/** Appends. */
	UFUNCTION(BlueprintCallable)
	void GetSatellites(TArray<AQPResourceNodeFrackingSatellite*>& out_satellites) const;
	/** Those whose part of the world is not loaded are null. */
	const TArray<TWeakObjectPtr<AQPResourceNodeFrackingSatellite>>& Native_GetSatellites() const { return mSatellites; }
	UFUNCTION(BlueprintCallable)
	int32 GetNumOccupiedSatellites(int32& out_total) const;
	UFUNCTION(BlueprintPure)
	bool IsAllSatellitesOccupied() const;
	/** Each does so when it begins play. */
	void RegisterSatellite(AQPResourceNodeFrackingSatellite* satellite);
	void OnSatelliteIsOccupiedChanged(AQPResourceNodeFrackingSatellite* satellite);

	/** They hear of it a moment later, on the game thread. Factory workers. */
	void Factory_SetSatellitesActive(bool active);

	/** Null while none stands on it. */
	UFUNCTION(BlueprintPure)
	AQPBuildableFrackingActivator* GetActivator() const;
	void SetActivator(AQPBuildableFrackingActivator* activator);

private:
	TArray<TWeakObjectPtr<AQPResourceNodeFrackingSatellite>> mSatellites;
	TWeakObjectPtr<AQPBuildableFrackingActivator> mActivator;
};
