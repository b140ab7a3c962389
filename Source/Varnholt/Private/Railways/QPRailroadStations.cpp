// Station names, and power of the platforms behind stations

#include "Engine/World.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "VarnholtLog.h"

void AQPRailroadSubsystem::AddTrainStation(AQPBuildableRailroadStation* station)
{
	check(station);
	UE_LOG(LogRailroad, Log, TEXT("QPRailroadSubsystem::AddTrainStation, Station: '%s', Track: %i"), *station->GetName(),
		station->GetTrackGraphID());
	AQPTrainStationIdentifier* identifier = station->GetStationIdentifier();
	if (!IsValid(identifier))
	{
		UE_LOG(LogRailroad, Log, TEXT("QPRailroadSubsystem::AddTrainStation, Creating identifier for station '%s'"),
			*station->GetName());
		const FTransform place(station->GetActorLocation());
		identifier = GetWorld()->SpawnActorDeferred<AQPTrainStationIdentifier>(AQPTrainStationIdentifier::StaticClass(), place);
		identifier->SetStation(station);
		station->SetStationIdentifier(identifier);
		identifier->SetStationName(GenerateStationName());
		identifier->FinishSpawning(place);
		mTrainStationIdentifiers.Add(identifier);
	}
	identifier->SetTrackGraphID(station->GetTrackGraphID());
}

void AQPRailroadSubsystem::UpdateTrainStation(AQPBuildableRailroadStation* station)
{
	AQPTrainStationIdentifier* const identifier = station->GetStationIdentifier();
	if (!IsValid(identifier))
	{
		return;
	}
	const int32 graphID = station->GetTrackGraphID();
	UE_LOG(LogRailroad, Log, TEXT("QPRailroadSubsystem::UpdateTrainStation, Name: '%s', Track: %i to %i"),
		*identifier->GetStationName().ToString(), identifier->GetTrackGraphID(), graphID);
	identifier->SetTrackGraphID(graphID);
	UQPPowerConnectionComponent* const thirdRail = GetThirdRailForTrackGraph(graphID);
	UQPPowerConnectionComponent* const connection = station->FindComponentByClass<UQPPowerConnectionComponent>();
	if (thirdRail && connection)
	{
		JoinThirdRail(connection, thirdRail);
		RefreshPlatformPowerConnectionsFromStation(station, thirdRail);
	}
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

void AQPRailroadSubsystem::InitializeStationNames()
{
	// The first station that players build gets the first name.
	for (const TCHAR* const name :
		{TEXT("First Halt"), TEXT("Alder Ford"), TEXT("Amber Quay"), TEXT("Ash Hollow"), TEXT("Barley End"),
			TEXT("Birch Landing"), TEXT("Brook Gate"), TEXT("Cedar Bank"), TEXT("Chalk Corner"), TEXT("Clover Field"),
			TEXT("Copper Steps"), TEXT("Crane Hill"), TEXT("Dew Valley"), TEXT("Drift Bay"), TEXT("Elm Terrace"),
			TEXT("Ember Yard"), TEXT("Fern Ridge"), TEXT("Finch Lane"), TEXT("Flint Edge"), TEXT("Gravel Pit"),
			TEXT("Hazel Grove"), TEXT("Heron Lake"), TEXT("Honey Dale"), TEXT("Iron Shelf"), TEXT("Juniper Rise"),
			TEXT("Kettle Pond"), TEXT("Lantern Row"), TEXT("Lark Meadow"), TEXT("Maple Bend"), TEXT("Moss Bridge"),
			TEXT("Nettle Bottom"), TEXT("Otter Creek"), TEXT("Pebble Shore"), TEXT("Pine Notch"), TEXT("Quiet Siding"),
			TEXT("Reed Marsh"), TEXT("Slate Wall"), TEXT("Thistle Top"), TEXT("Willow Turn"), TEXT("Wren Passage")})
	{
		mStationNames.Emplace(name);
	}
}

bool AQPRailroadSubsystem::IsStationNameAvailable(const FString& name) const
{
	return !mTrainStationIdentifiers.ContainsByPredicate([&name](const AQPTrainStationIdentifier* identifier)
		{ return identifier && identifier->GetStationName().ToString().Equals(name, ESearchCase::IgnoreCase); });
}

FText AQPRailroadSubsystem::GenerateStationName() const
{
	constexpr int32 NumBeforeSpecial = 199;
	constexpr int32 HighestNumber = 999;
	const int32 numStations = mTrainStationIdentifiers.Num();
	const int32 numNames = mStationNames.Num();
	if (numStations == 0 && numNames > 0)
	{
		return FText::FromString(mStationNames[0]);
	}
	if (numStations == NumBeforeSpecial)
	{
		return FText::FromString(TEXT("Two Hundred Bells"));
	}
	const int32 start = FMath::Min(FMath::TruncToInt(FMath::FRand() * float(numNames)), numNames - 1);
	for (int32 index = 0; numStations < numNames && index < numNames; ++index)
	{
		const FString& name = mStationNames[(start + index) % numNames];
		if (IsStationNameAvailable(name))
		{
			return FText::FromString(name);
		}
	}
	for (int32 number = numStations + 1; number <= HighestNumber; ++number)
	{
		const FString name = FString::Printf(TEXT("Station %i"), number);
		if (IsStationNameAvailable(name))
		{
			return FText::FromString(name);
		}
	}
	return FText::FromString(TEXT("Station"));
}

// Power supply. Platforms get power from the third rail, as stations do.

void AQPRailroadSubsystem::JoinThirdRail(UQPCircuitConnectionComponent* connection, UQPCircuitConnectionComponent* thirdRail)
{
	if (thirdRail && connection->GetNumHiddenConnections() == 1 && connection->HasHiddenConnection(thirdRail))
	{
		return;
	}
	connection->ClearHiddenConnections();
	if (thirdRail)
	{
		connection->AddHiddenConnection(thirdRail);
	}
}

void AQPRailroadSubsystem::RefreshPlatformPowerConnectionsFromStation(
	AQPBuildableRailroadStation* station, UQPCircuitConnectionComponent* connection)
{
	check(station);
	const uint8 direction = station->GetStationOutputConnection()->GetComponentDirection();
	TArray<const AQPBuildableTrainPlatform*> row;
	AQPBuildableTrainPlatform* platform = station->GetConnectedPlatformInDirectionOf(direction);
	while (platform && !platform->IsA<AQPBuildableRailroadStation>() && !row.Contains(platform))
	{
		row.Add(platform);
		if (UQPPowerConnectionComponent* const power = platform->FindComponentByClass<UQPPowerConnectionComponent>())
		{
			JoinThirdRail(power, connection);
		}
		platform = platform->GetConnectedPlatformInDirectionOf(direction);
	}
}

void AQPRailroadSubsystem::UpdateCargoPlatformPowerConnection(int32 graphID, AQPBuildableTrainPlatformCargo* platform)
{
	UQPPowerConnectionComponent* const thirdRail = GetThirdRailForTrackGraph(graphID);
	UQPPowerConnectionComponent* const power = platform->FindComponentByClass<UQPPowerConnectionComponent>();
	if (thirdRail && power)
	{
		JoinThirdRail(power, thirdRail);
	}
}
