// The stations of the railway, and their names.

#include "Engine/World.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "VarnholtLog.h"

void AQPRailroadSubsystem::InitializeStationNames()
{
	const TCHAR* const names[] = {TEXT("First Light"), TEXT("Alder Reach"), TEXT("Amber Flats"), TEXT("Birch Landing"),
		TEXT("Bleak Fell"), TEXT("Bracken Gate"), TEXT("Brook End"), TEXT("Cairn Top"), TEXT("Cinder Bank"), TEXT("Clay Pits"),
		TEXT("Copper Bend"), TEXT("Crow Hollow"), TEXT("Dry Ford"), TEXT("Dusk Ridge"), TEXT("East Sluice"), TEXT("Elder Shore"),
		TEXT("Fern Halt"), TEXT("Flint Rise"), TEXT("Fog Bottom"), TEXT("Glass Lake"), TEXT("Granite Sound"), TEXT("Heron Weir"),
		TEXT("High Tarn"), TEXT("Iron Steps"), TEXT("Juniper Cut"), TEXT("Kiln Row"), TEXT("Lark Meadow"), TEXT("Long Shadow"),
		TEXT("Marl Quarry"), TEXT("Moss Crossing"), TEXT("North Spur"), TEXT("Otter Pool"), TEXT("Pebble Strand"),
		TEXT("Quiet Water"), TEXT("Red Gully"), TEXT("Rook Tower"), TEXT("Salt Marsh"), TEXT("Slate Yard"), TEXT("Thorn Hill"),
		TEXT("Windy Gap")};
	static_assert(UE_ARRAY_COUNT(names) == 40);
	for (const TCHAR* const name : names)
	{
		mStationNames.Add(name);
	}
}

bool AQPRailroadSubsystem::IsStationNameAvailable(const FString& name) const
{
	return !mTrainStationIdentifiers.ContainsByPredicate([&name](const AQPTrainStationIdentifier* identifier)
		{ return IsValid(identifier) && identifier->GetStationName().ToString().Equals(name, ESearchCase::IgnoreCase); });
}

FText AQPRailroadSubsystem::GenerateStationName() const
{
	constexpr int32 JubileeStation = 199;
	constexpr int32 LargestNumber = 999;
	const int32 count = mTrainStationIdentifiers.Num();
	const int32 numNames = mStationNames.Num();
	if (count == JubileeStation)
	{
		return FText::FromString(TEXT("Two Hundred and Counting"));
	}
	if (count == 0 && numNames > 0)
	{
		return FText::FromString(mStationNames[0]);
	}
	const int32 start = numNames > 0 ? FMath::RandRange(0, numNames - 1) : 0;
	for (int32 index = 0; index < numNames && count < numNames; ++index)
	{
		const FString& name = mStationNames[(start + index) % numNames];
		if (IsStationNameAvailable(name))
		{
			return FText::FromString(name);
		}
	}
	for (int32 number = count + 1; number <= LargestNumber; ++number)
	{
		const FString name = FString::Printf(TEXT("Station %i"), number);
		if (IsStationNameAvailable(name))
		{
			return FText::FromString(name);
		}
	}
	return FText::FromString(TEXT("Station"));
}

void AQPRailroadSubsystem::AddTrainStation(AQPBuildableRailroadStation* station)
{
	check(station);
	UE_LOG(LogRailroad, Log, TEXT("QPRailroadSubsystem::AddTrainStation, Station: '%s', Track: %i"), *station->GetName(),
		station->GetTrackGraphID());
	if (!IsValid(station->GetStationIdentifier()))
	{
		UE_LOG(LogRailroad, Log, TEXT("QPRailroadSubsystem::AddTrainStation, Creating identifier for station '%s'"),
			*station->GetName());
		const FTransform place(station->GetActorLocation());
		AQPTrainStationIdentifier* const identifier =
			GetWorld()->SpawnActorDeferred<AQPTrainStationIdentifier>(AQPTrainStationIdentifier::StaticClass(), place);
		identifier->SetStation(station);
		station->SetStationIdentifier(identifier);
		identifier->SetStationName(GenerateStationName());
		identifier->FinishSpawning(place);
		mTrainStationIdentifiers.Add(identifier);
	}
	station->GetStationIdentifier()->SetTrackGraphID(station->GetTrackGraphID());
}

void AQPRailroadSubsystem::RemoveTrainStation(AQPBuildableRailroadStation* station)
{
	check(station);
	UE_LOG(LogRailroad, Log, TEXT("QPRailroadSubsystem::RemoveTrainStation, Removed '%s'."), *station->GetName());
	if (AQPTrainStationIdentifier* const identifier = station->GetStationIdentifier())
	{
		mTrainStationIdentifiers.Remove(identifier);
		identifier->Destroy();
		station->SetStationIdentifier(nullptr);
	}
	PurgeInvalidStationsFromTimeTables();
}

void AQPRailroadSubsystem::PurgeInvalidStationsFromTimeTables()
{
	for (const AQPTrain* const train : mTrains)
	{
		if (AQPRailroadTimeTable* const timeTable = train ? train->GetTimeTable() : nullptr)
		{
			timeTable->PurgeInvalidStops();
		}
	}
}

void AQPRailroadSubsystem::GetAllTrainStations(TArray<AQPTrainStationIdentifier*>& out_stations) const
{
	out_stations = TArray<AQPTrainStationIdentifier*>(mTrainStationIdentifiers);
}

void AQPRailroadSubsystem::GetTrainStations(int32 trackID, TArray<AQPTrainStationIdentifier*>& out_stations) const
{
	for (AQPTrainStationIdentifier* const station : mTrainStationIdentifiers)
	{
		if (trackID != INDEX_NONE && IsValid(station) && station->GetTrackGraphID() == trackID)
		{
			out_stations.Add(station);
		}
	}
}
