#pragma once

#include "UObject/Object.h"
#include "Interface.generated.h"

/**
 * Root of the reflection classes of interfaces.
 *
 * An interface has two classes: `UFoo` stands for it at run time, and `IFoo` is the native class that implementers inherit.
 * Content classes may implement the interface without the native class. They can only be called through `IFoo::Execute_...`.
 */
UCLASS(Abstract, Interface)
class ENGINE_API UInterface : public UObject
{
	GENERATED_BODY()
};
