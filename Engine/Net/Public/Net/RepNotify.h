#pragma once

#include "UObject/StructOnScope.h"

class FProperty;
class UFunction;

/**
 * Returns the arguments for the function that is called after a replicated change. These are a copy of the previous value, or nothing if
 * the function has no parameter. `previous` has to point to a value of the property's type.
 */
ENGINE_API FStructOnScope MakeNotifyArguments(const UFunction* notify, const FProperty* property, const void* previous);
