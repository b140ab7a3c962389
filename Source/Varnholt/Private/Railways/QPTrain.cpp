#include "Railways/QPTrain.h"

#include "Components/SceneComponent.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPTrainRepresentation.h"
#include "Materials/MaterialInstance.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPTrainReplicationActor.h"
#include "Railways/QPTrainScheduler.h"
#include "Railways/QPTrainSoundComponent.h"
#include "VarnholtLog.h"

AQPTrain::AQPTrain()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickInterval = 0.2f;
	bReplicates = true;
	bAlwaysRelevant = true;
	// Two updates per second are enough for map markers. AQPTrainReplicationActor replicates the position of trains near players.
	NetUpdateFrequency = 2;
	SetReplicateMovement(true);
	SetRootComponent(CreateDefaultSubobject<USceneComponent>(TEXT("Root")));
	mTrainName = FText::FromString(TEXT("Train"));
}

void AQPTrain::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTrain, mTrainName);
	DOREPLIFETIME(AQPTrain, mClientTrainData);
	DOREPLIFETIME(AQPTrain, mTrackGraphID);
	DOREPLIFETIME(AQPTrain, mMultipleUnitMaster);
	DOREPLIFETIME(AQPTrain, mIsSelfDrivingEnabled);
	DOREPLIFETIME(AQPTrain, mSelfDrivingError);
	DOREPLIFETIME(AQPTrain, TimeTable);
	DOREPLIFETIME(AQPTrain, mTrainStatus);
	DOREPLIFETIME(AQPTrain, mDockingState);
	DOREPLIFETIME(AQPTrain, mIsDerailed);
	DOREPLIFETIME(AQPTrain, mDockedAtStation);
	DOREPLIFETIME(AQPTrain, mTrainReplicationActor);
}

void AQPTrain::BeginPlay()
{
	Super::BeginPlay();
	if (mSoundComponentClass)
	{
		mSoundComponent = NewObject<UQPTrainSoundComponent>(this, mSoundComponentClass, TEXT("TrainSoundComponent"));
		mSoundComponent->SetupAttachment(RootComponent);
	}
	UQPBlueprintFunctionLibrary::AddTrainToSignificanceManager(this, this);
	if (!HasAuthority())
	{
		return;
	}
	AddAsRepresentation();
	UpdateTrainStatus();
	if (const AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld()))
	{
		AQPTrainScheduler* const trainScheduler = railways->GetTrainScheduler();
		check(trainScheduler);
		trainScheduler->AddTrain(this);
	}
}

void AQPTrain::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveTrainFromSignificanceManager(this, this);
	if (HasAuthority())
	{
		RemoveAsRepresentation();
		const AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld());
		if (railways && IsValid(railways->GetTrainScheduler()))
		{
			railways->GetTrainScheduler()->RemoveTrain(this);
		}
		if (AQPTrainReplicationActor* const actor = Exchange(mTrainReplicationActor, nullptr))
		{
			actor->Destroy();
		}
	}
	Super::EndPlay(reason);
}

void AQPTrain::Destroyed()
{
	if (AQPRailroadTimeTable* const timeTable = HasAuthority() ? Exchange(TimeTable, nullptr).Get() : nullptr)
	{
		timeTable->Destroy();
	}
	Super::Destroyed();
}

static uint32 PackByte(float share, int32 place)
{
	return uint32(FMath::RoundToInt(FMath::Clamp(share, 0.f, 1.f) * 255)) << (8 * place);
}

/** Returns the force as a share of the maximum, or 0 if the maximum is 0. */
static float GetShare(float force, float most)
{
	return most > 0 ? force / most : 0.f;
}

constexpr float FastestTold = 4000.f;

void AQPTrain::Tick(float dt)
{
	Super::Tick(dt);
	mSignificanceLocation = mSimulationData.BoundsCenter;
	mSignificanceRadius = mSimulationData.BoundsRadius;
	if (mIsDerailed)
	{
		ShowDerailHolograms();
	}
	if (!HasAuthority())
	{
		return;
	}
	SetActorLocation(mSignificanceLocation);
	if (mTrainReplicationActor)
	{
		mTrainReplicationActor->SetActorLocation(mSignificanceLocation);
	}
	mClientTrainData.PackedData =
		PackByte(FMath::Abs(mSimulationData.Velocity) / FastestTold, 0) |
		PackByte(GetShare(FMath::Abs(mSimulationData.TractiveForce), mConsistData.MaxTractiveEffort), 1) |
		PackByte(GetShare(mSimulationData.AirBrakingForce, mConsistData.MaxAirBrakingEffort), 2) |
		PackByte(GetShare(mSimulationData.DynamicBrakingForce, mConsistData.MaxDynamicBrakingEffort), 3);
}

