#include "Progression/QPBuildableSpaceElevator.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPBuildableSpaceElevatorRemoteCallObject.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPStorySubsystem.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPBuildableSpaceElevator::AQPBuildableSpaceElevator()
{
	mInputInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("InputInventory"));
	mInputInventory->SetIsReplicatedByDefault(true);
}

void AQPBuildableSpaceElevator::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	CollectFromBelts();
	mInputInventory->SetDefaultSize(mFactoryInputConnections.Num());
	SetIsBuilt(true);
	FetchProjectAssembly();
	AddAsRepresentation();
	if (mSpaceElevatorState == ESpaceElevatorState::ESES_Send)
	{
		// The game was saved during the delivery. Saves do not contain the timer, so the shipment arrives now.
		GetWorldTimerManager().SetTimerForNextTick([this] { OnDeliveryArrived(); });
	}
}

void AQPBuildableSpaceElevator::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority() && !GetWorld()->bIsTearingDown)
	{
		RemoveAsRepresentation();
	}
	Super::EndPlay(reason);
}

void AQPBuildableSpaceElevator::Dismantle_Implementation()
{
	Super::Dismantle_Implementation();
	SetIsBuilt(false);
}

void AQPBuildableSpaceElevator::SetIsBuilt(bool isBuilt)
{
	if (AQPGameState* const gameState = HasAuthority() ? AQPGameState::Find(this) : nullptr)
	{
		gameState->SetIsSpaceElevatorBuilt(isBuilt);
	}
}

void AQPBuildableSpaceElevator::FetchProjectAssembly()
{
	const AQPGameState* const state = AQPGameState::Find(this);
	if (!state)
	{
		return;
	}
	if (!IsValid(state->GetProjectAssembly()) && mProjectAssemblyClass)
	{
		FActorSpawnParameters parameters;
		parameters.Owner = this;
		// The project assembly registers itself with the game state.
		GetWorld()->SpawnActor<AQPProjectAssembly>(mProjectAssemblyClass, FTransform(GetActorLocation()), parameters);
	}
	if (AQPProjectAssembly* const assembly = state->GetProjectAssembly())
	{
		assembly->SetSpaceElevatorParent(this);
		assembly->UpdatePosition();
	}
}

// Receiving parts

void AQPBuildableSpaceElevator::Factory_CollectInput_Implementation()
{
	AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld());
	const bool isPaying = phases && !phases->IsLastGamePhaseReached();
	for (UQPFactoryConnectionComponent* const connection : mFactoryInputConnections)
	{
		connection->Factory_TakeOffered([&](const FInventoryItem& item)
			{ return isPaying ? phases->NeedsItem(item.GetItemClass()) : mInputInventory->HasEnoughSpaceForItem(item); },
			[&](const FInventoryItem& item)
			{
				// Keeps the part in the inventory if it does not pay for a phase.
				if (!isPaying || phases->PayOffOnTargetGamePhase(FItemAmount(item.GetItemClass(), 1)) == 0)
				{
					mInputInventory->AddItem(item);
				}
			});
	}
}

void AQPBuildableSpaceElevator::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority() || IsFullyUpgraded())
	{
		return;
	}
	for (int32 slot = 0; slot < mInputInventory->GetSizeLinear(); ++slot)
	{
		if (mInputInventory->IsSomethingOnIndex(slot))
		{
			PayOffFromInventory(mInputInventory, slot);
		}
	}
}

void AQPBuildableSpaceElevator::PayOffFromInventory(UQPInventoryComponent* inventory, int32 inventorySlotIndex)
{
	if (!IsValid(inventory))
	{
		UE_LOG(LogGame, Warning, TEXT("Invalid inventory component when paying off game phase"));
		return;
	}
	AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld());
	FInventoryStack stack;
	if (!phases || !inventory->GetStackFromIndex(inventorySlotIndex, stack) || !stack.HasItems())
	{
		return;
	}
	const int32 paid = phases->PayOffOnTargetGamePhase(FItemAmount(stack.Item.GetItemClass(), stack.NumItems));
	if (paid > 0)
	{
		inventory->RemoveFromIndex(inventorySlotIndex, paid);
	}
}

// Next phase

void AQPBuildableSpaceElevator::GetNextPhaseCost(TArray<FItemAmount>& out_cost) const
{
	const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld());
	if (const UQPGamePhase* const target = phases ? phases->GetTargetGamePhase() : nullptr)
	{
		out_cost.Append(target->mCosts);
	}
}

bool AQPBuildableSpaceElevator::IsFullyUpgraded() const
{
	const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld());
	return phases && phases->IsLastGamePhaseReached();
}

