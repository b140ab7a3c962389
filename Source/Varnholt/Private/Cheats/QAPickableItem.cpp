#include "Cheats/QAPickableItem.h"

#include "Items/QPItemPickup_Spawnable.h"

void AQAPickableItem::BeginPlay()
{
	Super::BeginPlay();
	AQPItemPickup_Spawnable::CreateItemDrop(GetWorld(), Stack, GetActorLocation(), GetActorRotation());
}
