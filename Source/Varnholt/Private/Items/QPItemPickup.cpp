#include "Items/QPItemPickup.h"

#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "DJSONObject.h"
#include "Engine/World.h"
#include "Environment/QPItemRegrowSubsystem.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Environment/QPScannableSubsystem.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerState.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "Metrovane.h"
#include "Net/Replication.h"
#include "Particles/ParticleSystemComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Saving/VarnholtCustomVersion.h"
#include "TimerManager.h"

namespace
{
	/** Seconds until the empty actor is destroyed. Long enough for clients to receive the last change. */
	constexpr float TimeAfterPickup = 0.3f;
	/** ID of the pickup's radiation emitter. Each pickup has only one emitter, so the value does not matter. */
	constexpr int32 EmitterId = 1337;
}

void AQPItemPickup::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		UpdateRadioactivity();
		if (mRespawnTimeInDays != -1)
		{
			RegisterToRegrowSystem();
		}
	}
	if (bShouldAddToSignificanceManager)
	{
		UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	}
}

void AQPItemPickup::GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const
{
	if (!IsPickedUp())
	{
		out_data.Add(FQPClearanceData::MakeForLooseThing(20, 40));
	}
}

void AQPItemPickup::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	AQPItemRegrowSubsystem* const regrowth = HasAuthority() ? AQPItemRegrowSubsystem::Get(this) : nullptr;
	if (regrowth && mRespawnTimeInDays != -1)
	{
		regrowth->RemovePickup(this);
	}
	if (bShouldAddToSignificanceManager)
	{
		UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	}
}

bool AQPItemPickup::IsEquipment() const
{
	const UClass* const itemClass = GetPickupItemClass();
	return itemClass && itemClass->IsChildOf(UQPEquipmentDescriptor::StaticClass());
}

void AQPItemPickup::PickUpByCharacter(AQPCharacterPlayer* byCharacter)
{
	check(byCharacter);
	OnPickup(byCharacter);
	if (!HasAuthority())
	{
		return;
	}
	RememberDay();
	const int32 numBefore = mPickupItems.NumItems;
	const TSubclassOf<UQPItemDescriptor> itemClass = GetPickupItemClass();

	if (UQPInventoryComponentEquipment* const arms = byCharacter->GetEquipmentSlot(EEquipmentSlot::ES_ARMS))
	{
		constexpr int32 MostSlots = 10;
		for (const int32 slot : arms->GetRelevantStackIndexes({GetPickupItemClass()}, MostSlots, true))
		{
			if (IsPickedUp())
			{
				break;
			}
			GiveTo(*arms, slot);
		}
	}
	if (UQPInventoryComponent* const inventory = byCharacter->GetInventory(); inventory && !IsPickedUp())
	{
		GiveTo(*inventory);
	}
	const int32 numTaken = numBefore - mPickupItems.NumItems;
	if (numTaken < 1)
	{
		return;
	}
	AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld());
	if (statistics && ShouldBeRegisteredForPickup())
	{
		statistics->Stat_ItemsPickedUp(itemClass, byCharacter->GetControllingPlayerState(), numTaken);
	}
	if (mSendTelemetryOnPickup)
	{
		SendPickupTelemetry(itemClass, numTaken);
	}
	Multicast_PlayPickupEffect();
	EndWhenEmpty();
	UpdateVisuals();
}

FGuid AQPItemPickup::GetItemPickupGuid() const
{
	return mItemPickupGuid.IsValid() ? mItemPickupGuid : AQPScannableSubsystem::GetGuidOfPlacedActor(FSoftObjectPath(this));
}

void AQPItemPickup::SendPickupTelemetry(TSubclassOf<UQPItemDescriptor> itemClass, int32 num) const
{
	UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld());
	if (UDJSONObject* const event = telemetry ? UDJSONObject::CreateJSONObject(GetWorld()) : nullptr)
	{
		const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
		event->AddStringField(TEXT("item_id"), itemClass ? itemClass->GetName() : FString(TEXT("NULL")));
		event->AddIntegerField(TEXT("amount"), num);
		event->AddIntegerField(TEXT("in_game_time"), gameState ? gameState->GetTotalPlayDuration() : -1);
		telemetry->SubmitJSONObject(TEXT("exploration_award_acquired"), event);
	}
}

