#include "Buildables/QPAttachmentPoint.h"

#include "GameFramework/Actor.h"

bool FQPAttachmentPoint::CanAttachTo(const FQPAttachmentPoint& other) const
{
	return this != &other && (!Type || Type.GetDefaultObject()->CanAttach(*this, other));
}

static const UClass* FindNativeClass(const UClass* type)
{
	while (!type->IsNative())
	{
		type = type->GetSuperClass();
	}
	return type;
}

bool UQPAttachmentPointType::CanAttach_Implementation(const FQPAttachmentPoint&, const FQPAttachmentPoint& targetPoint) const
{
	const UClass* const target = targetPoint.Type;
	if (!target || target == GetClass() || mAllowedAttachmentPointSnapTypes.Contains(targetPoint.Type))
	{
		return true;
	}
	const UClass* const kind = FindNativeClass(GetClass());
	return kind != StaticClass() && kind == FindNativeClass(target);
}
