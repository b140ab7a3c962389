#pragma once

#include "Resources/QPResourceNode.h"
#include "QPResourceNodeFrackingSatellite.generated.h"

class AQPBuildableFrackingExtractor;
class AQPResourceNodeFrackingCore;

UENUM(BlueprintType)
enum class EFrackingSatelliteState : uint8
{
	/** No activator has ever reached it: nothing can be built on it. */
	FSS_Untouched,
	FSS_Active,
	FSS_Inactive
};

/** One of the places around a core where a well gives its resource, for as long as the core's activator works. */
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
	/** Before it begins play. */
	void SetCore(AQPResourceNodeFrackingCore* core) { mCore = core; }
	UFUNCTION(BlueprintPure)
	AQPBuildableFrackingExtractor* GetExtractor() const;
	void SetExtractor(AQPBuildableFrackingExtractor* extractor);

	/** Any thread. */
	UFUNCTION(BlueprintPure)
	EFrackingSatelliteState GetState() const { return mState; }
	/** Server. What was never active does not become inactive. */
	void SetActive(bool active);
	/** The same, a moment later on the game thread. For the factory worker that ticks the core's activator. */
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
	/** What it was last told, so that an activator may repeat itself in every step for nothing. */
	bool mIsToldToBeActive = false;
	TWeakObjectPtr<AQPBuildableFrackingExtractor> mExtractor;
};
