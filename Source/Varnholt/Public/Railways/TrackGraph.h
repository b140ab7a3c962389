#pragma once

#include "CoreMinimal.h"
#include "Templates/SharedPointer.h"
#include "TrackGraph.generated.h"

class AQPBuildableRailroadTrack;
class FQPRailroadSignalBlock;
class UQPPowerConnectionComponent;

/** A railway of its own: tracks that reach each other. Server. */
USTRUCT()
struct VARNHOLT_API FTrackGraph
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableRailroadTrack>> Tracks;
	/** Nobody else owns them. */
	TArray<TSharedPtr<FQPRailroadSignalBlock>> SignalBlocks;
	/** Joins the power of all that drives and stands on the tracks. */
	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> ThirdRail;
	/** Maybe some of the tracks do not reach the others any more. */
	UPROPERTY()
	uint8 NeedFullRebuild : 1 = true;
	/** Some of the signal blocks are out of date, or tracks have none yet. */
	UPROPERTY()
	uint8 HasChanged : 1 = false;
};
