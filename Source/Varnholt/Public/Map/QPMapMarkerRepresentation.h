#pragma once

#include "Map/QPActorRepresentation.h"
#include "Map/QPMapMarker.h"
#include "QPMapMarkerRepresentation.generated.h"

/** A player's marker on map and compass. AQPMapManager creates it on each computer, because every computer has all markers. */
UCLASS()
class VARNHOLT_API UQPMapMarkerRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
public:
	/**
	 * Sets the marker that this object represents. If a player has highlighted the marker for the others, the compass shows it at any
	 * distance, even if the marker has a maximum distance of its own.
	 */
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
