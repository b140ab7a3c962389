#pragma once

// Tables in generated code, and functions that generated code calls. No other code may use this header.

#include "Templates/Casts.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Reflected.h"
#include "UObject/ScriptCalls.h"
#include "UObject/StructOps.h"

enum class EPropertyType : uint8
{
	Bool,
	/** A bit field. FPropertyTable::Offset is then the number of the bit, not an offset in bytes. */
	Bit,
	Int8,
	Int16,
	Int,
	Int64,
	Byte,
	UInt16,
	UInt32,
	UInt64,
	Float,
	Double,
	Enum,
	Name,
	Str,
	Text,
	Struct,
	Object,
	Class,
	WeakObject,
	SoftObject,
	SoftClass,
	Interface,
	Array,
	Map,
	Set,
	Delegate,
	MulticastDelegate,
};

/** Describes a member or parameter. For a container, the next entries describe its elements. */
struct FPropertyTable
{
	const char* Name;
	EPropertyFlags Flags;
	EPropertyType Type;
	int32 Offset;
	uint16 ArrayDim;
	/** Further data about the type. Depending on Type, this is an FReflectedClass, FReflectedStruct, FReflectedEnum or FContainerOps. */
	const void* Detail;
	const char* RepNotify = nullptr;
};

struct FFunctionTable
{
	const char* Name;
	EFunctionFlags Flags;
	/** Calls the C++ function that this table describes. Null for an event that only Blueprint classes can implement. */
	void (*Body)(UObject* object, void* parameters);
	/** Number of parameters, including the result. FClassTable::Parameters describes them. */
	uint16 NumParameters;
	uint16 BlockSize;
	uint16 BlockAlignment;
};

struct FInterfaceTable
{
	FReflectedClass* Interface;
	/** Returns the address of the native interface class inside an object. */
	void* (*GetNative)(void* object);
};

struct FClassTable
{
	const char* Package;
	const char* Name;
	EClassFlags Flags;
	int32 Size;
	int32 Alignment;
	FReflectedClass* Super;
	FReflectedClass* Within;
	const char* ConfigName;
	UClass::FConstructor Constructor;
	UClass::FReferenceReporter AddReferencedObjects;

	const FPropertyTable* Properties;
	int32 NumProperties;
	void (*SetBit)(void* memory, int32 bit);

	const FPropertyTable* Parameters;
	const FFunctionTable* Functions;
	int32 NumFunctions;
	/** Array that receives the descriptions of the functions. Generated code for events and remote calls uses them. */
	UFunction** BuiltFunctions;

	const FInterfaceTable* Interfaces;
	int32 NumInterfaces;
};

struct FStructTable
{
	const char* Package;
	const char* Name;
	FReflectedStruct* Super;
	const FStructOps* Ops;
	const FPropertyTable* Properties;
	int32 NumProperties;
	void (*SetBit)(void* memory, int32 bit);
};

struct FEnumeratorTable
{
	const char* Name;
	const char* DisplayName;
	int64 Value;
};

struct FEnumTable
{
	const char* Package;
	const char* Name;
	/** Name of the entry added after the last one, such as "EOre_MAX". Not used if the enum declares it. */
	const char* CountName;
	/** True if the full names of the entries contain the name of the enum, for example "EOre::Iron". */
	bool HasPrefix;
	uint8 Size;
	bool IsSigned;
	const FEnumeratorTable* Enumerators;
	int32 NumEnumerators;
};

/** Provides the description of an enum. Generated code specializes this template for each reflected enum. */
template <typename Enum>
struct TReflectedEnum;

template <typename Enum>
UEnum* StaticEnum()
{
	return TReflectedEnum<Enum>::Get();
}

/** Registers the types of a library when the library is loaded. The lists end with null. */
class ENGINE_API FReflectedTypes
{
public:
	FReflectedTypes(FReflectedClass* const* classes, FReflectedStruct* const* structs, FReflectedEnum* const* enums);

	FReflectedClass* const* const Classes;
	FReflectedStruct* const* const Structs;
	FReflectedEnum* const* const Enums;
	FReflectedTypes* Next = nullptr;
};
