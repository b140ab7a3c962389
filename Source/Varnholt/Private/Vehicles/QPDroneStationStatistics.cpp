#include "Environment/QPWorldGridSubsystem.h"
#include "Items/QPItemDescriptor.h"
#include "Net/Core/PushModel/PushModel.h"
#include "VarnholtLog.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPDroneVehicle.h"

// Costs and statistics of the trips of a station's drone

constexpr float SecondsPerMinute = 60.f;

float AQPDroneStationInfo::CalculateStationTripPowerCost(const AQPDroneStationInfo* otherStation) const
{
	const AQPBuildableDroneStation* const port = mStationClass.GetDefaultObject();
	if (!IsValid(otherStation))
	{
		return 0.f;
	}
	if (!port)
	{
		UE_LOG(LogDroneStation, Warning,
			TEXT("%s - Could not calculate cost, was not able to access default drone station object."),
			TEXT("AQPDroneStationInfo::CalculateStationTripPowerCost"));
		return 0.f;
	}
	constexpr double CentimetresPerMetre = 100;
	const double metres = 2 * FVector::Dist2D(mStationLocation, otherStation->mStationLocation) / CentimetresPerMetre;
	return FMath::Max(port->GetTripPowerCost() + float(metres) * port->GetTripPowerPerMeterCost(), 0.f);
}

// Estimates of duration and fuel consumption, used before the first trip

/** Returns the height difference between the station and the travel altitude above it, in cm. */
static double GetClimb(const AQPBuildableDroneStation& port)
{
	const FVector place = port.GetDroneDockingStartLocation();
	const AQPWorldGridSubsystem* const grid = AQPWorldGridSubsystem::Get(&port);
	return grid ? FMath::Abs(grid->GetCellElevationFromWorldLocation(place) - place.Z) : 0.;
}

void AQPDroneStationInfo::UpdateDroneFuelInformation()
{
	mDroneFuelInformation.Empty();
	const AQPBuildableDroneStation* const partner = IsValid(mPairedStation.Get()) ? mPairedStation->GetStation() : nullptr;
	const AQPDroneVehicle* const drone = IsValid(mStation.Get()) ? mStation->GetDroneClass().GetDefaultObject() : nullptr;
	if (HasAuthority() && IsValid(partner) && drone)
	{
		const float cost = CalculateStationTripPowerCost(mPairedStation);
		const double distance = FVector::Dist(mStation->GetDroneDockingStartLocation(), partner->GetDroneDockingStartLocation());
		const double climbs = GetClimb(*mStation) + GetClimb(*partner);
		for (const FQPDroneFuelType& type : GetDroneFuelTypes())
		{
			if (!type.Item)
			{
				continue;
			}
			if (type.FlightSpeed <= 0.f)
			{
				UE_LOG(LogDroneStation, Error,
					TEXT("Cannot calculate estimated ascend / descend time for stations, fuel type \"%s\" has 0 flying speed."),
					*type.GetName().ToString());
			}
			if (type.TravelSpeed <= 0.f)
			{
				UE_LOG(LogDroneStation, Error,
					TEXT("Cannot calculate estimated travel time between stations, fuel type \"%s\" has 0 travel speed."),
					*type.GetName().ToString());
			}
			// Returns the time that a drone needs for a distance in both directions, in seconds.
			const auto getTime = [](double way, float speed) { return speed > 0.f ? float(2 * way / speed) : 0.f; };
			FQPDroneFuelInformation& info = mDroneFuelInformation.AddDefaulted_GetRef();
			info.FuelItemDescriptor = type.Item;
			const float time = getTime(climbs, type.FlightSpeed) + getTime(distance, type.TravelSpeed) +
							   2 * (drone->GetTakeoffSequenceDuration() + drone->GetDockingSequenceDuration());
			const float energy = UQPItemDescriptor::GetEnergyValue(type.Item);
			info.EstimatedRoundTripTime = time;
			info.SingleTripFuelCost = energy > 0.f ? cost / energy : 0.f;
			info.EstimatedFuelCostRate = time > 0.f ? SecondsPerMinute / time * info.SingleTripFuelCost : 0.f;
			info.EstimatedTransportRate = time > 0.f ? SecondsPerMinute / time * float(drone->GetDroneInventorySize()) : 0.f;
		}
	}
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPDroneStationInfo, mDroneFuelInformation, this);
	OnRep_DroneFuelInformation();
}

