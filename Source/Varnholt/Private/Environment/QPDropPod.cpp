#include "Environment/QPDropPod.h"

#include "Buildables/QPDismantleHelpers.h"
#include "Buildables/QPMaterialEffect_Build.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SceneComponent.h"
#include "Engine/GameInstance.h"
#include "Environment/QPCrashSiteDebris.h"
#include "Environment/QPScannableSubsystem.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "NearEffects.h"
#include "Net/Replication.h"
#include "Online/InteractingPlayers.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "SignalrySubsystem.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<int32> DebugVisualize(TEXT("QPDropPod.DebugVisualize"), 0,
	TEXT("When 1, the drop pods will be visualized. When 2, the directional arrow from the player to the closest drop pods will "
		 "be "
		 "drawn"),
	ECVF_Cheat);

AQPDropPod::AQPDropPod()
{
	bReplicates = true;
	PrimaryActorTick.bCanEverTick = false;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	mPowerInfoComponent = CreateDefaultSubobject<UQPPowerInfoComponent>(TEXT("PowerInfo2"));
	mPowerConnectionComponent = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("PowerConnection2"));
	mPowerConnectionComponent->SetupAttachment(RootComponent);
	mInventoryComponent = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("Inventory2"));
}

void AQPDropPod::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPDropPod, mHasBeenOpened);
	DOREPLIFETIME(AQPDropPod, mHasBeenLooted);
	DOREPLIFETIME(AQPDropPod, mIsDismantled);
	DOREPLIFETIME_WITH_PARAMS(AQPDropPod, mPropertyReplicator, {.bIsPushBased = true});
}

void AQPDropPod::BeginPlay()
{
	Super::BeginPlay();
	mPowerInfoComponent->SetReplicationRelevancyOwner(this);
	mInventoryComponent->OnItemRemovedDelegate.AddUniqueDynamic(this, &AQPDropPod::OnInventoryItemRemoved);
	mInventoryComponent->SetReplicationRelevancyOwner(this);

	const bool runsOnPower = mUnlockCost.CostType == EQPDropPodUnlockCostType::Power;
	if (HasAuthority())
	{
		mPowerConnectionComponent->SetPowerInfo(mPowerInfoComponent);
	}
	mPowerConnectionComponent->SetIsHidden(!runsOnPower);
	if (runsOnPower)
	{
		mPowerInfoComponent->SetMaximumTargetConsumption(mUnlockCost.PowerConsumption);
		mPowerInfoComponent->SetTargetConsumption(mUnlockCost.PowerConsumption);
	}
	UQPBlueprintFunctionLibrary::ApplyDefaultColorPrimitiveData(this);
	if (mIsDismantled)
	{
		constexpr float SecondsToLoad = 0.1f;
		SetLifeSpan(SecondsToLoad);
	}
	AQPScannableSubsystem* const scannable = AQPScannableSubsystem::Get(this);
	if (HasAuthority() && mHasBeenLooted && scannable)
	{
		scannable->OnDropPodLooted(this);
	}
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
}

void AQPDropPod::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	Super::EndPlay(reason);
}

AQPCrashSiteDebris* AQPDropPod::GetCrashSiteDebrisActor() const
{
	return mLinkedCrashSiteDebris.Get();
}

FGuid AQPDropPod::GetDropPodGuid() const
{
	return mDropPodGuid.IsValid() ? mDropPodGuid : AQPScannableSubsystem::GetGuidOfPlacedActor(FSoftObjectPath(this));
}

bool AQPDropPod::GetHasPower() const
{
	return mPowerInfoComponent->HasPower();
}

bool AQPDropPod::CanPlayerOpen(const AQPCharacterPlayer* player) const
{
	if (mHasBeenOpened || mIsDismantled || !IsValid(player))
	{
		return false;
	}
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (gameState && gameState->GetCheatNoCost())
	{
		return true;
	}
	const UQPInventoryComponent* const inventory = player->GetInventory();
	switch (mUnlockCost.CostType)
	{
	case EQPDropPodUnlockCostType::Power:
		return GetHasPower();
	case EQPDropPodUnlockCostType::Item:
		return inventory && inventory->HasItems(mUnlockCost.ItemCost.ItemClass, mUnlockCost.ItemCost.Amount);
	default:
		return true;
	}
}

