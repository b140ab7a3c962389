#include "Equipment/QPEquipmentDecoration.h"

AQPEquipmentDecoration::AQPEquipmentDecoration()
{
	mArmAnimation = EArmEquipment::AE_Generic1Hand;
	mDefaultEquipmentActions = EDefaultEquipmentAction::PrimaryFire;
}

void AQPEquipmentDecoration::HandleDefaultEquipmentActionEvent(
	EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	Super::HandleDefaultEquipmentActionEvent(action, actionEvent);
	// The server hears of a press by itself: a call of its own would place a second one
	if (HasAuthority() && action == EDefaultEquipmentAction::PrimaryFire && actionEvent == EDefaultEquipmentActionEvent::Pressed)
	{
		SpawnDecoration();
	}
}
