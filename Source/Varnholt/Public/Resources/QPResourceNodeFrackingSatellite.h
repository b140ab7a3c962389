#pragma once

#include "Resources/QPResourceNode.h"
#include "QPResourceNodeFrackingSatellite.generated.h"

class AQPBuildableFrackingExtractor;
class AQPResourceNodeFrackingCore;

UENUM(BlueprintType)
enum class EFrackingSatelliteState : uint8
{
	/** The satellite was never active. Nothing can be built on it. */
	FSS_Untouched,
	FSS_Active,
	FSS_Inactive
};

/**
 * One of the resource nodes around a fracking core. Gives its resource while the building on the core (AQPBuildableFrackingActivator) is
 * working.
 */
UCLASS()
class VARNHOLT_API AQPResourceNodeFrackingSatellite : public AQPResourceNode
{
	GENERATED_BODY()
public:
	AQPResourceNodeFrackingSatellite();
	void OnConstruction(const FTransform& transform) override;
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void SetIsOccupied(bool occupied) override;
	bool CanPlaceResourceExtractor() const override { return mState != EFrackingSatelliteState::FSS_Untouched; }

	UFUNCTION(BlueprintPure)
	AQPResourceNodeFrackingCore* GetCore() const { return mCore; }
	/** Has to be called before BeginPlay. */
	void SetCore(AQPResourceNodeFrackingCore* core) { mCore = core; }
	UFUNCTION(BlueprintPure)
	AQPBuildableFrackingExtractor* GetExtractor() const;
	void SetExtractor(AQPBuildableFrackingExtractor* extractor);

	/** Can be called on any thread. */
	UFUNCTION(BlueprintPure)
	EFrackingSatelliteState GetState() const { return mState; }
	/**
	 * Server: activates or deactivates the satellite. A satellite that was never active keeps the state FSS_Untouched when it is
	 * deactivated.
	 */
	void SetActive(bool active);
	/** Schedules a call of SetActive on the game thread. Called on a factory worker thread by the AQPBuildableFrackingActivator. */
	void Factory_SetActive(bool active);
	UFUNCTION(BlueprintImplementableEvent)
	void OnStateChanged(EFrackingSatelliteState newState, bool isFirstActivation);

protected:
	void OnRep_IsOccupied() override;
	UFUNCTION()
	void OnRep_State();

private:
	void OnStateChanged_Native(EFrackingSatelliteState newState, bool isFirstActivation);
	void WarnWithoutCore() const;

	UPROPERTY(EditInstanceOnly)
	TObjectPtr<AQPResourceNodeFrackingCore> mCore;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_State)
	EFrackingSatelliteState mState = EFrackingSatelliteState::FSS_Untouched;
	EFrackingSatelliteState mPreviousState = EFrackingSatelliteState::FSS_Untouched;
	/** Latest value that was passed to Factory_SetActive. The activator repeats it in each tick, but only changes have an effect. */
	bool mIsToldToBeActive = false;
	TWeakObjectPtr<AQPBuildableFrackingExtractor> mExtractor;
};
