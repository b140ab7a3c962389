#pragma once

#include "GameFramework/WorldSettings.h"
#include "Saving/QPSaveInterface.h"
#include "QPWorldSettings.generated.h"

class AQPAudioVolumeSubsystem;
class AQPBuildableSubsystem;
class AQPConveyorItemSubsystem;
class AQPFoliageRemovalSubsystem;
class AQPLightweightBuildableSubsystem;
class AQPPhotoModeManager;
class AQPTimeOfDaySubsystem;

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

	AQPBuildableSubsystem* GetBuildableSubsystem() const { return mBuildableSubsystem; }
	AQPLightweightBuildableSubsystem* GetLightweightBuildableSubsystem() const { return mLightweightBuildableSubsystem; }
	AQPAudioVolumeSubsystem* GetAudioVolumeSubsystem() const { return mAudioVolumeSubsystem; }
	AQPFoliageRemovalSubsystem* GetFoliageRemovalSubsystem() const { return mFoliageRemovalSubsystem; }
	AQPConveyorItemSubsystem* GetConveyorItemSubsystem() const { return mConveyorItemSubsystem; }
	AQPPhotoModeManager* GetPhotoModeManager() const { return mPhotoModeManager; }
	AQPTimeOfDaySubsystem* GetTimeOfDaySubsystem() const { return mTimeOfDaySubsystem; }

	void PreInitializeComponents() override;
	bool ShouldSave_Implementation() const override { return true; }

private:
	template <typename T>
	void SpawnSubsystem(TObjectPtr<T>& out_spawnedSubsystem, UClass* type, FName name);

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
