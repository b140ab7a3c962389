#include "Items/QPItemDescriptor.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"

// Stations on a route. A recorded route may have several points in the docking area of a station, but the vehicle stops there only once.

static AQPBuildableDockingStation* GetStation(const AQPTargetPoint* target)
{
	AQPBuildableDockingStation* const station = target->HasHostStation() ? target->GetHostStation()->GetStation() : nullptr;
	return IsValid(station) ? station : nullptr;
}

bool AQPDrivingTargetList::CleanUpDockingTargets(const AQPBuildableDockingStation* station)
{
	// A truck may leave the docking area briefly. If it returns within this number of route points, this counts as one visit.
	constexpr int32 LookAhead = 5;
	constexpr float ShortestWait = 1.f;
	bool hasChanged = false;
	for (AQPTargetPoint* target = mFirst; IsValid(target); target = target->GetNext())
	{
		AQPBuildableDockingStation* const host = GetStation(target);
		if (!host || (station && host != station) || target->IsDockingTarget())
		{
			continue;
		}
		const auto comesBack = [&](const AQPTargetPoint* next)
		{
			for (int32 ahead = 0; ahead < LookAhead && next != target; ++ahead, next = GetNextTarget(next))
			{
				if (const AQPBuildableDockingStation* const station = GetStation(next))
				{
					return station == host;
				}
			}
			return false;
		};
		float wait = target->GetWaitTime();
		for (AQPTargetPoint* next = GetNextTarget(target); comesBack(next); next = GetNextTarget(target))
		{
			wait += next->GetWaitTime();
			RemoveItem(next);
		}
		const AQPTargetPoint* const previous = FindPreviousTarget(target);
		FVector place = host->GetWorldDockPosition();
		place.Z = host->GetDockingHeight();
		FRotator rotation = host->GetActorRotation();
		if (previous != target && ((place - previous->GetActorLocation()) | host->GetActorForwardVector()) < 0)
		{
			rotation.Yaw += 180;
		}
		target->SetActorLocationAndRotation(place, rotation);
		target->SetWaitTime(FMath::Max(wait, ShortestWait));
		target->SetTargetSpeed(0);
		target->SetIsDockingTarget(true);
		target->FlushNetDormancy();
		hasChanged = true;
	}
	CalculateTargetCount();
	return hasChanged;
}

bool AQPDrivingTargetList::LeadsThrough(const AQPBuildableDockingStation& station) const
{
	const AQPTargetPoint* target = mFirst;
	while (IsValid(target) && GetStation(target) != &station)
	{
		target = target->GetNext();
	}
	return IsValid(target);
}

void AQPDrivingTargetList::AddToTouchedStations(AQPWheeledVehicle* vehicle) const
{
	for (const AQPTargetPoint* target = mFirst; IsValid(target); target = target->GetNext())
	{
		if (AQPBuildableDockingStation* const station = GetStation(target))
		{
			station->AddDockingVehicle(vehicle);
		}
	}
}

void AQPDrivingTargetList::RemoveFromTouchedStations(AQPWheeledVehicle* vehicle) const
{
	for (const AQPTargetPoint* target = mFirst; IsValid(target); target = target->GetNext())
	{
		if (AQPBuildableDockingStation* const station = GetStation(target))
		{
			station->RemoveDockingVehicle(vehicle);
		}
	}
}

float AQPDrivingTargetList::CalculatePathFuelConsumption(TSubclassOf<UQPItemDescriptor> fuel) const
{
	const float energy = fuel ? UQPItemDescriptor::GetEnergyValue(fuel) : 0.f;
	return energy > 0.f ? mPathFuelConsumption / energy : 0.f;
}

float AQPDrivingTargetList::CalculateFuelConsumptionRate(TSubclassOf<UQPItemDescriptor> fuel) const
{
	float time = mPathTime;
	for (const AQPTargetPoint* target = mFirst; IsValid(target); target = target->GetNext())
	{
		const AQPBuildableDockingStation* const dock = target->IsDockingTarget() ? GetStation(target) : nullptr;
		const float atDock = dock ? dock->GetMinimumDockingTime() - target->GetCachedTargetTime() : 0.f;
		time += target->GetWaitTime() > 0.f ? FMath::Max(target->GetWaitTime(), atDock) : 0.f;
	}
	return time > 0.f ? CalculatePathFuelConsumption(fuel) / time : 0.f;
}
