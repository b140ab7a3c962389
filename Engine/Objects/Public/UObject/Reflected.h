#pragma once

// Converts the tables of generated code to the descriptions of types (UClass, UScriptStruct or UEnum). The header tool writes one constant
// table for each type. This header is included by every header with reflected types, so it has to stay small. The tables themselves are
// declared in UObject/ReflectionTables.h.

#include "CoreTypes.h"
#include "UObject/StructTraits.h"

class UClass;
class UEnum;
class UScriptStruct;
struct ENGINE_API FClassTable;
struct ENGINE_API FEnumTable;
struct ENGINE_API FStructTable;

/**
 * Global object for one reflected type. Initialized at compile time, so that constructors of other globals can use it. The description is
 * created on first use, on any thread.
 */
template <typename Description, typename Table>
struct TReflected
{
	const Table* Source;
	/** Description of the type. Null until it is complete. */
	Description* Built = nullptr;
	/** Description that is being created and may be incomplete. */
	Description* Begun = nullptr;

	Description* Get()
	{
		Description* const known = __atomic_load_n(&Built, __ATOMIC_ACQUIRE);
		return LIKELY(known != nullptr) ? known : Build();
	}

	ENGINE_API Description* Build();
};

using FReflectedClass = TReflected<UClass, FClassTable>;
using FReflectedStruct = TReflected<UScriptStruct, FStructTable>;
using FReflectedEnum = TReflected<UEnum, FEnumTable>;

template <typename Enum>
UEnum* StaticEnum();

/**
 * Returns the description of a struct. For structs without a StaticStruct function, such as FVector, there are generated specializations.
 */
template <typename Struct>
struct TBaseStructure
{
	static UScriptStruct* Get() { return Struct::StaticStruct(); }
};

template <typename Struct>
UScriptStruct* StaticStruct()
{
	return TBaseStructure<Struct>::Get();
}
