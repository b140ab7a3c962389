#pragma once

// The descriptions of types at run time: structs, functions, enums and classes. Each is an object itself.

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Containers/String.h"
#include "Templates/Function.h"
#include "UObject/NameTypes.h"
#include "UObject/Object.h"
#include "UObject/ObjectMacros.h"
#include "UObject/Reflected.h"
#include "UObject/TopLevelAssetPath.h"
#include "Class.generated.h"

class FArchive;
class FObjectInitializer;
class FOutputDevice;
class FProperty;
class FReferenceCollector;
class FText;
class UFunction;
class UPackageMap;
class UStruct;
struct FStructLayout;
struct FStructOps;

/** Whether a search or walk goes on into the parents. */
namespace EIncludeSuperFlag
{
	enum Type
	{
		ExcludeSuper,
		IncludeSuper
	};
}

/** What TFieldIterator's users call the same. */
namespace EFieldIteratorFlags = EIncludeSuperFlag;

/** What a class or struct lists beside its properties. */
UCLASS(Abstract)
class ENGINE_API UField : public UObject
{
	GENERATED_BODY()
public:
	/** The next function of the same class, in order of declaration. */
	UField* Next = nullptr;

	/** The class that declares this, or the class itself. */
	UClass* GetOwnerClass() const;
	UStruct* GetOwnerStruct() const;
};

/**
 * A memory layout: named properties at fixed offsets, on top of those of a parent.
 *
 * Complete before anyone else sees it and constant from then on, so it is read on any thread without locks.
 */
UCLASS(Abstract)
class ENGINE_API UStruct : public UField
{
	GENERATED_BODY()
public:
	/** Own properties in order of declaration, chained by FProperty::Next. TFieldIterator walks them. */
	FProperty* ChildProperties = nullptr;
	/** Own functions in order of declaration, chained by UField::Next. */
	UField* Children = nullptr;
	int32 PropertiesSize = 0;
	int32 MinAlignment = 1;

	UStruct* GetSuperStruct() const { return SuperStruct; }
	/** To be set before Link(). */
	void SetSuperStruct(UStruct* super) { SuperStruct = super; }
	int32 GetStructureSize() const { return (PropertiesSize + MinAlignment - 1) & ~(MinAlignment - 1); }
	int32 GetMinAlignment() const { return MinAlignment; }

	/** True for the type itself and everything below it, in constant time. */
	bool IsChildOf(const UStruct* parent) const
	{
		return parent && parent->Depth <= Depth && Ancestors && Ancestors[parent->Depth] == parent;
	}
	template <typename T>
	bool IsChildOf() const
	{
		return IsChildOf(T::StaticClass());
	}

	/** Own property or that of a parent; null when missing. Ignores case. */
	FProperty* FindPropertyByName(FName name) const;

	/** Closes the layout: from here on the type can be used, and no longer changed. */
	virtual void Link();

	/** Values in raw memory: default-initialise, destroy. */
	virtual void InitializeStruct(void* memory, int32 arrayDim = 1) const;
	virtual void DestroyStruct(void* memory, int32 arrayDim = 1) const;

	/** Named properties with their types, one after the other, closed by an end marker. Defaults may be null: all is written. */
	void SerializeTaggedProperties(FArchive& ar, uint8* data, const UStruct* defaultsStruct, const uint8* defaults) const;

	/** Keeps parents and functions of types that content declares. */
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);
	~UStruct() override;

private:
	friend struct FStructLayout;
	friend class FTypeBuilder;
	/** To the end of the own properties. */
	void AddProperty(FProperty* property);

	UStruct* SuperStruct = nullptr;
	/** What the object model derives from the properties, on first use. */
	mutable const FStructLayout* Layout = nullptr;
	/** The line of parents from the root down to this type; a type stands at its own depth in all that derive from it. */
	const UStruct** Ancestors = nullptr;
	int32 Depth = 0;
};

