#include "Railways/QPRailroadFunctionLibrary.h"

#include "DrawDebugHelpers.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/RailroadNavigation.h"

void UQPRailroadFunctionLibrary::GetWorldLocationAndDirection(
	const FRailroadTrackPosition& position, FVector& out_location, FVector& out_direction)
{
	position.GetWorldLocationAndDirection(out_location, out_direction);
}

void UQPRailroadFunctionLibrary::DrawDebugTrackPosition(
	const FRailroadTrackPosition& position, const FLinearColor& color, bool isPersistentLines)
{
	constexpr double Length = 500;
	constexpr float HeadSize = 100.f;
	if (position.IsValid())
	{
		FVector location;
		FVector direction;
		position.GetWorldLocationAndDirection(location, direction);
		DrawDebugDirectionalArrow(position.Track->GetWorld(), location, location + direction * Length, HeadSize,
			color.ToFColor(true), isPersistentLines);
	}
}

void UQPRailroadFunctionLibrary::DrawDebugTrackStriped(AQPBuildableRailroadTrack* track, float startOffset, float endOffset,
	const FColor& color1, const FColor& color2, float thickness, bool isPersistentLines)
{
	constexpr float Stripe = 200.f;
	constexpr double Nothing = 0.0001;
	FVector start;
	FVector end;
	FVector direction;
	track->GetWorldLocationAndDirectionAtDistance(startOffset, start, direction);
	bool isFirst = true;
	for (float offset = startOffset; offset < endOffset; isFirst = !isFirst)
	{
		offset += Stripe;
		track->GetWorldLocationAndDirectionAtDistance(offset, end, direction);
		if (FVector::DistSquared(start, end) > Nothing)
		{
			DrawDebugLine(track->GetWorld(), start, end, isFirst ? color1 : color2, isPersistentLines, -1.f, 0, thickness);
		}
		start = end;
	}
}

void UQPRailroadFunctionLibrary::DrawDebugRailroadPath(
	const TSharedPtr<FRailroadPath>& path, int32 currentPathPoint, bool isThick)
{
	for (int32 index = 0; path && index < path->PathPoints.Num(); ++index)
	{
		const UQPRailroadTrackConnectionComponent* const connection = path->PathPoints[index].TrackConnection.Get();
		if (AQPBuildableRailroadTrack* const track = connection ? connection->GetTrack() : nullptr)
		{
			const FColor color = index < currentPathPoint    ? FColor::Black
								 : index == currentPathPoint ? FColor::Green
															 : FColor::Blue;
			DrawDebugTrack(track, 0, track->GetLength(), color, isThick ? 1.f : 0.f);
		}
	}
}
