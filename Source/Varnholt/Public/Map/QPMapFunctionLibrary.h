#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Math/Vector2D.h"
#include "QPMapFunctionLibrary.generated.h"

/** Questions about the map of a world. */
UCLASS()
class VARNHOLT_API UQPMapFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** The corners of the playable area; (0, 0) and (1, 1) for a level that does not say. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static void GetWorldBounds(const UObject* worldContext, FVector2D& out_min, FVector2D& out_max);
	/** Of a place on the map, where (0, 0) and (1, 1) are the corners. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static FVector2D GetWorldPosition(const UObject* worldContext, FVector2D normalizedPosition);
};
