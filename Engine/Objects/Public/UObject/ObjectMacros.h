#pragma once

// Macros for the header tool, and the flags of objects, classes, functions and properties.
// Every header with reflected types has to include its own "Name.generated.h" as its last include.

#include "CoreTypes.h"

class UClass;
class UEnum;
class UFunction;
class UObject;
class UScriptStruct;

// Only the header tool reads these macros. They are empty for the compiler.
#define UCLASS(...)
#define UINTERFACE(...)
#define USTRUCT(...)
#define UENUM(...)
#define UMETA(...)
#define UFUNCTION(...)
#define UPROPERTY(...)
#define UPARAM(...)

/** 1 for the compiler, 0 for the header tool. Only the header tool reads the code inside `#if !CPP`. */
#define CPP 1

/** Has to be the first line of each reflected type. The header tool generates its content. */
#define GENERATED_BODY(...) GENERATED_BODY_OF(REFLECTED_FILE, __LINE__)
#define GENERATED_BODY_OF(file, line) GENERATED_BODY_OF_INNER(file, line)
#define GENERATED_BODY_OF_INNER(file, line) GENERATED_BODY_##file##_##line

/**
 * Body of a virtual function that subclasses have to override: `virtual int32 Count() const PURE_VIRTUAL(UFoo::Count, return 0;);`
 *
 * Reflected classes cannot use `= 0`, because abstract classes also have a default object.
 */
