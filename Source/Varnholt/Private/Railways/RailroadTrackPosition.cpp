#include "Railways/RailroadTrackPosition.h"

#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Saving/VarnholtCustomVersion.h"
#include "Serialization/Archive.h"

const FRailroadTrackPosition FRailroadTrackPosition::InvalidTrackPosition;

FRailroadTrackPosition::FRailroadTrackPosition(AQPBuildableRailroadTrack* track, float offset, float forward)
	: Track(track), Offset(offset), Forward(forward)
{
}

UQPRailroadTrackConnectionComponent* FRailroadTrackPosition::GetForwardConnection() const
{
	return IsValid() && Forward != 0 ? Track->GetConnection(Forward > 0 ? 1 : 0) : nullptr;
}

UQPRailroadTrackConnectionComponent* FRailroadTrackPosition::GetReverseConnection() const
{
	return IsValid() && Forward != 0 ? Track->GetConnection(Forward > 0 ? 0 : 1) : nullptr;
}

static AQPBuildableRailroadTrack* GetTrackBeyond(const UQPRailroadTrackConnectionComponent* end)
{
	const UQPRailroadTrackConnectionComponent* const next = end ? end->GetConnection() : nullptr;
	return next ? next->GetTrack() : nullptr;
}

AQPBuildableRailroadTrack* FRailroadTrackPosition::GetForwardTrack() const
{
	return GetTrackBeyond(GetForwardConnection());
}

AQPBuildableRailroadTrack* FRailroadTrackPosition::GetReverseTrack() const
{
	return GetTrackBeyond(GetReverseConnection());
}

float FRailroadTrackPosition::GetForwardOffset() const
{
	return !IsValid() || Forward == 0 ? 0.f : Forward > 0 ? Offset : Track->GetLength() - Offset;
}

float FRailroadTrackPosition::GetReverseOffset() const
{
	return !IsValid() || Forward == 0 ? 0.f : Forward > 0 ? Track->GetLength() - Offset : Offset;
}

void FRailroadTrackPosition::GetWorldLocationAndDirection(FVector& out_location, FVector& out_direction) const
{
	if (IsValid())
	{
		Track->GetWorldLocationAndDirectionAtPosition(*this, out_location, out_direction);
	}
	else
	{
		out_location = out_direction = FVector::ZeroVector;
	}
}

bool FRailroadTrackPosition::Serialize(FArchive& archive)
{
	archive.UsingCustomVersion(FVarnholtCustomVersion::GUID);
	if (archive.CustomVer(FVarnholtCustomVersion::GUID) >= FVarnholtCustomVersion::TrackPositionSerializer ||
		archive.IsSaveGame())
	{
		UObject* track = Track.Get();
		archive << track;
		archive << Offset;
		archive << Forward;
		if (archive.IsLoading())
		{
			Track = Cast<AQPBuildableRailroadTrack>(track);
		}
	}
	return true;
}
