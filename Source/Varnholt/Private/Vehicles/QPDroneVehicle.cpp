#include "Vehicles/QPDroneVehicle.h"

#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Holograms/Logistics/QPBuildableDroneHologram.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "Map/QPActorRepresentationManager.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneMovementComponent.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "Vehicles/QPVehicleRepresentations.h"

AQPDroneVehicle::AQPDroneVehicle()
{
	mHologramClass = AQPBuildableDroneHologram::StaticClass();
	mStorageInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("StorageInventory"));
	mMovementComponent = CreateDefaultSubobject<UQPDroneMovementComponent>(TEXT("DroneMovement"));
	mDefaultFuelType.ThrusterColor = FColor(0, 128, 255);
	mDefaultFuelType.ThrusterEndColor = FColor(255, 200, 64);
	mMesh->SetMobility(EComponentMobility::Movable);
}

void AQPDroneVehicle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPDroneVehicle, mCurrentDockingState);
	DOREPLIFETIME(AQPDroneVehicle, mDockedStation);
	DOREPLIFETIME(AQPDroneVehicle, mActiveFuelName);
}

void AQPDroneVehicle::BeginPlay()
{
	Super::BeginPlay();
	SetupFuelData();
	if (!HasAuthority())
	{
		return;
	}
	mStorageInventory->SetDefaultSize(mInventorySize);
	if (AQPDroneSubsystem* const drones = AQPDroneSubsystem::Get(GetWorld()))
	{
		drones->RegisterDrone(this);
	}
	AddAsRepresentation();
}

void AQPDroneVehicle::EndPlay(const EEndPlayReason::Type reason)
{
	AQPDroneSubsystem* const drones = HasAuthority() ? AQPDroneSubsystem::Get(GetWorld()) : nullptr;
	if (drones)
	{
		drones->UnregisterDrone(this);
	}
	RemoveAsRepresentation();
	Super::EndPlay(reason);
}

void AQPDroneVehicle::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	// A save from another version of the game may contain unknown actions. The remaining actions are useless without them.
	const bool hasUnknownAction = mActions.ContainsByPredicate([](const FQPDynamicStruct& action)
		{ return !action.IsValid() || !action.GetStruct()->IsChildOf(StaticStruct<FDroneAction>()); });
	if (hasUnknownAction)
	{
		UE_LOG(LogDrones, Error,
			TEXT("Drone \"%s\" was saved with an action that this version of the game does not know. It makes a new plan."),
			*GetName());
		ClearAllActions();
	}
	for (int32 index = 0; index < mActions.Num(); ++index)
	{
		GetAction(index).FixLoadedValues();
	}
	for (FQPDroneFuelRuntimeData& tank : mFuelData)
	{
		tank.EnergyLevel = FMath::IsFinite(tank.EnergyLevel) ? FMath::Max(tank.EnergyLevel, 0.f) : 0.f;
	}
	if (!IsValid(mHomeStation.Get()))
	{
		UE_LOG(LogDrones, Error,
			TEXT("AQPDroneVehicle::PostLoadGame_Implementation - Drone \"%s\" has no home station and will not function "
				 "properly. Save may have been edited."),
			*GetName());
		mActions.Empty();
		return;
	}
	mHomeStation->EnsureInfoCreated();
	SetDockingState(mCurrentDockingState.State);
	mHasLostPlan = mActions.IsEmpty() &&
				   (mCurrentDockingState.State != EDroneDockingState::DS_DOCKED || IsValid(mCurrentDestinationStation.Get()));
}

void AQPDroneVehicle::Dismantle_Implementation()
{
	Super::Dismantle_Implementation();
	if (IsValid(mDockedStation.Get()))
	{
		SetDockingState(EDroneDockingState::DS_UNDOCKED);
		mDockedStation->Undock(true);
		mDockedStation = nullptr;
	}
	// Has to come after Undock, which would overwrite the status EDS_NO_DRONE that SetStationDrone(nullptr) sets.
	if (IsValid(mHomeStation.Get()))
	{
		mHomeStation->SetStationDrone(nullptr);
	}
	ClearAllActions();
}

