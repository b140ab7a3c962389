#include "Railways/TrainAtcData.h"

#include "Railways/ChangedTrackEnds.h"
#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/RailroadNavigation.h"
#include "Railways/TrainConstants.h"
#include "VarnholtLog.h"

// Path of a self-driving train

bool FTrainAtcData::SetPath(const FRailroadPathFindingResult& result)
{
	ClearPath();
	if (result.Result == ERailroadPathFindingResult::RPFR_Success && !result.Path->PathPoints.IsEmpty())
	{
		Path = result.Path;
		CurrentPathSegment = 0;
	}
	return HasPath();
}

void FTrainAtcData::ClearPath()
{
	Path = nullptr;
	IsPathAbandoned = false;
	CurrentPathSegment = INDEX_NONE;
	CurrentConnection = nullptr;
	CurrentConnectionDistance = 0;
	TargetPoints.Reset();
	TargetSpeed = 0;
	ForgetWhatIsNext();
}

void FTrainAtcData::ForgetWhatIsNext()
{
	NextRestrictiveSignal = {.StopOffset = NextRestrictiveSignal.StopOffset};
	NextSignal = {};
	NextSwitch = {};
}

int32 FTrainAtcData::FollowSplitTracks(const FChangedTrackEnds& changedEnds)
{
	TArray<FRailroadPathPoint>& points = Path->PathPoints;
	int32 firstChanged = INDEX_NONE;
	for (int32 index = CurrentPathSegment; index < points.Num(); ++index)
	{
		if (!changedEnds.Contains(points[index].TrackConnection))
		{
			continue;
		}
		firstChanged = firstChanged == INDEX_NONE ? index : firstChanged;
		const UQPRailroadTrackConnectionComponent* const connection = points[index].TrackConnection.Get();
		const AQPBuildableRailroadTrack* const track = connection ? connection->GetTrack() : nullptr;
		if (track && track->GetPart(0) && track->GetPart(1))
		{
			// The track was split. Its path point becomes two: the connections at which the train leaves each part.
			const int32 end = track->GetConnection(1) == connection ? 1 : 0;
			const AQPBuildableRailroadTrack* const farPart = track->GetPart(end);
			points.Insert({farPart->GetConnection(end), points[index].Distance}, index + 1);
			points[index] = {track->GetPart(1 - end)->GetConnection(end), points[index].Distance + farPart->GetLength()};
			// Checks this point again, because the parts of the track may have been split too.
			--index;
		}
	}
	return firstChanged == INDEX_NONE ? points.Num() : firstChanged;
}

void FTrainAtcData::EndPathAtGap(const FChangedTrackEnds& changedEnds, int32 firstChanged)
{
	TArray<FRailroadPathPoint>& points = Path->PathPoints;
	for (int32 index = FMath::Max(CurrentPathSegment, firstChanged) + 1; index < points.Num(); ++index)
	{
		if (!changedEnds.Contains(points[index - 1].TrackConnection))
		{
			continue;
		}
		const UQPRailroadTrackConnectionComponent* const connection = points[index].TrackConnection.Get();
		const AQPBuildableRailroadTrack* const track = connection ? connection->GetTrack() : nullptr;
		if (!track || points[index - 1].TrackConnection->GetSwitchPositionForTrack(track) == INDEX_NONE)
		{
			points.SetNum(index);
			IsPathAbandoned = true;
		}
	}
}

bool FTrainAtcData::AdvanceCurrentPathSegment(const UQPRailroadTrackConnectionComponent* current)
{
	check(Path);
	for (;; ++CurrentPathSegment)
	{
		if (!Path->PathPoints.IsValidIndex(CurrentPathSegment))
		{
			UE_LOG(LogRailroad, Warning, TEXT("UpdatePathSegment, failed to find our location along the path, aborting."));
			return false;
		}
		const UQPRailroadTrackConnectionComponent* const connection = Path->PathPoints[CurrentPathSegment].TrackConnection.Get();
		if (!connection)
		{
			UE_LOG(LogRailroad, Warning, TEXT("UpdatePathSegment, path point '%i' was invalid, aborting."), CurrentPathSegment);
			return false;
		}
		if (connection == current)
		{
			return true;
		}
		UE_LOG(LogRailroad, Verbose, TEXT("UpdatePathSegment, incrementing our location along the path."));
	}
}

// Target points ahead of the train

bool FTrainAtcData::IsRelevantForATC(const UQPRailroadTrackConnectionComponent* connection)
{
	return connection && (connection->IsFacingSwitch() || connection->GetStation() || connection->GetFacingSignal());
}

int32 FTrainAtcData::FindSegment(const AQPBuildableRailroadSignal* signal) const
{
	for (int32 segment = CurrentPathSegment; HasPath() && segment < Path->PathPoints.Num(); ++segment)
	{
		const UQPRailroadTrackConnectionComponent* const connection = Path->PathPoints[segment].TrackConnection.Get();
		if (connection && connection->GetFacingSignal() == signal)
		{
			return segment;
		}
	}
	return INDEX_NONE;
}