/** What a struct type can do by itself: see TStructOpsTypeTraits. */
enum EStructFlags : uint32
{
	STRUCT_NoFlags = 0,
	/** Numbers and nothing else: its bytes mean the same on every machine. */
	STRUCT_IsPlainOldData = 1u << 0,
	STRUCT_SerializeNative = 1u << 1,
	STRUCT_IdenticalNative = 1u << 2,
	STRUCT_NetSerializeNative = 1u << 3,
	STRUCT_NetDeltaSerializeNative = 1u << 4,
};
ENUM_CLASS_FLAGS(EStructFlags)

/** A struct marked USTRUCT. Its values are always handled by their own C++ operations, never member by member. */
UCLASS()
class ENGINE_API UScriptStruct : public UStruct
{
	GENERATED_BODY()
public:
	EStructFlags StructFlags = STRUCT_NoFlags;

	/** The C++ operations of the type. */
	const FStructOps& GetOps() const { return *Ops; }
	/** The name in C++, with its letter. */
	FString GetStructCPPName() const;

	void InitializeStruct(void* memory, int32 arrayDim = 1) const override;
	void DestroyStruct(void* memory, int32 arrayDim = 1) const override;
	/** Back to the initial value. */
	void ClearScriptStruct(void* memory, int32 arrayDim = 1) const;
	void CopyScriptStruct(void* target, const void* source, int32 arrayDim = 1) const;
	/** The struct's own equality, else that of all its properties. */
	bool CompareScriptStruct(const void* a, const void* b, uint32 portFlags) const;
	/** Fatal for a struct without hash. */
	uint32 GetStructTypeHash(const void* value) const;

	/** The struct's own form if it has one, else its tagged properties. Null defaults: every member is written. */
	void SerializeItem(FArchive& ar, void* value, const void* defaults) const;
	/** The struct's own network form if it has one, else its members; what has none is written as in an archive. */
	bool NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const;

