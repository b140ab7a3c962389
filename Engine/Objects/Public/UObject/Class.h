#pragma once

// Descriptions of types at run time: structs, functions, enums and classes. Each description is a UObject.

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

/** Selects whether a search or an iteration includes the parent types. */
namespace EIncludeSuperFlag
{
	enum Type
	{
		ExcludeSuper,
		IncludeSuper
	};
}

/** Alias for use with TFieldIterator. */
namespace EFieldIteratorFlags = EIncludeSuperFlag;

/** Base of types and functions. Properties derive from FProperty instead. */
UCLASS(Abstract)
class ENGINE_API UField : public UObject
{
	GENERATED_BODY()
public:
	/** For a function, the next function of the same class, in order of declaration. Not used for types. */
	UField* Next = nullptr;

	/** Returns the class that declares this field. For a class, returns the class itself. */
	UClass* GetOwnerClass() const;
	UStruct* GetOwnerStruct() const;
};

/**
 * Memory layout of a type: named properties at fixed offsets. The properties of the parent come first.
 *
 * Any thread may read it without a lock, because it never changes after its creation.
 */
UCLASS(Abstract)
class ENGINE_API UStruct : public UField
{
	GENERATED_BODY()
public:
	/** First property that this type declares. FProperty::Next links the others. Iterate over them with TFieldIterator. */
	FProperty* ChildProperties = nullptr;
	/** First function that this type declares. Further functions are linked by UField::Next, in order of declaration. */
	UField* Children = nullptr;
	int32 PropertiesSize = 0;
	int32 MinAlignment = 1;

	UStruct* GetSuperStruct() const { return SuperStruct; }
	/** Has to be called before Link(). */
	void SetSuperStruct(UStruct* super) { SuperStruct = super; }
	int32 GetStructureSize() const { return (PropertiesSize + MinAlignment - 1) & ~(MinAlignment - 1); }
	int32 GetMinAlignment() const { return MinAlignment; }

	/** Returns true if this type is `parent` or derives from it. Takes constant time. */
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

	/** Computes the layout. Afterwards, the type can be used but no longer changed. */
	virtual void Link();

	/** Constructs values in uninitialized memory. DestroyStruct destroys these values. */
	virtual void InitializeStruct(void* memory, int32 arrayDim = 1) const;
	virtual void DestroyStruct(void* memory, int32 arrayDim = 1) const;

	/** Serializes the properties with their names and types. Omits properties that equal `defaults`. If `defaults` is null, writes all. */
	void SerializeTaggedProperties(FArchive& ar, uint8* data, const UStruct* defaultsStruct, const uint8* defaults) const;

	/** Keeps the parents and functions of Blueprint classes alive. */
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);
	~UStruct() override;

private:
	friend struct FStructLayout;
	friend class FTypeBuilder;
	void AddProperty(FProperty* property);

	UStruct* SuperStruct = nullptr;
	/** Data for garbage collection, copying and saving of this type. Computed on first use. */
	mutable const FStructLayout* Layout = nullptr;
	/** Array of this type and all its ancestors, beginning with the root. The index is the depth. */
	const UStruct** Ancestors = nullptr;
	int32 Depth = 0;
};

/** Flags of a struct type. STRUCT_SerializeNative, for example, means that the type has its own Serialize function. */
enum EStructFlags : uint32
{
	STRUCT_NoFlags = 0,
	/** The struct contains only numbers. Its bytes therefore have the same meaning in every process. */
	STRUCT_IsPlainOldData = 1u << 0,
	STRUCT_SerializeNative = 1u << 1,
	STRUCT_IdenticalNative = 1u << 2,
	STRUCT_NetSerializeNative = 1u << 3,
	STRUCT_NetDeltaSerializeNative = 1u << 4,
};
ENUM_CLASS_FLAGS(EStructFlags)

/** Description of a struct marked USTRUCT. Values are constructed, copied and destroyed by the C++ type. */
UCLASS()
class ENGINE_API UScriptStruct : public UStruct
{
	GENERATED_BODY()
public:
	EStructFlags StructFlags = STRUCT_NoFlags;

