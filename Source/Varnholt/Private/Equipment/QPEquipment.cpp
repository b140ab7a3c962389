#include "Equipment/QPEquipment.h"

#include "Character/QPCharacterPlayer.h"

AQPEquipment::AQPEquipment()
{
	bReplicates = true;
	SetHidden(true);
}

void AQPEquipment::Equip(AQPCharacterPlayer* character)
{
	mIsEquipped = true;
	SetOwner(character);
	SetInstigator(character);
	SetActorHiddenInGame(false);
}

void AQPEquipment::UnEquip()
{
	mIsEquipped = false;
	SetActorHiddenInGame(true);
}