void AQPItemPickup::GiveTo(UQPInventoryComponent& inventory, int32 slot)
{
	RemoveItems(
		slot == INDEX_NONE ? inventory.AddStack(mPickupItems, true) : inventory.AddStackToIndex(slot, mPickupItems, true));
}

void AQPItemPickup::RemoveItems(int32 num)
{
	mPickupItems.NumItems -= num;
	UpdateRadioactivity();
	if (mPickupItems.NumItems < 1)
	{
		mPickupItems.Item = FInventoryItem::NullInventoryItem;
	}
	ForceNetUpdate();
}

void AQPItemPickup::EndWhenEmpty()
{
	if (mDestroyOnPickup && mPickupItems.NumItems < 1)
	{
		SetLifeSpan(TimeAfterPickup);
	}
}

AQPPlayerController* AQPItemPickup::EatenByCreature(int32 num)
{
	if (!HasAuthority() || num < 1 || num > mPickupItems.NumItems)
	{
		return nullptr;
	}
	RemoveItems(num);
	Multicast_PlayPickupEffect();
	EndWhenEmpty();
	UpdateVisuals();
	const AQPCharacterPlayer* const holder =
		mLastPlayerToHoldThisItem ? AQPCharacterPlayer::FindBody(mLastPlayerToHoldThisItem->GetPawn()) : nullptr;
	return holder ? holder->GetQPPlayerController() : nullptr;
}

void AQPItemPickup::SetNumItems(int32 numItems)
{
	if (HasAuthority())
	{
		mSavedNumItems = numItems;
		mPickupItems.NumItems = numItems;
		ForceNetUpdate();
		UpdateRadioactivity();
	}
}

void AQPItemPickup::Multicast_PlayPickupEffect_Implementation()
{
	PlayPickupEffectImpl();
}

void AQPItemPickup::UpdateRadioactivity()
{
	constexpr float LeastDecay = 0.0001f;
	AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(GetWorld());
	if (radioactivity && UQPItemDescriptor::GetRadioactiveDecay(GetPickupItemClass()) > LeastDecay)
	{
		radioactivity->SetEmitter(
			this, GetRootComponent(), FVector::ZeroVector, GetPickupItemClass(), mPickupItems.NumItems, EmitterId);
	}
}

void AQPItemPickup::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector&, UPrimitiveComponent*, FUseState& out_useState)
{
	if (mTimeToPickUp > 0.f && IsValid(mCollector))
	{
		out_useState.SetUseState(UQPUseState_Collecting::StaticClass());
		return;
	}
	const FInventoryItem item(GetPickupItemClass());
	UQPInventoryComponent* const inventory = byCharacter->GetInventory();
	const UQPInventoryComponentEquipment* const arms = byCharacter->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	const bool hasRoom =
		(inventory && inventory->HasEnoughSpaceForItem(item)) || (arms && arms->ContainsItemTypeAndHasEnoughSpaceForItem(item));
	out_useState.SetUseState(hasRoom ? UQPUseState_Valid::StaticClass() : UQPUseState_FullInventory::StaticClass());
}

void AQPItemPickup::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	check(byCharacter);
	if (mTimeToPickUp <= 0.f)
	{
		byCharacter->PickUpItem(this);
	}
	else if (!IsValid(mCollector))
	{
		GetWorldTimerManager().SetTimer(mCollectingTimerHandle, this, &AQPItemPickup::OnCollectTimerComplete, mTimeToPickUp);
		mCollector = byCharacter;
		byCharacter->SetPickupToCollect(this);
		ForceNetUpdate();
	}
}

void AQPItemPickup::OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	StopCollecting(byCharacter);
}

void AQPItemPickup::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	StopCollecting(byCharacter);
}

