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
	void BeginPlay() override;
	void Destroyed() override;
	void Factory_Tick(float dt) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	AQPTrainStationIdentifier* GetStationIdentifier() const { return mStationIdentifier; }
	void SetStationIdentifier(AQPTrainStationIdentifier* identifier) { mStationIdentifier = identifier; }
	/** The end from which its platforms follow. */
	UQPTrainPlatformConnection* GetStationOutputConnection() const;

	// A train that docks.

	bool CanDock(AQPLocomotive* locomotive) const;
	/** False when no platform has a vehicle beside it. The offset says how far the train missed its place. */
	bool StartDocking(AQPLocomotive* locomotive, float offset);
	/** One of the platforms is done. */
	void NotifyPlatformDockingComplete(AQPBuildableTrainPlatform* platform);
	void CancelDockingSequence() override;
	void FinishDockingSequence() override;
	/** The train need not wait any longer, only for its load. */
	UFUNCTION(BlueprintCallable)
	void ClearRuleSetTimeRequirement() { mCurrentDockedWithRuleSet.DockForDuration = 0; }
	UFUNCTION(BlueprintPure)
	FTrainDockingRuleSet GetDockedTrainRuleSet() const { return mCurrentDockedWithRuleSet; }
	UFUNCTION(BlueprintPure)
	float GetCurrentDockForDuration() const { return mCurrentDockForDuration; }
	float GetDockedVehicleOffset() const { return mDockedVehicleOffset; }

	// Map and compass. Content knows the colour, and shows the name.

	UTexture2D* GetDefaultRepresentationTexture() const { return mActorRepresentationTexture; }
	UMaterialInterface* GetCompassMaterial() const { return mCompassMaterial; }
	UFUNCTION(BlueprintImplementableEvent)
	FLinearColor GetDefaultRepresentationColor() const;
	UFUNCTION(BlueprintImplementableEvent)
	void OnNameChanged();

	EProductionStatus GetProductionIndicatorStatus() const override;
	bool CanDismantle_Implementation() const override;
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;

protected:
	void SetupRailroadTrack() override;
	/** Each platform of the row gets the vehicle beside it. */
	bool DockVehiclesToPlatforms(AQPLocomotive* locomotive);

	/** For those who try the game out: they may be taken here. */
	UPROPERTY(EditInstanceOnly)
	bool mShouldTeleportHere = false;
	UPROPERTY(Replicated)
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
};
