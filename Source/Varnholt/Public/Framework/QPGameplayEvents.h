#pragma once

#include "NativeGameplayTags.h"

// Tags of events for statistics and achievements, and of the attributes of a session

namespace QPGameplayEvents
{
	VARNHOLT_API extern const FNativeGameplayTag ConveyorBeltPlaced;
	VARNHOLT_API extern const FNativeGameplayTag FoundationPlaced;
	VARNHOLT_API extern const FNativeGameplayTag PipelinePlaced;
	VARNHOLT_API extern const FNativeGameplayTag RailroadPlaced;
	VARNHOLT_API extern const FNativeGameplayTag PlacedPortableMiner;
	VARNHOLT_API extern const FNativeGameplayTag SurvivedOn1HPAfterFall;
	VARNHOLT_API extern const FNativeGameplayTag FloorIsLava;
	VARNHOLT_API extern const FNativeGameplayTag FuseSuccessfullyReset;
	VARNHOLT_API extern const FNativeGameplayTag HardDriveCollected;
	VARNHOLT_API extern const FNativeGameplayTag TopOfTheWorldEntered;
	VARNHOLT_API extern const FNativeGameplayTag FoliageInstancesRemoved;
	VARNHOLT_API extern const FNativeGameplayTag AlternativeRecipeUnlocked;
	VARNHOLT_API extern const FNativeGameplayTag SpeedTargetReachedForAchievement;
	VARNHOLT_API extern const FNativeGameplayTag FinishedResearchTree;
	VARNHOLT_API extern const FNativeGameplayTag FinishedAllResearchTrees;
	VARNHOLT_API extern const FNativeGameplayTag PickedUpBoomboxTape;
	VARNHOLT_API extern const FNativeGameplayTag OnBoardingCompleted;
	VARNHOLT_API extern const FNativeGameplayTag CreatureKnockedOverByVehicle;
	VARNHOLT_API extern const FNativeGameplayTag PlayerKnockedOverByVehicle;
}

namespace QPSessionAttributes
{
	VARNHOLT_API extern const FNativeGameplayTag SaveSessionName;
	VARNHOLT_API extern const FNativeGameplayTag BuildVersion;
	VARNHOLT_API extern const FNativeGameplayTag IsCreativeModeEnabled;
	VARNHOLT_API extern const FNativeGameplayTag PlayDuration;
	VARNHOLT_API extern const FNativeGameplayTag LastDurationUpdateTimestamp;
	VARNHOLT_API extern const FNativeGameplayTag SessionState;
	VARNHOLT_API extern const FNativeGameplayTag NumSessionMembers;
	VARNHOLT_API extern const FNativeGameplayTag CurrentGamePhase;
	VARNHOLT_API extern const FNativeGameplayTag ActiveSchematic;
}