	/** Returns the functions that create, copy, compare and destroy values of this type. */
	const FStructOps& GetOps() const { return *Ops; }
	/** Returns the C++ name, including its prefix letter, for example "FVector". */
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

	/** Serializes a value with the struct's own Serialize function if it has one, otherwise with SerializeTaggedProperties. */
	void SerializeItem(FArchive& ar, void* value, const void* defaults) const;
	/** Serializes a value in the struct's network format, or member by member if it has none. */
	bool NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const;

	/** Appends a value as text, for example "(X=1.0,Y=2.0)". Omits members that equal `defaults`. If `defaults` is null, writes all. */
	void ExportText(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const;
	/** Parses a text from ExportText. Missing members do not change. Returns the position after the value, or null after an error. */
	const TCHAR* ImportText(const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const;

private:
	friend class FTypeBuilder;
	const FStructOps* Ops = nullptr;
	bool bFilled = false;
};

/** Description of an enum marked UENUM. The last entry only marks the end, for example EOre_MAX. It is added if missing. */
UCLASS()
class ENGINE_API UEnum : public UField
{
	GENERATED_BODY()
public:
	/** Number of entries, including the last entry that only marks the end, for example EOre_MAX. */
	int32 NumEnums() const { return Entries.Num(); }
	int64 GetValueByIndex(int32 index) const;
	/** Returns INDEX_NONE if there is no such entry. */
	int32 GetIndexByValue(int64 value) const;
	bool IsValidEnumValue(int64 value) const { return GetIndexByValue(value) != INDEX_NONE; }

	/** Returns INDEX_NONE if the name is unknown. Accepts the short and the full name, in any letter case. */
	int64 GetValueByNameString(const FString& name) const;

	/** Returns the short name of an entry, for example "Uranium" for EOre::Uranium. Empty if the value is unknown. */
	FString GetNameStringByValue(int64 value) const;
	FString GetNameStringByIndex(int32 index) const;
	FText GetDisplayNameTextByValue(int64 value) const;
	FText GetDisplayNameTextByIndex(int32 index) const;

	/** Returns the largest value of all entries. This is usually the value of the last entry, for example EOre_MAX. */
	int64 GetMaxEnumValue() const;

	/** Size in bytes of a variable of this type. */
	int32 GetValueSize() const { return ValueSize; }
	bool IsSigned() const { return bSigned; }

private:
	friend class FTypeBuilder;
	struct FEntry
	{
		/** Full name of the entry, for example "EOre::Iron" if the enum is scoped, or "RP_Normal" if it is not. */
		FName Name;
		int64 Value;
		/** Name without the name of the enum, for example "Iron" for EOre::Iron. */
		const char* ShortName;
		const char* DisplayName;
	};
	TArray<FEntry> Entries;
	uint8 ValueSize = 1;
	bool bSigned = false;
};

/** Body of a function in a Blueprint class. To call the overridden native function, use UFunction::GetSuperFunction(). */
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

	/** Returns the class that contains this function. For an override, this is the overriding class, not its parent. */
	UClass* GetOuterUClass() const;
	/** Returns the function that this function overrides. Null if there is none. */
	UFunction* GetSuperFunction() const { return Overridden; }
	/** Null if the function has no result. */
	FProperty* GetReturnProperty() const { return ReturnProperty; }

	/** Calls exactly this function, even if a subclass overrides it. Usually, call UObject::ProcessEvent instead. */
	void Invoke(UObject* object, void* parameters) const;

	void Link() override;

private:
	friend UClass;
	friend class FTypeBuilder;
	void (*NativeBody)(UObject* object, void* parameters) = nullptr;
	FScriptBody ScriptBody;
	UFunction* Overridden = nullptr;
	FProperty* ReturnProperty = nullptr;
	/** Bit that stands for the function's name in the Bloom filter UClass::ScriptFunctionBits. */
	uint64 NameBit = 0;
};

/** Interface that a class implements or inherits. */
struct FImplementedInterface
{
	UClass* Class = nullptr;
	/** Offset in bytes from the object to its C++ interface class. INDEX_NONE if only a Blueprint class implements the interface. */
	int32 PointerOffset = INDEX_NONE;
};

/** A replicated property, or one element of a fixed array. */
struct FRepRecord
{
	FProperty* Property;
	int32 Index;
};

/**
 * Description of a class: its layout, functions, interfaces and default object.
 *
 * To create a Blueprint class, call SetSuperStruct, AddInterface, AddScriptFunction and Link, in this order. Its default object must not be
 * created before these calls.
 */
UCLASS()
class ENGINE_API UClass : public UStruct
{
	GENERATED_BODY()
public:
	using FConstructor = void (*)(const FObjectInitializer&);
	using FReferenceReporter = void (*)(UObject*, FReferenceCollector&);