bool AQPDropPod::OpenDropPod(AQPCharacterPlayer* player)
{
	if (!HasAuthority())
	{
		UE_LOG(LogGame, Warning, TEXT("QPDropPod::OpenDropPod called on non-authority side for DropPod '%s'"), *GetFullName());
		return false;
	}
	if (mHasBeenOpened)
	{
		UE_LOG(LogGame, Warning, TEXT("QPDropPod::OpenDropPod called for already opened DropPod '%s'"), *GetFullName());
		return false;
	}
	if (!CanPlayerOpen(player))
	{
		UE_LOG(LogGame, Warning,
			TEXT("QPDropPod::OpenDropPod called when the player did not meet the requirements to open the drop pod for DropPod "
				 "'%s'"),
			*GetFullName());
		return false;
	}
	UQPInventoryComponent* const inventory = player->GetInventory();
	if (mUnlockCost.CostType == EQPDropPodUnlockCostType::Item && inventory)
	{
		// With the no-cost cheat, players may have fewer items than the price. They then lose all of them.
		const FItemAmount& price = mUnlockCost.ItemCost;
		if (const int32 num = FMath::Min(price.Amount, inventory->GetNumItems(price.ItemClass)); num > 0)
		{
			inventory->Remove(price.ItemClass, num);
		}
	}
	if (mUnlockRewardClass)
	{
		mInventoryComponent->AddStack(FInventoryStack(1, mUnlockRewardClass));
	}
	mHasBeenOpened = true;
	mOnDropPodOpened.Broadcast();
	ForceNetUpdate();
	return true;
}

void AQPDropPod::OnInventoryItemRemoved(
	TSubclassOf<UQPItemDescriptor> itemClass, int32 numRemoved, UQPInventoryComponent* targetInventory)
{
	if (mHasBeenLooted)
	{
		return;
	}
	if (AQPPlayerState* const player = itemClass && targetInventory ? targetInventory->GetOwningPlayerState() : nullptr)
	{
		AQPStatisticsSubsystem* const statistics = HasAuthority() ? AQPStatisticsSubsystem::Get(GetWorld()) : nullptr;
		if (statistics)
		{
			statistics->Stat_ItemsPickedUp(itemClass, player, numRemoved);
		}
		USignalrySubsystem::Tell(GetGameInstance(), QPGameplayEvents::HardDriveCollected, {player->GetPlayerController()});
	}
	SetLooted();
}

void AQPDropPod::SetLooted()
{
	mHasBeenLooted = true;
	if (!HasAuthority())
	{
		return;
	}
	ForceNetUpdate();
	if (AQPScannableSubsystem* const scannable = AQPScannableSubsystem::Get(this))
	{
		scannable->OnDropPodLooted(this);
	}
}

void AQPDropPod::Dismantle(AQPCharacterPlayer* byPlayer)
{
	if (HasAuthority() && !mIsDismantled)
	{
		mIsDismantled = true;
		UQPInventoryComponent* const inventory = byPlayer ? byPlayer->GetInventory() : nullptr;
		const bool isBuildingFree = inventory && inventory->GetNoBuildCost();
		TArray<FInventoryStack> refund;
		TArray<AQPBuildableWire*> wires;
		mPowerConnectionComponent->GetWires(wires);
		for (AQPBuildableWire* const wire : wires)
		{
			IQPDismantleInterface::Execute_GetDismantleRefund(wire, refund, isBuildingFree);
			IQPDismantleInterface::Execute_Dismantle(wire);
		}
		UQPInventoryLibrary::AddWhatFits(inventory, refund);
		if (!refund.IsEmpty())
		{
			FDismantleHelpers::DropRefundOnGroundNoActor(GetWorld(), GetActorLocation(), this, refund);
		}
		SetLifeSpan(FMath::Max(mDismantleBuildEffect.LoadSynchronous()
								   ? mDismantleBuildEffect->GetDefaultObject<UQPMaterialEffect_Build>()->GetDuration()
								   : 0.f,
			0.1f));
		ForceNetUpdate();
		OnRep_IsDismantled();
	}
}

