#pragma once

// Descriptions of types at run time: structs, functions, enums and classes. Each description is an object itself.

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

/** Whether a search or an iteration includes the parents. */
namespace EIncludeSuperFlag
{
	enum Type
	{
		ExcludeSuper,
		IncludeSuper
	};
}

/** Alias that users of TFieldIterator expect. */
namespace EFieldIteratorFlags = EIncludeSuperFlag;

/** Base of types and functions. Properties derive from FProperty instead. */
UCLASS(Abstract)
class ENGINE_API UField : public UObject
{
	GENERATED_BODY()
public:
	/** Next function of the same class, in order of declaration. */
	UField* Next = nullptr;

	/** Returns the class that declares this field. For a class, returns the class itself. */
	UClass* GetOwnerClass() const;
	UStruct* GetOwnerStruct() const;
};

/**
 * Memory layout of a type: named properties at fixed offsets, after those of the parent.
 *
 * Complete before other code can access it, and constant from then on. Therefore any thread may read it without a lock.
 */
UCLASS(Abstract)
class ENGINE_API UStruct : public UField
{
	GENERATED_BODY()
public:
	/** Own properties in order of declaration, linked by FProperty::Next. Iterate over them with TFieldIterator. */
	FProperty* ChildProperties = nullptr;
	/** Own functions in order of declaration, linked by UField::Next. */
	UField* Children = nullptr;
	int32 PropertiesSize = 0;
	int32 MinAlignment = 1;

	UStruct* GetSuperStruct() const { return SuperStruct; }
	/** Has to be called before Link(). */
	void SetSuperStruct(UStruct* super) { SuperStruct = super; }
	int32 GetStructureSize() const { return (PropertiesSize + MinAlignment - 1) & ~(MinAlignment - 1); }
	int32 GetMinAlignment() const { return MinAlignment; }

	/** Returns true for the type itself and all types that derive from it. Takes constant time. */
	bool IsChildOf(const UStruct* parent) const
	{
		return parent && parent->Depth <= Depth && Ancestors && Ancestors[parent->Depth] == parent;
	}
	template <typename T>
	bool IsChildOf() const
	{
		return IsChildOf(T::StaticClass());
	}

	/** Finds a property of this type or a parent. Not case-sensitive. Returns null if there is none. */
	FProperty* FindPropertyByName(FName name) const;

	/** Completes the layout. After this call the type can be used, but no longer changed. */
	virtual void Link();

	/** Initialize and destroy values in raw memory. */
	virtual void InitializeStruct(void* memory, int32 arrayDim = 1) const;
	virtual void DestroyStruct(void* memory, int32 arrayDim = 1) const;

	/** Serializes the properties with their names and types, then an end marker. If `defaults` is null, all properties are written. */
	void SerializeTaggedProperties(FArchive& ar, uint8* data, const UStruct* defaultsStruct, const uint8* defaults) const;

	/** Keeps the parents and functions of content classes alive. */
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);
	~UStruct() override;

private:
	friend struct FStructLayout;
	friend class FTypeBuilder;
	/** Appends a property to those of this type. */
	void AddProperty(FProperty* property);

	UStruct* SuperStruct = nullptr;
	/** Data that the object system computes from the properties on first use. */
	mutable const FStructLayout* Layout = nullptr;
	/** All ancestors from the root to this type, indexed by their depth. */
	const UStruct** Ancestors = nullptr;
	int32 Depth = 0;
};

/** Operations that a struct type implements itself. See TStructOpsTypeTraits. */
enum EStructFlags : uint32
{
	STRUCT_NoFlags = 0,
	/** Consists only of numbers, so that its bytes mean the same in every process. */
	STRUCT_IsPlainOldData = 1u << 0,
	STRUCT_SerializeNative = 1u << 1,
	STRUCT_IdenticalNative = 1u << 2,
	STRUCT_NetSerializeNative = 1u << 3,
	STRUCT_NetDeltaSerializeNative = 1u << 4,
};
ENUM_CLASS_FLAGS(EStructFlags)

/** Struct marked USTRUCT. Its values are constructed, copied and destroyed by the C++ type, not member by member. */
UCLASS()
class ENGINE_API UScriptStruct : public UStruct
{
	GENERATED_BODY()
public:
	EStructFlags StructFlags = STRUCT_NoFlags;

	/** Returns the C++ operations of the type. */
	const FStructOps& GetOps() const { return *Ops; }
	/** Returns the C++ name, including its prefix letter. */
	FString GetStructCPPName() const;

