#pragma once

#include "Map/QPActorRepresentation.h"
#include "Map/QPMapMarker.h"
#include "QPMapMarkerRepresentation.generated.h"

/** A marker that players set, on map and compass. AQPMapManager makes one at each machine, since each knows the markers. */
UCLASS()
class VARNHOLT_API UQPMapMarkerRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
public:
	/** One that players show each other is on the compass however far it is, and whatever its own wish. */
	void SetupMapMarkerRepresentation(const FMapMarker& mapMarker, bool isHighlighted);
	void UpdateRepresentation() override;

	UFUNCTION(BlueprintPure)
	FMapMarker GetMapMarker() const { return mMapMarker; }
	bool IsImportantCompassRepresentation() const override { return mIsHighlighted; }

private:
	UPROPERTY()
	FMapMarker mMapMarker;
	bool mIsHighlighted = false;
};