void AQPDroneVehicle::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (HasAuthority())
	{
		mCurrentTripInformation.TripDuration += mHasBegunTrip ? deltaSeconds : 0.f;
		TickActions(deltaSeconds);
	}
	if (GetIsSignificant())
	{
		TickVFX();
	}
}

FDroneAction& AQPDroneVehicle::GetAction(int32 index) const
{
	return *static_cast<FDroneAction*>(const_cast<FQPDynamicStruct&>(mActions[index]).GetStructValueRaw());
}

void AQPDroneVehicle::MakeNewPlan()
{
	ClearTrip();
	if (IsValid(mCurrentDestinationStation.Get()))
	{
		mCurrentDestinationStation->LeaveQueue(this);
	}
	const bool holdsPad = IsValid(mDockedStation.Get()) && mDockedStation->GetDockedDrone() == this;
	if (holdsPad && mCurrentDockingState.State != EDroneDockingState::DS_UNDOCKED)
	{
		// A drone that was landing when the game was saved still has to transfer its items.
		const bool wasLanding = mCurrentDockingState.State == EDroneDockingState::DS_DOCKING;
		AddAction(FDroneAction_DockingSequence(mDockedStation, wasLanding));
		return;
	}
	if (!holdsPad)
	{
		mDockedStation = nullptr;
	}
	OnDockedStationDestroyed();
}

void AQPDroneVehicle::TickActions(float deltaSeconds)
{
	if (Exchange(mHasLostPlan, false))
	{
		MakeNewPlan();
	}
	if (mHasBegunAction && !GetAction(0).IsDone(*this))
	{
		GetAction(0).Tick(*this, deltaSeconds);
		return;
	}
	while (mHasBegunAction || !mActions.IsEmpty())
	{
		if (mHasBegunAction)
		{
			FinishAction();
			continue;
		}
		mHasBegunAction = true;
		UE_LOG(LogDrones, VeryVerbose, TEXT("Drone \"%s\" Started Action: %s"), *GetName(), GetAction(0).GetActionName());
		GetAction(0).Begin(*this);
		if (!GetAction(0).IsDone(*this))
		{
			return;
		}
	}
}

void AQPDroneVehicle::FinishAction()
{
	// Removes the action before End() is called, because End() may change the list of actions.
	FQPDynamicStruct finished = MoveTemp(mActions[0]);
	mActions.RemoveAt(0);
	mHasBegunAction = false;
	FDroneAction& action = *static_cast<FDroneAction*>(finished.GetStructValueRaw());
	UE_LOG(LogDrones, VeryVerbose, TEXT("Drone \"%s\" Finished Action: %s"), *GetName(), action.GetActionName());
	action.End(*this);
}

void AQPDroneVehicle::ClearAllActions()
{
	mActions.Empty();
	mHasBegunAction = false;
}

void AQPDroneVehicle::OnDestinationReached()
{
	if (mHasBegunAction)
	{
		GetAction(0).OnDestinationReached(*this);
	}
}

// Notifications from drone stations

void AQPDroneVehicle::SetHomeStation(AQPBuildableDroneStation* station)
{
	mHomeStation = station;
	mDockedStation = station;
	SetDockingState(EDroneDockingState::DS_DOCKED);
	// Updates the map marker, which shows the name of the home station.
	UpdateRepresentation();
}

void AQPDroneVehicle::BeginDocking(AQPBuildableDroneStation* station)
{
	mDockedStation = station;
	if (mHasBegunAction)
	{
		GetAction(0).OnBeginDocking(*this);
	}
}

void AQPDroneVehicle::UpdateDockingQueuePosition(int32 position)
{
	if (mHasBegunAction)
	{
		GetAction(0).OnQueuePositionChanged(position);
	}
}

