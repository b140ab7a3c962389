#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/Info.h"
#include "Internationalization/Text.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPTrainStationIdentifier.generated.h"

class AQPBuildableRailroadStation;
class UMaterialInstance;

/**
 * Name of a station. This actor is replicated to all clients, even if they are too far away to have the station itself. Time tables refer
 * to a station through this actor.
 */
UCLASS()
class VARNHOLT_API AQPTrainStationIdentifier : public AInfo, public IQPSaveInterface, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	AQPTrainStationIdentifier();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UFUNCTION(BlueprintPure)
	AQPBuildableRailroadStation* GetStation() const { return mStation; }
	void SetStation(AQPBuildableRailroadStation* station) { mStation = station; }
	UFUNCTION(BlueprintPure)
	FText GetStationName() const { return mStationName; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void SetStationName(const FText& name);
	UFUNCTION(BlueprintPure)
	int32 GetTrackGraphID() const { return mTrackGraphID; }
	void SetTrackGraphID(int32 id) { mTrackGraphID = id; }

	// Marker of the station on map and compass

	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override;
	UTexture2D* GetActorRepresentationTexture() override;
	UMaterialInterface* GetActorRepresentationCompassMaterial() override;
	FText GetActorRepresentationText() override;
	void SetActorRepresentationText(const FText& newText) override;
	FLinearColor GetActorRepresentationColor() override;
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_TrainStation; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }

private:
	UFUNCTION()
	void TellStation();

	UPROPERTY(SaveGame, ReplicatedUsing = TellStation)
	TObjectPtr<AQPBuildableRailroadStation> mStation;
	UPROPERTY(Replicated)
	int32 mTrackGraphID = INDEX_NONE;
	UPROPERTY(SaveGame, ReplicatedUsing = TellStation)
	FText mStationName;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInstance> mCompassMaterialInstance;
};
