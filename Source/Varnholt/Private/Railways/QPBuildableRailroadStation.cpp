#include "Railways/QPBuildableRailroadStation.h"

#include "Engine/Texture2D.h"
#include "Engine/World.h"
#include "Machines/QPProductionStatus.h"
#include "Materials/MaterialInterface.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPRailwayDismantleDisqualifiers.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "VarnholtLog.h"

void AQPBuildableRailroadStation::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableRailroadStation, mStationIdentifier);
}

void AQPBuildableRailroadStation::BeginPlay()
{
	Super::BeginPlay();
	AQPRailroadSubsystem* const railways = HasAuthority() ? AQPRailroadSubsystem::Get(GetWorld()) : nullptr;
	if (!railways)
	{
		return;
	}
	railways->AddTrainStation(this);
	// Only now does a locomotive of a save know its train.
	AQPTrain* const train = IsValid(mDockingLocomotive.Get()) ? mDockingLocomotive->GetTrain() : nullptr;
	if (train && !mDockedPlatformList.IsEmpty())
	{
		train->OnDocked(this);
	}
	else if (mDockingLocomotive)
	{
		FinishDockingSequence();
	}
}

void AQPBuildableRailroadStation::Destroyed()
{
	AQPRailroadSubsystem* const railways =
		HasAuthority() && !GetWorld()->bIsTearingDown ? AQPRailroadSubsystem::Get(GetWorld()) : nullptr;
	if (railways)
	{
		railways->RemoveTrainStation(this);
	}
	Super::Destroyed();
}

void AQPBuildableRailroadStation::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	const int32 numLost = mDockedPlatformList.RemoveAll([](const AQPBuildableTrainPlatform* platform) { return !platform; });
	UE_CLOG(numLost > 0, LogSave, Warning, TEXT("Warning, found %i nullpointers in mDockedPlatformList during load"), numLost);
	if (mDockingLocomotive)
	{
		// It leads the others, and has no vehicle of its own.
		AQPBuildableFactory::PostLoadGame_Implementation(saveVersion, gameVersion);
	}
	else
	{
		Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	}
}

void AQPBuildableRailroadStation::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (HasAuthority() && mDockingLocomotive)
	{
		mCurrentDockForDuration += dt;
	}
}

void AQPBuildableRailroadStation::SetupRailroadTrack()
{
	Super::SetupRailroadTrack();
	if (mRailroadTrack)
	{
		mRailroadTrack->GetConnection(1)->SetStation(this);
	}
}

UQPTrainPlatformConnection* AQPBuildableRailroadStation::GetStationOutputConnection() const
{
	UQPTrainPlatformConnection* outputConnection = nullptr;
	for (UQPTrainPlatformConnection* const connection : mPlatformConnections)
	{
		if (connection->GetConnectionType() == ETrainPlatformConnectionType::ETPC_Out)
		{
			outputConnection = connection;
		}
	}
	check(outputConnection);
	return outputConnection;
}

EProductionStatus AQPBuildableRailroadStation::GetProductionIndicatorStatus() const
{
	return HasPower() ? EProductionStatus::IS_PRODUCING : EProductionStatus::IS_ERROR;
}

// A train that docks.

bool AQPBuildableRailroadStation::CanDock(AQPLocomotive* locomotive) const
{
	return !IsValid(mDockingLocomotive.Get());
}

bool AQPBuildableRailroadStation::StartDocking(AQPLocomotive* locomotive, float offset)
{
	check(locomotive);
	mCurrentDockForDuration = 0;
	if (!DockVehiclesToPlatforms(locomotive))
	{
		UE_LOG(LogRailroad, Log, TEXT("%s::StartDocking, Skip docking to locomotive '%s'"), *GetName(), *locomotive->GetName());
		return false;
	}
	mDockedVehicleOffset = offset;
	mDockingLocomotive = locomotive;
	mDockWasCancelled = false;
	locomotive->GetTrain()->GetDockingRuleSetForCurrentStop(mCurrentDockedWithRuleSet);
	locomotive->GetTrain()->OnDocked(this);
	UE_LOG(LogRailroad, Log, TEXT("%s::StartDocking, Docking to locomotive '%s'"), *GetName(), *locomotive->GetName());
	return true;
}

