#include "Components/BoxComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"

// Routes that lead into a station, and the rates that the station's window shows. Route points are found by their location, because the
// points of hidden routes have no collision.

/** Height tolerance for route points of leaning trucks, in cm. */
constexpr double HeightTolerance = 300;

FVector AQPBuildableDockingStation::GetWorldDockPosition() const
{
	return GetActorTransform().TransformPosition(FVector(mDockPosition, 0));
}

bool AQPBuildableDockingStation::IsInDockArea(const FVector& location) const
{
	if (!mDockArea)
	{
		return false;
	}
	const FVector offset = mDockArea->GetComponentQuat().UnrotateVector(location - mDockArea->GetComponentLocation()).GetAbs();
	const FVector extent = mDockArea->GetScaledBoxExtent() + FVector(0, 0, HeightTolerance);
	return offset.X <= extent.X && offset.Y <= extent.Y && offset.Z <= extent.Z;
}

void AQPBuildableDockingStation::FindStationTargets(TArray<AQPTargetPoint*>& out_targets) const
{
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	if (!mDockArea || !vehicles)
	{
		return;
	}
	const FVector extent = mDockArea->GetScaledBoxExtent();
	vehicles->GetTargetPlaces().ForEachNear(mDockArea->GetComponentLocation(), FVector2D(extent).Size(),
		[&](AQPTargetPoint* target)
		{
			if (IsInDockArea(target->GetActorLocation()))
			{
				out_targets.AddUnique(target);
			}
		});
}

void AQPBuildableDockingStation::AttachTarget(AQPTargetPoint* target)
{
	const AQPDockingStationInfo* const previous = target->GetHostStation();
	target->SetHostStation(mInfo);
	mDockingHeight = FMath::Max(mDockingHeight, float(target->GetActorLocation().Z));
	if (AQPBuildableDockingStation* const other = previous && previous != mInfo ? previous->GetStation() : nullptr)
	{
		other->ForgetVehiclesThatPassBy();
	}
}

void AQPBuildableDockingStation::ForgetVehiclesThatPassBy()
{
	for (AQPWheeledVehicle* const vehicle : TArray<AQPWheeledVehicle*>(mDockingVehicles))
	{
		const AQPDrivingTargetList* const route = IsValid(vehicle) ? vehicle->FindTargetList() : nullptr;
		if (!route || !route->LeadsThrough(*this))
		{
			RemoveDockingVehicle(vehicle);
		}
	}
}

void AQPBuildableDockingStation::ForgetTargets()
{
	AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	if (!vehicles)
	{
		return;
	}
	vehicles->RemoveDockingStation(this);
	TArray<AQPTargetPoint*> targets;
	FindStationTargets(targets);
	targets.RemoveAll([this](const AQPTargetPoint* target) { return target->GetHostStation() != mInfo; });
	for (AQPTargetPoint* const target : targets)
	{
		target->SetHostStation(nullptr);
		if (AQPBuildableDockingStation* const other = vehicles->FindDockingStation(target->GetActorLocation()))
		{
			// The point is also in the docking area of another station, for example on the other side of the lane.
			other->AttachTarget(target);
		}
	}
	UpdateRoutes(targets);
}

void AQPBuildableDockingStation::CleanUpStationVehicleTargets()
{
	TArray<AQPTargetPoint*> targets;
	FindStationTargets(targets);
	for (AQPTargetPoint* const target : targets)
	{
		AttachTarget(target);
	}
	UpdateRoutes(targets);
}

void AQPBuildableDockingStation::UpdateRoutes(const TArray<AQPTargetPoint*>& targets) const
{
	AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	if (!vehicles || !vehicles->IsInitialized())
	{
		// The game is still being loaded. Afterwards, the subsystem updates all routes.
		return;
	}
	TArray<AQPDrivingTargetList*> routes;
	for (const AQPTargetPoint* const target : targets)
	{
		if (IsValid(target->GetOwningList()))
		{
			routes.AddUnique(target->GetOwningList());
		}
	}
	for (AQPDrivingTargetList* const route : routes)
	{
		vehicles->UpdateTargetList(route);
	}
}

