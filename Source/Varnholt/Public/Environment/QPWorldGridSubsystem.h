#pragma once

#include "Containers/Array.h"
#include "Framework/QPSubsystem.h"
#include "Math/Vector2D.h"
#include "QPWorldGridSubsystem.generated.h"

class AQPBuildable;

/**
 * Divides the world into squares, and knows how high one has to fly over each.
 *
 * A square is looked at when somebody first asks for it, and anew once something was built or taken down there. Any thread may ask,
 * as long as nobody builds meanwhile.
 */
UCLASS()
class VARNHOLT_API AQPWorldGridSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPWorldGridSubsystem* Get(const UObject* worldContext);

	FVector2D GetCellSize() const;
	/** Above everything that stands in the square, but for whatever moves. */
	float GetCellElevationFromWorldLocation(const FVector& location) const;

	/** It has come, or is about to go. */
	void UpdateCellContainingBuildable(const AQPBuildable* buildable);

	void BeginPlay() override;

private:
	void ForgetCell(const FVector& location);
	/** -1 outside the world. */
	int32 GetCellIndex(const FVector& location) const;
	float MeasureElevation(int32 cell) const;

	FVector2D mMin = FVector2D(0, 0);
	FVector2D mMax = FVector2D(1, 1);
	int32 mNumDivisions = 0;
	/** Row by row. Those that nobody has asked for are `Unknown`. */
	mutable TArray<float> mElevations;
};