bool AQPBuildableRailroadStation::DockVehiclesToPlatforms(AQPLocomotive* locomotive)
{
	mDockedPlatformList.Empty();
	const bool isReversed = locomotive->IsOrientationReversed();
	const auto getNext = [isReversed](const AQPRailroadVehicle* vehicle)
	{ return isReversed ? vehicle->GetVehicleAhead() : vehicle->GetVehicleBehind(); };
	TArray<AQPRailroadVehicle*> vehicles;
	for (AQPRailroadVehicle* vehicle = getNext(locomotive); vehicle; vehicle = getNext(vehicle))
	{
		if (!IsValid(vehicle))
		{
			UE_LOG(LogRailroad, Warning, TEXT("%s::DockVehiclesToPlatforms, %siterating over an invalid vehicle in the train."),
				*GetName(), isReversed ? TEXT("--") : TEXT("++"));
			break;
		}
		vehicles.Add(vehicle);
	}
	const uint8 direction = GetStationOutputConnection()->GetComponentDirection();
	AQPBuildableTrainPlatform* platform = this;
	while (mDockedPlatformList.Num() < vehicles.Num())
	{
		platform = platform->GetConnectedPlatformInDirectionOf(direction);
		if (!platform || mDockedPlatformList.Contains(platform))
		{
			break;
		}
		mDockedPlatformList.Add(platform);
	}
	for (int32 index = 0; index < mDockedPlatformList.Num(); ++index)
	{
		mDockedPlatformList[index]->NotifyTrainDocked(vehicles[index], this);
	}
	UE_LOG(LogRailroad, Log, TEXT("%s::DockVehiclesToPlatforms, considered vehicles: %i, docked platforms: %i."), *GetName(),
		vehicles.Num(), mDockedPlatformList.Num());
	return !mDockedPlatformList.IsEmpty();
}

void AQPBuildableRailroadStation::NotifyPlatformDockingComplete(AQPBuildableTrainPlatform* platform)
{
	if (!mDockingLocomotive)
	{
		UE_LOG(LogRailroad, Warning,
			TEXT("%s::NotifyPlatformDockingComplete, Docking completed notify called from '%s' while no dock was in progress."),
			*GetName(), *GetNameSafe(platform));
		return;
	}
	if (mDockedPlatformList.Remove(platform) == 0)
	{
		UE_LOG(LogRailroad, Warning,
			TEXT("%s::NotifyPlatformDockingComplete, Attempted to undock a platform '%s' that is not in the docked list."),
			*GetName(), *GetNameSafe(platform));
	}
	if (mDockedPlatformList.IsEmpty())
	{
		FinishDockingSequence();
	}
}

void AQPBuildableRailroadStation::FinishDockingSequence()
{
	mDockWasCancelled = false;
	mDockedPlatformList.Empty();
	if (AQPLocomotive* const locomotive = Exchange(mDockingLocomotive, nullptr))
	{
		if (IsValid(locomotive) && locomotive->GetTrain())
		{
			locomotive->GetTrain()->OnDockingComplete();
		}
	}
	else
	{
		// It served as a platform of another one.
		Super::FinishDockingSequence();
	}
	UE_LOG(LogRailroad, Log, TEXT("%s::FinishDockingSequence, Station docking status is ... COMPLETE."), *GetName());
}

void AQPBuildableRailroadStation::CancelDockingSequence()
{
	Super::CancelDockingSequence();
	if (!mDockingLocomotive)
	{
		UE_LOG(LogRailroad, Warning, TEXT("Notify Cancel In Station Failed! No docked railroad vehicle"));
		return;
	}
	UE_LOG(LogRailroad, Log, TEXT("Notify Cancel In Station"));
	for (AQPBuildableTrainPlatform* const platform : TArray(mDockedPlatformList))
	{
		platform->CancelDockingSequence();
	}
}

// Taking it down.

bool AQPBuildableRailroadStation::CanDismantle_Implementation() const
{
	return Super::CanDismantle_Implementation() && !mDockingLocomotive;
}

void AQPBuildableRailroadStation::GetDismantleDisqualifiers_Implementation(
	TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers, const TArray<AActor*>& allSelectedActors) const
{
	Super::GetDismantleDisqualifiers_Implementation(out_dismantleDisqualifiers, allSelectedActors);
	if (mDockingLocomotive)
	{
		out_dismantleDisqualifiers.AddUnique(UQPDDRailroadStationDocking::StaticClass());
	}
}
