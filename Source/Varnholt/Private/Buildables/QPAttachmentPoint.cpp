#include "Buildables/QPAttachmentPoint.h"

#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/Actor.h"

bool FQPAttachmentPoint::CanAttachTo(const FQPAttachmentPoint& other) const
{
	return this != &other && (!Type || Type.GetDefaultObject()->CanAttach(*this, other));
}

bool UQPAttachmentPointType::CanAttach_Implementation(const FQPAttachmentPoint&, const FQPAttachmentPoint& targetPoint) const
{
	UClass* const target = targetPoint.Type;
	if (!target || target == GetClass() || mAllowedAttachmentPointSnapTypes.Contains(targetPoint.Type))
	{
		return true;
	}
	const UClass* const kind = UQPBlueprintFunctionLibrary::FindNativeClass(GetClass());
	return kind != StaticClass() && kind == UQPBlueprintFunctionLibrary::FindNativeClass(target);
}