void AQPBuildableDockingStation::AddDockingVehicle(AQPWheeledVehicle* vehicle)
{
	if (!mDockingVehicles.Contains(vehicle))
	{
		mDockingVehicles.Add(vehicle);
		MarkShownValueDirty(TEXT("mDockingVehicles"));
		mDockingVehicleStatistics.FindOrAdd(vehicle);
		UpdateVehicleFuelConsumptionRate();
		UpdateMaximumStackTransferRate();
	}
}

void AQPBuildableDockingStation::RemoveDockingVehicle(AQPWheeledVehicle* vehicle)
{
	const bool wasKnown = mDockingVehicles.Remove(vehicle) > 0;
	if (mDockingVehicleStatistics.Remove(vehicle) > 0 || wasKnown)
	{
		MarkShownValueDirty(TEXT("mDockingVehicles"));
		UpdateVehicleFuelConsumptionRate();
		UpdateMaximumStackTransferRate();
		UpdateItemTransferRate();
	}
}

bool AQPBuildableDockingStation::HasSufficientFuelType() const
{
	return !mDockingVehicles.ContainsByPredicate(
		[this](const AQPWheeledVehicle* vehicle) { return IsValid(vehicle) && !vehicle->IsSufficientFuelType(mFuelClass); });
}

float AQPBuildableDockingStation::GetLapTime(AQPWheeledVehicle* vehicle)
{
	AQPDrivingTargetList* const route = vehicle->FindTargetList();
	if (route && route->GetPathTime() == 0.f && route->IsComplete())
	{
		route->CreatePath();
	}
	return route ? route->GetPathTime() : 0.f;
}

static void SetRate(float& rate, float value, const FDockingStationRateChanged& event)
{
	if (value != rate)
	{
		rate = value;
		event.Broadcast();
	}
}

void AQPBuildableDockingStation::UpdateItemTransferRate()
{
	float rate = 0.f;
	for (const auto& [vehicle, statistics] : mDockingVehicleStatistics)
	{
		const float time = statistics.mWeightedAverageTimeBetweenDocks;
		rate += time > 0.f ? statistics.mWeightedAverageItemsTransferred / FMath::Max(time, 1.f) : 0.f;
	}
	SetRate(mItemTransferRate, rate, ItemTransferRateChangedDelegate);
}

void AQPBuildableDockingStation::UpdateMaximumStackTransferRate()
{
	constexpr float Known = 0.1f;
	float rate = 0.f;
	for (const auto& [vehicle, statistics] : mDockingVehicleStatistics)
	{
		if (IsValid(vehicle.Get()))
		{
			const float average = statistics.mWeightedAverageTimeBetweenDocks;
			const float time = average > Known ? average : GetLapTime(vehicle);
			rate += float(vehicle->GetStorageInventory()->GetSizeLinear()) / FMath::Max(time, 1.f);
		}
	}
	SetRate(mMaximumStackTransferRate, rate, MaximumStackTransferRateChangedDelegate);
}

void AQPBuildableDockingStation::UpdateVehicleFuelConsumptionRate()
{
	TSubclassOf<UQPItemDescriptor> fuel = mFuelClass;
	FInventoryStack stack;
	if (!fuel && mFuelInventory->GetStackFromIndex(mFuelInventory->GetFirstIndexWithItem(), stack))
	{
		fuel = stack.Item.GetItemClass();
	}
	if (!fuel)
	{
		return;
	}
	float rate = 0.f;
	for (const AQPWheeledVehicle* const vehicle : mDockingVehicles)
	{
		const AQPDrivingTargetList* const route = IsValid(vehicle) ? vehicle->FindTargetList() : nullptr;
		rate += route ? route->CalculateFuelConsumptionRate(fuel) : 0.f;
	}
	SetRate(mVehicleFuelConsumptionRate, rate, VehicleFuelConsumptionRateChangedDelegate);
}