void AQPTrain::ShowDerailHolograms()
{
	constexpr double OutOfTheWay = 5000;
	const auto isStillThere = [](const AQPRailroadVehicle* vehicle)
	{
		FVector place;
		FVector direction;
		vehicle->GetTrackPosition().GetWorldLocationAndDirection(place, direction);
		return !vehicle->IsDerailed() || FVector::DistSquared(vehicle->GetActorLocation(), place) < FMath::Square(OutOfTheWay);
	};
	if (!mSimulationData.SimulatedVehicles.ContainsByPredicate(isStillThere))
	{
		for (AQPRailroadVehicle* const vehicle : mSimulationData.SimulatedVehicles)
		{
			vehicle->ShowDerailHologram();
		}
	}
}

void AQPTrain::GetTelemetry(float& out_speed, float& out_traction, float& out_airBraking, float& out_dynamicBraking) const
{
	const auto unpack = [this](int32 place) { return float((mClientTrainData.PackedData >> (8 * place)) & 0xFF) / 255; };
	out_speed = unpack(0) * FastestTold;
	out_traction = unpack(1);
	out_airBraking = unpack(2);
	out_dynamicBraking = unpack(3);
}

// Vehicles

void AQPTrain::Initialize(AQPRailroadVehicle* firstVehicle, AQPRailroadVehicle* lastVehicle)
{
	check(firstVehicle);
	check(lastVehicle);
	mTrackGraphID = firstVehicle->GetTrackGraphID();
	FirstVehicle = firstVehicle;
	LastVehicle = lastVehicle;
	for (AQPRailroadVehicle* vehicle = FirstVehicle; vehicle; vehicle = vehicle->GetVehicleBehind())
	{
		vehicle->SetTrain(this);
	}
	OnVehiclesChanged();
}

void AQPTrain::OnVehiclesChanged()
{
	RebuildConsist_Server();
	AQPRailroadSubsystem::Get(GetWorld())->ReconnectTrainToThirdRail(this);
	if (!IsPlayerDriven())
	{
		// Removes the old master, because a locomotive at the new end of the train may have to lead it.
		SetMultipleUnitMaster(nullptr, true);
	}
	ChooseMaster();
}

static TSubclassOf<AQPTrainReplicationActor> GetReplicationActorClass(int32 numVehicles)
{
	return numVehicles <= 10   ? AQPTrainReplicationActorShort::StaticClass()
		   : numVehicles <= 20 ? AQPTrainReplicationActorMedium::StaticClass()
		   : numVehicles <= 30 ? AQPTrainReplicationActorLong::StaticClass()
							   : AQPTrainReplicationActorVeryLong::StaticClass();
}

void AQPTrain::RebuildConsist_Server()
{
	check(HasAuthority());
	mConsistData.Vehicles.Reset();
	for (AQPRailroadVehicle* vehicle = FirstVehicle; vehicle; vehicle = vehicle->GetVehicleBehind())
	{
		mConsistData.Vehicles.Add(vehicle);
	}
	RecalculateConsistData();
	// After loading, this function runs once for each vehicle, although the train is already complete.
	if (mTrainReplicationActor && mTrainReplicationActor->GetVehicles() == mConsistData.Vehicles)
	{
		return;
	}
	const FTransform place(FirstVehicle->GetActorLocation());
	AQPTrainReplicationActor* const replicationActor =
		GetWorld()->SpawnActorDeferred<AQPTrainReplicationActor>(GetReplicationActorClass(mConsistData.Vehicles.Num()), place,
			nullptr, nullptr, ESpawnActorCollisionHandlingMethod::AlwaysSpawn);
	check(replicationActor);
	replicationActor->SetVehicles(mConsistData.Vehicles);
	replicationActor->FinishSpawning(place);
	if (AQPTrainReplicationActor* const former = Exchange(mTrainReplicationActor, replicationActor))
	{
		former->Destroy();
	}
	replicationActor->ForceNetUpdate();
	ForceNetUpdate();
}

