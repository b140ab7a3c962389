#include "Components/SplineComponent.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPMapFunctionLibrary.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"

// Data for a widget that draws a route over a section of the map

void AQPDrivingTargetList::GetMapData(float widgetSize, int32 sampleCount, FDrivingTargetListMapData& out_data) const
{
	out_data = FDrivingTargetListMapData();
	const AQPMinimapCaptureActor* const map = UQPMapFunctionLibrary::GetMinimapCaptureActor(this);
	if (!mPath || !map || mTargetCount <= 0 || sampleCount < mTargetCount)
	{
		return;
	}
	FVector2D min(1, 1);
	FVector2D max(0, 0);
	for (int32 sample = 0; sample <= sampleCount; ++sample)
	{
		const float key = float(sample) * float(mTargetCount) / float(sampleCount);
		const FVector place = mPath->GetLocationAtSplineInputKey(key, ESplineCoordinateSpace::World);
		const FVector2D onMap = UQPMapFunctionLibrary::GetNormalizedPosition(map, place);
		min = FVector2D(FMath::Min(min.X, onMap.X), FMath::Min(min.Y, onMap.Y));
		max = FVector2D(FMath::Max(max.X, onMap.X), FMath::Max(max.Y, onMap.Y));
		out_data.PathPoints.Add(onMap);
	}
	// Scales the map so that the route fills the middle half of the widget.
	const double scale = 0.5 / FMath::Max((max - min).GetMax(), 1e-6);
	const FVector2D half(0.5, 0.5);
	out_data.MapTransform.Scale = FVector2D(scale, scale);
	out_data.MapTransform.Translation = (half - (min + max) / 2) * (scale * widgetSize);
	const auto toPixels = [&](const FVector2D& onMap)
	{ return (half + (onMap - half) * scale) * widgetSize + out_data.MapTransform.Translation; };
	for (FVector2D& point : out_data.PathPoints)
	{
		point = toPixels(point);
	}

	TArray<const AQPTargetPoint*> targets;
	TArray<FVector> stations;
	AQPActorRepresentationManager* const marks = AQPActorRepresentationManager::Get(this);
	for (const AQPTargetPoint* target = mFirst; IsValid(target); target = target->GetNext())
	{
		targets.Add(target);
		UQPActorRepresentation* const mark =
			marks && target->HasHostStation() ? marks->FindActorRepresentation(target->GetHostStation()) : nullptr;
		if (mark)
		{
			const FVector place = target->GetActorLocation();
			out_data.Stations.Add({mark, toPixels(UQPMapFunctionLibrary::GetNormalizedPosition(map, place))});
			stations.Add(place);
		}
	}

	// Chooses two points for arrows, half a lap apart and far from the stations.
	double bestRoom = 0;
	int32 best = INDEX_NONE;
	const auto getOther = [&targets](int32 index) { return targets[(index + targets.Num() / 2) % targets.Num()]; };
	for (int32 index = 0; index < targets.Num(); ++index)
	{
		const FVector one = targets[index]->GetActorLocation();
		const FVector other = getOther(index)->GetActorLocation();
		double room = FVector::DistSquared(one, other);
		for (const FVector& station : stations)
		{
			room = FMath::Min(room, FMath::Min(FVector::DistSquared(one, station), FVector::DistSquared(other, station)));
		}
		if (room > bestRoom)
		{
			bestRoom = room;
			best = index;
		}
	}
	for (const AQPTargetPoint* const target :
		best == INDEX_NONE ? TArray<const AQPTargetPoint*>() : TArray<const AQPTargetPoint*>{targets[best], getOther(best)})
	{
		FWidgetTransform& arrow = out_data.ArrowTransforms.AddDefaulted_GetRef();
		arrow.Translation = toPixels(UQPMapFunctionLibrary::GetNormalizedPosition(map, target->GetActorLocation()));
		arrow.Angle = float(target->GetActorRotation().Yaw);
	}
}
