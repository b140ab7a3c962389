#include "Async/Async.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "Misc/CoreGlobals.h"
#include "VarnholtLog.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPDroneVehicle.h"

// Fuel. Each leg of a trip burns one kind of fuel, and a drone may leave home only with enough fuel to come back.

FName FQPDroneFuelType::GetName() const
{
	return Item ? Item->GetFName() : NAME_None;
}

void AQPDroneVehicle::SetupFuelData()
{
	mFuelData.RemoveAll(
		[this](const FQPDroneFuelRuntimeData& tank)
		{
			return !mFuelTypes.ContainsByPredicate(
				[&tank](const FQPDroneFuelType& type) { return type.Item && type.GetName() == tank.FuelTypeName; });
		});
	for (const FQPDroneFuelType& type : mFuelTypes)
	{
		if (!type.Item)
		{
			UE_LOG(LogDrones, Error,
				TEXT("%s - Found fuel type without valid name. Make sure all fuel types have an item descriptor assigned."),
				TEXT("AQPDroneVehicle::SetupFuelData"));
		}
		else if (!mFuelData.ContainsByPredicate(
					 [&type](const FQPDroneFuelRuntimeData& tank) { return tank.FuelTypeName == type.GetName(); }))
		{
			mFuelData.Add({type.GetName()});
		}
	}
}

const FQPDroneFuelType& AQPDroneVehicle::FindActiveFuelType() const
{
	const FQPDroneFuelType* const found =
		mActiveFuelName.IsNone()
			? nullptr
			: mFuelTypes.FindByPredicate([this](const FQPDroneFuelType& type) { return type.GetName() == mActiveFuelName; });
	return found ? *found : mDefaultFuelType;
}

FQPDroneFuelType AQPDroneVehicle::GetActiveFuelType() const
{
	return FindActiveFuelType();
}

bool AQPDroneVehicle::IsValidFuelItem(TSubclassOf<UQPItemDescriptor> item) const
{
	return item && mFuelTypes.ContainsByPredicate([item](const FQPDroneFuelType& type) { return type.Item == item; });
}

void AQPDroneVehicle::RefuelFromDockedStation(float targetEnergy)
{
	UQPInventoryComponent& fuel = *mDockedStation->GetFuelInventory();
	for (int32 slot = fuel.GetFirstIndexWithItem(); slot != INDEX_NONE; slot = fuel.GetFirstIndexWithItem(slot + 1))
	{
		FInventoryStack stack;
		fuel.GetStackFromIndex(slot, stack);
		const TSubclassOf<UQPItemDescriptor> item = stack.Item.GetItemClass();
		const float energy = UQPItemDescriptor::GetEnergyValue(item);
		FQPDroneFuelRuntimeData* const tank = mFuelData.FindByPredicate(
			[item](const FQPDroneFuelRuntimeData& data) { return data.FuelTypeName == item->GetFName(); });
		if (tank && energy > 0.f && tank->EnergyLevel < targetEnergy)
		{
			const int32 count = FMath::Min(FMath::CeilToInt((targetEnergy - tank->EnergyLevel) / energy), stack.NumItems);
			fuel.RemoveFromIndex(slot, count);
			tank->EnergyLevel += float(count) * energy;
		}
	}
}

bool AQPDroneVehicle::PrepareTripFromDockedStation(AQPBuildableDroneStation* destination)
{
	if (!IsValid(mDockedStation.Get()) || !IsValid(destination) || destination == mDockedStation)
	{
		return false;
	}
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (mFuelTypes.IsEmpty() || (gameState && gameState->GetCheatNoFuel()))
	{
		return true;
	}
	const float cost = mDockedStation->GetInfo()->CalculateStationTripPowerCost(destination->GetInfo());
	const float leg = cost / 2;
	RefuelFromDockedStation(cost);
	int32 numLegs = 0;
	for (const FQPDroneFuelRuntimeData& tank : mFuelData)
	{
		numLegs += leg > 0.f ? FMath::FloorToInt(FMath::Min(tank.EnergyLevel / leg, 2.f)) : 2;
	}
	const int32 neededLegs = mDockedStation == mHomeStation ? 2 : 1;
	// Must be checked before SelectAndConsumeFastestFuel, because that function would consume fuel even without a path to the destination.
	const auto hasWay = [&]
	{ return !GeneratePathToDestination(GetActorLocation(), destination->GetDroneDockingStartLocation(), GetWorld()).IsEmpty(); };
	if (numLegs < neededLegs || !hasWay() || !SelectAndConsumeFastestFuel(leg))
	{
		SwitchToFuelType(mDefaultFuelType);
		return false;
	}
	// Refills the tanks for the way back.
	RefuelFromDockedStation(cost);
	return true;
}

bool AQPDroneVehicle::SelectAndConsumeFastestFuel(float energy)
{
	const FQPDroneFuelType* fastest = nullptr;
	FQPDroneFuelRuntimeData* burning = nullptr;
	for (const FQPDroneFuelType& type : mFuelTypes)
	{
		FQPDroneFuelRuntimeData* const tank = mFuelData.FindByPredicate(
			[&type](const FQPDroneFuelRuntimeData& data) { return data.FuelTypeName == type.GetName(); });
		if (tank && tank->EnergyLevel >= energy && (!fastest || type.TravelSpeed > fastest->TravelSpeed))
		{
			fastest = &type;
			burning = tank;
		}
	}
	if (!fastest)
	{
		return false;
	}
	burning->EnergyLevel -= energy;
	SwitchToFuelType(*fastest);
	return true;
}

void AQPDroneVehicle::SwitchToFuelType(const FQPDroneFuelType& fuelType)
{
	if (fuelType.GetName() != mActiveFuelName)
	{
		mActiveFuelName = fuelType.GetName();
		OnRep_ActiveFuel();
	}
}

void AQPDroneVehicle::OnRep_ActiveFuel()
{
	if (IsInGameThread())
	{
		OnActiveFuelTypeChanged(FindActiveFuelType());
		return;
	}
	AsyncTask(ENamedThreads::GameThread,
		[drone = TWeakObjectPtr<AQPDroneVehicle>(this)]
		{
			if (drone.IsValid())
			{
				drone->OnRep_ActiveFuel();
			}
		});
}

void AQPDroneVehicle::OnActiveFuelTypeChanged_Implementation(const FQPDroneFuelType& newFuelType)
{
	DroneFuelTypeChangedDelegate.Broadcast(newFuelType);
}
