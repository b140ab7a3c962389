// Repairs railway data that a save has lost, before anything uses it.

#include "Engine/World.h"
#include "EngineUtils.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Saving/SaveCustomVersion.h"
#include "VarnholtLog.h"

/** The last entries fill the gaps. */
template <typename T>
static void RemoveNulls(TArray<TObjectPtr<T>>& objects, const TCHAR* name)
{
	int32 numLost = 0;
	for (int32 index = objects.Num() - 1; index >= 0; --index)
	{
		if (!objects[index])
		{
			objects.RemoveAtSwap(index);
			++numLost;
		}
	}
	WarnOfLoadedNulls(numLost, name);
}

/**
 * Decouples vehicles that are coupled in one direction only, and opens rings of vehicles. Otherwise, the search for the end of a train might
 * never end. Called after ConnectLoadedTrains(), which has coupled all vehicles of a train in both directions.
 */
static void RepairCouplings(UWorld* world)
{
	for (AQPRailroadVehicle* const vehicle : TActorRange<AQPRailroadVehicle>(world))
	{
		for (const bool isAhead : {true, false})
		{
			const ERailroadVehicleCoupler coupler = vehicle->GetCouplerTowards(isAhead);
			const AQPRailroadVehicle* const other = vehicle->GetCoupledVehicleAt(coupler);
			if (other && other->GetCoupledVehicleAt(other->GetCouplerTowards(!isAhead)) != vehicle)
			{
				vehicle->DecoupleVehicleAt(coupler);
			}
		}
	}
	for (AQPRailroadVehicle* const vehicle : TActorRange<AQPRailroadVehicle>(world))
	{
		AQPRailroadVehicle* last = vehicle->GetVehicleBehind();
		while (last && last != vehicle && last->GetVehicleBehind() != vehicle)
		{
			last = last->GetVehicleBehind();
		}
		if (last)
		{
			vehicle->DecoupleVehicleAt(vehicle->GetCouplerTowards(true));
			last->DecoupleVehicleAt(last->GetCouplerTowards(false));
		}
	}
}

void AQPRailroadSubsystem::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	ConnectLoadedStations();
	ConnectLoadedTrains();
	RepairCouplings(GetWorld());
	if (saveVersion < FSaveCustomVersion::ConfiguredTrainClass)
	{
		MigrateTrains();
	}
	PurgeInvalidStationsFromTimeTables();
}

void AQPRailroadSubsystem::ConnectLoadedStations()
{
	TSet<const AQPBuildableRailroadStation*> met;
	for (TObjectPtr<AQPTrainStationIdentifier>& identifier : mTrainStationIdentifiers)
	{
		AQPBuildableRailroadStation* const station = identifier ? identifier->GetStation() : nullptr;
		if (identifier && (!station || met.Contains(station)))
		{
			UE_LOG(LogSave, Warning, TEXT("%s"),
				station ? TEXT("PostLoadGame, found duplicate station identifier, destroying.")
						: TEXT("PostLoadGame, found station identifier with a nulled station, destroying."));
			identifier->Destroy();
			identifier = nullptr;
		}
		else if (identifier)
		{
			UE_LOG(LogSave, Log, TEXT("PostLoadGame, station '%s' maps to identifier '%s' with name '%s'."), *station->GetName(),
				*identifier->GetName(), *identifier->GetStationName().ToString());
			met.Add(station);
			station->SetStationIdentifier(identifier);
		}
	}
	RemoveNulls(mTrainStationIdentifiers, TEXT("mTrainStationIdentifiers"));
}

void AQPRailroadSubsystem::ConnectLoadedTrains()
{
	TSet<const AQPRailroadVehicle*> met;
	for (TObjectPtr<AQPTrain>& train : mTrains)
	{
		AQPRailroadVehicle* const first = train ? train->FirstVehicle : nullptr;
		if (train && (!first || met.Contains(first)))
		{
			UE_LOG(LogSave, Warning, TEXT("%s"),
				first ? TEXT("PostLoadGame, found duplicate train, destroying.")
					  : TEXT("PostLoadGame, found train with nulled vehicles, destroying."));
			train->Destroy();
			train = nullptr;
			continue;
		}
		if (!train)
		{
			continue;
		}
		UE_LOG(LogSave, Log, TEXT("PostLoadGame, first vehicle '%s' maps to train '%s' with name '%s'."), *first->GetName(),
			*train->GetName(), *train->mTrainName.ToString());
		AQPRailroadVehicle* last = nullptr;
		for (AQPRailroadVehicle* vehicle = first; vehicle; vehicle = vehicle->GetVehicleBehind())
		{
			if (met.Contains(vehicle))
			{
				UE_LOG(LogSave, Warning,
					TEXT("PostLoadGame, '%s' is coupled to '%s', which has its place already. They are parted."),
					*last->GetName(), *vehicle->GetName());
				const ERailroadVehicleCoupler ahead = vehicle->GetCouplerTowards(true);
				if (vehicle->GetCoupledVehicleAt(ahead) == last)
				{
					vehicle->DecoupleVehicleAt(ahead);
				}
				last->DecoupleVehicleAt(last->GetCouplerTowards(false));
				break;
			}
			UE_LOG(LogSave, Log, TEXT("PostLoadGame, vehicle '%s' maps to same train."), *vehicle->GetName());
			met.Add(vehicle);
			vehicle->SetTrain(train);
			if (last)
			{
				// Changes nothing, unless a damaged save has coupled the vehicles in one direction only.
				vehicle->CoupleVehicleAt(last, vehicle->GetCouplerTowards(true));
			}
			last = vehicle;
		}
		// `last` is the vehicle at the end of the train. The save may contain another one as LastVehicle.
		train->LastVehicle = last;
	}
	RemoveNulls(mTrains, TEXT("mTrains"));
}

void AQPRailroadSubsystem::MigrateTrains()
{
	for (AQPTrain* const oldTrain : TArray(mTrains))
	{
		UE_LOG(LogSave, Log, TEXT("PostLoadGame, migrating train '%s' to new blueprint class '%s'."), *oldTrain->GetName(),
			*GetNameSafe(mTrainClass));
		AQPTrain* const newTrain = GetWorld()->SpawnActor<AQPTrain>(mTrainClass);
		check(newTrain);
		newTrain->mSimulationData.Velocity = oldTrain->mSimulationData.Velocity;
		newTrain->FirstVehicle = Exchange(oldTrain->FirstVehicle, nullptr);
		newTrain->LastVehicle = Exchange(oldTrain->LastVehicle, nullptr);
		newTrain->mTrainName = oldTrain->mTrainName;
		newTrain->mIsSelfDrivingEnabled = oldTrain->mIsSelfDrivingEnabled;
		newTrain->TimeTable = Exchange(oldTrain->TimeTable, nullptr);
		for (AQPRailroadVehicle* vehicle = newTrain->FirstVehicle; vehicle; vehicle = vehicle->GetVehicleBehind())
		{
			vehicle->SetTrain(newTrain);
		}
		RemoveTrain(oldTrain);
		mTrains.Add(newTrain);
	}
}