	/** Function that calls the C++ constructor of the nearest native class. The memory of the object has to be allocated before. */
	FConstructor ClassConstructor = nullptr;
	/** AddReferencedObjects of the nearest native class. It also calls the AddReferencedObjects of its base class. */
	FReferenceReporter ClassAddReferencedObjects = nullptr;
	EClassFlags ClassFlags = CLASS_None;
	/** Class that the outer of each object must have. Null if any outer is allowed. */
	UClass* ClassWithin = nullptr;
	/** Name of the configuration file that contains the members marked Config, for example "Game". */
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

	/** Returns the most derived function with this name. Null if there is none. Not case-sensitive. Needs no lock. */
	UFunction* FindFunctionByName(FName name, EIncludeSuperFlag::Type includeSuper = EIncludeSuperFlag::IncludeSuper) const;
	/** Returns the Blueprint function that overrides a native function in this class. If there is none, returns null very quickly. */
	UFunction* FindScriptOverride(const UFunction* function) const
	{
		return LIKELY(!(ScriptFunctionBits & function->NameBit)) ? nullptr : FindScriptFunction(function->GetFName());
	}

	/** Returns true if the class implements the interface in C++ or in a Blueprint, or inherits it. */
	bool ImplementsInterface(const UClass* interfaceClass) const { return FindInterface(interfaceClass) != nullptr; }
	const FImplementedInterface* FindInterface(const UClass* interfaceClass) const;
	const TArray<FImplementedInterface>& GetInterfaces() const { return Interfaces; }

	/**
	 * Adds a function to a Blueprint class before Link(). If it overrides nothing, its parameters are the members of `parameters`.
	 */
	UFunction* AddScriptFunction(FName name, FScriptBody body, const UStruct* parameters = nullptr);
	void AddInterface(UClass* interfaceClass);
	void Link() override;

	/** Fills ClassReps on first use. Game thread only. */
	void SetUpRuntimeReplicationData();
	/** Replicated properties, indexed by FProperty::RepIndex. Each element of a fixed array has its own entry. */
	TArray<FRepRecord> ClassReps;

	/** Reports the references of a class to the garbage collector. These include the default object, which nothing else keeps alive. */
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
	/** Number for the name of the next unnamed object. Numbers in use are skipped. */
	int32 NextObjectNumber = 0;
	/** All functions by name, including inherited ones. Shared with the parent if this class adds no functions. */
	const TMap<FName, UFunction*>* FunctionMap = nullptr;
	bool bOwnsFunctionMap = false;
	/** Bloom filter with the names of all functions that are implemented in Blueprints. Speeds up FindScriptOverride. */
	uint64 ScriptFunctionBits = 0;
	TArray<FImplementedInterface> Interfaces;
	/** Direct subclasses in order of creation. */
	TArray<UClass*> Subclasses;
	/** Number of replicated properties, including those of the parents. Each element of a fixed array counts separately. */
	int32 NumReplicated = 0;
};

inline bool UObject::IsA(const UClass* type) const
{
	return GetClass()->IsChildOf(type);
}

/** Returns the class itself if it is native, otherwise its nearest native parent. */
ENGINE_API UClass* GetParentNativeClass(UClass* type);

/** Finds all loaded classes that derive from `base`. `base` itself is not included. The order is the same in every run. */
ENGINE_API void GetDerivedClasses(const UClass* base, TArray<UClass*>& out, bool recursive = true);

/** Creates the descriptions and default objects of all types in libraries that were loaded since the last call. Game thread only. */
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
