#pragma once

// Tables that generated code contains, and functions that it calls. For generated code only.

#include "Templates/Casts.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Reflected.h"
#include "UObject/ScriptCalls.h"
#include "UObject/StructOps.h"

enum class EPropertyType : uint8
{
	Bool,
	/** A bit field. Its offset is the number that the type's SetBit uses for it. */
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

/** Member, parameter or element. The table of a container is followed by that of its element, or by those of its key and value. */
struct FPropertyTable
{
	const char* Name;
	EPropertyFlags Flags;
	EPropertyType Type;
	int32 Offset;
	uint16 ArrayDim;
	/** Depends on Type: FReflectedClass, FReflectedStruct, FReflectedEnum or FContainerOps. */
	const void* Detail;
	const char* RepNotify = nullptr;
};

struct FFunctionTable
{
	const char* Name;
	EFunctionFlags Flags;
	/** Null for an event that only content can implement. */
	void (*Body)(UObject* object, void* parameters);
	/** Includes the result. The tables of the parameters follow those of the previous functions. */
	uint16 NumParameters;
	uint16 BlockSize;
	uint16 BlockAlignment;
};

struct FInterfaceTable
{
	FReflectedClass* Interface;
	/** Converts an object to its native interface class. */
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
	/** Receives the descriptions of the functions, for the bodies of events and remote calls. */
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
	/** Name of the count entry that is added, for example "EOre_MAX". For enums without one. */
	const char* CountName;
	/** True if full names include the enum, for example "EOre::Iron". */
	bool HasPrefix;
	uint8 Size;
	bool IsSigned;
	const FEnumeratorTable* Enumerators;
	int32 NumEnumerators;
};

/** Provides the description of an enum for its C++ type. */
template <typename Enum>
struct TReflectedEnum;

template <typename Enum>
UEnum* StaticEnum()
{
	return TReflectedEnum<Enum>::Get();
}

/** Registers the types of a library when it is loaded. The lists end with null. */
class ENGINE_API FReflectedTypes
{
public:
	FReflectedTypes(FReflectedClass* const* classes, FReflectedStruct* const* structs, FReflectedEnum* const* enums);

	FReflectedClass* const* const Classes;
	FReflectedStruct* const* const Structs;
	FReflectedEnum* const* const Enums;
	FReflectedTypes* Next = nullptr;
};