void AQPTrain::RebuildConsist_Client()
{
	check(!HasAuthority());
	mConsistData.Vehicles.Reset();
	if (mTrainReplicationActor)
	{
		mConsistData.Vehicles = mTrainReplicationActor->GetVehicles();
		mConsistData.Vehicles.RemoveAll([](const AQPRailroadVehicle* vehicle) { return !IsValid(vehicle); });
	}
	RecalculateConsistData();
}

void AQPTrain::OnRep_TrainReplicationActor()
{
	if (mTrainReplicationActor)
	{
		mTrainReplicationActor->mOnVehiclesChanged.RemoveAll(this);
		mTrainReplicationActor->mOnVehiclesChanged.AddUObject(this, &AQPTrain::RebuildConsist_Client);
	}
	RebuildConsist_Client();
}

void AQPTrain::RecalculateConsistData()
{
	FTrainConsist& consist = mConsistData;
	consist.Length = 0;
	consist.MaxSpeed = 3.4e38f;
	consist.MaxTractiveEffort = 0;
	consist.MaxAirBrakingEffort = 0;
	consist.MaxDynamicBrakingEffort = 0;
	for (const AQPRailroadVehicle* const vehicle : consist.Vehicles)
	{
		consist.Length += vehicle->GetLength();
		if (UQPRailroadVehicleMovementComponent* const movement = vehicle->GetRailroadVehicleMovementComponent())
		{
			consist.MaxSpeed = FMath::Min(consist.MaxSpeed, movement->GetMaxForwardSpeed());
			consist.MaxTractiveEffort += movement->GetMaxTractiveEffort();
			consist.MaxAirBrakingEffort += movement->GetMaxAirBrakingEffort();
			consist.MaxDynamicBrakingEffort += movement->GetMaxDynamicBrakingEffort();
			movement->UpdateOrientation();
		}
	}
	RecalculateConsistPayloadData();
}

void AQPTrain::RecalculateConsistPayloadData()
{
	FTrainConsist& consist = mConsistData;
	consist.Mass = 0;
	for (const AQPRailroadVehicle* const vehicle : consist.Vehicles)
	{
		const UQPRailroadVehicleMovementComponent* const movement =
			IsValid(vehicle) ? vehicle->GetRailroadVehicleMovementComponent() : nullptr;
		consist.Mass += movement ? movement->GetMass() : 0.f;
	}
	consist.MaxAirBrakeDeceleration = GetShare(consist.MaxAirBrakingEffort, consist.Mass);
	// Trains without air brakes drive slowly as long as there is a stop ahead.
	consist.MaxSpeedBrakeDistance =
		consist.MaxAirBrakeDeceleration > 0 ? CalcBrakeDistance(consist.MaxSpeed, 0, consist.MaxAirBrakeDeceleration) : FLT_MAX;
}

// Name, time table and status

void AQPTrain::SetTrainName(const FText& name)
{
	if (!HasAuthority())
	{
		UE_LOG(LogRailroad, Warning, TEXT("%s::SetTrainName, must be called on server."), *GetName());
		return;
	}
	mTrainName = name;
	UpdateRepresentation();
	ForceNetUpdate();
}

bool AQPTrain::HasTimeTable() const
{
	return TimeTable && TimeTable->GetNumStops() > 0;
}

AQPRailroadTimeTable* AQPTrain::NewTimeTable()
{
	if (!TimeTable && HasAuthority())
	{
		TimeTable = GetWorld()->SpawnActor<AQPRailroadTimeTable>();
		ForceNetUpdate();
	}
	return TimeTable;
}

void AQPTrain::UpdateTrainStatus()
{
	mTrainStatus = mIsDerailed || mHasPendingCollision ? ETrainStatus::TS_Derailed
				   : mIsSelfDrivingEnabled             ? ETrainStatus::TS_SelfDriving
				   : IsPlayerDriven()                  ? ETrainStatus::TS_ManualDriving
													   : ETrainStatus::TS_Parked;
	mOnTrainStatusChanged.Broadcast(mTrainStatus);
	UpdateRepresentation();
	ForceNetUpdate();
}