FQPDroneFuelInformation AQPDroneStationInfo::GetActiveFuelInfo() const
{
	const FQPDroneFuelInformation* const found = mDroneFuelInformation.FindByPredicate(
		[this](const FQPDroneFuelInformation& info) { return info.FuelItemDescriptor == mActiveDroneFuelType; });
	return found ? *found : FQPDroneFuelInformation();
}

// Statistics after trips

void AQPDroneStationInfo::RegisterDroneTripInformation(const FDroneTripInformation& trip)
{
	const int32 most = FMath::Max(IsValid(mStation.Get()) ? mStation->GetTripInformationSampleCount() : 1, 1);
	while (mLatestDroneTrips.Num() >= most)
	{
		mLatestDroneTrips.RemoveAt(0);
	}
	mLatestDroneTrips.Add(trip);
	UpdateDroneTripStatistics();
}

void AQPDroneStationInfo::ClearLatestDroneTrips()
{
	mLatestDroneTrips.Empty();
	UpdateDroneTripStatistics();
}

void AQPDroneStationInfo::UpdateDroneTripStatistics()
{
	mDroneTripStatistics = {};
	if (!mLatestDroneTrips.IsEmpty())
	{
		const int32 count = mLatestDroneTrips.Num();
		const auto getValues = [this](auto member)
		{
			TArray<float> values;
			for (const FDroneTripInformation& trip : mLatestDroneTrips)
			{
				values.Add(float(trip.*member));
			}
			values.Sort();
			return values;
		};
		const auto getAverage = [&](auto member)
		{
			float sum = 0.f;
			for (const float value : getValues(member))
			{
				sum += value;
			}
			return sum / float(count);
		};
		const auto getMedian = [&](auto member)
		{
			const TArray<float> values = getValues(member);
			return (values[(count - 1) / 2] + values[count / 2]) / 2;
		};
		const auto getRate = [](float amount, float time) { return time > 0.f ? amount / time * SecondsPerMinute : 0.f; };
		using FTrip = FDroneTripInformation;
		const FTrip& latest = mLatestDroneTrips.Last();
		const float time = getAverage(&FTrip::TripDuration);
		FQPDroneTripStatistics& result = mDroneTripStatistics;
		result.LatestRoundTripTime = latest.TripDuration;
		result.LatestIncomingItemAmount = latest.IncomingItemCount;
		result.LatestOutgoingItemAmount = latest.OutgoingItemCount;
		result.LatestIncomingItemStacks = latest.IncomingItemStacks;
		result.LatestOutgoingItemStacks = latest.OutgoingItemStacks;
		result.LatestIncomingItemStackRate = getRate(latest.IncomingItemStacks, latest.TripDuration);
		result.LatestOutgoingItemStackRate = getRate(latest.OutgoingItemStacks, latest.TripDuration);
		result.AverageRoundTripTime = time;
		result.AverageIncomingItemAmount = getAverage(&FTrip::IncomingItemCount);
		result.AverageOutgoingItemAmount = getAverage(&FTrip::OutgoingItemCount);
		result.AverageIncomingItemStacks = getAverage(&FTrip::IncomingItemStacks);
		result.AverageOutgoingItemStacks = getAverage(&FTrip::OutgoingItemStacks);
		result.AverageIncomingItemRate = getRate(result.AverageIncomingItemAmount, time);
		result.AverageOutgoingItemRate = getRate(result.AverageOutgoingItemAmount, time);
		result.AverageIncomingItemStackRate = getRate(result.AverageIncomingItemStacks, time);
		result.AverageOutgoingItemStackRate = getRate(result.AverageOutgoingItemStacks, time);
		result.MedianRoundTripTime = getMedian(&FTrip::TripDuration);
		result.MedianIncomingItemAmount = getMedian(&FTrip::IncomingItemCount);
		result.MedianOutgoingItemAmount = getMedian(&FTrip::OutgoingItemCount);
		result.MedianIncomingItemStacks = getMedian(&FTrip::IncomingItemStacks);
		result.MedianOutgoingItemStacks = getMedian(&FTrip::OutgoingItemStacks);
	}
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPDroneStationInfo, mDroneTripStatistics, this);
	OnRep_DroneTripStatistics();
}

