#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "WorldCollision.h"
#include "QPJumpPadHologram.generated.h"

class AQPBuildableJumppad;

/** Preview that shows the trajectories of nearby jump pads while a player on this computer holds it. */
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

	/** Jump pads whose trajectories are shown because of this preview */
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableJumppad>> mNearbyJumpPads;
	/** Current asynchronous search for jump pads */
	FTraceHandle mSearch;
	FOverlapDelegate mSearchDone;
};
