#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Railways/RailroadTrackPosition.h"
#include "QPRailroadFunctionLibrary.generated.h"

struct FRailroadPath;

/** Blueprint functions for track positions, and debug drawing on tracks. */
UCLASS()
class VARNHOLT_API UQPRailroadFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static AQPBuildableRailroadTrack* GetTrack(const FRailroadTrackPosition& position) { return position.Track.Get(); }
	UFUNCTION(BlueprintPure)
	static bool IsValid(const FRailroadTrackPosition& position) { return position.IsValid(); }
	/** Returns zero vectors for an invalid position. */
	UFUNCTION(BlueprintCallable)
	static void GetWorldLocationAndDirection(
		const FRailroadTrackPosition& position, FVector& out_location, FVector& out_direction);

	UFUNCTION(BlueprintCallable)
	static void DrawDebugTrackPosition(
		const FRailroadTrackPosition& position, const FLinearColor& color, bool isPersistentLines = false);
	static void DrawDebugTrack(AQPBuildableRailroadTrack* track, float startOffset, float endOffset, const FColor& color,
		float thickness = 0.f, bool isPersistentLines = false)
	{
		DrawDebugTrackStriped(track, startOffset, endOffset, color, color, thickness, isPersistentLines);
	}
	/** The colors alternate every two meters. */
	static void DrawDebugTrackStriped(AQPBuildableRailroadTrack* track, float startOffset, float endOffset, const FColor& color1,
		const FColor& color2, float thickness = 0.f, bool isPersistentLines = false);
	/** Draws the path segments behind the train black, the segment that the train is on green, and the segments ahead blue. */
	static void DrawDebugRailroadPath(const TSharedPtr<FRailroadPath>& path, int32 currentPathPoint, bool isThick);
};
