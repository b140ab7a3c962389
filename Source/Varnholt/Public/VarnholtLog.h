#pragma once

#include "Logging/LogMacros.h"

// Log categories of the game. The last argument of each line is the highest level that can be selected at run time.

VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogAction, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogAnimInstanceFactory, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogBlackBox, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogBuildGun, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogBuilding, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogCentralStorage, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogCheatManager, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogCircuit, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogColoredInstanceMeshProxy, Log, Log);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogConveyorChain, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogConveyorFrequencyNodes, Display, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogCreature, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogDebugMenu, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogDebugSettings, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogDrones, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogDroneStation, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogEquipment, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogFactory, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogFactoryBlueprint, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogFactoryReplicationGraph, Display, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogQPCharacterMovement, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogQPTestManager, VeryVerbose, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogFoliageReplication, Verbose, Verbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogGame, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogHologram, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogHoverPack, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogHUD, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogInventory, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogJumpPad, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogLatentCommands, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogLocaTools, Log, Log);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogMapManager, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogNarrative, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogNetConveyorBelt, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogNetFoliageRemoval, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogPipes, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogPoolSystem, Error, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogPower, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogRadarTower, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogRailroad, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogResourceSink, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogSave, Display, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogScannableSubsystem, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogSchematics, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogSeasonalEvents, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogSigns, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogUI, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogUserSetting, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogWidget, Warning, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogWorldEvent, Log, VeryVerbose);
VARNHOLT_API DECLARE_LOG_CATEGORY_EXTERN(LogWorldGrid, Log, VeryVerbose);

/** Warns that `count` null entries were removed from a loaded list, for example because their class no longer exists. Ignores 0. */
VARNHOLT_API void WarnOfLoadedNulls(int32 count, const TCHAR* list);
