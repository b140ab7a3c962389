// Assembling vehicles into trains

#include "Engine/World.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrain.h"
#include "VarnholtLog.h"

static AQPRailroadVehicle* FindEnd(AQPRailroadVehicle* vehicle, bool isFirst)
{
	for (;;)
	{
		AQPRailroadVehicle* const next = isFirst ? vehicle->GetVehicleAhead() : vehicle->GetVehicleBehind();
		if (!next)
		{
			return vehicle;
		}
		vehicle = next;
	}
}

void AQPRailroadSubsystem::AddRailroadVehicle(AQPRailroadVehicle* vehicle)
{
	check(vehicle);
	if (IsValid(vehicle->GetTrain()))
	{
		vehicle->GetTrain()->OnVehiclesChanged();
	}
	else
	{
		mTrains.Add(CreateTrain(vehicle));
	}
}

static bool HasLocomotive(const AQPTrain* train)
{
	return train->GetConsist().Vehicles.ContainsByPredicate(
		[](const TObjectPtr<AQPRailroadVehicle>& vehicle) { return vehicle->IsA<AQPLocomotive>(); });
}

void AQPRailroadSubsystem::RemoveRailroadVehicle(AQPRailroadVehicle* vehicle)
{
	check(vehicle);
	const AQPRailroadVehicle* const ahead = vehicle->GetVehicleAhead();
	const AQPRailroadVehicle* const behind = vehicle->GetVehicleBehind();
	if (AQPBuildableRailroadStation* const station = vehicle->GetTrain()->mDockedAtStation; IsValid(station))
	{
		station->NotifyVehicleRemoved(vehicle);
	}
	DecoupleTrains(vehicle->GetVehicleAhead(), vehicle, EDecouplingPolicy::EDP_KeepFirst);
	DecoupleTrains(vehicle, vehicle->GetVehicleBehind(), EDecouplingPolicy::EDP_KeepSecond);
	RemoveTrain(vehicle->GetTrain());
	vehicle->SetTrain(nullptr);
	// The vehicles ahead keep the train, but only a locomotive needs the time table. If both parts have a locomotive, both get the stops.
	if (ahead && behind && HasLocomotive(behind->GetTrain()))
	{
		const AQPRailroadTimeTable* const timeTable = ahead->GetTrain()->TimeTable;
		if (!HasLocomotive(ahead->GetTrain()))
		{
			Swap(ahead->GetTrain()->TimeTable, behind->GetTrain()->TimeTable);
		}
		else if (timeTable)
		{
			behind->GetTrain()->NewTimeTable()->SetStops(timeTable->GetStops());
			behind->GetTrain()->TimeTable->SetCurrentStop(timeTable->GetCurrentStop());
		}
	}
}

AQPTrain* AQPRailroadSubsystem::CreateTrain(AQPRailroadVehicle* vehicle)
{
	check(vehicle);
	// The train of a damaged save may have destroyed itself already.
	check(!IsValid(vehicle->GetTrain()));
	return SpawnTrain(FindEnd(vehicle, true), FindEnd(vehicle, false));
}

AQPTrain* AQPRailroadSubsystem::SpawnTrain(AQPRailroadVehicle* firstVehicle, AQPRailroadVehicle* lastVehicle)
{
	AQPTrain* const newTrain = GetWorld()->SpawnActor<AQPTrain>(mTrainClass);
	check(newTrain);
	newTrain->Initialize(firstVehicle, lastVehicle);
	return newTrain;
}

void AQPRailroadSubsystem::RemoveTrain(AQPTrain* train)
{
	mTrains.Remove(train);
	train->Destroy();
}

