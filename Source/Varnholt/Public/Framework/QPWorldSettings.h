#pragma once

#include "Common/QPSaveInterface.h"
#include "Environment/QPFogSettings.h"
#include "GameFramework/WorldSettings.h"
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

/** Settings of a level. In the persistent level, also spawns the subsystems, separately on the server and each client. */
UCLASS(Config = Game, NotPlaceable)
class VARNHOLT_API AQPWorldSettings : public AWorldSettings, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPWorldSettings();

	/** Returns the settings of the object's world. Null if they are of another class. */
	static AQPWorldSettings* Get(const UObject* worldContext);

	// Subsystems

	AQPBuildableSubsystem* GetBuildableSubsystem() const { return mBuildableSubsystem; }
	AQPLightweightBuildableSubsystem* GetLightweightBuildableSubsystem() const { return mLightweightBuildableSubsystem; }
	AQPFoliageRemovalSubsystem* GetFoliageRemovalSubsystem() const { return mFoliageRemovalSubsystem; }
	AQPConveyorItemSubsystem* GetConveyorItemSubsystem() const { return mConveyorItemSubsystem; }
	AQPPhotoModeManager* GetPhotoModeManager() const { return mPhotoModeManager; }
	AQPTimeOfDaySubsystem* GetTimeOfDaySubsystem() const { return mTimeOfDaySubsystem; }

	// Settings that level designers choose for each level

	/** Save with which a new game in this level begins; empty for none. */
	FString GetDefaultSave() const { return mDefaultLoadSave; }
	/** In hours. */
	float GetStartingTimeOfDay() const { return mStartTimeOfDay; }
	UFUNCTION(BlueprintPure)
	UAkAudioEvent* GetLevelStartedAkEvent() const { return mLevelStartedEvent; }
	/** Fog that is used where no biome defines the fog. */
	const FExponentialFogSettings& GetDefaultHeightFogSettings() const { return mDefaultHeightFogSettings; }
	AQPMinimapCaptureActor* GetMinimapCaptureActor() const { return mMinimapCaptureActor; }
	// These functions return null while the part of the level that contains the actor is not loaded.
	AExponentialHeightFog* GetExponentialHeightFog() const;
	ASkyAtmosphere* GetSkyAtmosphere() const;
	AQPSkySphere* GetSkySphere() const;

	/** Passes the bounds of the world to materials. */
	UFUNCTION(BlueprintCallable)
	void UpdateWorldBounds();

	void PreInitializeComponents() override;
	void NotifyBeginPlay() override;
	bool ShouldSave_Implementation() const override { return true; }
	/** Fails a check if it is called. The save system finds referenced objects by itself, and does not need this function. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override;

	// Volumes of the world. Each adds itself when it is registered, and removes itself when it is unregistered

	/** One array for each type of volume. Each array is sorted by ascending priority. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPAtmosphereVolume>> mFogVolumes;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPAmbientVolume>> mAmbientVolumes;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPWaterVolume>> mWaterVolumes;

	// Division of the map into cells, copied into each save. DescribeCells() calculates the data if the map lacks it

	void DescribeCells();
	UPROPERTY(VisibleAnywhere)
	FWorldPartitionValidationData SaveGameValidationData;
	/** Cell of each actor, by the path of the actor. */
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

	/** Subsystem that is placed in the level. If there is none, the game spawns one and stores it here. */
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