bool AQPBuildableSpaceElevator::IsReadyToUpgrade() const
{
	const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld());
	return phases && phases->ReadyToGoToNextGamePhase();
}

void AQPBuildableSpaceElevator::UpgradeTowTruck_Implementation()
{
	if (AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
	{
		phases->GoToNextGamePhase();
	}
}

void AQPBuildableSpaceElevator::SetSpaceElevatorState(
	ESpaceElevatorState spaceElevatorState, APlayerController* instigatingPlayer)
{
	if (HasAuthority())
	{
		AQPStorySubsystem* const story = AQPStorySubsystem::Get(GetWorld());
		const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld());
		AQPPlayerState* const player = instigatingPlayer ? instigatingPlayer->GetPlayerState<AQPPlayerState>() : nullptr;
		if (spaceElevatorState == ESpaceElevatorState::ESES_Seal && story && player && phases && phases->GetTargetGamePhase())
		{
			story->OnSpaceElevatorShipmentLockedIn(player, phases->GetTargetGamePhase());
		}
	}
	else if (auto* const calls = UQPRemoteCallObject::FindLocal<UQPBuildableSpaceElevatorRemoteCallObject>(GetWorld()))
	{
		calls->Server_SetSpaceElevatorState(this, spaceElevatorState, instigatingPlayer);
	}
	// Set on the client, too, so that the caller sees the new state immediately.
	SetState(spaceElevatorState);
}

void AQPBuildableSpaceElevator::SetState(ESpaceElevatorState state)
{
	mSpaceElevatorState = state;
	MarkChanged(mSpaceElevatorState);
	mOnSpaceElevatorStateUpdated.Broadcast(state);
}

void AQPBuildableSpaceElevator::OnRep_SpaceElevatorState(ESpaceElevatorState previousState)
{
	if (mSpaceElevatorState != previousState)
	{
		mOnSpaceElevatorStateUpdated.Broadcast(mSpaceElevatorState);
	}
}

void AQPBuildableSpaceElevator::StartSpaceElevatorUpgradeTimer(float time)
{
	if (!HasAuthority())
	{
		if (auto* const calls = UQPRemoteCallObject::FindLocal<UQPBuildableSpaceElevatorRemoteCallObject>(GetWorld()))
		{
			calls->Server_StartSpaceElevatorUpgradeTimer(this, time);
		}
		return;
	}
	StartLocalUpgradeTimer(time);
	// Notifies each player separately, because a multicast of a remote call object reaches only the player who owns the object.
	for (const AQPPlayerController* const player : TActorRange<AQPPlayerController>(GetWorld()))
	{
		if (auto* const calls = player->GetRemoteCallObjectOfClass<UQPBuildableSpaceElevatorRemoteCallObject>())
		{
			calls->NetMulticast_StartSpaceElevatorUpgradeTimer(this, time);
		}
	}
}

void AQPBuildableSpaceElevator::StartLocalUpgradeTimer(float time)
{
	GetWorldTimerManager().SetTimer(
		mUpgradeTimerHandle, this, &AQPBuildableSpaceElevator::OnDeliveryArrived, FMath::Max(time, UE_KINDA_SMALL_NUMBER));
}

float AQPBuildableSpaceElevator::GetSpaceElevatorUpgradeTimer() const
{
	const FTimerManager& timers = GetWorldTimerManager();
	return timers.IsTimerActive(mUpgradeTimerHandle) ? timers.GetTimerElapsed(mUpgradeTimerHandle) : 0.f;
}

void AQPBuildableSpaceElevator::OnDeliveryArrived()
{
	if (HasAuthority() && mSpaceElevatorState == ESpaceElevatorState::ESES_Send)
	{
		if (AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
		{
			phases->GoToNextGamePhase();
		}
		SetSpaceElevatorState(ESpaceElevatorState::ESES_Load, nullptr);
	}
}

void AQPBuildableSpaceElevator::StoreProjectAssemblyLaunchSequenceValues(
	const TArray<FProjectAssemblyLaunchSequenceValue>& PAValues)
{
	// The server stores the values itself, because a dedicated server has no local player.
	if (AQPGamePhaseManager* const phases = HasAuthority() ? AQPGamePhaseManager::Get(GetWorld()) : nullptr)
	{
		for (const FProjectAssemblyLaunchSequenceValue& value : PAValues)
		{
			phases->StoreProjectAssemblyLaunchSequenceValue(value);
		}
	}
	else if (auto* const calls = UQPRemoteCallObject::FindLocal<UQPBuildableSpaceElevatorRemoteCallObject>(GetWorld()))
	{
		calls->Server_StoreProjectAssemblyLaunchSequenceValues(PAValues);
	}
}

void AQPBuildableSpaceElevator::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableSpaceElevator, mSpaceElevatorState);
}
