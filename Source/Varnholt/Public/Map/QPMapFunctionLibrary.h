#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Math/Vector2D.h"
#include "QPMapFunctionLibrary.generated.h"

class AQPMinimapCaptureActor;

/** Access to the map of a world. Map coordinates go from (0, 0) to (1, 1), which are opposite corners. */
UCLASS()
class VARNHOLT_API UQPMapFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** Null if the level has no map. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static AQPMinimapCaptureActor* GetMinimapCaptureActor(const UObject* worldContext);
	/** Returns the corners of the playable area, or (0, 0) and (1, 1) if the level has no map. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static void GetWorldBounds(const UObject* worldContext, FVector2D& out_min, FVector2D& out_max);

	// Conversion between map and world coordinates. captureActor must not be null.

	UFUNCTION(BlueprintPure)
	static FVector2D GetWorldPosition(const AQPMinimapCaptureActor* captureActor, FVector2D normalizedPosition);
	/** A location outside the map is moved to its edge. */
	UFUNCTION(BlueprintPure)
	static FVector2D GetNormalizedPosition(const AQPMinimapCaptureActor* captureActor, FVector worldLocation);
};