void AQPRailroadSubsystem::CoupleTrains(AQPRailroadVehicle* parentVehicle, AQPRailroadVehicle* otherVehicle)
{
	using ECoupler = ERailroadVehicleCoupler;
	check(parentVehicle);
	check(otherVehicle);
	const auto findCoupler = [](const AQPRailroadVehicle* vehicle, const AQPRailroadVehicle* towards)
	{
		const FVector way = towards->GetActorLocation() - vehicle->GetActorLocation();
		return (way | vehicle->GetActorForwardVector()) > 0 ? ECoupler::RVC_FRONT : ECoupler::RVC_BACK;
	};
	const ECoupler parentCoupler = findCoupler(parentVehicle, otherVehicle);
	const ECoupler otherCoupler = findCoupler(otherVehicle, parentVehicle);
	if (parentVehicle->IsCoupledAt(parentCoupler) || otherVehicle->IsCoupledAt(otherCoupler))
	{
		UE_LOG(LogRailroad, Warning,
			TEXT("AQPRailroadSubsystem::CoupleTrains failed, one or both vehicles are already connected, parent is coupled to "
				 "'%s', other is coupled to '%s'"),
			*GetNameSafe(parentVehicle->GetCoupledVehicleAt(parentCoupler)),
			*GetNameSafe(otherVehicle->GetCoupledVehicleAt(otherCoupler)));
		return;
	}
	AQPTrain* const train = parentVehicle->GetTrain();
	AQPTrain* const otherTrain = otherVehicle->GetTrain();
	if (train == otherTrain)
	{
		UE_LOG(LogRailroad, Warning,
			TEXT("AQPRailroadSubsystem::CoupleTrains failed, cannot couple train to it's own tail, parent '%s', other '%s'"),
			*parentVehicle->GetName(), *otherVehicle->GetName());
		return;
	}

	const bool needsTurn =
		(parentCoupler == otherCoupler) == (parentVehicle->IsOrientationReversed() == otherVehicle->IsOrientationReversed());
	TArray<AQPRailroadVehicle*> others = {otherVehicle};
	if (otherTrain)
	{
		check(mTrains.Contains(otherTrain));
		UE_LOG(LogRailroad, Log, TEXT("AQPRailroadSubsystem::CoupleTrains, couple an existing train to parent '%s', other '%s'"),
			*parentVehicle->GetName(), *otherVehicle->GetName());
		others = TArray<AQPRailroadVehicle*>(otherTrain->GetConsist().Vehicles);
	}
	else
	{
		check(otherVehicle->GetCoupledVehicleAt(ECoupler::RVC_FRONT) == nullptr &&
			  otherVehicle->GetCoupledVehicleAt(ECoupler::RVC_BACK) == nullptr);
		UE_LOG(LogRailroad, Log, TEXT("AQPRailroadSubsystem::CoupleTrains, couple a new vehicle to parent '%s', other '%s'"),
			*parentVehicle->GetName(), *otherVehicle->GetName());
	}
	for (AQPRailroadVehicle* const vehicle : others)
	{
		vehicle->SetTrain(train);
		vehicle->SetOrientationReversed(vehicle->IsOrientationReversed() != needsTurn);
	}
	if (otherTrain)
	{
		if (!train->HasTimeTable() && otherTrain->HasTimeTable())
		{
			Swap(train->TimeTable, otherTrain->TimeTable);
		}
		RemoveTrain(otherTrain);
	}
	parentVehicle->CoupleVehicleAt(otherVehicle, parentCoupler);
	otherVehicle->CoupleVehicleAt(parentVehicle, otherCoupler);
	train->Initialize(FindEnd(parentVehicle, true), FindEnd(parentVehicle, false));
}

void AQPRailroadSubsystem::DecoupleTrains(
	AQPRailroadVehicle* firstVehicle, AQPRailroadVehicle* secondVehicle, EDecouplingPolicy policy)
{
	using ECoupler = ERailroadVehicleCoupler;
	if (!firstVehicle || !secondVehicle)
	{
		return;
	}
	AQPTrain* const train = firstVehicle->GetTrain();
	if (train != secondVehicle->GetTrain())
	{
		UE_LOG(LogRailroad, Warning, TEXT("AQPRailroadSubsystem::DecoupleTrains failed, '%s' and '%s' are different trains."),
			*GetNameSafe(train), *GetNameSafe(secondVehicle->GetTrain()));
		return;
	}
	const auto isCoupled = [](const AQPRailroadVehicle* vehicle, const AQPRailroadVehicle* other)
	{
		return vehicle->GetCoupledVehicleAt(ECoupler::RVC_FRONT) == other ||
			   vehicle->GetCoupledVehicleAt(ECoupler::RVC_BACK) == other;
	};
	if (!isCoupled(firstVehicle, secondVehicle))
	{
		UE_LOG(LogRailroad, Warning,
			TEXT("AQPRailroadSubsystem::DecoupleTrains failed, first vehicle '%s' is not coupled to second vehicle '%s'."),
			*firstVehicle->GetName(), *secondVehicle->GetName());
		return;
	}
	if (!isCoupled(secondVehicle, firstVehicle))
	{
		UE_LOG(LogRailroad, Warning,
			TEXT("AQPRailroadSubsystem::DecoupleTrains failed, second vehicle '%s' is not coupled to first vehicle '%s'."),
			*secondVehicle->GetName(), *firstVehicle->GetName());
		return;
	}
	const bool isVehicleOrderReversed = firstVehicle->GetVehicleBehind() != secondVehicle;
	checkf(
		!isVehicleOrderReversed, TEXT("The order of the first and seconds vehicle must appear in the same order in the train."));
	AQPRailroadVehicle* const oldFirst = train->GetFirstVehicle();
	AQPRailroadVehicle* const oldLast = train->GetLastVehicle();
	firstVehicle->DecoupleVehicleAt(firstVehicle->GetCouplerTowards(false));
	secondVehicle->DecoupleVehicleAt(secondVehicle->GetCouplerTowards(true));

	const float velocity = train->GetSimulationData().Velocity;
	AQPTrain* newTrain = nullptr;
	if (policy == EDecouplingPolicy::EDP_KeepSecond)
	{
		train->Initialize(secondVehicle, oldLast);
		newTrain = SpawnTrain(oldFirst, firstVehicle);
	}
	else
	{
		train->Initialize(oldFirst, firstVehicle);
		newTrain = SpawnTrain(secondVehicle, oldLast);
	}
	newTrain->mSimulationData.Velocity = velocity;
	mTrains.Add(newTrain);
}

void AQPRailroadSubsystem::SortTrains(TArray<AQPTrain*>& trains)
{
	trains.StableSort([](const AQPTrain& a, const AQPTrain& b)
		{ return a.GetTrainName().ToString().Compare(b.GetTrainName().ToString(), ESearchCase::IgnoreCase) < 0; });
}