	/** "(X=1.0,Y=2.0)". Members equal to the defaults are left out; null defaults: every member is written. */
	void ExportText(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const;
	/** Reads what ExportText writes; absent members keep their values. Returns the position behind the value, null on an error. */
	const TCHAR* ImportText(const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const;

private:
	friend class FTypeBuilder;
	const FStructOps* Ops = nullptr;
	bool bFilled = false;
};

/** An enum marked UENUM. Its last entry is the count: one is added where the source has none. */
UCLASS()
class ENGINE_API UEnum : public UField
{
	GENERATED_BODY()
public:
	/** How many entries there are, the count entry included. */
	int32 NumEnums() const { return Entries.Num(); }
	int64 GetValueByIndex(int32 index) const;
	/** INDEX_NONE for an unknown value. */
	int32 GetIndexByValue(int64 value) const;
	bool IsValidEnumValue(int64 value) const { return GetIndexByValue(value) != INDEX_NONE; }

	/** Short or full name, any case; INDEX_NONE when there is none. */
	int64 GetValueByNameString(const FString& name) const;

	/** "Uranium" for EOre::Uranium; empty for an unknown value. */
	FString GetNameStringByValue(int64 value) const;
	FString GetNameStringByIndex(int32 index) const;
	FText GetDisplayNameTextByValue(int64 value) const;
	FText GetDisplayNameTextByIndex(int32 index) const;

	/** The largest value: the count entry's. */
	int64 GetMaxEnumValue() const;

	/** How members of the type lie in memory. */
	int32 GetValueSize() const { return ValueSize; }
	bool IsSigned() const { return bSigned; }

private:
	friend class FTypeBuilder;
	struct FEntry
	{
		/** "EOre::Iron" for a scoped enum, "RP_Normal" for another. */
		FName Name;
		int64 Value;
		/** As the source spells it. */
		const char* ShortName;
		const char* DisplayName;
	};
	TArray<FEntry> Entries;
	uint8 ValueSize = 1;
	bool bSigned = false;
};

/** A body that content gives to a function. It may call the native one through UFunction::GetSuperFunction(). */
using FScriptBody = TFunction<void(UObject* object, void* parameters)>;

/** A function that can be called by name. Its properties are its parameters in order, the result last. */
UCLASS()
class ENGINE_API UFunction : public UStruct
{
	GENERATED_BODY()
public:
	EFunctionFlags FunctionFlags = FUNC_None;
	uint16 NumParms = 0;
	/** Size of the parameter block, the result included. */
	uint16 ParmsSize = 0;

	bool HasAnyFunctionFlags(uint32 flags) const { return (FunctionFlags & flags) != 0; }
	bool HasAllFunctionFlags(uint32 flags) const { return (FunctionFlags & flags) == flags; }

	/** The class that declares this entry: a content class for an override. */
	UClass* GetOuterUClass() const;
	/** The function that this one overrides, or null. */
	UFunction* GetSuperFunction() const { return Overridden; }
	/** Null for a function without result. */
	FProperty* GetReturnProperty() const { return ReturnProperty; }

	/** Runs this very entry on a block of parameters, whatever overrides it. Callers use UObject::ProcessEvent. */
	void Invoke(UObject* object, void* parameters) const;

	void Link() override;

private:
	friend UClass;
	friend class FTypeBuilder;
	void (*NativeBody)(UObject* object, void* parameters) = nullptr;
	FScriptBody ScriptBody;
	UFunction* Overridden = nullptr;
	FProperty* ReturnProperty = nullptr;
	/** One of 64 bits, chosen by the name: UClass::ScriptFunctionBits. */
	uint64 NameBit = 0;
};

/** An interface that a class has, inherited ones included. */
struct FImplementedInterface
{
	UClass* Class = nullptr;
	/** From the start of the object to its native half; INDEX_NONE when only content implements it. */
	int32 PointerOffset = INDEX_NONE;
};

/** A replicated property, or one element of a fixed array. */
struct FRepRecord
{
	FProperty* Property;
	int32 Index;
};

/**
 * A class: layout, functions, interfaces and the object that holds the defaults.
 *
 * Native ones come from the tables of the header tool. A content class is filled in this order: SetSuperStruct, AddInterface,
 * AddScriptFunction, Link; only then may its default object be built.
 */
UCLASS()
class ENGINE_API UClass : public UStruct
{
	GENERATED_BODY()
public:
	using FConstructor = void (*)(const FObjectInitializer&);
	using FReferenceReporter = void (*)(UObject*, FReferenceCollector&);

	/** Runs the C++ constructor of the nearest native class in prepared memory. */
	FConstructor ClassConstructor = nullptr;
	/** The nearest native class's AddReferencedObjects; it calls its base's. */
	FReferenceReporter ClassAddReferencedObjects = nullptr;
	EClassFlags ClassFlags = CLASS_None;
	/** Objects of this class live only inside objects of that one. */
	UClass* ClassWithin = nullptr;
	/** Which configuration file fills members marked Config, e.g. "Game". */
	FName ClassConfigName;

	bool HasAnyClassFlags(uint32 flags) const { return (ClassFlags & flags) != 0; }
	bool IsNative() const { return (ClassFlags & CLASS_Native) != 0; }
	UClass* GetSuperClass() const { return static_cast<UClass*>(GetSuperStruct()); }
	/** Package and name: "/Script/Varnholt.QPSchematic". */
	FTopLevelAssetPath GetClassPathName() const;

	/** The one object that holds the class's defaults. Made on first use unless that is declined. */
	UObject* GetDefaultObject(bool createIfNeeded = true) const
	{
		UObject* const known = __atomic_load_n(&ClassDefaultObject, __ATOMIC_ACQUIRE);
		return LIKELY(known != nullptr) || !createIfNeeded ? known : const_cast<UClass*>(this)->CreateDefaultObject();
	}
	template <typename T>
	T* GetDefaultObject() const
	{
		return static_cast<T*>(GetDefaultObject());
	}

	/** The most derived entry of that name, any case; null when missing. Lock-free. */
	UFunction* FindFunctionByName(FName name, EIncludeSuperFlag::Type includeSuper = EIncludeSuperFlag::IncludeSuper) const;
	/** The content body that replaces a native function in this class, or null. Costs next to nothing where there is none. */
	UFunction* FindScriptOverride(const UFunction* function) const
	{
		return LIKELY(!(ScriptFunctionBits & function->NameBit)) ? nullptr : FindScriptFunction(function->GetFName());
	}

	/** True for native and content implementers, inherited interfaces included. */
	bool ImplementsInterface(const UClass* interfaceClass) const { return FindInterface(interfaceClass) != nullptr; }
	const FImplementedInterface* FindInterface(const UClass* interfaceClass) const;
	const TArray<FImplementedInterface>& GetInterfaces() const { return Interfaces; }

	/** Filling a content class, before Link(). A function that a parent has keeps its parameters; another takes those given. */
	UFunction* AddScriptFunction(FName name, FScriptBody body, const UStruct* parameters = nullptr);
	void AddInterface(UClass* interfaceClass);
	void Link() override;

	/** Fills ClassReps on first need. Game thread. */
	void SetUpRuntimeReplicationData();
	/** Replicated properties by FProperty::RepIndex, each element of a fixed array by itself. */
	TArray<FRepRecord> ClassReps;

	/** Keeps also what only the class knows: its default object. */
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);
	void BeginDestroy() override;
	~UClass() override;

private:
	friend class FTypeBuilder;
	friend class FObjectFactory;
	friend ENGINE_API void GetDerivedClasses(const UClass* base, TArray<UClass*>& out, bool recursive);
	UObject* CreateDefaultObject();
	void AddFunction(UFunction* function);
	UFunction* FindScriptFunction(FName name) const;
	void InheritInterfaces();
	void MapFunctions();

	UObject* ClassDefaultObject = nullptr;
	/** What the next unnamed object of the class tries behind its "_". */
	int32 NextObjectNumber = 0;
	/** Every function by name, the most derived ones; shared with the parent where a class adds none. */
	const TMap<FName, UFunction*>* FunctionMap = nullptr;
	bool bOwnsFunctionMap = false;
	/** The bits of functions that content gave a body, in this class or a parent. */
	uint64 ScriptFunctionBits = 0;
	TArray<FImplementedInterface> Interfaces;
	/** Classes directly below this one, in order of their creation. */
	TArray<UClass*> Subclasses;
	/** Replicated elements, those of the parents included. */
	int32 NumReplicated = 0;
};

inline bool UObject::IsA(const UClass* type) const
{
	return GetClass()->IsChildOf(type);
}

/** The nearest class at or above this one that is written in C++. */
ENGINE_API UClass* GetParentNativeClass(UClass* type);

/** Every class in memory below a base, without the base, in an order that is the same on every run. */
ENGINE_API void GetDerivedClasses(const UClass* base, TArray<UClass*>& out, bool recursive = true);

/** Builds the descriptions and default objects of all types whose libraries were loaded since the last call. Game thread. */
ENGINE_API void ProcessNewlyLoadedUObjects();

template <typename T>
const T* GetDefault()
{
	return static_cast<const T*>(T::StaticClass()->GetDefaultObject());
}

template <typename T>
const T* GetDefault(const UClass* type)
{
	return static_cast<const T*>(type->GetDefaultObject());
}

template <typename T>
T* GetMutableDefault()
{
	return static_cast<T*>(T::StaticClass()->GetDefaultObject());
}

template <typename T>
T* GetMutableDefault(const UClass* type)
{
	return static_cast<T*>(type->GetDefaultObject());
}
