#pragma once

#include "UObject/StructOnScope.h"

class FProperty;
class UFunction;

/**
 * The arguments for the function that is told of a replicated change: a copy of the value before, or none if it takes none.
 * The value has to be of the property's type.
 */
ENGINE_API FStructOnScope MakeNotifyArguments(const UFunction* notify, const FProperty* property, const void* previous);
