#include "Items/QPEquipmentDescriptor.h"

#include "Equipment/QPEquipment.h"

TSubclassOf<AQPEquipment> UQPEquipmentDescriptor::GetEquipmentClass(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPEquipmentDescriptor* const equipment = Cast<UQPEquipmentDescriptor>(inClass.GetDefaultObject());
	return equipment ? equipment->mEquipmentClass : nullptr;
}
