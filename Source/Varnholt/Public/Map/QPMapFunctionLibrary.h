#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Math/Vector2D.h"
#include "QPMapFunctionLibrary.generated.h"

class AQPMinimapCaptureActor;

/** Questions about the map of a world. On the map, (0, 0) and (1, 1) are opposite corners. */
UCLASS()
class VARNHOLT_API UQPMapFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** It knows what the map shows. Null for a level without a map. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static AQPMinimapCaptureActor* GetMinimapCaptureActor(const UObject* worldContext);
	/** The corners of the playable area; (0, 0) and (1, 1) for a level without a map. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static void GetWorldBounds(const UObject* worldContext, FVector2D& out_min, FVector2D& out_max);

	// Between places on the map and in the world. Neither asks for null.

	UFUNCTION(BlueprintPure)
	static FVector2D GetWorldPosition(const AQPMinimapCaptureActor* captureActor, FVector2D normalizedPosition);
	/** What lies beside the map is at its edge. */
	UFUNCTION(BlueprintPure)
	static FVector2D GetNormalizedPosition(const AQPMinimapCaptureActor* captureActor, FVector worldLocation);
};
