#include "Railways/QPBuildableRailroadStation.h"

#include "Holograms/Logistics/QPTrainStationHologram.h"
#include "Machines/QPProductionStatus.h"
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

AQPBuildableRailroadStation::AQPBuildableRailroadStation()
{
	mHologramClass = AQPTrainStationHologram::StaticClass();
}

void AQPBuildableRailroadStation::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableRailroadStation, mStationIdentifier);
}

// Lifecycle

void AQPBuildableRailroadStation::BeginPlay()
{
	Super::BeginPlay();
	AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld());
	if (HasAuthority() && railways)
	{
		railways->AddTrainStation(this);
		// A train may still be docked after loading. Keeps only the platforms that serve a vehicle.
		mDockedPlatformList.RemoveAll([](const AQPBuildableTrainPlatform* platform)
			{ return !platform || platform->GetDockingStatus() == ETrainPlatformDockingStatus::ETPDS_None; });
		AQPTrain* const train = mDockingLocomotive ? mDockingLocomotive->GetTrain() : nullptr;
		if (train && !mDockedPlatformList.IsEmpty())
		{
			train->OnDocked(this);
		}
		else if (mDockingLocomotive)
		{
			FinishDockingSequence();
		}
	}
	OnNameChanged();
}

void AQPBuildableRailroadStation::Destroyed()
{
	AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld());
	if (HasAuthority() && railways)
	{
		railways->RemoveTrainStation(this);
	}
	Super::Destroyed();
}

void AQPBuildableRailroadStation::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	WarnOfLoadedNulls(mDockedPlatformList.RemoveAll([](const auto& platform) { return !platform; }), TEXT("mDockedPlatformList"));
	if (mDockingLocomotive)
	{
		// Skips the function of AQPBuildableTrainPlatform, which would finish the docking and release the train.
		AQPBuildableFactory::PostLoadGame_Implementation(saveVersion, gameVersion);
	}
	else
	{
		Super::PostLoadGame_Implementation(saveVersion, gameVersion);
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

void AQPBuildableRailroadStation::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (HasAuthority() && mDockingLocomotive)
	{
		mCurrentDockForDuration += dt;
	}
}

