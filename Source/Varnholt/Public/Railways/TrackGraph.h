#pragma once

#include "CoreMinimal.h"
#include "Templates/SharedPointer.h"
#include "TrackGraph.generated.h"

class AQPBuildableRailroadTrack;
class FQPRailroadSignalBlock;
class UQPPowerConnectionComponent;

/** Tracks that reach each other, with their signal blocks. Server only. */
USTRUCT()
struct VARNHOLT_API FTrackGraph
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableRailroadTrack>> Tracks;
	/** Only the graph owns the blocks. All other code keeps weak pointers. */
	TArray<TSharedPtr<FQPRailroadSignalBlock>> SignalBlocks;
	/** Power connection that everything on the tracks shares. */
	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> ThirdRail;
	/** True if the graph has to be checked, because some of its tracks could have lost the connection to the others. */
	UPROPERTY()
	uint8 NeedFullRebuild : 1 = true;
	/** True if signal blocks are out of date, or some tracks have none yet. */
	UPROPERTY()
	uint8 HasChanged : 1 = false;
};