void AQPItemPickup::StopCollecting(AQPCharacterPlayer* byCharacter)
{
	// Ignores other players. This function is also called for them when they look away or release the key.
	if (!byCharacter || (byCharacter != mCollector && byCharacter->GetPickupToCollect() != this))
	{
		return;
	}
	byCharacter->SetPickupToCollect(nullptr);
	GetWorldTimerManager().ClearTimer(mCollectingTimerHandle);
	// On a client, the collector is another player if both have pressed the key at the same time.
	if (byCharacter == mCollector)
	{
		mCollector = nullptr;
		ForceNetUpdate();
	}
}

void AQPItemPickup::OnCollectTimerComplete()
{
	if (IsValid(mCollector) && mCollector->IsAliveAndWell())
	{
		mCollector->PickUpItem(this);
	}
}

float AQPItemPickup::GetNormalizedCollectionProgress() const
{
	const FTimerManager& timers = GetWorldTimerManager();
	return mTimeToPickUp > 0.f && timers.IsTimerActive(mCollectingTimerHandle)
			   ? (mTimeToPickUp - timers.GetTimerRemaining(mCollectingTimerHandle)) / mTimeToPickUp
			   : 0.f;
}

FText AQPItemPickup::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	const TSubclassOf<UQPItemDescriptor> itemClass = GetPickupItemClass();
	const FText name = UQPItemDescriptor::GetItemName(itemClass);
	if (state.State == UQPUseState_Valid::StaticClass())
	{
		return FText::Format(FText::FromStringTable(TEXT("General_UI"), TEXT("Shared/Item/LookAtDescription/PickUp/Pattern")),
			byCharacter->GetUseKeyName(), name, mPickupItems.NumItems);
	}
	if (state.State == UQPUseState_Collecting::StaticClass())
	{
		return FText::Format(FText::FromStringTable(TEXT("General_UI"), TEXT("World/CollectableItems/LookAtDescription")), name);
	}
	return itemClass ? FText::Format(FText::FromStringTable(TEXT("Messages_UI"), TEXT("Warnings/NoSpaceForItems/Pattern")), name,
						   mPickupItems.NumItems)
					 : FText();
}

void AQPItemPickup::GainedSignificance_Implementation()
{
	ForEachComponent<UParticleSystemComponent>(false,
		[](UParticleSystemComponent* particles)
		{
			particles->Activate();
			particles->SetComponentTickEnabled(true);
		});
	if (!mAudioEvent)
	{
		return;
	}
	if (!mSoundComponent)
	{
		mSoundComponent = NewObject<UAkComponent>(this);
		mSoundComponent->SetupAttachment(GetRootComponent());
		mSoundComponent->AkAudioEvent = mAudioEvent;
	}
	if (!mSoundComponent->IsRegistered())
	{
		mSoundComponent->RegisterComponent();
	}
	mSoundComponent->Activate();
	mSoundComponent->PostAssociatedAkEvent();
}

void AQPItemPickup::LostSignificance_Implementation()
{
	ForEachComponent<UParticleSystemComponent>(false,
		[](UParticleSystemComponent* particles)
		{
			particles->Deactivate();
			particles->SetComponentTickEnabled(false);
		});
	if (mSoundComponent)
	{
		mSoundComponent->Stop();
		mSoundComponent->Deactivate();
		mSoundComponent->UnregisterComponent();
	}
}

void AQPItemPickup::Serialize(FArchive& archive)
{
	archive.UsingCustomVersion(FVarnholtCustomVersion::GUID);
	Super::Serialize(archive);
}

void AQPItemPickup::PostLoadGame_Implementation(int32, int32)
{
	mPickupItems.Item.Internal_ConvertLegacyItemState();
	// Destroys a pickup that was saved empty, unless it respawns.
	if (mRespawnTimeInDays == -1)
	{
		EndWhenEmpty();
	}
}

void AQPItemPickup::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPItemPickup, mCollector);
	DOREPLIFETIME(AQPItemPickup, mPickupItems);
	DOREPLIFETIME(AQPItemPickup, mItemState);
}