EProductionStatus AQPBuildableRailroadStation::GetProductionIndicatorStatus() const
{
	return HasPower() ? EProductionStatus::IS_PRODUCING : EProductionStatus::IS_ERROR;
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

// Docking

TArray<AQPRailroadVehicle*> AQPBuildableRailroadStation::FindVehiclesBehind(const AQPLocomotive* locomotive) const
{
	TArray<AQPRailroadVehicle*> vehicles;
	const bool isReversed = locomotive->IsOrientationReversed();
	const AQPRailroadVehicle* last = locomotive;
	while (true)
	{
		const bool looksLikeIt = last->IsOrientationReversed() == isReversed;
		AQPRailroadVehicle* const next =
			last->GetCoupledVehicleAt(looksLikeIt ? ERailroadVehicleCoupler::RVC_BACK : ERailroadVehicleCoupler::RVC_FRONT);
		if (!next || next == locomotive || vehicles.Contains(next))
		{
			return vehicles;
		}
		if (!IsValid(next))
		{
			UE_LOG(LogRailroad, Warning, TEXT("%s"),
				*FString::Printf(isReversed
									 ? TEXT("%s::DockVehiclesToPlatforms, --iterating over an invalid vehicle in the train.")
									 : TEXT("%s::DockVehiclesToPlatforms, ++iterating over an invalid vehicle in the train."),
					*GetName()));
			return vehicles;
		}
		vehicles.Add(next);
		last = next;
	}
}

bool AQPBuildableRailroadStation::DockVehiclesToPlatforms(const AQPLocomotive* locomotive)
{
	const TArray<AQPRailroadVehicle*> vehicles = FindVehiclesBehind(locomotive);
	const uint8 direction = GetStationOutputConnection()->GetComponentDirection();
	mDockedPlatformList.Reset();
	AQPBuildableTrainPlatform* last = this;
	while (mDockedPlatformList.Num() < vehicles.Num())
	{
		last = last->GetConnectedPlatformInDirectionOf(direction);
		if (!last || mDockedPlatformList.Contains(last))
		{
			break;
		}
		mDockedPlatformList.Add(last);
	}
	for (int32 index = 0; index < mDockedPlatformList.Num(); ++index)
	{
		mDockedPlatformList[index]->NotifyTrainDocked(vehicles[index], this);
	}
	UE_LOG(LogRailroad, Log, TEXT("%s::DockVehiclesToPlatforms, considered vehicles: %i, docked platforms: %i."), *GetName(),
		vehicles.Num(), mDockedPlatformList.Num());
	return !mDockedPlatformList.IsEmpty();
}

bool AQPBuildableRailroadStation::StartDocking(AQPLocomotive* locomotive, float offset)
{
	check(locomotive);
	mCurrentDockForDuration = 0;
	AQPTrain* const train = locomotive->GetTrain();
	if (!train || !DockVehiclesToPlatforms(locomotive))
	{
		UE_LOG(LogRailroad, Log, TEXT("%s::StartDocking, Skip docking to locomotive '%s'"), *GetName(), *locomotive->GetName());
		return false;
	}
	mDockedVehicleOffset = offset;
	mDockingLocomotive = locomotive;
	mDockWasCancelled = false;
	mCurrentDockedWithRuleSet = FTrainDockingRuleSet();
	train->GetDockingRuleSetForCurrentStop(mCurrentDockedWithRuleSet);
	train->OnDocked(this);
	UE_LOG(LogRailroad, Log, TEXT("%s::StartDocking, Docking to locomotive '%s'"), *GetName(), *locomotive->GetName());
	return true;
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
	const bool wasDocked = mDockedPlatformList.Remove(platform) > 0;
	UE_CLOG(!wasDocked, LogRailroad, Warning,
		TEXT("%s::NotifyPlatformDockingComplete, Attempted to undock a platform '%s' that is not in the docked list."),
		*GetName(), *GetNameSafe(platform));
	if (mDockedPlatformList.IsEmpty())
	{
		FinishDockingSequence();
	}
}

void AQPBuildableRailroadStation::FinishDockingSequence()
{
	if (AQPLocomotive* const locomotive = Exchange(mDockingLocomotive, nullptr))
	{
		mDockWasCancelled = false;
		if (AQPTrain* const train = locomotive->GetTrain())
		{
			train->OnDockingComplete();
		}
	}
	else
	{
		// A station can also serve as a platform of another station. It then has no docking locomotive.
		Super::FinishDockingSequence();
	}
	mDockedPlatformList.Reset();
	UE_LOG(LogRailroad, Log, TEXT("%s::FinishDockingSequence, Station docking status is ... COMPLETE."), *GetName());
}

void AQPBuildableRailroadStation::CancelDockingSequence()
{
	if (!mDockingLocomotive)
	{
		UE_LOG(LogRailroad, Warning, TEXT("Notify Cancel In Station Failed! No docked railroad vehicle"));
		return;
	}
	UE_LOG(LogRailroad, Log, TEXT("Notify Cancel In Station"));
	Super::CancelDockingSequence();
	for (AQPBuildableTrainPlatform* const platform : mDockedPlatformList)
	{
		platform->CancelDockingSequence();
	}
}

void AQPBuildableRailroadStation::NotifyVehicleRemoved(const AQPRailroadVehicle* vehicle)
{
	if (vehicle == mDockingLocomotive)
	{
		CancelDockingSequence();
		FinishDockingSequence();
	}
}

bool AQPBuildableRailroadStation::CanDismantle_Implementation() const
{
	return !mDockingLocomotive && Super::CanDismantle_Implementation();
}

void AQPBuildableRailroadStation::GetDismantleDisqualifiers_Implementation(
	TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers, const TArray<AActor*>& allSelectedActors) const
{
	if (mDockingLocomotive)
	{
		out_dismantleDisqualifiers.AddUnique(UQPDDRailroadStationDocking::StaticClass());
	}
}
