// Belts take the place of others: cut in two, joined, or given another shape, with their items and neighbours.

#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Splines/SplineUtils.h"
#include "VarnholtLog.h"

using namespace ESplineCoordinateSpace;

namespace
{
	/** Frees the end and answers who was there. */
	UQPFactoryConnectionComponent* TakePartner(UQPFactoryConnectionComponent* end)
	{
		UQPFactoryConnectionComponent* const partner = end->GetConnection();
		end->ClearConnection();
		return partner;
	}

	void Join(UQPFactoryConnectionComponent* end, UQPFactoryConnectionComponent* partner)
	{
		if (partner)
		{
			end->SetConnection(partner);
		}
	}

	FVector GetLevelDirection(const FVector& tangent)
	{
		return tangent.GetSafeNormal2D();
	}

	/** Points between others on one straight line say nothing. */
	void RemovePointsOnStraightLines(TArray<FSplinePointData>& points)
	{
		const auto isStraight = [](const FSplinePointData& from, const FSplinePointData& to)
		{
			return USplineComponent::IsSegmentStraight(
				to.Location, GetLevelDirection(to.ArriveTangent), from.Location, GetLevelDirection(from.LeaveTangent));
		};
		for (int32 index = points.Num() - 2; index > 0; --index)
		{
			FSplinePointData& before = points[index - 1];
			FSplinePointData& after = points[index + 1];
			if (isStraight(points[index], after) && isStraight(before, points[index]))
			{
				const float length = FSplineUtils::CalcStraightTangentMagnitude(after.Location, before.Location, 1.f);
				after.ArriveTangent = after.ArriveTangent.GetSafeNormal() * length;
				before.LeaveTangent = before.LeaveTangent.GetSafeNormal() * length;
				points.RemoveAt(index);
			}
		}
	}
}

AQPBuildableConveyorBelt* AQPBuildableConveyorBelt::SpawnInPlaceOf(
	const AQPBuildableConveyorBelt* old, const FVector& location, TArray<FSplinePointData> points)
{
	AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(old->GetWorld());
	check(buildables);
	const FTransform transform(location);
	AQPBuildableConveyorBelt* const belt =
		CastChecked<AQPBuildableConveyorBelt>(buildables->BeginSpawnBuildable(old->GetClass(), transform));
	belt->bDeferBeginPlay = true;
	belt->mSplineData = MoveTemp(points);
	belt->SetBuiltWithRecipe(old->GetBuiltWithRecipe());
	belt->SetCustomizationData_Native(const_cast<AQPBuildableConveyorBelt*>(old)->GetCustomizationData_Native(), true);
	belt->FinishSpawning(transform);
	// Its ends have to know what they are before they can be joined.
	belt->SetupConnections();
	return belt;
}

TArray<AQPBuildableConveyorBelt*> AQPBuildableConveyorBelt::Split(
	AQPBuildableConveyorBelt* conveyor, float offset, bool connectNewConveyors)
{
	constexpr float Near = 10.f;
	check(conveyor && conveyor->mSplineComponent);
	const USplineComponent* const spline = conveyor->mSplineComponent;
	check(conveyor->mSplineData.Num() >= 2 && conveyor->mSplineData.Num() == spline->GetNumberOfSplinePoints());
	if (offset < 0 || offset > conveyor->GetLength())
	{
		UE_LOG(LogGame, Warning, TEXT("AQPBuildableConveyorBelt::Split, failed to split '%s'."), *conveyor->GetName());
		return {};
	}

	FSplinePointData cut;
	cut.Location = spline->GetLocationAtDistanceAlongSpline(offset, Local);
	cut.ArriveTangent = cut.LeaveTangent = spline->GetTangentAtDistanceAlongSpline(offset, Local);
	const float ratio = FSplineUtils::CalcTangentRatioAtSplit(spline, offset);
	TArray<FSplinePointData> first;
	TArray<FSplinePointData> second;
	for (int32 index = 0; index < conveyor->mSplineData.Num(); ++index)
	{
		const FSplinePointData& point = conveyor->mSplineData[index];
		const float distance = spline->GetDistanceAlongSplineAtSplinePoint(index);
		const bool isInner = index > 0 && index < conveyor->mSplineData.Num() - 1;
		if (isInner && FMath::Abs(distance - offset) <= Near)
		{
			cut.ArriveTangent = point.ArriveTangent;
			cut.LeaveTangent = point.LeaveTangent;
			continue;
		}
		(distance < offset ? first : second).Add(point);
	}
	first.Add(cut);
	first.Last().ArriveTangent *= ratio;
	second.Insert(cut, 0);
	second[0].LeaveTangent *= 1.f - ratio;
	for (FSplinePointData& point : second)
	{
		point.Location -= cut.Location;
	}

	UQPFactoryConnectionComponent* const upstream = TakePartner(conveyor->mConnection0);
	UQPFactoryConnectionComponent* const downstream = TakePartner(conveyor->mConnection1);
	AQPBuildableConveyorBelt* const before = SpawnInPlaceOf(conveyor, conveyor->GetActorLocation(), MoveTemp(first));
	AQPBuildableConveyorBelt* const after =
		SpawnInPlaceOf(conveyor, conveyor->GetActorLocation() + cut.Location, MoveTemp(second));
	Join(before->mConnection0, upstream);
	if (connectNewConveyors)
	{
		before->mConnection1->SetConnection(after->mConnection0);
	}
	Join(after->mConnection1, downstream);

	TArray<FConveyorBeltItem> itemsBefore;
	TArray<FConveyorBeltItem> itemsAfter;
	for (FConveyorBeltItem& item : conveyor->TakeItems())
	{
		const bool isAfter = item.Offset >= offset;
		item.Offset -= isAfter ? offset : 0.f;
		(isAfter ? itemsAfter : itemsBefore).Add(MoveTemp(item));
	}
	before->SetItems(MoveTemp(itemsBefore));
	after->SetItems(MoveTemp(itemsAfter));
	Execute_Dismantle(conveyor);
	before->DeferredBeginPlay();
	after->DeferredBeginPlay();
	return {before, after};
}

