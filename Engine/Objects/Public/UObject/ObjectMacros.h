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

/** 0 only in the header tool. Code in `#if !CPP` tells the tool the reflected members of types that are declared without macros. */
#define CPP 1

/** First line of each reflected type. The header tool generates its content as one macro for each line number. */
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

/** Flags of an object. Bits 27 and 28 belong to the game module. Never saved. */
enum EObjectFlags : uint32
{
	RF_NoFlags = 0,
	RF_Public = 1u << 0,
	/** Kept by the garbage collector as long as the package is loaded. */
	RF_Standalone = 1u << 1,
	RF_Transactional = 1u << 2,
	RF_ClassDefaultObject = 1u << 3,
	/** A default object, a component template, or anything inside one. */
	RF_ArchetypeObject = 1u << 4,
	RF_Transient = 1u << 5,
	/** Loaded with its package or level. Not set for objects that were created or spawned at run time. */
	RF_WasLoaded = 1u << 6,
	/** Being loaded. Its data is not complete yet. */
	RF_NeedLoad = 1u << 7,
	RF_NeedPostLoad = 1u << 8,
	/** Being created. Its constructors or default values are not finished yet. */
	RF_NeedInitialization = 1u << 9,
	RF_DefaultSubObject = 1u << 10,
	RF_BeginDestroyed = 1u << 11,
	RF_FinishDestroyed = 1u << 12,
	RF_LoadCompleted = 1u << 13,
};
ENUM_CLASS_FLAGS(EObjectFlags)

/** Marks of the garbage collector, stored separately from EObjectFlags and changed by compare-and-swap. */
enum class EInternalObjectFlags : uint32
{
	None = 0,
	RootSet = 1u << 0,
	/** Dead: IsValid() returns false, but the memory stays until the next collection. */
	Garbage = 1u << 1,
	Unreachable = 1u << 2,
	/** Type that is compiled into a library. Never collected. */
	Native = 1u << 3,
};
ENUM_CLASS_FLAGS(EInternalObjectFlags)

enum EClassFlags : uint32
{
	CLASS_None = 0,
	/** Objects of the class can be neither created nor spawned. Not inherited. */
	CLASS_Abstract = 1u << 0,
	/** Members marked Config are filled from the class's configuration file. */
	CLASS_Config = 1u << 1,
	CLASS_DefaultConfig = 1u << 2,
	CLASS_Transient = 1u << 3,
	CLASS_Native = 1u << 4,
	CLASS_Deprecated = 1u << 5,
	CLASS_Interface = 1u << 6,
	/** Objects of the class may be created inside the object that refers to them. */
	CLASS_EditInlineNew = 1u << 7,
	/** Members that refer to this class are always Instanced. */
	CLASS_DefaultToInstanced = 1u << 8,
	/** Declared by content, without a C++ type of its own. */
	CLASS_CompiledFromBlueprint = 1u << 9,
	CLASS_NotPlaceable = 1u << 10,
	/** Objects of the class never change. Copies of their owner refer to the same object, unless the class is also DefaultToInstanced. */
	CLASS_Const = 1u << 11,
	CLASS_GlobalUserConfig = 1u << 12,
	CLASS_PerObjectConfig = 1u << 13,
	CLASS_MinimalAPI = 1u << 14,
	CLASS_Blueprintable = 1u << 15,
	CLASS_Hidden = 1u << 16,

	/** Flags that a class inherits from its parent. */
	CLASS_Inherit = CLASS_Config | CLASS_DefaultConfig | CLASS_Transient | CLASS_EditInlineNew | CLASS_DefaultToInstanced |
					CLASS_NotPlaceable | CLASS_Const | CLASS_GlobalUserConfig | CLASS_PerObjectConfig | CLASS_Blueprintable |
					CLASS_Interface,
};
ENUM_CLASS_FLAGS(EClassFlags)

enum EFunctionFlags : uint32
{
	FUNC_None = 0,
	/** Has a C++ body. */
	FUNC_Native = 1u << 0,
	FUNC_Public = 1u << 1,
	FUNC_Protected = 1u << 2,
	FUNC_Private = 1u << 3,
	/** Listed on the cheat board. Set where the function is declared, but not for its server counterpart. */
	FUNC_CheatBoard = 0x10,
	/** Can be called from the console. */
	FUNC_Exec = 1u << 5,
	/** Content may override it. */
	FUNC_Event = 1u << 6,
	FUNC_BlueprintEvent = 1u << 7,
	FUNC_BlueprintCallable = 1u << 8,
	FUNC_BlueprintPure = 1u << 9,
	/** Calls from script are ignored on clients. */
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
	/** Signature of a script delegate. */
	FUNC_Delegate = 1u << 21,
	FUNC_MulticastDelegate = 1u << 22,
	/** Computed value of a view model. Listeners are notified when it changes. */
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
	/** Never saved. */
	CPF_Transient = 1ull << 10,
	CPF_DuplicateTransient = 1ull << 11,
	/** Read from old data, but never saved. */
	CPF_Deprecated = 1ull << 12,
	CPF_Config = 1ull << 13,
	/** Read from the section of the class that declares the member, also for subclasses. */
	CPF_GlobalConfig = 1ull << 14,
	/** Replicated. */
	CPF_Net = 1ull << 15,
	/** Replicated, and FProperty::RepNotifyFunc is called on a change. */
	CPF_RepNotify = 1ull << 16,
	/** Member of a struct that is not replicated. */
	CPF_RepSkip = 1ull << 17,
	/** The object is inside its owner, so that each owner has its own. */
	CPF_InstancedReference = 1ull << 18,
	/** The value appears as a tag of the asset in the asset registry. */
	CPF_AssetRegistrySearchable = 1ull << 20,
	CPF_NoClear = 1ull << 21,
	CPF_EditFixedSize = 1ull << 22,
	CPF_ExposeOnSpawn = 1ull << 23,
	CPF_AdvancedDisplay = 1ull << 24,
	CPF_SimpleDisplay = 1ull << 25,
	CPF_Interp = 1ull << 26,
	/** Value of a view model. Listeners are notified when it changes. */
	CPF_FieldNotify = 1ull << 27,
	CPF_Parm = 1ull << 32,
	CPF_OutParm = 1ull << 33,
	CPF_ReturnParm = 1ull << 34,
	CPF_ReferenceParm = 1ull << 35,
	CPF_ConstParm = 1ull << 36,
	/** Consists only of numbers, so that its bytes mean the same in every process. */
	CPF_IsPlainOldData = 1ull << 37,
	/** All bytes of the initial value are 0. */
	CPF_ZeroConstructor = 1ull << 38,
	CPF_NoDestructor = 1ull << 39,
	/** Has a hash, so that it can be used as a key. */
	CPF_HasGetValueTypeHash = 1ull << 40,
	/** Part of the message that a placed hologram sends to the server. */
	CPF_CustomSerialization = 1ull << 56,
};
ENUM_CLASS_FLAGS(EPropertyFlags)

/** Options for exporting, importing and comparing values as text. */
enum EPropertyPortFlags : uint32
{
	PPF_None = 0,
	/** Inside a list or struct, where strings are quoted. */
	PPF_Delimited = 1u << 0,
	/** For a configuration file or the console. */
	PPF_Config = 1u << 1,
};
ENUM_CLASS_FLAGS(EPropertyPortFlags)