void AQPDroneVehicle::OnUndocked()
{
	AddAction(FDroneAction_TakeoffSequence(mDockedStation));
}

void AQPDroneVehicle::OnDockedStationDestroyed()
{
	if (IsValid(mDockedStation.Get()))
	{
		mDockedStation->Undock(true);
	}
	mDockedStation = nullptr;
	SetDockingState(EDroneDockingState::DS_UNDOCKED);
	ReturnHome();
}

void AQPDroneVehicle::NotifyPairedStationUpdated(AQPBuildableDroneStation* station)
{
	if (mHasBegunAction && GetAction(0).OnPairedStationChanged(*this, station))
	{
		ReturnHome();
	}
}

// Docking and takeoff

void AQPDroneVehicle::StartDockingSequence_Implementation(AQPBuildableDroneStation* station)
{
	if (HasAuthority() && IsValid(station))
	{
		SetDockingState(EDroneDockingState::DS_DOCKING);
		station->StartDockingSequence(this);
	}
}

void AQPDroneVehicle::EndDockingSequence_Implementation(AQPBuildableDroneStation* station, bool shouldTransferItems)
{
	if (!HasAuthority())
	{
		return;
	}
	mCurrentDestinationStation = nullptr;
	if (!IsValid(station))
	{
		SetDockingState(EDroneDockingState::DS_UNDOCKED);
		ReturnHome();
		return;
	}
	SetDockingState(EDroneDockingState::DS_DOCKED);
	station->EndDockingSequence(this, shouldTransferItems);
	if (station == mHomeStation)
	{
		if (mHasBegunTrip)
		{
			station->GetInfo()->RegisterDroneTripInformation(mCurrentTripInformation);
		}
		ClearTrip();
	}
}

void AQPDroneVehicle::StartTakeoffSequence_Implementation(AQPBuildableDroneStation* station)
{
	if (!IsValid(station))
	{
		return;
	}
	SetDockingState(EDroneDockingState::DS_TAKEOFF);
	station->StartTakeoffSequence(this);
	if (!HasAuthority() || !mHasBegunTrip)
	{
		return;
	}
	int32 items = 0;
	float numStacks = 0.f;
	TArray<FInventoryStack> stacks;
	mStorageInventory->GetInventoryStacks(stacks);
	for (const FInventoryStack& stack : stacks)
	{
		items += stack.NumItems;
		numStacks += float(stack.NumItems) / float(FMath::Max(UQPItemDescriptor::GetStackSize(stack.Item.GetItemClass()), 1));
	}
	const bool leavesHome = station == mHomeStation;
	(leavesHome ? mCurrentTripInformation.OutgoingItemCount : mCurrentTripInformation.IncomingItemCount) = items;
	(leavesHome ? mCurrentTripInformation.OutgoingItemStacks : mCurrentTripInformation.IncomingItemStacks) = numStacks;
}

void AQPDroneVehicle::EndTakeoffSequence_Implementation(AQPBuildableDroneStation* station)
{
	if (IsValid(station))
	{
		SetDockingState(EDroneDockingState::DS_UNDOCKED);
		station->EndTakeoffSequence(this);
	}
	mDockedStation = nullptr;
}

void AQPDroneVehicle::SetDockingState(EDroneDockingState state)
{
	if (IsValid(mHomeStation.Get()) && IsValid(mHomeStation->GetInfo()))
	{
		const EDroneStatus statuses[] = {
			EDroneStatus::EDS_EN_ROUTE, EDroneStatus::EDS_DOCKING, EDroneStatus::EDS_DOCKED, EDroneStatus::EDS_TAKEOFF};
		mHomeStation->GetInfo()->SetDroneStatus(statuses[uint8(state) % UE_ARRAY_COUNT(statuses)]);
	}
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	mCurrentDockingState = {state, gameState ? gameState->GetServerWorldTimeSeconds() : 0.};
	TellDockingState();
}

