#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Equipment/QPEquipment.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Items/QPInventoryComponentEquipment.h"
#include "VarnholtLog.h"

UQPInventoryComponentEquipment* AQPCharacterPlayer::GetEquipmentSlot(EEquipmentSlot slot) const
{
	switch (slot)
	{
	case EEquipmentSlot::ES_ARMS:
		return mArmsEquipmentSlot;
	case EEquipmentSlot::ES_BACK:
		return mBackEquipmentSlot;
	case EEquipmentSlot::ES_LEGS:
		return mLegsEquipmentSlot;
	case EEquipmentSlot::ES_HEAD:
		return mHeadEquipmentSlot;
	case EEquipmentSlot::ES_BODY:
		return mBodyEquipmentSlot;
	default:
		return nullptr;
	}
}

AQPEquipment* AQPCharacterPlayer::SpawnEquipment(TSubclassOf<AQPEquipment> equipmentClass, AActor* owner)
{
	FActorSpawnParameters parameters;
	parameters.Owner = owner;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	AQPEquipment* const equipment = Cast<AQPEquipment>(GetWorld()->SpawnActor(equipmentClass, nullptr, nullptr, parameters));
	check(equipment);
	return equipment;
}

void AQPCharacterPlayer::EquipEquipment(AQPEquipment* equipment)
{
	if (!equipment)
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s::EquipEquipment, failed cause equipment was nullpeter!"), *GetName());
		return;
	}
	if (mActiveEquipments.Contains(equipment))
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s::EquipEquipment, equipment '%s' is already in the active list."), *GetName(),
			*equipment->GetName());
		return;
	}
	mActiveEquipments.Add(equipment);
	equipment->Equip(this);
	UE_LOG(LogEquipment, Log, TEXT("%s::EquipEquipment, '%s' was equipped."), *GetName(), *equipment->GetName());
	OnEquipmentEquipped.Broadcast(this, equipment);
}

void AQPCharacterPlayer::UnequipEquipment(AQPEquipment* equipment)
{
	mActiveEquipments.Remove(equipment);
	if (!equipment)
	{
		UE_LOG(LogGame, Warning, TEXT("%s::UnequipEquipment, failed cause equipment was nullpeter!"), *GetName());
		return;
	}
	equipment->UnEquip();
	UE_LOG(LogEquipment, Log, TEXT("%s::EquipEquipment, '%s' was unequipped."), *GetName(), *equipment->GetName());
	OnEquipmentUnequipped.Broadcast(this, equipment);
}

void AQPCharacterPlayer::OnRep_ActiveEquipments()
{
	const TArray<TObjectPtr<AQPEquipment>> shown = mClientActiveEquipments;
	for (AQPEquipment* const equipment : shown)
	{
		if (IsValid(equipment) && !mActiveEquipments.Contains(equipment) && equipment->IsEquipped())
		{
			equipment->UnEquip();
		}
	}
	for (AQPEquipment* const equipment : mActiveEquipments)
	{
		if (equipment && !equipment->IsEquipped())
		{
			equipment->Equip(this);
		}
	}
	mClientActiveEquipments = mActiveEquipments;
}

// The tools in the hands.

void AQPCharacterPlayer::ToggleEquipment()
{
	if (!HasAuthority())
	{
		Server_ToggleEquipment();
	}
	else if (mArmsEquipmentSlot->GetActiveIndex() != INDEX_NONE)
	{
		mHolsteredEquipmentIndex = mArmsEquipmentSlot->GetActiveIndex();
		mArmsEquipmentSlot->SetActiveIndex(INDEX_NONE);
	}
	else if (mHolsteredEquipmentIndex != INDEX_NONE)
	{
		const int32 index = Exchange(mHolsteredEquipmentIndex, INDEX_NONE);
		if (mArmsEquipmentSlot->IsValidIndex(index))
		{
			mArmsEquipmentSlot->SetActiveIndex(index);
		}
	}
}

void AQPCharacterPlayer::Server_ToggleEquipment_Implementation()
{
	ToggleEquipment();
}

void AQPCharacterPlayer::CycleHandEquipment(int32 direction)
{
	if (!HasAuthority())
	{
		Server_CycleHandEquipmentPressed(direction);
	}
	else if (mArmsEquipmentSlot->GetActiveIndex() == INDEX_NONE && mHolsteredEquipmentIndex != INDEX_NONE)
	{
		ToggleEquipment();
	}
	else if (!GetCharacterMovement()->IsSwimming())
	{
		mArmsEquipmentSlot->CycleEquipment(direction < 0 ? -1 : 1);
	}
}

void AQPCharacterPlayer::Server_CycleHandEquipmentPressed_Implementation(int32 direction)
{
	CycleHandEquipment(direction);
}
