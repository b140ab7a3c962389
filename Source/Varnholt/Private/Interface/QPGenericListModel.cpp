#include "Interface/QPGenericListModel.h"

#include "Templates/Casts.h"

UObject* UQPGenericListItemDescriptor::CastGenericListItemDescriptor(UObject* InObject, UClass* ToClass)
{
	const UQPGenericListItemDescriptor* const entry = Cast<UQPGenericListItemDescriptor>(InObject);
	UObject* const object = entry && IsValid(entry->mObject.Get()) ? entry->mObject.Get() : InObject;
	return IsValid(object) && ToClass && object->IsA(ToClass) ? object : nullptr;
}
