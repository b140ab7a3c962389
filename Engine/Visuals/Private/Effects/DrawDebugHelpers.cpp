#include "DrawDebugHelpers.h"

#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "VisualRecords.h"

#if ENABLE_DRAW_DEBUG

namespace
{
	void Record(const UWorld* world, FName shape, const FTransform& transform, std::initializer_list<float> values)
	{
		FVisualRecord record{EVisualRecord::DebugShape};
		record.World = world;
		record.Name = shape;
		record.Transform = transform;
		record.Values.Append(values);
		VisualRecords::Add(MoveTemp(record));
	}

	/** Returns a transform that is located at `start` and whose X axis points to `end`. */
	FTransform Along(const FVector& start, const FVector& end)
	{
		return FTransform((end - start).Rotation(), start);
	}
}

void DrawDebugLine(
	const UWorld* world, const FVector& start, const FVector& end, const FColor&, bool, float, uint8, float thickness)
{
	Record(world, TEXT("Line"), Along(start, end), {float(FVector::Dist(start, end)), thickness});
}

void DrawDebugPoint(const UWorld* world, const FVector& position, float size, const FColor&, bool, float, uint8)
{
	Record(world, TEXT("Point"), FTransform(position), {size});
}

void DrawDebugDirectionalArrow(const UWorld* world, const FVector& start, const FVector& end, float arrowSize, const FColor&,
	bool, float, uint8, float thickness)
{
	Record(world, TEXT("Arrow"), Along(start, end), {float(FVector::Dist(start, end)), arrowSize, thickness});
}

void DrawDebugBox(const UWorld* world, const FVector& center, const FVector& extent, const FColor& color, bool persistentLines,
	float lifeTime, uint8 depthPriority, float thickness)
{
	DrawDebugBox(world, center, extent, FQuat::Identity, color, persistentLines, lifeTime, depthPriority, thickness);
}

void DrawDebugBox(const UWorld* world, const FVector& center, const FVector& extent, const FQuat& rotation, const FColor&, bool,
	float, uint8, float thickness)
{
	Record(world, TEXT("Box"), FTransform(rotation, center), {float(extent.X), float(extent.Y), float(extent.Z), thickness});
}

void DrawDebugSphere(
	const UWorld* world, const FVector& center, float radius, int32, const FColor&, bool, float, uint8, float thickness)
{
	Record(world, TEXT("Sphere"), FTransform(center), {radius, thickness});
}

void DrawDebugCapsule(const UWorld* world, const FVector& center, float halfHeight, float radius, const FQuat& rotation,
	const FColor&, bool, float, uint8, float thickness)
{
	Record(world, TEXT("Capsule"), FTransform(rotation, center), {halfHeight, radius, thickness});
}

void DrawDebugString(const UWorld* world, const FVector& textLocation, const FString& text, AActor* testBaseActor, const FColor&,
	float, bool, float fontScale)
{
	FVisualRecord record{EVisualRecord::DebugShape};
	record.World = world;
	record.Object = testBaseActor;
	record.Name = TEXT("String");
	record.Text = text;
	record.Transform.SetLocation(textLocation);
	record.Values = {fontScale};
	VisualRecords::Add(MoveTemp(record));
}

#endif