// Driving

template <typename Function>
void AQPTrain::ForEachLocomotive(const Function& function) const
{
	for (AQPRailroadVehicle* const vehicle : mConsistData.Vehicles)
	{
		if (AQPLocomotive* const locomotive = Cast<AQPLocomotive>(vehicle))
		{
			function(locomotive);
		}
	}
}

bool AQPTrain::IsPlayerDriven() const
{
	return mMultipleUnitMaster && mMultipleUnitMaster->GetController();
}

bool AQPTrain::SetMultipleUnitMaster(AQPLocomotive* locomotive, bool force)
{
	if (mMultipleUnitMaster && !force)
	{
		return false;
	}
	if (Exchange(mMultipleUnitMaster, locomotive) != locomotive)
	{
		ForceNetUpdate();
	}
	OnMultipleUnitMasterChanged();
	return true;
}

void AQPTrain::ChooseMaster(AQPLocomotive* taken)
{
	AQPLocomotive* master = mMultipleUnitMaster;
	// Removes the master if its driver has left, or if it is no longer part of this train.
	if (mIsDerailed || !mConsistData.Vehicles.Contains(master) || (!mIsSelfDrivingEnabled && !master->GetController()))
	{
		master = nullptr;
	}
	// A locomotive with a driver becomes the master. Self-driving trains get their master when they find a path.
	if (!mIsDerailed && !mIsSelfDrivingEnabled)
	{
		master = taken ? taken : master;
		ForEachLocomotive(
			[&master](AQPLocomotive* locomotive) { master = master || !locomotive->GetController() ? master : locomotive; });
	}
	AQPLocomotive* const before = mMultipleUnitMaster;
	if (master && master != before)
	{
		master->SetMultipleUnitControlMaster(true);
	}
	else if (!master && before && before->GetTrain() == this)
	{
		before->ClearMultipleUnitControlMaster();
	}
	else
	{
		// Called even for the same master, because this also updates the headlights.
		SetMultipleUnitMaster(master, true);
	}
	if (HasActorBegunPlay())
	{
		UpdateTrainStatus();
	}
}

void AQPTrain::OnMultipleUnitMasterChanged()
{
	ForEachLocomotive([](AQPLocomotive* locomotive) { locomotive->UpdateHeadlightsMode(); });
}

void AQPTrain::SetSelfDrivingEnabled(bool isEnabled)
{
	if (!HasAuthority() || isEnabled == mIsSelfDrivingEnabled)
	{
		return;
	}
	UE_LOG(LogRailroad, Log, TEXT("%s::SetSelfDrivingEnabled, %s."), *GetName(), isEnabled ? TEXT("enabled") : TEXT("disabled"));
	ClearSelfDrivingError();
	mSelfDrivingData.TimeWaitingAtSignal = 0;
	// Forgets the place where the autopilot had to stop, because a player who takes over may want to drive on.
	mSimulationData.CatchStopOffset = -1;
	mAtcData.ClearPath();
	mIsSelfDrivingEnabled = isEnabled;
	ChooseMaster();
	if (!isEnabled && IsPlayerDriven())
	{
		mMultipleUnitMaster->GiveHumanDriverControl();
	}
	mOnSelfDrivingChanged.Broadcast(mIsSelfDrivingEnabled);
}

void AQPTrain::OnRep_IsSelfDrivingEnabled()
{
	ForEachLocomotive(
		[this](AQPLocomotive* locomotive)
		{
			if (!mIsSelfDrivingEnabled && locomotive->IsLocallyControlled())
			{
				locomotive->GiveHumanDriverControl();
			}
		});
	mOnSelfDrivingChanged.Broadcast(mIsSelfDrivingEnabled);
}

void AQPTrain::ReportSelfDrivingError(ESelfDrivingLocomotiveError error)
{
	if (Exchange(mSelfDrivingError, error) != error)
	{
		OnRep_SelfDrivingError();
		UpdateRepresentation();
		ForceNetUpdate();
	}
}

