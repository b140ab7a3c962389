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
	// The server also receives each key press, so only the server handles it. If the client did so too, a second decoration would be
	// placed.
	if (HasAuthority() && action == EDefaultEquipmentAction::PrimaryFire && actionEvent == EDefaultEquipmentActionEvent::Pressed)
	{
		SpawnDecoration();
	}
}
