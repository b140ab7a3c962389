#pragma once

#include "Environment/QPFogSettings.h"
#include "GameFramework/WorldSettings.h"
#include "Saving/QPSaveInterface.h"
#include "Saving/QPWorldPartitionValidation.h"
#include "UObject/SoftObjectPtr.h"
#include "QPWorldSettings.generated.h"

class AExponentialHeightFog;
class AQPAmbientVolume;
class AQPAtmosphereVolume;
class AQPAudioVolumeSubsystem;
class AQPBuildableSubsystem;
class AQPConveyorItemSubsystem;
class AQPFoliageRemovalSubsystem;
class AQPLightweightBuildableSubsystem;
class AQPMinimapCaptureActor;
class AQPPhotoModeManager;
class AQPSkySphere;
class AQPTimeOfDaySubsystem;
class AQPWaterVolume;
class ASkyAtmosphere;
class UAkAudioEvent;

/**
 * What belongs to a level as a whole. That of the persistent level also brings up the services that every machine has for itself,
 * before any other actor of the world is initialised.
 */
UCLASS(Config = Game, NotPlaceable)
class VARNHOLT_API AQPWorldSettings : public AWorldSettings, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPWorldSettings();

	/** Those of the world that an object is in. Null where the level has others. */
	static AQPWorldSettings* Get(const UObject* worldContext);

	// Services.

	AQPBuildableSubsystem* GetBuildableSubsystem() const { return mBuildableSubsystem; }
	AQPLightweightBuildableSubsystem* GetLightweightBuildableSubsystem() const { return mLightweightBuildableSubsystem; }
	AQPFoliageRemovalSubsystem* GetFoliageRemovalSubsystem() const { return mFoliageRemovalSubsystem; }
	AQPConveyorItemSubsystem* GetConveyorItemSubsystem() const { return mConveyorItemSubsystem; }
	AQPPhotoModeManager* GetPhotoModeManager() const { return mPhotoModeManager; }
	AQPTimeOfDaySubsystem* GetTimeOfDaySubsystem() const { return mTimeOfDaySubsystem; }

	// What the level's designers chose.

	/** The save that a new game here begins with; empty for none. */
	FString GetDefaultSave() const { return mDefaultLoadSave; }
	/** Hours, for a new game. */
	float GetStartingTimeOfDay() const { return mStartTimeOfDay; }
	UFUNCTION(BlueprintPure)
	UAkAudioEvent* GetLevelStartedAkEvent() const { return mLevelStartedEvent; }
	/** Where nothing else says what the fog is like. */
	const FExponentialFogSettings& GetDefaultHeightFogSettings() const { return mDefaultHeightFogSettings; }
	AQPMinimapCaptureActor* GetMinimapCaptureActor() const { return mMinimapCaptureActor; }
	// Null while its part of the level is not loaded.
	AExponentialHeightFog* GetExponentialHeightFog() const;
	ASkyAtmosphere* GetSkyAtmosphere() const;
	AQPSkySphere* GetSkySphere() const;

	/** Tells materials where the world lies. */
	UFUNCTION(BlueprintCallable)
	void UpdateWorldBounds();

	void PreInitializeComponents() override;
	void NotifyBeginPlay() override;
	bool ShouldSave_Implementation() const override { return true; }
	/** Everything depends on them, and they on nothing: never called. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override;

	// Volumes of the world. Each adds itself when it comes and takes itself out when it goes.

	/** The most important last. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPAtmosphereVolume>> mFogVolumes;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPAmbientVolume>> mAmbientVolumes;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPWaterVolume>> mWaterVolumes;

	// How the map was cut into cells, for saves. The map may say it; else this is made out of what the cells hold.

	void DescribeCells();
	UPROPERTY(VisibleAnywhere)
	FWorldPartitionValidationData SaveGameValidationData;
	/** By the path of the actor. */
	UPROPERTY(VisibleAnywhere)
	TMap<FString, FWPCellIdentifier> WPActorCellMapping;

private:
	template <typename T>
	void SpawnSubsystem(TObjectPtr<T>& out_spawnedSubsystem, UClass* type, FName name);

	UPROPERTY(EditAnywhere)
	FExponentialFogSettings mDefaultHeightFogSettings;
	UPROPERTY(EditInstanceOnly)
	TSoftObjectPtr<AExponentialHeightFog> mExponentialHeightFog;
	UPROPERTY(EditInstanceOnly)
	TSoftObjectPtr<ASkyAtmosphere> mSkyAtmosphere;
	UPROPERTY(EditInstanceOnly)
	TSoftObjectPtr<AQPSkySphere> mSkySphere;
	UPROPERTY(EditInstanceOnly)
	TObjectPtr<AQPMinimapCaptureActor> mMinimapCaptureActor;
	UPROPERTY(EditInstanceOnly)
	TObjectPtr<UAkAudioEvent> mLevelStartedEvent;
	UPROPERTY(EditInstanceOnly)
	FString mDefaultLoadSave;
	UPROPERTY(EditInstanceOnly)
	float mStartTimeOfDay = 12.f;

	/** One that is placed in the level stays; none is spawned beside it. */
	UPROPERTY(EditInstanceOnly)
	TObjectPtr<AQPTimeOfDaySubsystem> mTimeOfDaySubsystem;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPBuildableSubsystem> mBuildableSubsystem;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPLightweightBuildableSubsystem> mLightweightBuildableSubsystem;
	UPROPERTY()
	TObjectPtr<AQPAudioVolumeSubsystem> mAudioVolumeSubsystem;
	UPROPERTY()
	TObjectPtr<AQPFoliageRemovalSubsystem> mFoliageRemovalSubsystem;
	UPROPERTY()
	TObjectPtr<AQPConveyorItemSubsystem> mConveyorItemSubsystem;
	UPROPERTY()
	TObjectPtr<AQPPhotoModeManager> mPhotoModeManager;
};