float AQPDroneVehicle::GetTimeSinceDockingStateChanged() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	return gameState ? float(gameState->GetServerWorldTimeSeconds() - mCurrentDockingState.StateStartTime) : 0.f;
}

void AQPDroneVehicle::TellDockingState()
{
	const float time = GetTimeSinceDockingStateChanged();
	OnDockingStateChanged(mCurrentDockingState.State, time);
	if (IsValid(mDockedStation.Get()))
	{
		mDockedStation->OnDockingStateChanged(mCurrentDockingState.State, time);
	}
	UpdatePlace();
}

void AQPDroneVehicle::OnRep_DockedStation(AQPBuildableDroneStation* previous)
{
	// Also tells the station that the drone has just left. It learns of this only here, because OnRep_DockingState no longer finds it.
	AQPBuildableDroneStation* const station = IsValid(mDockedStation.Get()) ? mDockedStation.Get() : previous;
	if (IsValid(station))
	{
		station->OnDockingStateChanged(mCurrentDockingState.State, GetTimeSinceDockingStateChanged());
	}
	UpdatePlace();
}

// Less work while no player is near

void AQPDroneVehicle::UpdatePlace()
{
	if (!IsValid(mDockedStation.Get()) || mCurrentDockingState.State == EDroneDockingState::DS_UNDOCKED)
	{
		return;
	}
	// While the mesh is animated, the actor stays above the pad, because the docking animation moves only the mesh.
	const bool isAnimated = GetIsSignificant() || (HasAuthority() && !IsSimulated());
	SetActorLocation(isAnimated ? mDockedStation->GetDroneDockingStartLocation() : mDockedStation->GetDroneDockingLocation());
}

void AQPDroneVehicle::GainedSignificance_Implementation()
{
	Super::GainedSignificance_Implementation();
	mMesh->SetComponentTickEnabled(true);
	UpdatePlace();
}

void AQPDroneVehicle::LostSignificance_Implementation()
{
	Super::LostSignificance_Implementation();
	mMesh->SetComponentTickEnabled(HasAuthority() && !IsSimulated());
	UpdatePlace();
}

void AQPDroneVehicle::OnIsSimulatedChanged()
{
	constexpr float SecondsBetweenTicksAfar = 0.1f;
	mMesh->SetCollisionEnabled(IsSimulated() ? ECollisionEnabled::NoCollision : ECollisionEnabled::QueryAndPhysics);
	mMesh->SetComponentTickEnabled(GetIsSignificant() || !IsSimulated());
	SetActorTickInterval(IsSimulated() ? SecondsBetweenTicksAfar : 0.f);
	if (HasAuthority())
	{
		UpdatePlace();
	}
}

void AQPDroneVehicle::PostNetReceiveLocationAndRotation()
{
	if (mMovementComponent->GetCurrentMovementInstruction() == EDroneMovementInstruction::DMI_None)
	{
		Super::PostNetReceiveLocationAndRotation();
	}
	const FRepMovement& movement = GetReplicatedMovement();
	mMovementComponent->PostDroneReceiveLocationAndRotation(movement.Location, movement.Rotation);
}

// Map marker. Only the server creates it.

bool AQPDroneVehicle::AddAsRepresentation()
{
	AQPActorRepresentationManager* const manager = HasAuthority() ? AQPActorRepresentationManager::Get(this) : nullptr;
	return manager && manager->CreateAndAddNewRepresentation(this, false, UQPDroneRepresentation::StaticClass());
}

FText AQPDroneVehicle::GetActorRepresentationText()
{
	const AQPDroneStationInfo* const home = IsValid(mHomeStation.Get()) ? mHomeStation->GetInfo() : nullptr;
	FFormatNamedArguments arguments;
	arguments.Add(
		TEXT("StationName"), FText::AsCultureInvariant(home ? TEXT(": ") + home->GetBuildingTag_Implementation() : FString()));
	return FText::Format(FText::FromStringTable(TEXT("Transportation_UI"), TEXT("Drones/Drone/MapText/Name/Pattern")), arguments);
}
