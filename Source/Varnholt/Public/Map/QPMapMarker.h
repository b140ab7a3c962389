#pragma once

#include "Map/QPActorRepresentationInterface.h"
#include "QPMapMarker.generated.h"

/** A marker that a player has put on the map. All players see it. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FMapMarker
{
	GENERATED_BODY()
public:
	static constexpr uint8 InvalidID = 255;

	bool HasValidID() const { return MarkerID < InvalidID; }
	void InvalidateMapMarker() { MarkerID = InvalidID; }
	/** Compares the IDs only, because everything else can change. */
	bool operator==(const FMapMarker& other) const { return MarkerID == other.MarkerID; }

	/** Assigned by AQPMapManager. */
	UPROPERTY(BlueprintReadWrite, SaveGame)
	uint8 MarkerID = InvalidID;
	UPROPERTY(BlueprintReadWrite, SaveGame)
	FVector Location = FVector::ZeroVector;
	UPROPERTY(BlueprintReadWrite, SaveGame)
	FString Name;
	UPROPERTY(BlueprintReadWrite, SaveGame)
	FString CategoryName;
	UPROPERTY(BlueprintReadWrite, SaveGame)
	ERepresentationType MapMarkerType = ERepresentationType::RT_Default;
	UPROPERTY(BlueprintReadWrite, SaveGame)
	int32 IconID = 0;
	UPROPERTY(BlueprintReadWrite, SaveGame)
	FLinearColor Color = FLinearColor::Black;
	UPROPERTY(BlueprintReadWrite, SaveGame)
	float Scale = 1.f;
	UPROPERTY(BlueprintReadWrite, SaveGame)
	ECompassViewDistance CompassViewDistance = ECompassViewDistance::CVD_Off;
};
