#include "Engine/World.h"
#include "Framework/QPUnits.h"
#include "Player/QPServerCall.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// Recording and managing routes, server only

bool AQPWheeledVehicle::IsRecording() const
{
	return mRecordingStatus == ERecordingStatus::RS_RecordingStarted ||
		   mRecordingStatus == ERecordingStatus::RS_CompletionPossible;
}

bool AQPWheeledVehicle::IsFollowingPath() const
{
	return mInfo && mInfo->IsFollowingPath();
}

bool AQPWheeledVehicle::GetPathVisibility() const
{
	return !mTargetList || mTargetList->IsPathVisible();
}

void AQPWheeledVehicle::SetRecordingStatus(ERecordingStatus status)
{
	if (status != mRecordingStatus)
	{
		mRecordingStatus = status;
		OnRep_RecordingStatus();
	}
}

void AQPWheeledVehicle::OnRep_RecordingStatus()
{
	switch (mRecordingStatus)
	{
	case ERecordingStatus::RS_RecordingStarted:
		OnStartRecordingDelegate.Broadcast();
		break;
	case ERecordingStatus::RS_RecordingCompleted:
	case ERecordingStatus::RS_RecordingAborted:
		OnStopRecordingDelegate.Broadcast(mRecordingStatus == ERecordingStatus::RS_RecordingCompleted);
		break;
	default:
		break;
	}
}

// Current route

AQPDrivingTargetList* AQPWheeledVehicle::GetTargetList(bool createIfNeeded)
{
	if (!mTargetList && createIfNeeded && HasAuthority())
	{
		FActorSpawnParameters parameters;
		parameters.Owner = AQPVehicleSubsystem::Get(GetWorld());
		AQPDrivingTargetList* const list = GetWorld()->SpawnActor<AQPDrivingTargetList>(parameters);
		list->SetVehicleType(GetClass());
		SetTargetList(list);
	}
	return mTargetList;
}

void AQPWheeledVehicle::SetTargetList(AQPDrivingTargetList* list)
{
	AQPDrivingTargetList* const previous = Exchange(mTargetList, list);
	OnRep_TargetList(previous);
	mInfo->GetSimulationMovement()->SetTargetList(list);
}

void AQPWheeledVehicle::OnRep_TargetList(AQPDrivingTargetList* previous)
{
	if (IsValid(previous))
	{
		previous->mOnPathVisibilityChanged.RemoveAll(this);
	}
	if (mTargetList)
	{
		mTargetList->mOnPathVisibilityChanged.RemoveAll(this);
		mTargetList->mOnPathVisibilityChanged.AddUObject(this, &AQPWheeledVehicle::OnPathVisibilityChanged);
	}
}

void AQPWheeledVehicle::ClearTargetList()
{
	AQPDrivingTargetList* const list = mTargetList;
	if (!IsValid(list))
	{
		return;
	}
	list->SetIsRecording(false);
	list->RemoveFromTouchedStations(this);
	SetTargetList(nullptr);
	mInfo->SetTarget(nullptr);
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->DestroyUnusedTargetList(list);
	}
}

void AQPWheeledVehicle::StartRecording()
{
	ClearTargetList();
	GetTargetList(true)->SetPathVisible(true);
	mTargetList->SetIsRecording(true);
	SetRecordingStatus(ERecordingStatus::RS_RecordingStarted);
	// Places the first point immediately.
	mRecordingTimer = AQPTargetPoint::RecordInterval;
	mFuelConsumedWhileRecording = 0.f;
}

void AQPWheeledVehicle::AbortRecording()
{
	ClearTargetList();
	SetRecordingStatus(ERecordingStatus::RS_RecordingAborted);
	mRecordingTimer = 0.f;
}

void AQPWheeledVehicle::TickRecording(float deltaSeconds)
{
	constexpr double NearBeginning = 250;
	if (!IsRecording() || mIsMenuOpen || !HasActiveDriver())
	{
		return;
	}
	AQPDrivingTargetList* const route = GetTargetList(true);
	const FVector place = mInfo->mAuthoritativeLocation;
	const FVector before = Exchange(mLastRecordingPlace, place).Get(place);
	if (AQPTargetPoint* const first = route->GetFirstTarget())
	{
		// Checks the whole way since the last frame, because a fast vehicle passes the beginning during one long frame.
		if (mRecordingStatus == ERecordingStatus::RS_CompletionPossible &&
			FMath::PointDistToSegment(first->GetActorLocation(), before, place) < NearBeginning)
		{
			CompleteRecording();
			return;
		}
		if (mRecordingStatus == ERecordingStatus::RS_RecordingStarted && first != route->GetLastTarget() &&
			FVector::Dist(place, first->GetActorLocation()) > 2 * mInfo->GetBoundingBoxExtent().X)
		{
			mRecordingStatus = ERecordingStatus::RS_CompletionPossible;
			first->SetIsLoopTarget(true);
		}
	}
	mRecordingTimer += deltaSeconds;
	if (mRecordingTimer >= AQPTargetPoint::RecordInterval)
	{
		mRecordingTimer -= AQPTargetPoint::RecordInterval;
		PlaceTargetPoint();
	}
}

int32 AQPWheeledVehicle::GetDriverSpeedInKMH() const
{
	const double forward = mInfo->mAuthoritativeLinearVel | mInfo->mAuthoritativeRotation.GetForwardVector();
	return int32(FUnits::CmSToKmH(float(FMath::Abs(forward))));
}

