#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtr.h"
#include "RailroadTrackPosition.generated.h"

class AQPBuildableRailroadTrack;
class UQPRailroadTrackConnectionComponent;

/**
 * A position on a track, and the direction that it faces. Locates everything that stands or moves on tracks.
 *
 * AQPRailroadSubsystem::MoveTrackPosition moves a position, also from track to track.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FRailroadTrackPosition
{
	GENERATED_BODY()

	static const FRailroadTrackPosition InvalidTrackPosition;

	FRailroadTrackPosition() = default;
	FRailroadTrackPosition(AQPBuildableRailroadTrack* track, float offset, float forward);

	bool IsValid() const { return Track.IsValid(); }
	bool operator==(const FRailroadTrackPosition& other) const
	{
		return Track == other.Track && Offset == other.Offset && Forward == other.Forward;
	}

	/** Connections of the track in front of the position and behind it. Null if the position has no direction (Forward is 0). */
	UQPRailroadTrackConnectionComponent* GetForwardConnection() const;
	UQPRailroadTrackConnectionComponent* GetReverseConnection() const;
	/** Next track beyond GetForwardConnection() or GetReverseConnection(), following the switches. */
	AQPBuildableRailroadTrack* GetForwardTrack() const;
	AQPBuildableRailroadTrack* GetReverseTrack() const;
	/** Distance from the track end behind the position, in cm. Increases when the position moves forwards. */
	float GetForwardOffset() const;
	/** Distance from the track end in front of the position, in cm. Increases when the position moves backwards. */
	float GetReverseOffset() const;
	/** Returns zero vectors for an invalid position. */
	void GetWorldLocationAndDirection(FVector& out_location, FVector& out_direction) const;

	/** Used for saves. Replication sends the members separately, because the track may arrive on the client later. */
	bool Serialize(FArchive& archive);

	UPROPERTY()
	TWeakObjectPtr<AQPBuildableRailroadTrack> Track;
	/** Distance from the first connection of the track, in cm. */
	UPROPERTY()
	float Offset = 0;
	/** 1 if the position faces the track's second connection, -1 if the first one, 0 if it has no direction. */
	UPROPERTY()
	float Forward = 0;
};

template <>
struct TStructOpsTypeTraits<FRailroadTrackPosition> : TStructOpsTypeTraitsBase2<FRailroadTrackPosition>
{
	enum
	{
		WithSerializer = true,
		WithIdenticalViaEquality = true
	};
};
