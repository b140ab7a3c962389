#pragma once

#include "UObject/Object.h"
#include "Interface.generated.h"

/**
 * Base class of the reflection classes of interfaces.
 *
 * Each interface has two classes. `UFoo` describes the interface at run time. `IFoo` is the native class from which implementing classes
 * derive. Content classes can implement the interface without deriving from `IFoo`. In this case, its functions can only be called through
 * `IFoo::Execute_...`.
 */
UCLASS(Abstract, Interface)
class ENGINE_API UInterface : public UObject
{
	GENERATED_BODY()
};
