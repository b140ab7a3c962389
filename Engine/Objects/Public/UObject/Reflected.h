#pragma once

// Descriptions of types as constant tables, which the header tool writes, and their conversion to a UClass, UScriptStruct or
// UEnum. Included by every header with reflected types, so keep it small. The tables themselves are in
// UObject/ReflectionTables.h.

#include "CoreTypes.h"
#include "UObject/StructTraits.h"

class UClass;
class UEnum;
class UScriptStruct;
struct ENGINE_API FClassTable;
struct ENGINE_API FEnumTable;
struct ENGINE_API FStructTable;

/**
 * Global object for one reflected type. It is constant-initialized, so that types can be used in any order, also in
 * constructors of other global objects. The description is built on first use, on any thread.
 */
template <typename Description, typename Table>
struct TReflected
{
	const Table* Source;
	/** Null until the description is complete. */
	Description* Built = nullptr;
	/** Description on which Build is working. */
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

/** Returns the description of an enum. */
template <typename Enum>
UEnum* StaticEnum();

/** Returns the description of a struct. Needed for structs that are declared without macros, such as FVector. */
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