bool FTrainAtcData::AdvanceTargetPoints(
	UQPRailroadTrackConnectionComponent* current, float range, const FChangedTrackEnds* changedEnds)
{
	constexpr int32 MaxLookAhead = 25;
	check(current);
	CurrentConnection = current;
	TargetPoints.Reset();
	float distance = 0;
	float meanGrade = 0;
	int32 count = 0;
	const auto visit = [&](UQPRailroadTrackConnectionComponent* connection, int32 segment, bool isEnd)
	{
		const float length = connection->GetTrack()->GetLength();
		const double descent = connection->GetOpposite()->GetConnectorLocation().Z - connection->GetConnectorLocation().Z;
		const float grade = length > 0 ? float(descent) / length : 0.f;
		distance += length;
		meanGrade += (grade - meanGrade) / float(++count);
		if (isEnd || IsRelevantForATC(connection))
		{
			TargetPoints.Add(
				{.TrackConnection = connection, .PathSegment = segment, .PathDistance = distance, .Grade = meanGrade});
		}
	};

	if (!HasPath())
	{
		for (UQPRailroadTrackConnectionComponent* connection = current; connection && count < MaxLookAhead;
			 connection = connection->GetNext())
		{
			if (!connection->GetTrack())
			{
				break;
			}
			visit(connection, INDEX_NONE, false);
		}
		return true;
	}
	const int32 firstChanged = changedEnds ? FollowSplitTracks(*changedEnds) : 0;
	if (!AdvanceCurrentPathSegment(current))
	{
		return false;
	}
	if (changedEnds)
	{
		EndPathAtGap(*changedEnds, firstChanged);
	}
	// `range` counts from the train, `distance` from the start of its track. Adding the whole track's length is always enough.
	const float farthest = range + current->GetTrack()->GetLength();
	for (int32 segment = CurrentPathSegment; segment < Path->PathPoints.Num() && distance < farthest; ++segment)
	{
		UQPRailroadTrackConnectionComponent* const connection = Path->PathPoints[segment].TrackConnection.Get();
		if (!connection || !connection->GetTrack())
		{
			return false;
		}
		// The end of the path is always a target point, because the train has to stop there.
		const bool isEnd = segment == Path->PathPoints.Num() - 1;
		visit(connection, segment, isEnd);
		if (isEnd)
		{
			TargetPoints.Last().IsPathEnd = true;
		}
	}
	return true;
}

bool FTrainAtcData::RefreshTargetPointsDistanceAndAspect(float forwardOffset)
{
	for (FTrainAtcPoint& point : TargetPoints)
	{
		point.Distance = point.PathDistance - forwardOffset;
		if (!IsValid(point.TrackConnection.Get()))
		{
			return false;
		}
		const AQPBuildableRailroadSignal* const signal = point.TrackConnection->GetFacingSignal();
		if (point.IsPathEnd)
		{
			point.Aspect = IsPathAbandoned ? ERailroadSignalAspect::RSA_Stop : ERailroadSignalAspect::RSA_Dock;
		}
		else if (signal && !IsValid(signal))
		{
			return false;
		}
		else
		{
			point.Aspect = signal ? signal->GetAspect() : ERailroadSignalAspect::RSA_None;
		}
	}
	return true;
}

/** Returns the nearest point that matches the predicate and is closer than `range`. Null if there is none. */
template <typename Predicate>
static const FTrainAtcPoint* FindPoint(const TArray<FTrainAtcPoint>& points, float range, const Predicate& predicate)
{
	for (const FTrainAtcPoint& point : points)
	{
		if (!point.TrackConnection || point.Distance >= range)
		{
			break;
		}
		if (predicate(point))
		{
			return &point;
		}
	}
	return nullptr;
}

void FTrainAtcData::UpdateNextRestrictiveSignal(float range)
{
	const FTrainAtcPoint* const point = FindPoint(TargetPoints, range,
		[](const FTrainAtcPoint& candidate)
		{ return candidate.Aspect == ERailroadSignalAspect::RSA_Stop || candidate.Aspect == ERailroadSignalAspect::RSA_Dock; });
	if (point)
	{
		NextRestrictiveSignal = {.Connection = point->TrackConnection.Get(),
			.Distance = point->Distance,
			.Grade = point->Grade,
			.Aspect = point->Aspect,
			.StopOffset = point->Aspect == ERailroadSignalAspect::RSA_Stop ? TrainConstants::SIGNAL_STOP_OFFSET
																		   : TrainConstants::DOCK_STOP_OFFSET};
	}
}

void FTrainAtcData::UpdateNextSignal(float range)
{
	if (const FTrainAtcPoint* const point = FindPoint(TargetPoints, range,
			[](const FTrainAtcPoint& candidate) { return candidate.Aspect != ERailroadSignalAspect::RSA_None; }))
	{
		NextSignal = {point->TrackConnection.Get(), point->PathSegment, point->Distance, point->Aspect};
	}
}

void FTrainAtcData::UpdateNextSwitch(float range)
{
	if (const FTrainAtcPoint* const point = FindPoint(
			TargetPoints, range, [](const FTrainAtcPoint& candidate) { return candidate.TrackConnection->IsFacingSwitch(); }))
	{
		NextSwitch = {point->TrackConnection.Get(), point->Distance};
	}
}