AQPBuildableConveyorBelt* AQPBuildableConveyorBelt::Merge(TArray<AQPBuildableConveyorBelt*> conveyors)
{
	check(conveyors.Num() >= 2);
	const auto refuse =
		[](const AQPBuildableConveyorBelt* one, const TCHAR* between, const AQPBuildableConveyorBelt* two, const TCHAR* reason)
	{
		UE_LOG(LogHologram, Warning, TEXT("AQPBuildableConveyorBelt::Merge, failed to merge, '%s' %s '%s' %s."), *one->GetName(),
			between, *two->GetName(), reason);
		return nullptr;
	};
	for (int32 index = 1; index < conveyors.Num(); ++index)
	{
		const AQPBuildableConveyorBelt* const earlier = conveyors[index - 1];
		const AQPBuildableConveyorBelt* const later = conveyors[index];
		check(earlier && later);
		if (later->mConnection0->GetConnection() != earlier->mConnection1)
		{
			return refuse(earlier, TEXT("and"), later, TEXT("are not connected"));
		}
		if (later->GetClass() != earlier->GetClass())
		{
			return refuse(earlier, TEXT("and"), later, TEXT("are not of the same class"));
		}
		if (earlier->IsAboutToBeDismantled() || later->IsAboutToBeDismantled())
		{
			return refuse(earlier, TEXT("or"), later, TEXT("is about to be dismantled"));
		}
	}

	AQPBuildableConveyorBelt* const first = conveyors[0];
	TArray<FSplinePointData> points = first->mSplineData;
	// From the front: those of the last belt leave first.
	TArray<FConveyorBeltItem> items = first->TakeItems();
	float length = first->GetLength();
	for (int32 index = 1; index < conveyors.Num(); ++index)
	{
		AQPBuildableConveyorBelt* const belt = conveyors[index];
		points.Last().LeaveTangent = belt->mSplineData[0].LeaveTangent;
		for (int32 point = 1; point < belt->mSplineData.Num(); ++point)
		{
			points.Add_GetRef(belt->mSplineData[point]).Location += belt->GetActorLocation() - first->GetActorLocation();
		}
		TArray<FConveyorBeltItem> ahead = belt->TakeItems();
		for (FConveyorBeltItem& item : ahead)
		{
			item.Offset += length;
		}
		ahead.Append(MoveTemp(items));
		items = MoveTemp(ahead);
		length += belt->GetLength();
	}
	RemovePointsOnStraightLines(points);

	UQPFactoryConnectionComponent* const upstream = TakePartner(first->mConnection0);
	UQPFactoryConnectionComponent* const downstream = TakePartner(conveyors.Last()->mConnection1);
	AQPBuildableConveyorBelt* const belt = SpawnInPlaceOf(first, first->GetActorLocation(), MoveTemp(points));
	Join(belt->mConnection0, upstream);
	Join(belt->mConnection1, downstream);
	belt->SetItems(MoveTemp(items));
	belt->DeferredBeginPlay();
	for (AQPBuildableConveyorBelt* const old : conveyors)
	{
		Execute_Dismantle(old);
	}
	return belt;
}

AQPBuildableConveyorBelt* AQPBuildableConveyorBelt::Respline(
	AQPBuildableConveyorBelt* conveyor, const TArray<FSplinePointData>& newSplineData)
{
	check(conveyor && newSplineData.Num() >= 2);
	UQPFactoryConnectionComponent* const upstream = TakePartner(conveyor->mConnection0);
	UQPFactoryConnectionComponent* const downstream = TakePartner(conveyor->mConnection1);
	AQPBuildableConveyorBelt* const belt = SpawnInPlaceOf(conveyor, conveyor->GetActorLocation(), newSplineData);
	Join(belt->mConnection0, upstream);
	Join(belt->mConnection1, downstream);
	belt->SetItems(conveyor->TakeItems());
	belt->DeferredBeginPlay();
	Execute_Dismantle(conveyor);
	return belt;
}
