#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// The trunk, used by one player at a time, and by stations

void AQPWheeledVehicle::RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	if (HasAuthority() && !IsValid(mTrunkUser.Get()))
	{
		mTrunkUser = player;
		OnRepTrunkUser();
	}
}

void AQPWheeledVehicle::UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	if (HasAuthority() && player == mTrunkUser)
	{
		mTrunkUser = nullptr;
		OnRepTrunkUser();
	}
}

void AQPWheeledVehicle::OnRepTrunkUser()
{
	IsValid(mTrunkUser.Get()) ? OpenVehicleTrunk(mTrunkUser) : CloseVehicleTrunk();
}

void AQPWheeledVehicle::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState)
{
	if (IsWorkBench(componentHit) && IsValid(mTrunkUser.Get()) && mTrunkUser != byCharacter)
	{
		out_useState.SetUseState(nullptr);
		return;
	}
	Super::UpdateUseState_Implementation(byCharacter, atLocation, componentHit, out_useState);
}

void AQPWheeledVehicle::CreateInventoryItemDrops_Implementation()
{
	float radius = 0.f;
	const FVector place = Execute_GetRefundSpawnLocationAndArea(this, GetActorLocation(), radius);
	TArray<FInventoryStack> stacks;
	mStorageInventory->GetInventoryStacks(stacks);
	mFuelInventory->GetInventoryStacks(stacks);
	TArray<AQPItemPickup_Spawnable*> drops;
	AQPItemPickup_Spawnable::CreateItemDropsInCylinder(this, stacks, place, radius, {this}, drops);
}

// Docking

bool AQPWheeledVehicle::CanDock_Implementation(EDockStationType atStation) const
{
	if (atStation != EDockStationType::DST_TRUCK || !IsFollowingPath())
	{
		return atStation == EDockStationType::DST_TRUCK;
	}
	const AQPTargetPoint* const target = mInfo->GetSimulationMovement()->GetTarget();
	return target && target->IsDockingTarget() && target->GetClaimingVehicle() == mInfo;
}

void AQPWheeledVehicle::WasDocked_Implementation(AQPBuildableDockingStation* atStation)
{
	if (HasAuthority())
	{
		mInfo->SetCurrentStation(atStation);
		mWasFuelAdded = false;
		RestartTimeAtDock();
	}
}

void AQPWheeledVehicle::WasUndocked_Implementation()
{
	if (HasAuthority())
	{
		mInfo->SetCurrentStation(nullptr);
		RestartFuelCounter();
	}
}

double AQPWheeledVehicle::GetTimeAtDock() const
{
	return GetWorld()->GetTimeSeconds() - mDockedTime;
}

void AQPWheeledVehicle::RestartTimeAtDock()
{
	mDockedTime = GetWorld()->GetTimeSeconds();
}

void AQPWheeledVehicle::OnBeginLoadVehicle_Implementation()
{
	mIsLoadingVehicle = true;
	OnRep_TransferStatusChanged();
}

void AQPWheeledVehicle::OnBeginUnloadVehicle_Implementation()
{
	mIsUnloadingVehicle = true;
	OnRep_TransferStatusChanged();
}

void AQPWheeledVehicle::OnTransferComplete_Implementation()
{
	if (mIsLoadingVehicle || mIsUnloadingVehicle)
	{
		mIsLoadingVehicle = false;
		mIsUnloadingVehicle = false;
		OnRep_TransferStatusChanged();
	}
}

void AQPWheeledVehicle::OnRep_TransferStatusChanged()
{
	if (mIsLoadingVehicle || mIsUnloadingVehicle)
	{
		mTransferStartTime = GetWorld()->GetTimeSeconds();
		mTransferAnimationState = mIsLoadingVehicle ? ETransferAnimationState::TS_Loading : ETransferAnimationState::TS_Unloading;
	}
	TransferStatusChangedDelegate.Broadcast();
}

ETransferAnimationState AQPWheeledVehicle::GetTransferAnimationState(float animationLength, float& out_animationTime) const
{
	out_animationTime = float(GetWorld()->GetTimeSeconds() - mTransferStartTime);
	return out_animationTime > animationLength ? ETransferAnimationState::TS_None : mTransferAnimationState;
}

// Refueling of a parked vehicle

void AQPWheeledVehicle::SetRefuelingStation(AQPBuildableDockingStation* station)
{
	if (station == mRefuelingStation || (station && !station->CanBeRefuelingVehicle(this)))
	{
		return;
	}
	if (IsValid(mRefuelingStation.Get()))
	{
		mRefuelingStation->SetRefuelingVehicle(nullptr);
	}
	mRefuelingStation = station;
	if (station)
	{
		station->SetRefuelingVehicle(this);
	}
}

void AQPWheeledVehicle::CalculateManualDockingState()
{
	const bool canDock = IsValid(mRefuelingStation.Get()) && !mRefuelingStation->GetDockedActor();
	const EManualDockingState state = !canDock                               ? EManualDockingState::MDS_NoDocking
									  : mRefuelingStation->GetIsInLoadMode() ? EManualDockingState::MDS_CanLoad
																			 : EManualDockingState::MDS_CanUnload;
	if (state != mManualDockingState)
	{
		mManualDockingState = state;
		OnRep_ManualDockingState();
	}
}

void AQPWheeledVehicle::Server_DockToRefuelingStation_Implementation()
{
	if (IsValid(mRefuelingStation.Get()) && !mRefuelingStation->GetDockedActor())
	{
		mRefuelingStation->DockActor(this);
		CalculateManualDockingState();
	}
}
