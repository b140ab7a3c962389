#pragma once

#include "GameFramework/Info.h"
#include "Internationalization/Text.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Saving/QPSaveInterface.h"
#include "QPTrainStationIdentifier.generated.h"

class AQPBuildableRailroadStation;
class UMaterialInstance;

/** A station's name, for everybody who is too far from the station to know the building. Time tables name stations by it. */
UCLASS()
class VARNHOLT_API AQPTrainStationIdentifier : public AInfo, public IQPSaveInterface, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }

	UFUNCTION(BlueprintPure)
	AQPBuildableRailroadStation* GetStation() const { return mStation; }
	void SetStation(AQPBuildableRailroadStation* station) { mStation = station; }
	UFUNCTION(BlueprintPure)
	FText GetStationName() const { return mStationName; }
	UFUNCTION(BlueprintPure)
	int32 GetTrackGraphID() const { return mTrackGraphID; }
	void SetTrackGraphID(int32 id) { mTrackGraphID = id; }

private:
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPBuildableRailroadStation> mStation;
	UPROPERTY(Replicated)
	int32 mTrackGraphID = INDEX_NONE;
	UPROPERTY(SaveGame, Replicated)
	FText mStationName;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInstance> mCompassMaterialInstance;
};
