#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtr.h"
#include "RailroadTrackPosition.generated.h"

class AQPBuildableRailroadTrack;
class UQPRailroadTrackConnectionComponent;

/**
 * A place on the rails and which way it looks: everything that stands or moves on tracks is found by one.
 *
 * It does not move by itself: AQPRailroadSubsystem::MoveTrackPosition takes it from track to track.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FRailroadTrackPosition
{
	GENERATED_BODY()

	/** Passed wherever there is no position. */
	static const FRailroadTrackPosition InvalidTrackPosition;

	FRailroadTrackPosition() = default;
	FRailroadTrackPosition(AQPBuildableRailroadTrack* track, float offset, float forward);

	/** Whether the track still stands. */
	bool IsValid() const { return Track.IsValid(); }
	bool operator==(const FRailroadTrackPosition& other) const
	{
		return Track == other.Track && Offset == other.Offset && Forward == other.Forward;
	}

	/** The end of the track that it looks at, and the one in its back; null without a facing. */
	UQPRailroadTrackConnectionComponent* GetForwardConnection() const;
	UQPRailroadTrackConnectionComponent* GetReverseConnection() const;
	/** The tracks beyond them, as the switches stand. */
	AQPBuildableRailroadTrack* GetForwardTrack() const;
	AQPBuildableRailroadTrack* GetReverseTrack() const;
	/** How much of the track lies behind it. */
	float GetForwardOffset() const;
	/** How much of the track lies ahead of it. */
	float GetReverseOffset() const;
	/** In the world; the direction is the one that it looks in. Zeros when it is invalid. */
	void GetWorldLocationAndDirection(FVector& out_location, FVector& out_direction) const;

	/** For saves. Between machines the members travel by themselves, so that a track which comes later is filled in. */
	bool Serialize(FArchive& archive);

	UPROPERTY()
	TWeakObjectPtr<AQPBuildableRailroadTrack> Track;
	/** From the track's first end. */
	UPROPERTY()
	float Offset = 0;
	/** 1 looks at the track's second end, -1 at the first one, 0 nowhere. */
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
