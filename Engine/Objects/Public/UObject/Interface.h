#pragma once

#include "UObject/Object.h"
#include "Interface.generated.h"

/**
 * Root of the reflection classes of interfaces.
 *
 * An interface is a pair: `UFoo`, which stands for it at run time, and `IFoo`, the native half that classes inherit.
 * Content classes may implement one without a native half: callers then reach it only through `IFoo::Execute_...`.
 */
UCLASS(Abstract, Interface)
class ENGINE_API UInterface : public UObject
{
	GENERATED_BODY()
};