void AQPWheeledVehicle::PlaceTargetPoint()
{
	constexpr double SamePlace = 100;
	AQPDrivingTargetList* const route = GetTargetList(true);
	AQPTargetPoint* const last = route->GetLastTarget();
	// Uses the location from the driver's computer, because the vehicle on the server follows it less exactly.
	const FTransform place(mInfo->mAuthoritativeRotation, mInfo->mAuthoritativeLocation);
	if (last && last->IsTargetSpeedStill() && FVector::Dist(last->GetActorLocation(), place.GetLocation()) < SamePlace)
	{
		// The vehicle still waits at the last point.
		last->IncreaseWaitTime(AQPTargetPoint::RecordInterval);
		return;
	}
	checkf(mTargetPointClass, TEXT("TargetPointClass needs to be set in BP"));
	AQPTargetPoint* const point = GetWorld()->SpawnActorDeferred<AQPTargetPoint>(
		mTargetPointClass, place, route, this, ESpawnActorCollisionHandlingMethod::AlwaysSpawn);
	if (!point)
	{
		UE_LOG(LogGame, Error, TEXT("%s: target-point creation failed"), *GetName());
		return;
	}
	point->SetTargetSpeed(GetDriverSpeedInKMH());
	point->SetWaitTime(point->GetDefaultWaitTime());
	route->InsertItem(point);
	point->FinishSpawning(place);
}

void AQPWheeledVehicle::CompleteRecording()
{
	mTargetList->SetIsRecording(false);
	AQPTargetPoint* const first = mTargetList->GetFirstTarget();
	first->SetIsLoopTarget(false);
	first->SetTargetSpeed(GetDriverSpeedInKMH());
	// Has to be set before UpdateTargetList is called, because stations read the fuel consumption during that call.
	mTargetList->SetPathFuelConsumption(Exchange(mFuelConsumedWhileRecording, 0.f));
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->UpdateTargetList(mTargetList);
	}
	mRecordingTimer = 0.f;
	SetRecordingStatus(ERecordingStatus::RS_RecordingCompleted);
}

void AQPWheeledVehicle::SetIsMenuOpen(bool isOpen)
{
	mIsMenuOpen = isOpen;
	if (!HasAuthority())
	{
		Server_SetIsMenuOpen(isOpen);
	}
}

void AQPWheeledVehicle::Server_SetIsMenuOpen_Implementation(bool isOpen)
{
	mIsMenuOpen = isOpen;
}

// Requests of the driver

void AQPWheeledVehicle::Server_ToggleRecording_Implementation()
{
	IsRecording() ? AbortRecording() : StartRecording();
}

void AQPWheeledVehicle::Server_ClearRecordedPath_Implementation()
{
	AbortRecording();
}

void AQPWheeledVehicle::Server_ToggleAutoPilot_Implementation()
{
	mIsAutopilotEnabled = !mIsAutopilotEnabled;
	OnRep_IsAutopilotEnabled();
	if (IsValid(mTargetList.Get()))
	{
		mIsAutopilotEnabled ? mTargetList->AddToTouchedStations(this) : mTargetList->RemoveFromTouchedStations(this);
	}
}

void AQPWheeledVehicle::Server_TogglePathVisibility_Implementation()
{
	AQPDrivingTargetList* const route = GetTargetList(true);
	route->SetPathVisible(!route->IsPathVisible());
}

bool AQPWheeledVehicle::CanSavePath() const
{
	return !IsRecording() && mTargetList && mTargetList->IsComplete();
}

bool AQPWheeledVehicle::CanLoadPath() const
{
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	return !IsRecording() && (!vehicles || vehicles->HasSavedPaths());
}

void AQPWheeledVehicle::FindSavedPaths(
	const FString& textFilter, bool filterOnVehicleType, TArray<AQPSavedWheeledVehiclePath*>& out_paths) const
{
	if (const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->FindSavedWheeledVehiclePaths(textFilter, filterOnVehicleType ? GetClass() : nullptr, mInfo, out_paths);
	}
}

void AQPWheeledVehicle::Server_SavePath_Implementation(const FString& pathName)
{
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->SaveWheeledVehiclePath(pathName, mInfo);
	}
}

QP_SERVER_CALL(AQPWheeledVehicle, Server_UnsavePath).FromAfar();
void AQPWheeledVehicle::Server_UnsavePath_Implementation(AQPSavedWheeledVehiclePath* savedPath)
{
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->UnsaveWheeledVehiclePath(savedPath);
	}
}

// Fewer calls than usual, because the path through a long route takes some time.
QP_SERVER_CALL(AQPWheeledVehicle, Server_LoadPath).FromAfar().PerSecond(3);
void AQPWheeledVehicle::Server_LoadPath_Implementation(AQPDrivingTargetList* targetList)
{
	AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	// Does nothing during a recording. Otherwise, new points would be added to the loaded route, which other vehicles may follow.
	if (!IsValid(targetList) || targetList->IsRecording() || IsRecording() || !vehicles)
	{
		return;
	}
	if (targetList != mTargetList)
	{
		ClearTargetList();
		SetTargetList(targetList);
	}
	vehicles->UpdateTargetList(targetList);
	vehicles->UpdateSavedPaths();
	mInfo->SetTarget(nullptr);
	PickNextTarget();
}

void AQPWheeledVehicle::PickNextTarget()
{
	if (!HasAuthority() || !mTargetList)
	{
		return;
	}
	const AQPTargetPoint* from = mInfo->GetTarget();
	if (!from)
	{
		constexpr float Ahead = 45.f;
		constexpr float Near = 10000.f;
		const AQPTargetPoint* const ahead = mTargetList->FindBestTarget(this, Ahead, Near);
		from = ahead ? ahead : mTargetList->FindBestTarget(this, -1.f, -1.f);
	}
	if (from)
	{
		mInfo->SetTarget(mTargetList->GetNextTarget(from));
	}
}