#define PURE_VIRTUAL(Function, ...)                                                                                              \
	{                                                                                                                            \
		checkf(false, TEXT("%s has to be overridden."), TEXT(#Function));                                                        \
		__VA_ARGS__                                                                                                              \
	}

/** Flags of an object. They are never saved. The game module uses bits 27 and 28 for its own flags. */
enum EObjectFlags : uint32
{
	RF_NoFlags = 0,
	RF_Public = 1u << 0,
	/** The garbage collector keeps the object as long as its package is loaded. */
	RF_Standalone = 1u << 1,
	RF_Transactional = 1u << 2,
	RF_ClassDefaultObject = 1u << 3,
	/** The object is a default object or a component template, or is inside one. */
	RF_ArchetypeObject = 1u << 4,
	RF_Transient = 1u << 5,
	/** The object was loaded with its package or level. Not set for objects that were created or spawned at run time. */
	RF_WasLoaded = 1u << 6,
	/** The object is being loaded, and its data is not complete yet. */
	RF_NeedLoad = 1u << 7,
	RF_NeedPostLoad = 1u << 8,
	/** The object is being created. Its constructors have not returned, or its default values are not set yet. */
	RF_NeedInitialization = 1u << 9,
	RF_DefaultSubObject = 1u << 10,
	RF_BeginDestroyed = 1u << 11,
	RF_FinishDestroyed = 1u << 12,
	RF_LoadCompleted = 1u << 13,
};
ENUM_CLASS_FLAGS(EObjectFlags)

/** Further flags of an object, mainly for the garbage collector. Stored separately from EObjectFlags. Any thread can change them. */
enum class EInternalObjectFlags : uint32
{
	None = 0,
	RootSet = 1u << 0,
	/** The object was destroyed. IsValid() returns false, but the memory stays readable until the next garbage collection. */
	Garbage = 1u << 1,
	Unreachable = 1u << 2,
	/** The object describes a C++ type, or is the default object of a C++ class. It is never freed. */
	Native = 1u << 3,
};
ENUM_CLASS_FLAGS(EInternalObjectFlags)

enum EClassFlags : uint32
{
	CLASS_None = 0,
	/** Objects of the class can be neither created nor spawned. Not inherited. */
	CLASS_Abstract = 1u << 0,
	/** Members marked Config are read from the configuration file of the class. */
	CLASS_Config = 1u << 1,
	CLASS_DefaultConfig = 1u << 2,
	CLASS_Transient = 1u << 3,
	CLASS_Native = 1u << 4,
	CLASS_Deprecated = 1u << 5,
	CLASS_Interface = 1u << 6,
	/** An asset file can define a new object of this class as the value of a property. */
	CLASS_EditInlineNew = 1u << 7,
	/** Properties that refer to this class own their object, as if they were marked Instanced. */
	CLASS_DefaultToInstanced = 1u << 8,
	/** The class is a Blueprint class, and has no C++ type of its own. */
	CLASS_CompiledFromBlueprint = 1u << 9,
	CLASS_NotPlaceable = 1u << 10,
	/** Objects of this class never change. A copied object therefore shares them with the original. */
	CLASS_Const = 1u << 11,
	CLASS_GlobalUserConfig = 1u << 12,
	CLASS_PerObjectConfig = 1u << 13,
	CLASS_MinimalAPI = 1u << 14,
	CLASS_Blueprintable = 1u << 15,
	CLASS_Hidden = 1u << 16,

	/** Flags that subclasses inherit. */
	CLASS_Inherit = CLASS_Config | CLASS_DefaultConfig | CLASS_Transient | CLASS_EditInlineNew | CLASS_DefaultToInstanced |
					CLASS_NotPlaceable | CLASS_Const | CLASS_GlobalUserConfig | CLASS_PerObjectConfig | CLASS_Blueprintable |
					CLASS_Interface,
};
ENUM_CLASS_FLAGS(EClassFlags)

enum EFunctionFlags : uint32
{
	FUNC_None = 0,
	/** The function has a C++ body. */
	FUNC_Native = 1u << 0,
	FUNC_Public = 1u << 1,
	FUNC_Protected = 1u << 2,
	FUNC_Private = 1u << 3,
	/** The function is listed on the cheat board, which is a menu with all cheats. */
	FUNC_CheatBoard = 0x10,
	/** The function can be called in the console. */
	FUNC_Exec = 1u << 5,
	/** The function is declared in C++, and Blueprint classes can override it. FUNC_BlueprintEvent is set, too. */
	FUNC_Event = 1u << 6,
	FUNC_BlueprintEvent = 1u << 7,
	FUNC_BlueprintCallable = 1u << 8,
	FUNC_BlueprintPure = 1u << 9,
	/** If a Blueprint calls the function on a client, the call is ignored. */
	FUNC_BlueprintAuthorityOnly = 1u << 10,
	FUNC_BlueprintCosmetic = 1u << 11,
	FUNC_Const = 1u << 12,
	FUNC_Static = 1u << 13,
	FUNC_Net = 1u << 14,
	FUNC_NetReliable = 1u << 15,
	FUNC_NetServer = 1u << 16,
	FUNC_NetClient = 1u << 17,
	FUNC_NetMulticast = 1u << 18,
	FUNC_NetValidate = 1u << 19,
	FUNC_HasOutParms = 1u << 20,
	/** Not a function that can be called, but the signature of a script delegate. */
	FUNC_Delegate = 1u << 21,
	FUNC_MulticastDelegate = 1u << 22,
	/** The function computes a value of a view model. Listeners are notified when the value changes. */
	FUNC_FieldNotify = 1u << 23,
};
ENUM_CLASS_FLAGS(EFunctionFlags)

enum EPropertyFlags : uint64
{
	CPF_None = 0,
	CPF_Edit = 1ull << 0,
	CPF_EditConst = 1ull << 1,
	CPF_DisableEditOnInstance = 1ull << 2,
	CPF_DisableEditOnTemplate = 1ull << 3,
	CPF_BlueprintVisible = 1ull << 4,
	CPF_BlueprintReadOnly = 1ull << 5,
	CPF_BlueprintAssignable = 1ull << 6,
	CPF_BlueprintCallable = 1ull << 7,
	CPF_BlueprintAuthorityOnly = 1ull << 8,
	CPF_SaveGame = 1ull << 9,
	/** The value is never saved. */
	CPF_Transient = 1ull << 10,
	CPF_DuplicateTransient = 1ull << 11,
	/** The value is read from old data, but is never saved. */
	CPF_Deprecated = 1ull << 12,
	CPF_Config = 1ull << 13,
	/** The value is read from the configuration section of the class that declares the member, even for subclasses. */
	CPF_GlobalConfig = 1ull << 14,
	/** The member is replicated. */
	CPF_Net = 1ull << 15,
	/** The member is replicated, and the function FProperty::RepNotifyFunc is called after a change. */
	CPF_RepNotify = 1ull << 16,
	/** The member is not replicated, although the struct that contains it is replicated. */
	CPF_RepSkip = 1ull << 17,
	/** The referenced object belongs to the object that has this member. The two are copied together. */
	CPF_InstancedReference = 1ull << 18,
	/** The asset registry lists the value as a tag of the asset. */
	CPF_AssetRegistrySearchable = 1ull << 20,
	CPF_NoClear = 1ull << 21,
	CPF_EditFixedSize = 1ull << 22,
	CPF_ExposeOnSpawn = 1ull << 23,
	CPF_AdvancedDisplay = 1ull << 24,
	CPF_SimpleDisplay = 1ull << 25,
	CPF_Interp = 1ull << 26,
	/** The member is a value of a view model. Listeners are notified when it changes. */
	CPF_FieldNotify = 1ull << 27,
	CPF_Parm = 1ull << 32,
	CPF_OutParm = 1ull << 33,
	CPF_ReturnParm = 1ull << 34,
	CPF_ReferenceParm = 1ull << 35,
	CPF_ConstParm = 1ull << 36,
	/** The value contains only numbers. Its bytes therefore have the same meaning in every process. */
	CPF_IsPlainOldData = 1ull << 37,
	/** All bytes of the initial value are 0. */
	CPF_ZeroConstructor = 1ull << 38,
	CPF_NoDestructor = 1ull << 39,
	/** The type of the value has a hash function. It can therefore be used as a key. */
	CPF_HasGetValueTypeHash = 1ull << 40,
	/** Holograms (previews of buildings) send this member to the server when the player places the building. */
	CPF_CustomSerialization = 1ull << 56,
};
ENUM_CLASS_FLAGS(EPropertyFlags)

/** Options for exporting, importing and comparing values as text. */
enum EPropertyPortFlags : uint32
{
	PPF_None = 0,
	/** The value is part of a list or struct. Strings are written in quotes. */
	PPF_Delimited = 1u << 0,
	/** The text is for a configuration file or the console. */
	PPF_Config = 1u << 1,
};
ENUM_CLASS_FLAGS(EPropertyPortFlags)
