#pragma once

// What the code written by the header tool says about a type, in constant tables, and how that becomes a UClass, UScriptStruct
// or UEnum. Included by every header with reflected types: keep it tiny. The tables themselves are in UObject/ReflectionTables.h.

#include "CoreTypes.h"
#include "UObject/StructTraits.h"

class UClass;
class UEnum;
class UScriptStruct;
struct ENGINE_API FClassTable;
struct ENGINE_API FEnumTable;
struct ENGINE_API FStructTable;

/**
 * Stands for one reflected type: a constant-initialised global object, so that types can be asked for in any order, from
 * constructors of other global objects too. The description is built on the first question, on any thread.
 */
template <typename Description, typename Table>
struct TReflected
{
	const Table* Source;
	/** Null until the description is complete. */
	Description* Built = nullptr;
	/** What Build works on. */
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

/** The description of an enum. */
template <typename Enum>
UEnum* StaticEnum();

/** The description of a struct that is declared without marks, such as FVector; of any other it is T::StaticStruct(). */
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
