#include "Vehicles/QPTargetPoint.h"

#include "Components/SceneComponent.h"
#include "Engine/World.h"
#include "Net/Replication.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

AQPTargetPoint::AQPTargetPoint()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	bReplicates = true;
	bReplicateMovement = true;
	bAlwaysRelevant = true;
	NetDormancy = DORM_Initial;
}

void AQPTargetPoint::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTargetPoint, mNext);
	DOREPLIFETIME(AQPTargetPoint, mWaitTime);
	DOREPLIFETIME(AQPTargetPoint, mTargetSpeed);
	DOREPLIFETIME(AQPTargetPoint, mIsLoopTarget);
	DOREPLIFETIME(AQPTargetPoint, mIsDockingTarget);
	DOREPLIFETIME(AQPTargetPoint, mHostStation);
}

void AQPTargetPoint::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
		{
			vehicles->AddTargetPoint(this);
		}
		SetVisibility(mOwningList && mOwningList->IsPathVisible());
	}
}

void AQPTargetPoint::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (reason != EEndPlayReason::Destroyed)
	{
		return;
	}
	if (AQPWheeledVehicleInfo* const vehicle = mClaimingVehicle.Get())
	{
		vehicle->OnTargetDestroyed(this);
	}
	mClaimingVehicle = nullptr;
	ForgetIntersectingTargets();
	AQPVehicleSubsystem* const vehicles = HasAuthority() ? AQPVehicleSubsystem::Get(GetWorld()) : nullptr;
	if (vehicles)
	{
		vehicles->RemoveTargetPoint(this, false);
	}
	mNext = nullptr;
	mOwningList = nullptr;
}

void AQPTargetPoint::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->ExpectLoadedTargetPoint(this);
	}
}

bool AQPTargetPoint::IsTemporary() const
{
	return !mOwningList || mOwningList->IsTemporary();
}

void AQPTargetPoint::PostNetReceiveLocationAndRotation()
{
	const FVector before = GetActorLocation();
	Super::PostNetReceiveLocationAndRotation();
	// The point was moved, for example into the dock of a station, so the path through it is outdated.
	if (!before.Equals(GetActorLocation(), 1))
	{
		ForgetPath();
	}
}

void AQPTargetPoint::ForgetPath() const
{
	if (mOwningList)
	{
		mOwningList->DestroyLocalActors();
	}
}

void AQPTargetPoint::OnRep_TargetSpeed()
{
	ForgetPath();
	TargetSpeedChanged();
}

void AQPTargetPoint::OnRep_IsDockingTarget()
{
	ForgetPath();
	IsDockingTargetChanged();
}

void AQPTargetPoint::SetNext(AQPTargetPoint* next)
{
	if (next != mNext)
	{
		mNext = next;
		FlushNetDormancy();
	}
}

void AQPTargetPoint::SetWaitTime(float seconds)
{
	if (seconds != mWaitTime)
	{
		mWaitTime = seconds;
		FlushNetDormancy();
	}
}

void AQPTargetPoint::IncreaseWaitTime(float seconds)
{
	SetWaitTime(mWaitTime + (seconds < 0.f ? mDefaultWaitTime : seconds));
}

void AQPTargetPoint::SetTargetSpeed(int32 speed)
{
	if (speed != mTargetSpeed)
	{
		mTargetSpeed = speed;
		TargetSpeedChanged();
		FlushNetDormancy();
	}
}

void AQPTargetPoint::SetIsLoopTarget(bool isLoopTarget)
{
	if (isLoopTarget != mIsLoopTarget)
	{
		mIsLoopTarget = isLoopTarget;
		IsLoopTargetChanged();
		FlushNetDormancy();
	}
}

void AQPTargetPoint::SetIsDockingTarget(bool isDockingTarget)
{
	if (isDockingTarget != mIsDockingTarget)
	{
		mIsDockingTarget = isDockingTarget;
		IsDockingTargetChanged();
		FlushNetDormancy();
	}
}

void AQPTargetPoint::SetHostStation(AQPDockingStationInfo* station)
{
	if (station != mHostStation.Get())
	{
		mHostStation = station;
		HostStationChanged();
		// The point may have been the docking target of the previous station.
		SetIsDockingTarget(false);
		FlushNetDormancy();
	}
}

void AQPTargetPoint::SetVisibility(bool isVisible)
{
	SetActorHiddenInGame(!isVisible);
	SetActorEnableCollision(isVisible);
}
