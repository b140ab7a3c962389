#pragma once

#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPRailroadTimeTable.h"
#include "QPBuildableRailroadStation.generated.h"

class AQPLocomotive;
class AQPTrainStationIdentifier;
class UMaterialInterface;
class UTexture2D;

/** Where trains that drive themselves stop. It leads the platforms behind it while a train is docked, and then lets the train go. */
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
	/** The end from which its platforms follow. */
	UQPTrainPlatformConnection* GetStationOutputConnection() const;

	// A train that docks.

	bool CanDock(AQPLocomotive* locomotive) const { return !mDockingLocomotive; }
	/** False when no platform has a vehicle beside it. The offset says how far the train missed its place. */
	bool StartDocking(AQPLocomotive* locomotive, float offset);
	/** One of the platforms is done. */
	void NotifyPlatformDockingComplete(AQPBuildableTrainPlatform* platform);
	void CancelDockingSequence() override;
	/** Without the locomotive that docked, the rest of its train is free. */
	void NotifyVehicleRemoved(const AQPRailroadVehicle* vehicle);
	/** The train need not stay any longer than it takes. */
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

	// Its mark on map and compass, as content wants it.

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
	/** The end where trains stop knows of the station. */
	void SetupRailroadTrack() override;

	/** For those who try the game out: they may be taken here. */
	UPROPERTY(EditInstanceOnly)
	bool mShouldTeleportHere = false;
	UPROPERTY(ReplicatedUsing = OnRep_StationIdentifier)
	TObjectPtr<AQPTrainStationIdentifier> mStationIdentifier;
	/** Those that are not done yet, nearest first. */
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
	/** Those behind the locomotive, nearest first. */
	TArray<AQPRailroadVehicle*> FindVehiclesBehind(const AQPLocomotive* locomotive) const;
	/** Gives each platform of the row the vehicle that stands beside it. False when there is none. */
	bool DockVehiclesToPlatforms(const AQPLocomotive* locomotive);
	UFUNCTION()
	void OnRep_StationIdentifier() { OnNameChanged(); }
};
