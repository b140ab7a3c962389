#pragma once

#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPRailroadTimeTable.h"
#include "QPBuildableRailroadStation.generated.h"

class AQPLocomotive;
class AQPTrainStationIdentifier;
class UMaterialInterface;
class UTexture2D;

/**
 * A station at which self-driving trains stop. While a train is docked, the station controls the platforms behind it. It releases the train
 * when all platforms have finished.
 */
UCLASS()
class VARNHOLT_API AQPBuildableRailroadStation : public AQPBuildableTrainPlatform
{
	GENERATED_BODY()
public:
	AQPBuildableRailroadStation();

	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void Factory_Tick(float dt) override;
	EProductionStatus GetProductionIndicatorStatus() const override;

	UFUNCTION(BlueprintPure)
	AQPTrainStationIdentifier* GetStationIdentifier() const { return mStationIdentifier; }
	void SetStationIdentifier(AQPTrainStationIdentifier* identifier) { mStationIdentifier = identifier; }
	/** Connection of the station to the first platform behind it. */
	UQPTrainPlatformConnection* GetStationOutputConnection() const;

	// Docking

	bool CanDock(AQPLocomotive* locomotive) const { return !mDockingLocomotive; }
	/** Returns false if no platform has a vehicle beside it. `offset` is the distance between the train and its stopping place. */
	bool StartDocking(AQPLocomotive* locomotive, float offset);
	void NotifyPlatformDockingComplete(AQPBuildableTrainPlatform* platform);
	void CancelDockingSequence() override;
	/** Called when a vehicle is removed. If it is the docked locomotive, ends the docking to release the other vehicles. */
	void NotifyVehicleRemoved(const AQPRailroadVehicle* vehicle);
	/** Removes the minimum docking time of the current train. */
	UFUNCTION(BlueprintCallable)
	void ClearRuleSetTimeRequirement() { mCurrentDockedWithRuleSet.DockForDuration = 0; }
	UFUNCTION(BlueprintPure)
	FTrainDockingRuleSet GetDockedTrainRuleSet() const { return mCurrentDockedWithRuleSet; }
	UFUNCTION(BlueprintPure)
	float GetCurrentDockForDuration() const { return mCurrentDockForDuration; }
	float GetDockedVehicleOffset() const { return mDockedVehicleOffset; }

	bool CanDismantle_Implementation() const override;
	bool SupportsDismantleDisqualifiers_Implementation() const override { return true; }
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;

	// Marker on map and compass, implemented in Blueprint

	UFUNCTION(BlueprintImplementableEvent)
	void OnNameChanged();
	UFUNCTION(BlueprintImplementableEvent)
	FText GetRepresentationText() const;
	UFUNCTION(BlueprintImplementableEvent)
	void SetRepresentationText(const FText& text);
	UFUNCTION(BlueprintImplementableEvent)
	FLinearColor GetDefaultRepresentationColor() const;
	UTexture2D* GetDefaultRepresentationTexture() const { return mActorRepresentationTexture; }
	UMaterialInterface* GetCompassMaterial() const { return mCompassMaterial; }

protected:
	void FinishDockingSequence() override;
	/** Links the track to this platform, and registers the station at the track connection where trains stop. */
	void SetupRailroadTrack() override;

	/** Marks the station as a teleport target for tests. No C++ code reads this value. */
	UPROPERTY(EditInstanceOnly)
	bool mShouldTeleportHere = false;
	UPROPERTY(ReplicatedUsing = OnRep_StationIdentifier)
	TObjectPtr<AQPTrainStationIdentifier> mStationIdentifier;
	/** Platforms that are still loading or unloading the train. The platform nearest to the station comes first. */
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<AQPBuildableTrainPlatform>> mDockedPlatformList;
	UPROPERTY(SaveGame)
	FTrainDockingRuleSet mCurrentDockedWithRuleSet;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPLocomotive> mDockingLocomotive;
	UPROPERTY(SaveGame)
	float mCurrentDockForDuration = 0;
	float mDockedVehicleOffset = 0;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterial;

private:
	/** The nearest vehicle comes first. */
	TArray<AQPRailroadVehicle*> FindVehiclesBehind(const AQPLocomotive* locomotive) const;
	/** Assigns the vehicles behind the locomotive to the platforms, in order. Returns false if no platform gets a vehicle. */
	bool DockVehiclesToPlatforms(const AQPLocomotive* locomotive);
	UFUNCTION()
	void OnRep_StationIdentifier() { OnNameChanged(); }
};
