#include "Framework/QPSubsystemClasses.h"

#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Conveyors/QPConveyorItemSubsystem.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Environment/QPEventSubsystem.h"
#include "Environment/QPItemRegrowSubsystem.h"
#include "Environment/QPProximitySubsystem.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Environment/QPScannableSubsystem.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Environment/QPWorldEventSubsystem.h"
#include "Environment/QPWorldGridSubsystem.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Interface/QPPhotoModeManager.h"
#include "Map/QPMapManager.h"
#include "Online/QPAdminInterface.h"
#include "Online/QPChatManager.h"
#include "Power/QPCircuitSubsystem.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "Vehicles/QPVehicleSubsystem.h"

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