// Total rates, including the drones of connected stations. Items that leave a connected station arrive here.

template <typename Function>
float AQPDroneStationInfo::SumOverConnected(Function&& getRate) const
{
	float sum = 0.f;
	for (const AQPDroneStationInfo* const other : mConnectedStations)
	{
		sum += IsValid(other) ? getRate(*other) : 0.f;
	}
	return sum;
}

float AQPDroneStationInfo::GetAverageTotalIncomingItemRate() const
{
	return mDroneTripStatistics.AverageIncomingItemRate +
		   SumOverConnected([](const AQPDroneStationInfo& other) { return other.mDroneTripStatistics.AverageOutgoingItemRate; });
}

float AQPDroneStationInfo::GetAverageTotalIncomingItemStackRate() const
{
	return mDroneTripStatistics.AverageIncomingItemStackRate +
		   SumOverConnected(
			   [](const AQPDroneStationInfo& other) { return other.mDroneTripStatistics.AverageOutgoingItemStackRate; });
}

float AQPDroneStationInfo::GetAverageTotalOutgoingItemRate() const
{
	return mDroneTripStatistics.AverageOutgoingItemRate +
		   SumOverConnected([](const AQPDroneStationInfo& other) { return other.mDroneTripStatistics.AverageIncomingItemRate; });
}

float AQPDroneStationInfo::GetAverageTotalOutgoingItemStackRate() const
{
	return mDroneTripStatistics.AverageOutgoingItemStackRate +
		   SumOverConnected(
			   [](const AQPDroneStationInfo& other) { return other.mDroneTripStatistics.AverageIncomingItemStackRate; });
}

float AQPDroneStationInfo::GetEstimatedTotalTransportRate() const
{
	return GetActiveFuelInfo().EstimatedTransportRate +
		   SumOverConnected([](const AQPDroneStationInfo& other) { return other.GetActiveFuelInfo().EstimatedTransportRate; });
}

/** Adds up the latest rates of the station's own drone and those of connected stations. Uses estimated rates where there are none yet. */
float AQPDroneStationInfo::GetLatestEstimatedTotal(
	float FQPDroneTripStatistics::*ownRate, float FQPDroneTripStatistics::*rateOfOthers) const
{
	const float own = mDroneTripStatistics.LatestRoundTripTime > 0.f ? mDroneTripStatistics.*ownRate
																	 : GetActiveFuelInfo().EstimatedTransportRate;
	return own + SumOverConnected(
					 [rateOfOthers](const AQPDroneStationInfo& other)
					 {
						 const float latest = other.mDroneTripStatistics.*rateOfOthers;
						 return latest > 0.f ? latest : other.GetActiveFuelInfo().EstimatedTransportRate;
					 });
}

float AQPDroneStationInfo::GetLatestEstimatedTotalIncomingItemStackRate() const
{
	return GetLatestEstimatedTotal(
		&FQPDroneTripStatistics::LatestIncomingItemStackRate, &FQPDroneTripStatistics::LatestOutgoingItemStackRate);
}

float AQPDroneStationInfo::GetLatestEstimatedTotalOutgoingItemStackRate() const
{
	return GetLatestEstimatedTotal(
		&FQPDroneTripStatistics::LatestOutgoingItemStackRate, &FQPDroneTripStatistics::LatestIncomingItemStackRate);
}
