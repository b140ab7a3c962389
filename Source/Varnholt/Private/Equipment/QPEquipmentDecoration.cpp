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
	// Only handled on the server, which is also informed of the press. Otherwise a second decoration would be placed.
	if (HasAuthority() && action == EDefaultEquipmentAction::PrimaryFire && actionEvent == EDefaultEquipmentActionEvent::Pressed)
	{
		SpawnDecoration();
	}
}
