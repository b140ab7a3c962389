#pragma once

#include "Resources/QPResourceNodeBase.h"
#include "QPResourceNodeFrackingCore.generated.h"

class AQPBuildableFrackingActivator;
class AQPResourceNodeFrackingSatellite;

/**
 * Center of a resource well.
 *
 * The core contains no resources itself. The activator that stands on the core activates the satellites around it, and keeps them active
 * while it works.
 */
UCLASS()
class VARNHOLT_API AQPResourceNodeFrackingCore : public AQPResourceNodeBase
{
	GENERATED_BODY()
public:
	AQPResourceNodeFrackingCore() { mResourceNodeType = EResourceNodeType::FrackingCore; }
	void EndPlay(const EEndPlayReason::Type reason) override;
	bool CanPlaceResourceExtractor() const override { return true; }

	/** Appends to the array. */
	UFUNCTION(BlueprintCallable)
	void GetSatellites(TArray<AQPResourceNodeFrackingSatellite*>& out_satellites) const;
	/** Satellites in parts of the world that are not loaded are null. */
	const TArray<TWeakObjectPtr<AQPResourceNodeFrackingSatellite>>& Native_GetSatellites() const { return mSatellites; }
	UFUNCTION(BlueprintCallable)
	int32 GetNumOccupiedSatellites(int32& out_total) const;
	UFUNCTION(BlueprintPure)
	bool IsAllSatellitesOccupied() const;
	/** Called by each satellite in its BeginPlay. */
	void RegisterSatellite(AQPResourceNodeFrackingSatellite* satellite);
	void OnSatelliteIsOccupiedChanged(AQPResourceNodeFrackingSatellite* satellite);

	/** Called on factory worker threads. The satellites are informed a little later, on the game thread. */
	void Factory_SetSatellitesActive(bool active);

	/** Null if there is no activator. */
	UFUNCTION(BlueprintPure)
	AQPBuildableFrackingActivator* GetActivator() const;
	void SetActivator(AQPBuildableFrackingActivator* activator);

private:
	TArray<TWeakObjectPtr<AQPResourceNodeFrackingSatellite>> mSatellites;
	TWeakObjectPtr<AQPBuildableFrackingActivator> mActivator;
};
