#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Equipment/QPEquipment.h"
#include "VarnholtLog.h"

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
}