void AQPTrain::OnRep_SelfDrivingError()
{
	mOnSelfDrivingErrorChanged.Broadcast(mSelfDrivingError);
	if (mTrainStatus == ETrainStatus::TS_SelfDriving)
	{
		mOnTrainStatusChanged.Broadcast(mTrainStatus);
	}
}

// Collisions

void AQPTrain::SetPendingCollision()
{
	mHasPendingCollision = true;
	UpdateTrainStatus();
}

void AQPTrain::ClearPendingCollision()
{
	mHasPendingCollision = false;
	UpdateTrainStatus();
}

void AQPTrain::OnCollided(
	AQPRailroadVehicle* ourVehicle, float ourVelocity, AQPRailroadVehicle* otherVehicle, float otherVelocity, bool shouldDerail)
{
	check(ourVehicle);
	check(otherVehicle);
	ourVehicle->OnCollided(otherVehicle, ourVelocity, true, shouldDerail);
	otherVehicle->OnCollided(ourVehicle, otherVelocity, false, shouldDerail);
	if (shouldDerail)
	{
		NetMulticast_OnDerail(ourVelocity);
		otherVehicle->GetTrain()->NetMulticast_OnDerail(otherVelocity);
	}
}

void AQPTrain::NetMulticast_OnDerail_Implementation(float velocity)
{
	if (HasAuthority())
	{
		mIsDerailed = true;
		SetSelfDrivingEnabled(false);
		AQPRailroadSubsystem::Get(GetWorld())->ReconnectTrainToThirdRail(this);
		ChooseMaster();
	}
	for (AQPRailroadVehicle* const vehicle : mConsistData.Vehicles)
	{
		if (IsValid(vehicle))
		{
			vehicle->OnDerail(vehicle->GetActorForwardVector() * (vehicle->IsOrientationReversed() ? -velocity : velocity));
		}
	}
	mSimulationData.Velocity = 0;
}

void AQPTrain::Rerail()
{
	if (!HasAuthority() || !mIsDerailed)
	{
		return;
	}
	mIsDerailed = false;
	AQPRailroadSubsystem::Get(GetWorld())->ReconnectTrainToThirdRail(this);
	for (AQPRailroadVehicle* const vehicle : mConsistData.Vehicles)
	{
		vehicle->OnRerail();
	}
	ChooseMaster();
}

// Map and compass

bool AQPTrain::AddAsRepresentation()
{
	AQPActorRepresentationManager* const manager = HasAuthority() ? AQPActorRepresentationManager::Get(this) : nullptr;
	return manager && manager->CreateAndAddNewRepresentation(this, false, UQPTrainRepresentation::StaticClass());
}

bool AQPTrain::UpdateRepresentation_Local()
{
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(this);
	return manager && manager->UpdateRepresentationOfActor(this);
}

FVector AQPTrain::GetRealActorLocation()
{
	const AQPRailroadVehicle* const vehicle = mMultipleUnitMaster ? mMultipleUnitMaster.Get() : FirstVehicle.Get();
	// Clients do not have the vehicles of a distant train. They use the location of this actor.
	return IsValid(vehicle) ? vehicle->GetActorLocation() : GetActorLocation();
}

FRotator AQPTrain::GetRealActorRotation()
{
	const AQPRailroadVehicle* const vehicle = mMultipleUnitMaster ? mMultipleUnitMaster.Get() : FirstVehicle.Get();
	return IsValid(vehicle) ? vehicle->GetActorRotation() : FRotator::ZeroRotator;
}

UMaterialInterface* AQPTrain::GetActorRepresentationCompassMaterial()
{
	return mCompassMaterialInstance;
}

void AQPTrain::GainedSignificance_Implementation()
{
	if (!Exchange(mIsSignificant, true) && mSoundComponent)
	{
		mSoundComponent->RegisterComponent();
		mSoundComponent->SetComponentTickEnabled(true);
		mSoundComponent->Activate();
		mSoundComponent->RestartSounds();
	}
}

void AQPTrain::LostSignificance_Implementation()
{
	if (Exchange(mIsSignificant, false) && mSoundComponent)
	{
		mSoundComponent->SetComponentTickEnabled(false);
		mSoundComponent->StopAllSounds();
		mSoundComponent->Deactivate();
		mSoundComponent->UnregisterComponent();
	}
}
