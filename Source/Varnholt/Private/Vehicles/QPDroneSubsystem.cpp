#include "Vehicles/QPDroneSubsystem.h"

#include "Async/ParallelFor.h"
#include "DrawDebugHelpers.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Misc/ScopeLock.h"
#include "Net/Replication.h"
#include "PhysicsEngine/PhysScene.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneMovementComponent.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPDroneVehicle.h"

static TAutoConsoleVariable<int32> DebugDrones(TEXT("QPDrones.Debug"), 0, TEXT("Enable / Disable drone debug information\n"));

static const TCHAR* const StationNames[] = {TEXT("Arlanda"), TEXT("Landvetter"), TEXT("Schiphol"), TEXT("Eindhoven"),
	TEXT("Brindisi"), TEXT("Kempegowda"), TEXT("Hamburg"), TEXT("Rotterdam The Hague"), TEXT("Dala"), TEXT("Norrköping"),
	TEXT("Zaventem"), TEXT("Vancouver"), TEXT("Bromma"), TEXT("Mexico City"), TEXT("Kurumoch"), TEXT("Viared"),
	TEXT("Marseille Provence"), TEXT("Boryspil")};

AQPDroneSubsystem::AQPDroneSubsystem()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPDroneSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPDroneSubsystem, mStations);
	DOREPLIFETIME(AQPDroneSubsystem, mDrones);
}

AQPDroneSubsystem* AQPDroneSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetDroneSubsystem() : nullptr;
}

AQPDroneSubsystem* AQPDroneSubsystem::Get(const UObject* worldContext)
{
	return Get(worldContext ? worldContext->GetWorld() : nullptr);
}

void AQPDroneSubsystem::BeginPlay()
{
	Super::BeginPlay();
	if (FPhysScene* const scene = GetWorld()->GetPhysicsScene())
	{
		scene->OnPhysScenePreTick.AddWeakLambda(this, [this](FPhysScene*, float deltaTime) { TickDroneMovement(deltaTime); });
	}
}

// Drone stations and their names

void AQPDroneSubsystem::AddStation(AQPBuildableDroneStation* station)
{
	AQPDroneStationInfo* const info = station->GetInfo();
	const FString known = IQPBuildingTagInterface::Execute_GetBuildingTag(info);
	SetStationName(info, known.IsEmpty() ? GenerateStationName().ToString() : known);
	mStations.Add(info);
}

void AQPDroneSubsystem::RemoveStation(AQPBuildableDroneStation* station)
{
	AQPDroneStationInfo* const info = station->GetInfo();
	mStations.Remove(info);
	if (IsValid(info))
	{
		info->Destroy();
	}
}

bool AQPDroneSubsystem::IsStationNameAvailable(const FString& stationName) const
{
	return !mStations.ContainsByPredicate([&stationName](const AQPDroneStationInfo* info)
		{ return IsValid(info) && info->GetBuildingTag_Implementation().Equals(stationName, ESearchCase::IgnoreCase); });
}

FText AQPDroneSubsystem::GenerateStationName() const
{
	constexpr int32 MostNumbers = 1000;
	constexpr int32 NumNames = UE_ARRAY_COUNT(StationNames);
	if (mStations.Num() < NumNames)
	{
		const int32 first = mStations.IsEmpty() ? 0 : FMath::RandHelper(NumNames);
		for (int32 index = 0; index < NumNames; ++index)
		{
			const FString name = StationNames[(first + index) % NumNames];
			if (IsStationNameAvailable(name))
			{
				return FText::FromString(name);
			}
		}
	}
	for (int32 number = mStations.Num() + 1; number <= MostNumbers; ++number)
	{
		const FString name = FString::Printf(TEXT("Drone Port %i"), number);
		if (IsStationNameAvailable(name))
		{
			return FText::FromString(name);
		}
	}
	return FText::FromString(TEXT("Drone Port"));
}

void AQPDroneSubsystem::SetStationName(AQPDroneStationInfo* info, const FString& stationName)
{
	info->SetName(stationName);
	if (IsValid(info->GetStation()))
	{
		info->GetStation()->UpdateRepresentation();
		if (AQPDroneVehicle* const drone = info->GetStation()->GetStationDrone(); IsValid(drone))
		{
			drone->UpdateRepresentation();
		}
	}
}

