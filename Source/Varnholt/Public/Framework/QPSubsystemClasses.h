#pragma once

#include "CoreMinimal.h"
#include "Engine/DeveloperSettings.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPSubsystemClasses.generated.h"

class AQPAdminInterface;
class AQPBlueprintSubsystem;
class AQPBuildableSubsystem;
class AQPCentralStorageSubsystem;
class AQPChatManager;
class AQPCircuitSubsystem;
class AQPConveyorItemSubsystem;
class AQPCreatureSubsystem;
class AQPDroneSubsystem;
class AQPEventSubsystem;
class AQPFoliageRemovalSubsystem;
class AQPGamePhaseManager;
class AQPIconDatabaseSubsystem;
class AQPItemRegrowSubsystem;
class AQPLightweightBuildableSubsystem;
class AQPMapManager;
class AQPPhotoModeManager;
class AQPProximitySubsystem;
class AQPRadioactivitySubsystem;
class AQPRailroadSubsystem;
class AQPResearchManager;
class AQPResourceSinkSubsystem;
class AQPScannableSubsystem;
class AQPSchematicManager;
class AQPSignSubsystem;
class AQPStatisticsSubsystem;
class AQPStorySubsystem;
class AQPTimeOfDaySubsystem;
class AQPTutorialIntroManager;
class AQPUnlockSubsystem;
class AQPVehicleSubsystem;
class AQPWorldEventSubsystem;
class AQPWorldGridSubsystem;

/** Settings with the class of each subsystem. This can be a subclass from the `Content` folder that adds assets and events. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPSubsystemClasses : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	UQPSubsystemClasses();

	static UQPSubsystemClasses* Get();

	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPStorySubsystem> mStorySubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPTimeOfDaySubsystem> mTimeSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPRailroadSubsystem> mRailroadSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPCircuitSubsystem> mCircuitSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPSchematicManager> mSchematicManagerClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPGamePhaseManager> mGamePhaseManagerClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPResearchManager> mResearchManagerClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPTutorialIntroManager> mTutorialIntroManagerClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPRadioactivitySubsystem> mRadioactivitySubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPChatManager> mChatManagerClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPCentralStorageSubsystem> mCentralStorageSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPMapManager> mMapManagerClass;
	UPROPERTY(EditAnywhere, Config)
	TSubclassOf<AQPBuildableSubsystem> mBuildableSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSubclassOf<AQPLightweightBuildableSubsystem> mLightweightBuildableSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPFoliageRemovalSubsystem> mFoliageRemovalSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPProximitySubsystem> mProximitySubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPUnlockSubsystem> mUnlockSubsystem;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPResourceSinkSubsystem> mResourceSinkSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPAdminInterface> mAdminInterfaceClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPItemRegrowSubsystem> mItemRegrowSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPVehicleSubsystem> mVehicleSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPEventSubsystem> mEventSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPWorldGridSubsystem> mWorldGridSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPDroneSubsystem> mDroneSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPConveyorItemSubsystem> mConveyorItemSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPStatisticsSubsystem> mStatisticsSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPSignSubsystem> mSignSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPPhotoModeManager> mPhotoModeManagerClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPCreatureSubsystem> mCreatureSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPScannableSubsystem> mScannableSubsystemClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPBlueprintSubsystem> mBlueprintSubsystem;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPIconDatabaseSubsystem> mIconDatabaseSubsystem;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AQPWorldEventSubsystem> mWorldEventSubsystem;
};
