#pragma once

// What generated code says about types, and what it calls. For generated code only.

#include "Templates/Casts.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Reflected.h"
#include "UObject/ScriptCalls.h"
#include "UObject/StructOps.h"

enum class EPropertyType : uint8
{
	Bool,
	/** A one-bit member. Its offset is the number that the type's SetBit knows it by. */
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

/** A member, parameter or element. Behind a container follow its element, or its key and value. */
struct FPropertyTable
{
	const char* Name;
	EPropertyFlags Flags;
	EPropertyType Type;
	int32 Offset;
	uint16 ArrayDim;
	/** By type: FReflectedClass, FReflectedStruct, FReflectedEnum or FContainerOps. */
	const void* Detail;
	const char* RepNotify = nullptr;
};

struct FFunctionTable
{
	const char* Name;
	EFunctionFlags Flags;
	/** Null for an event that only content has a body for. */
	void (*Body)(UObject* object, void* parameters);
	/** The result included. Their tables follow those of the functions before. */
	uint16 NumParameters;
	uint16 BlockSize;
	uint16 BlockAlignment;
};

struct FInterfaceTable
{
	FReflectedClass* Interface;
	/** From the object to its native half. */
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
	/** Where the descriptions of the functions go, for the bodies of events and remote calls. */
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
	/** "EOre_MAX", for enums without a count entry of their own. */
	const char* CountName;
	/** Full names read "EOre::Iron". */
	bool HasPrefix;
	uint8 Size;
	bool IsSigned;
	const FEnumeratorTable* Enumerators;
	int32 NumEnumerators;
};

/** The description of an enum, by its C++ type. */
template <typename Enum>
struct TReflectedEnum;

template <typename Enum>
UEnum* StaticEnum()
{
	return TReflectedEnum<Enum>::Get();
}

/** Makes a library's types known when it is loaded. Lists end with null. */
class ENGINE_API FReflectedTypes
{
public:
	FReflectedTypes(FReflectedClass* const* classes, FReflectedStruct* const* structs, FReflectedEnum* const* enums);

	FReflectedClass* const* const Classes;
	FReflectedStruct* const* const Structs;
	FReflectedEnum* const* const Enums;
	FReflectedTypes* Next = nullptr;
};