void AQPDroneSubsystem::SearchStations(AQPDroneStationInfo* origin, AQPDroneStationInfo* host, const FString& textFilter,
	bool connectionsOnly, bool excludeOrigin, bool pairedFirst, bool includeEmptyStation,
	TArray<FDroneStationData>& out_result) const
{
	if (!origin)
	{
		return;
	}
	TArray<FString> words;
	textFilter.ToLower().ParseIntoArrayWS(words);
	const AQPDroneStationInfo* const partner = origin->GetPairedStation();
	for (AQPDroneStationInfo* const info : mStations)
	{
		// On a client, some infos may not have been replicated yet.
		if (!IsValid(info))
		{
			continue;
		}
		FDroneStationData data;
		data.Station = info;
		data.IsOrigin = info == origin;
		data.IsPairedToOrigin = info->GetPairedStation() == origin;
		data.IsPairedFromOrigin = info == partner;
		const bool isConnected = data.IsOrigin || data.IsPairedToOrigin || data.IsPairedFromOrigin;
		const FString name = info->GetBuildingTag_Implementation().ToLower();
		if ((connectionsOnly && !isConnected) || (excludeOrigin && data.IsOrigin) ||
			words.ContainsByPredicate([&name](const FString& word) { return !name.Contains(word); }))
		{
			continue;
		}
		constexpr double CentimetresPerMetre = 100;
		data.Distance = float(FVector::Dist(info->GetStationLocation(), origin->GetStationLocation()) / CentimetresPerMetre);
		out_result.Add(data);
	}
	const auto getRank = [&](const FDroneStationData& data) {
		return data.Station == host ? 0 : pairedFirst && data.IsPairedFromOrigin ? 1 : 2;
	};
	out_result.StableSort(
		[&getRank](const FDroneStationData& one, const FDroneStationData& other)
		{
			const int32 rank = getRank(one);
			const int32 otherRank = getRank(other);
			return rank != otherRank ? rank < otherRank : one.Distance < other.Distance;
		});
	if (includeEmptyStation)
	{
		out_result.Insert(FDroneStationData(), 0);
	}
}

void AQPDroneSubsystem::Server_PairStations(AQPDroneStationInfo* origin, AQPDroneStationInfo* target)
{
	if (HasAuthority() && IsValid(origin))
	{
		origin->PairStation(target);
	}
}

void AQPDroneSubsystem::AddTickingMovement(UQPDroneMovementComponent* movement)
{
	const FScopeLock lock(&mTickingLock);
	mTickingMovementComponents.Add(movement);
}

void AQPDroneSubsystem::RemoveTickingMovement(UQPDroneMovementComponent* movement)
{
	const FScopeLock lock(&mTickingLock);
	mTickingMovementComponents.Remove(movement);
}

/** Draws the drone's docking state and speed. */
static void DrawDrone(const AQPDroneVehicle& drone)
{
	const FString state = StaticEnum<EDroneDockingState>()->GetNameStringByValue(int64(drone.GetCurrentDockingState()));
	const double speed = drone.GetDroneMovementComponent()->GetVelocity().Size();
	DrawDebugString(drone.GetWorld(), drone.GetActorLocation(), FString::Printf(TEXT("%s, %.0f cm/s"), *state, speed), nullptr,
		FColor::White, 0.f);
}

void AQPDroneSubsystem::TickDroneMovement(float deltaTime)
{
	constexpr int32 DronesPerTask = 10;
	constexpr float ShortestFrame = 1e-6f;
	/** Maximum number of frames between two moves of a drone that no player sees. Lower if the frames are long. */
	constexpr int32 MostFramesBetweenUnseenSteps = 4;
	constexpr float UnseenInterval = 0.1f;
	if (deltaTime < ShortestFrame || mTickingMovementComponents.IsEmpty())
	{
		return;
	}
	const int32 framesBetweenUnseenSteps =
		FMath::Clamp(FMath::RoundToInt(UnseenInterval / deltaTime), 1, MostFramesBetweenUnseenSteps);
	++mNumSteps;
	mMovements.Reset();
	for (int32 index = 0; index < mTickingMovementComponents.Num(); ++index)
	{
		UQPDroneMovementComponent* const movement = mTickingMovementComponents[index];
		const bool isDue = !movement->IsUnseen() || (index + mNumSteps) % framesBetweenUnseenSteps == 0;
		const float time = isDue ? movement->TakeTimeForStep() : 0.f;
		if (time >= ShortestFrame)
		{
			mMovements.Add({.Component = movement, .Time = time});
		}
	}
	static const IConsoleVariable* const isParallel = IConsoleManager::Get().FindConsoleVariable(TEXT("t.UseParallelTick"));
	ParallelFor(
		TEXT("DroneMovement"), mMovements.Num(), DronesPerTask,
		[this](int32 index)
		{
			FMovement& movement = mMovements[index];
			UQPDroneMovementComponent& drone = *movement.Component;
			movement.Location = drone.GetOwner()->GetActorLocation();
			movement.Rotation = drone.GetOwner()->GetActorRotation();
			// Divides the time into short steps. In a single long step, the movement would be too inexact.
			constexpr float LongestStep = 1.f / 60;
			const int32 steps = FMath::Max(FMath::CeilToInt(movement.Time / LongestStep - 0.01f), 1);
			const EDroneMovementInstruction order = drone.GetCurrentMovementInstruction();
			for (int32 step = 0; step < steps && drone.IsTicking() && drone.GetCurrentMovementInstruction() == order; ++step)
			{
				drone.TickDroneMovement(movement.Time / steps, movement.Location, movement.Rotation);
			}
		},
		isParallel->GetInt() ? EParallelForFlags::None : EParallelForFlags::ForceSingleThread);
	for (const FMovement& movement : mMovements)
	{
		movement.Component->ApplyMovement(movement.Location, movement.Rotation, movement.Time);
	}
	for (int32 index = 0; DebugDrones.GetValueOnGameThread() != 0 && index < mTickingMovementComponents.Num(); ++index)
	{
		DrawDrone(*CastChecked<AQPDroneVehicle>(mTickingMovementComponents[index]->GetOwner()));
	}
	mTickingMovementComponents.RemoveAll([](const UQPDroneMovementComponent* movement) { return !movement->IsTicking(); });
}
