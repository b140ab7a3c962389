#include "Character/QPCharacterPlayer.h"

#include "Items/QPInventoryComponent.h"

AQPCharacterPlayer::AQPCharacterPlayer()
{
	mInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("Inventory"));
}
