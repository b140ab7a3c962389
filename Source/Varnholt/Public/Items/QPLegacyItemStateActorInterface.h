#pragma once

#include "Items/QPDynamicStruct.h"
#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "QPLegacyItemStateActorInterface.generated.h"

class UQPItemDescriptor;

UINTERFACE()
class VARNHOLT_API UQPLegacyItemStateActorInterface : public UInterface
{
	GENERATED_BODY()
};

/** An actor that stored the state of an item in old saves. */
class VARNHOLT_API IQPLegacyItemStateActorInterface
{
	GENERATED_BODY()
public:
	/** Returns the state that the item gets in place of this actor. The caller then destroys the actor. */
	virtual FQPDynamicStruct ConvertToItemState(TSubclassOf<UQPItemDescriptor> itemClass) const = 0;
};
