#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Railways/RailroadTrackPosition.h"
#include "QPRailroadFunctionLibrary.generated.h"

struct FRailroadPath;

/** What scripts ask of places on the rails, and lines on the tracks for whoever looks for mistakes. */
UCLASS()
class VARNHOLT_API UQPRailroadFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static AQPBuildableRailroadTrack* GetTrack(const FRailroadTrackPosition& position) { return position.Track.Get(); }
	UFUNCTION(BlueprintPure)
	static bool IsValid(const FRailroadTrackPosition& position) { return position.IsValid(); }
	/** Zeros when it is invalid. */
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
	/** Two metres of each colour in turn. */
	static void DrawDebugTrackStriped(AQPBuildableRailroadTrack* track, float startOffset, float endOffset, const FColor& color1,
		const FColor& color2, float thickness = 0.f, bool isPersistentLines = false);
	/** What lies behind the train is black, where it is green, and the rest blue. */
	static void DrawDebugRailroadPath(const TSharedPtr<FRailroadPath>& path, int32 currentPathPoint, bool isThick);
};
