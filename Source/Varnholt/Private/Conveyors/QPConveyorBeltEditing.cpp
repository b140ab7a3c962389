// Replacing belts with others: splitting, merging and reshaping. Items and connections are kept.

#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Splines/SplineBuildings.h"
#include "VarnholtLog.h"

namespace
{
	/** Disconnects an end. Returns the connection to which the end was connected, or null if there was none. */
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
}

AQPBuildableConveyorBelt* AQPBuildableConveyorBelt::SpawnInPlaceOf(
	const AQPBuildableConveyorBelt* old, const FVector& location, TArray<FSplinePointData> points)
{
	AQPBuildableConveyorBelt* const belt =
		CastChecked<AQPBuildableConveyorBelt>(FSplineBuildings::BeginReplacement(old, location));
	belt->mSplineData = MoveTemp(points);
	// Sets the directions of the ends (input and output), because the ends cannot be connected without them.
	belt->SetupConnections();
	return belt;
}

TArray<AQPBuildableConveyorBelt*> AQPBuildableConveyorBelt::Split(
	AQPBuildableConveyorBelt* conveyor, float offset, bool connectNewConveyors)
{
	check(conveyor && conveyor->mSplineComponent);
	const USplineComponent* const spline = conveyor->mSplineComponent;
	check(conveyor->mSplineData.Num() >= 2 && conveyor->mSplineData.Num() == spline->GetNumberOfSplinePoints());
	if (offset < 0 || offset > conveyor->GetLength())
	{
		UE_LOG(LogGame, Warning, TEXT("AQPBuildableConveyorBelt::Split, failed to split '%s'."), *conveyor->GetName());
		return {};
	}

	TArray<FSplinePointData> first;
	TArray<FSplinePointData> second;
	FSplineBuildings::Cut(spline, conveyor->mSplineData, offset, first, second);
	const FVector cut = conveyor->GetActorLocation() + first.Last().Location;
	UQPFactoryConnectionComponent* const upstream = TakePartner(conveyor->mConnection0);
	UQPFactoryConnectionComponent* const downstream = TakePartner(conveyor->mConnection1);
	AQPBuildableConveyorBelt* const before = SpawnInPlaceOf(conveyor, conveyor->GetActorLocation(), MoveTemp(first));
	AQPBuildableConveyorBelt* const after = SpawnInPlaceOf(conveyor, cut, MoveTemp(second));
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
	FSplineBuildings::HandOnPrice<AQPBuildableConveyorBelt>({conveyor}, {before, after});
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
	// `items` begins at the downstream end. So the items of each further belt are inserted at the front.
	TArray<FConveyorBeltItem> items = first->TakeItems();
	float length = first->GetLength();
	for (int32 index = 1; index < conveyors.Num(); ++index)
	{
		AQPBuildableConveyorBelt* const belt = conveyors[index];
		FSplineBuildings::Append(points, belt->mSplineData, belt->GetActorLocation() - first->GetActorLocation());
		TArray<FConveyorBeltItem> ahead = belt->TakeItems();
		for (FConveyorBeltItem& item : ahead)
		{
			item.Offset += length;
		}
		ahead.Append(MoveTemp(items));
		items = MoveTemp(ahead);
		length += belt->GetLength();
	}
	FSplineBuildings::RemovePointsOnStraightLines(points);

	UQPFactoryConnectionComponent* const upstream = TakePartner(first->mConnection0);
	UQPFactoryConnectionComponent* const downstream = TakePartner(conveyors.Last()->mConnection1);
	AQPBuildableConveyorBelt* const belt = SpawnInPlaceOf(first, first->GetActorLocation(), MoveTemp(points));
	Join(belt->mConnection0, upstream);
	Join(belt->mConnection1, downstream);
	belt->SetItems(MoveTemp(items));
	belt->DeferredBeginPlay();
	FSplineBuildings::HandOnPrice<AQPBuildableConveyorBelt>(conveyors, {belt});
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