void AQPDropPod::OnRep_IsDismantled()
{
	if (UQPMaterialEffect_Build* const effect =
			mIsDismantled ? UQPMaterialEffect_Build::Create(this, mDismantleBuildEffect, nullptr, nullptr, 1.f) : nullptr)
	{
		effect->RegisterComponent();
	}
}

// Interaction with players

void AQPDropPod::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	const bool canOpen = !mIsDismantled && byCharacter && byCharacter->IsLocallyControlled();
	const AQPPlayerController* const player = canOpen ? byCharacter->GetQPPlayerController() : nullptr;
	AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
	if (UClass* const widget = hud ? mInteractWidgetClass.LoadSynchronous() : nullptr)
	{
		hud->OpenInteractUI(widget, this);
	}
}

void AQPDropPod::StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	UQPOutlineComponent::ShowOutlineFor(byCharacter, this, EOutlineColor::OC_USABLE);
}

void AQPDropPod::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}

FText AQPDropPod::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&) const
{
	return FText::Format(FText::FromStringTable(TEXT("General_UI"), TEXT("World/DropPod/LookAtDescription/Open/Pattern")),
		byCharacter->GetUseKeyName());
}

void AQPDropPod::RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	if (player)
	{
		mInteractingPlayers.AddUnique(player);
		mPropertyReplicator.InvalidateRelevantPropertiesCache();
	}
}

void AQPDropPod::UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	if (mInteractingPlayers.Remove(player) > 0)
	{
		mPropertyReplicator.InvalidateRelevantPropertiesCache();
	}
}

int32 AQPDropPod::GetNumInteractingPlayers() const
{
	int32 count = 0;
	for (const AQPCharacterPlayer* const player : mInteractingPlayers)
	{
		count += IsValid(player) && player->IsAliveAndWell();
	}
	return count;
}

bool AQPDropPod::IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty*) const
{
	return IsPlayerAmong(*connection, mInteractingPlayers);
}

// Streaming and saving

void AQPDropPod::GainedSignificance_Implementation()
{
	StartNearEffects(*this);
	if (HasAuthority())
	{
		if (!mSpawnedDebris)
		{
			SpawnDebrisAroundDropPod();
		}
		ReconnectCachedWires();
	}
}

void AQPDropPod::LostSignificance_Implementation()
{
	StopNearEffects(*this);
	if (HasAuthority())
	{
		CacheAndDisconnectWires();
	}
}

void AQPDropPod::SetInitialState(bool isSignificant)
{
	// Particle components activate themselves when they are registered, although players may be far away.
	isSignificant ? StartNearEffects(*this) : StopNearEffects(*this);
}

void AQPDropPod::CacheAndDisconnectWires()
{
	mCachedConnectedWires.Empty();
	TArray<AQPBuildableWire*> wires;
	mPowerConnectionComponent->GetWires(wires);
	for (AQPBuildableWire* const wire : wires)
	{
		if (UQPCircuitConnectionComponent* const other =
				IsValid(wire) ? wire->GetOppositeConnection(mPowerConnectionComponent) : nullptr)
		{
			FQPCachedConnectedWire& record = mCachedConnectedWires.AddDefaulted_GetRef();
			record.mConnectedWire = wire;
			record.mOtherConnection = other;
		}
	}
}

void AQPDropPod::ReconnectCachedWires()
{
	for (const FQPCachedConnectedWire& record : MoveTemp(mCachedConnectedWires))
	{
		AQPBuildableWire* const wire = record.mConnectedWire;
		UQPCircuitConnectionComponent* const other = record.mOtherConnection;
		// Reconnects wires that lost one end while the pod was unloaded.
		if (IsValid(wire) && IsValid(other) && !(IsValid(wire->GetConnection(0)) && IsValid(wire->GetConnection(1))))
		{
			wire->Connect(mPowerConnectionComponent, other);
		}
	}
	mCachedConnectedWires.Empty();
}

void AQPDropPod::PostLoadGame_Implementation(int32, int32)
{
	ReconnectCachedWires();
	for (AQPItemPickup_Spawnable* const pickup : mSpawnedPickups)
	{
		if (IsValid(pickup))
		{
			pickup->SetOwner(this);
		}
	}
	// Older saves do not contain this flag, so it is derived from the inventory
	mHasBeenLooted = mHasBeenLooted || (mHasBeenOpened && mInventoryComponent->IsEmpty());
}