	void InitializeStruct(void* memory, int32 arrayDim = 1) const override;
	void DestroyStruct(void* memory, int32 arrayDim = 1) const override;
	/** Resets a value to its initial state. */
	void ClearScriptStruct(void* memory, int32 arrayDim = 1) const;
	void CopyScriptStruct(void* target, const void* source, int32 arrayDim = 1) const;
	/** Compares two values with the struct's own operator if it has one, otherwise property by property. */
	bool CompareScriptStruct(const void* a, const void* b, uint32 portFlags) const;
	/** Fatal if the struct has no hash function. */
	uint32 GetStructTypeHash(const void* value) const;

	/**
	 * Serializes a value with the struct's own Serialize function if it has one, otherwise as tagged properties. If `defaults` is
	 * null, all members are written.
	 */
	void SerializeItem(FArchive& ar, void* value, const void* defaults) const;
	/** Serializes a value in the struct's own network format. If it has none, serializes each member in the format of that member. */
	bool NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const;

	/** Writes a text such as "(X=1.0,Y=2.0)", without members that equal `defaults`. If `defaults` is null, all members are written. */
	void ExportText(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const;
	/** Parses the text of ExportText. Missing members keep their values. Returns the position behind the value, or null after an error. */
	const TCHAR* ImportText(const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const;

private:
	friend class FTypeBuilder;
	const FStructOps* Ops = nullptr;
	bool bFilled = false;
};

/** Enum marked UENUM. Its last entry is the count. If the source declares none, it is added. */
UCLASS()
class ENGINE_API UEnum : public UField
{
	GENERATED_BODY()
public:
	/** Number of entries, including the count entry. */
	int32 NumEnums() const { return Entries.Num(); }
	int64 GetValueByIndex(int32 index) const;
	/** Returns INDEX_NONE if the value is unknown. */
	int32 GetIndexByValue(int64 value) const;
	bool IsValidEnumValue(int64 value) const { return GetIndexByValue(value) != INDEX_NONE; }

	/** Accepts the short and the full name, in any letter case. Returns INDEX_NONE if the name is unknown. */
	int64 GetValueByNameString(const FString& name) const;

	/** Returns "Uranium" for EOre::Uranium, or an empty string if the value is unknown. */
	FString GetNameStringByValue(int64 value) const;
	FString GetNameStringByIndex(int32 index) const;
	FText GetDisplayNameTextByValue(int64 value) const;
	FText GetDisplayNameTextByIndex(int32 index) const;

	/** Returns the value of the count entry, which is the largest. */
	int64 GetMaxEnumValue() const;

	/** Size in bytes of a variable of this type. */
	int32 GetValueSize() const { return ValueSize; }
	bool IsSigned() const { return bSigned; }

private:
	friend class FTypeBuilder;
	struct FEntry
	{
		/** For example "EOre::Iron" for a scoped enum, and "RP_Normal" for an unscoped one. */
		FName Name;
		int64 Value;
		/** Name as it is written in the source. */
		const char* ShortName;
		const char* DisplayName;
	};
	TArray<FEntry> Entries;
	uint8 ValueSize = 1;
	bool bSigned = false;
};

/** Body that content gives to a function. It can call the native function through UFunction::GetSuperFunction(). */
using FScriptBody = TFunction<void(UObject* object, void* parameters)>;

/** Function that can be called by name. Its properties are its parameters in order, followed by the result. */
UCLASS()
class ENGINE_API UFunction : public UStruct
{
	GENERATED_BODY()
public:
	EFunctionFlags FunctionFlags = FUNC_None;
	uint16 NumParms = 0;
	/** Size of the parameter block in bytes, including the result. */
	uint16 ParmsSize = 0;

	bool HasAnyFunctionFlags(uint32 flags) const { return (FunctionFlags & flags) != 0; }
	bool HasAllFunctionFlags(uint32 flags) const { return (FunctionFlags & flags) == flags; }

	/** Returns the class that declares this function. For an override in content, returns the content class. */
	UClass* GetOuterUClass() const;
	/** The function that this one overrides, or null. */
	UFunction* GetSuperFunction() const { return Overridden; }
	/** Null if the function has no result. */
	FProperty* GetReturnProperty() const { return ReturnProperty; }

	/** Calls exactly this function with a block of parameters, even if it is overridden. Other code calls UObject::ProcessEvent. */
	void Invoke(UObject* object, void* parameters) const;

	void Link() override;

private:
	friend UClass;
	friend class FTypeBuilder;
	void (*NativeBody)(UObject* object, void* parameters) = nullptr;
	FScriptBody ScriptBody;
	UFunction* Overridden = nullptr;
	FProperty* ReturnProperty = nullptr;
	/** One of 64 bits, selected by the name. See UClass::ScriptFunctionBits. */
	uint64 NameBit = 0;
};

/** Interface that a class implements or inherits. */
struct FImplementedInterface
{
	UClass* Class = nullptr;
	/** Offset from the object to its native interface class. INDEX_NONE if only content implements the interface. */
	int32 PointerOffset = INDEX_NONE;
};

/** A replicated property, or one element of a fixed array. */
struct FRepRecord
{
	FProperty* Property;
	int32 Index;
};

/**
 * Class: its layout, functions, interfaces and default object.
 *
 * Native classes are built from the tables of the header tool. A content class is built in this order: SetSuperStruct,
 * AddInterface, AddScriptFunction, Link. Only then may its default object be created.
 */
UCLASS()
class ENGINE_API UClass : public UStruct
{
	GENERATED_BODY()
public:
	using FConstructor = void (*)(const FObjectInitializer&);
	using FReferenceReporter = void (*)(UObject*, FReferenceCollector&);

	/** Calls the C++ constructor of the nearest native class in prepared memory. */
	FConstructor ClassConstructor = nullptr;
	/** AddReferencedObjects of the nearest native class, which also calls that of its base class. */
	FReferenceReporter ClassAddReferencedObjects = nullptr;
	EClassFlags ClassFlags = CLASS_None;
	/** Objects of this class exist only inside objects of ClassWithin. */
	UClass* ClassWithin = nullptr;
	/** Name of the configuration file for members marked Config, for example "Game". */
	FName ClassConfigName;

	bool HasAnyClassFlags(uint32 flags) const { return (ClassFlags & flags) != 0; }
	bool IsNative() const { return (ClassFlags & CLASS_Native) != 0; }
	UClass* GetSuperClass() const { return static_cast<UClass*>(GetSuperStruct()); }
	/** Returns package and name, for example "/Script/Varnholt.QPSchematic". */
	FTopLevelAssetPath GetClassPathName() const;

	/** Returns the object with the default values of the class. Creates it on first use, unless `createIfNeeded` is false. */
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

	/** Finds the most derived function of that name. Not case-sensitive. Returns null if there is none. Takes no lock. */
	UFunction* FindFunctionByName(FName name, EIncludeSuperFlag::Type includeSuper = EIncludeSuperFlag::IncludeSuper) const;
	/** Returns the content function that overrides a native one in this class, or null. Very fast if there is no override. */
	UFunction* FindScriptOverride(const UFunction* function) const
	{
		return LIKELY(!(ScriptFunctionBits & function->NameBit)) ? nullptr : FindScriptFunction(function->GetFName());
	}

	/** Returns true if the class implements the interface in C++ or in content, or inherits it. */
	bool ImplementsInterface(const UClass* interfaceClass) const { return FindInterface(interfaceClass) != nullptr; }
	const FImplementedInterface* FindInterface(const UClass* interfaceClass) const;
	const TArray<FImplementedInterface>& GetInterfaces() const { return Interfaces; }

	/** Adds a function to a content class, before Link(). `parameters` is used only if no parent has a function of this name. */
	UFunction* AddScriptFunction(FName name, FScriptBody body, const UStruct* parameters = nullptr);
	void AddInterface(UClass* interfaceClass);
	void Link() override;

	/** Fills ClassReps on first use. Game thread only. */
	void SetUpRuntimeReplicationData();
	/** Replicated properties, indexed by FProperty::RepIndex. Each element of a fixed array has its own entry. */
	TArray<FRepRecord> ClassReps;

	/** Keeps the default object alive as well, because only its class refers to it. */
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
	/** First number that the next unnamed object of the class tries as its suffix. */
	int32 NextObjectNumber = 0;
	/** All functions by name, the most derived ones. Shared with the parent if this class adds none. */
	const TMap<FName, UFunction*>* FunctionMap = nullptr;
	bool bOwnsFunctionMap = false;
	/** NameBit values of all functions that have a body in content, in this class or a parent. */
	uint64 ScriptFunctionBits = 0;
	TArray<FImplementedInterface> Interfaces;
	/** Direct subclasses in order of creation. */
	TArray<UClass*> Subclasses;
	/** Number of replicated elements, including those of the parents. */
	int32 NumReplicated = 0;
};

inline bool UObject::IsA(const UClass* type) const
{
	return GetClass()->IsChildOf(type);
}

/** Returns the class itself if it is native, otherwise its nearest native parent. */
ENGINE_API UClass* GetParentNativeClass(UClass* type);

/** Returns all loaded classes that derive from `base`, without `base` itself. The order is the same on every run. */
ENGINE_API void GetDerivedClasses(const UClass* base, TArray<UClass*>& out, bool recursive = true);

/** Builds the descriptions and default objects of all types whose libraries were loaded since the last call. Game thread only. */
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
