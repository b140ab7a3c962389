#include "Framework/QPSubsystemClasses.h"

#include "Online/QPAdminInterface.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "Online/QPChatManager.h"
#include "Power/QPCircuitSubsystem.h"
#include "Conveyors/QPConveyorItemSubsystem.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "Environment/QPEventSubsystem.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Progression/QPGamePhaseManager.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Environment/QPItemRegrowSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Map/QPMapManager.h"
#include "Interface/QPPhotoModeManager.h"
#include "Environment/QPProximitySubsystem.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Environment/QPScannableSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPStorySubsystem.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Environment/QPWorldEventSubsystem.h"
#include "Environment/QPWorldGridSubsystem.h"

UQPSubsystemClasses::UQPSubsystemClasses()
{
	mAdminInterfaceClass = AQPAdminInterface::StaticClass();
	mSignSubsystemClass = AQPSignSubsystem::StaticClass();
	mScannableSubsystemClass = AQPScannableSubsystem::StaticClass();
	mIconDatabaseSubsystem = AQPIconDatabaseSubsystem::StaticClass();
	mWorldEventSubsystem = AQPWorldEventSubsystem::StaticClass();
}

UQPSubsystemClasses* UQPSubsystemClasses::Get()
{
	return GetMutableDefault<UQPSubsystemClasses>();
}
