#include "Equipment/QPConsumableEquipment.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/SceneComponent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPConsumableDescriptor.h"
#include "Progression/QPStatisticsSubsystem.h"

AQPConsumableEquipment::AQPConsumableEquipment()
{
	SetRootComponent(CreateDefaultSubobject<USceneComponent>(TEXT("DefaultSceneRoot")));
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mArmAnimation = EArmEquipment::AE_Consumables;
	mDefaultEquipmentActions = EDefaultEquipmentAction::PrimaryFire;
}

TSubclassOf<UQPConsumableDescriptor> AQPConsumableEquipment::GetConsumeable(int32& out_numConsumeables) const
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const UQPInventoryComponentEquipment* const hands = character ? character->GetEquipmentSlot(mEquipmentSlot) : nullptr;
	const FInventoryStack stack =
		hands && hands->GetActiveIndex() != INDEX_NONE ? hands->GetStackFromIndex(hands->GetActiveIndex()) : FInventoryStack();
	out_numConsumeables = stack.NumItems;
	return stack.HasItems() ? TSubclassOf<UQPConsumableDescriptor>(stack.Item.ItemClass.Get()) : nullptr;
}

void AQPConsumableEquipment::HandleDefaultEquipmentActionEvent(
	EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	Super::HandleDefaultEquipmentActionEvent(action, actionEvent);
	int32 count = 0;
	const TSubclassOf<UQPConsumableDescriptor> consumable = GetConsumeable(count);
	if (action != EDefaultEquipmentAction::PrimaryFire || actionEvent != EDefaultEquipmentActionEvent::Pressed || !consumable)
	{
		return;
	}
	if (HasAuthority())
	{
		Multicast_PlayConsumeEffects(consumable);
	}
	if (IsLocalInstigator())
	{
		PlayConsumeEffects(consumable.GetDefaultObject());
	}
}

void AQPConsumableEquipment::Multicast_PlayConsumeEffects_Implementation(TSubclassOf<UQPConsumableDescriptor> consumable)
{
	if (consumable && !IsLocalInstigator())
	{
		PlayConsumeEffects(consumable.GetDefaultObject());
	}
}

void AQPConsumableEquipment::Consume()
{
	if (IsLocalInstigator())
	{
		Server_Consume();
	}
}

void AQPConsumableEquipment::Server_Consume_Implementation()
{
	AQPCharacterPlayer* const character = GetInstigatorCharacter();
	int32 count = 0;
	const TSubclassOf<UQPConsumableDescriptor> consumable = GetConsumeable(count);
	if (!consumable || !character->IsAliveAndWell())
	{
		return;
	}
	consumable.GetDefaultObject()->ConsumedBy(character);
	if (AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(this))
	{
		statistics->Stat_ConsumableConsumed(consumable, 1);
	}
	// Done last, because removing the last item also destroys this equipment.
	UQPInventoryComponentEquipment* const hands = character->GetEquipmentSlot(mEquipmentSlot);
	hands->RemoveFromIndex(hands->GetActiveIndex(), 1);
}
