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
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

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
	UFUNCTION(BlueprintPure)
	FTrainDockingRuleSet GetDockedTrainRuleSet() const { return mCurrentDockedWithRuleSet; }
	UFUNCTION(BlueprintPure)
	float GetCurrentDockForDuration() const { return mCurrentDockForDuration; }
	float GetDockedVehicleOffset() const { return mDockedVehicleOffset; }

protected:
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
