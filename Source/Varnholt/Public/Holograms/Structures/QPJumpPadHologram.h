#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "WorldCollision.h"
#include "QPJumpPadHologram.generated.h"

class AQPBuildableJumppad;

/** While a player of this machine holds it, the pads around show where they throw. */
UCLASS()
class VARNHOLT_API AQPJumpPadHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	AQPJumpPadHologram();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;

protected:
	UPROPERTY(EditDefaultsOnly)
	float mTrajectorySearchRadius = 10000.f;

private:
	void DisplayNearbyJumpPadTrajectories();
	void OnTraceCompleted(const FTraceHandle& handle, FOverlapDatum& found);

	/** Those that it asked to show it. */
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableJumppad>> mNearbyJumpPads;
	/** The search that is under way. */
	FTraceHandle mSearch;
	FOverlapDelegate mSearchDone;
};
