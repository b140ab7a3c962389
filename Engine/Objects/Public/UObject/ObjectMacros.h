#pragma once

// The marks that the header tool reads, and the flags of objects, classes, functions and properties.
// Every header with reflected types includes its own "Name.generated.h" as the last of its includes.

#include "CoreTypes.h"

class UClass;
class UEnum;
class UFunction;
class UObject;
class UScriptStruct;

// The compiler sees nothing of these: the header tool does.
#define UCLASS(...)
#define UINTERFACE(...)
#define USTRUCT(...)
#define UENUM(...)
#define UMETA(...)
#define UFUNCTION(...)
#define UPROPERTY(...)
#define UPARAM(...)

/** False only for the header tool: `#if !CPP` shows it the reflected members of types that are declared without marks. */
#define CPP 1

/** Stands first in each reflected type. What it holds is written by the header tool, one macro for each line it stands on. */
#define GENERATED_BODY(...) GENERATED_BODY_OF(REFLECTED_FILE, __LINE__)
#define GENERATED_BODY_OF(file, line) GENERATED_BODY_OF_INNER(file, line)
#define GENERATED_BODY_OF_INNER(file, line) GENERATED_BODY_##file##_##line

/**
 * A body for what subclasses have to override: `virtual int32 Count() const PURE_VIRTUAL(UFoo::Count, return 0;);`
 *
 * Reflected classes cannot write `= 0`, since abstract ones have a default object too.
 */
#define PURE_VIRTUAL(Function, ...)                                                                                              \
	{                                                                                                                            \
		checkf(false, TEXT("%s has to be overridden."), TEXT(#Function));                                                        \
		__VA_ARGS__                                                                                                              \
	}

/** What an object is. Bits 27 and 28 belong to the game module. Never saved. */
enum EObjectFlags : uint32
{
	RF_NoFlags = 0,
	RF_Public = 1u << 0,
	/** Kept by the collector as long as its package is loaded. */
	RF_Standalone = 1u << 1,
	RF_Transactional = 1u << 2,
	/** The object that holds its class's defaults. */
	RF_ClassDefaultObject = 1u << 3,
	/** A default object, a component template, or anything inside one. */
	RF_ArchetypeObject = 1u << 4,
	RF_Transient = 1u << 5,
	/** Came with its package or level; clear on whatever was created or spawned at run time. */
	RF_WasLoaded = 1u << 6,
	/** Being loaded: its data are not complete yet. */
	RF_NeedLoad = 1u << 7,
	RF_NeedPostLoad = 1u << 8,
	/** Being created: its constructors or defaults are not done yet. */
	RF_NeedInitialization = 1u << 9,
	RF_DefaultSubObject = 1u << 10,
	RF_BeginDestroyed = 1u << 11,
	RF_FinishDestroyed = 1u << 12,
	RF_LoadCompleted = 1u << 13,
};
ENUM_CLASS_FLAGS(EObjectFlags)

/** Marks of the collector, kept apart from EObjectFlags and changed by compare-and-swap. */
enum class EInternalObjectFlags : uint32
{
	None = 0,
	RootSet = 1u << 0,
	/** Dead: IsValid() is false, memory stays until the next collection. */
	Garbage = 1u << 1,
	Unreachable = 1u << 2,
	/** Compiled into a library: never collected. */
	Native = 1u << 3,
};
ENUM_CLASS_FLAGS(EInternalObjectFlags)

enum EClassFlags : uint32
{
	CLASS_None = 0,
	/** Neither created nor spawned. Not inherited. */
	CLASS_Abstract = 1u << 0,
	/** Members marked Config are filled from the class's configuration file. */
	CLASS_Config = 1u << 1,
	CLASS_DefaultConfig = 1u << 2,
	CLASS_Transient = 1u << 3,
	CLASS_Native = 1u << 4,
	CLASS_Deprecated = 1u << 5,
	CLASS_Interface = 1u << 6,
	/** Its objects may stand inside the object that refers to them. */
	CLASS_EditInlineNew = 1u << 7,
	/** Members of this class are Instanced without saying so. */
	CLASS_DefaultToInstanced = 1u << 8,
	/** Declared by content: has no C++ type of its own. */
	CLASS_CompiledFromBlueprint = 1u << 9,
	CLASS_NotPlaceable = 1u << 10,
	/** Its objects never change. One inside a default object serves all objects of that class, unless members of it are Instanced. */
	CLASS_Const = 1u << 11,
	CLASS_GlobalUserConfig = 1u << 12,
	CLASS_PerObjectConfig = 1u << 13,
	CLASS_MinimalAPI = 1u << 14,
	CLASS_Blueprintable = 1u << 15,
	CLASS_Hidden = 1u << 16,

	/** What a class takes over from its parent. */
	CLASS_Inherit = CLASS_Config | CLASS_DefaultConfig | CLASS_Transient | CLASS_EditInlineNew | CLASS_DefaultToInstanced |
					CLASS_NotPlaceable | CLASS_Const | CLASS_GlobalUserConfig | CLASS_PerObjectConfig | CLASS_Blueprintable |
					CLASS_Interface,
};
ENUM_CLASS_FLAGS(EClassFlags)

enum EFunctionFlags : uint32
{
	FUNC_None = 0,
	/** Has a body in C++. */
	FUNC_Native = 1u << 0,
	FUNC_Public = 1u << 1,
	FUNC_Protected = 1u << 2,
	FUNC_Private = 1u << 3,
	/** Listed on the cheat board. Each function says so where it is declared; its server twin does not. */
	FUNC_CheatBoard = 0x10,
	/** Answers to console input. */
	FUNC_Exec = 1u << 5,
	/** Content may override it. */
	FUNC_Event = 1u << 6,
	FUNC_BlueprintEvent = 1u << 7,
	FUNC_BlueprintCallable = 1u << 8,
	FUNC_BlueprintPure = 1u << 9,
	/** A call from script is dropped on a client. */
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
	/** The signature of a script delegate. */
	FUNC_Delegate = 1u << 21,
	FUNC_MulticastDelegate = 1u << 22,
	/** A computed value of a view model: listeners are told when it changes. */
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
	/** Part of save games. */
	CPF_SaveGame = 1ull << 9,
	/** Never written. */
	CPF_Transient = 1ull << 10,
	CPF_DuplicateTransient = 1ull << 11,
	/** Read, but never written. */
	CPF_Deprecated = 1ull << 12,
	CPF_Config = 1ull << 13,
	/** Read from the section of the class that declares it, by subclasses too. */
	CPF_GlobalConfig = 1ull << 14,
	/** Replicated. */
	CPF_Net = 1ull << 15,
	/** Replicated, and a function is told of it: FProperty::RepNotifyFunc. */
	CPF_RepNotify = 1ull << 16,
	/** A member of a struct that replication leaves out. */
	CPF_RepSkip = 1ull << 17,
	/** The object stands inside its owner: each owner has one of its own. */
	CPF_InstancedReference = 1ull << 18,
	/** The value shows as a tag of the asset's record in the registry. */
	CPF_AssetRegistrySearchable = 1ull << 20,
	CPF_NoClear = 1ull << 21,
	CPF_EditFixedSize = 1ull << 22,
	CPF_ExposeOnSpawn = 1ull << 23,
	CPF_AdvancedDisplay = 1ull << 24,
	CPF_SimpleDisplay = 1ull << 25,
	CPF_Interp = 1ull << 26,
	/** A value of a view model: listeners are told when it changes. */
	CPF_FieldNotify = 1ull << 27,
	CPF_Parm = 1ull << 32,
	CPF_OutParm = 1ull << 33,
	CPF_ReturnParm = 1ull << 34,
	CPF_ReferenceParm = 1ull << 35,
	CPF_ConstParm = 1ull << 36,
	/** Numbers and nothing else: its bytes mean the same on every machine. */
	CPF_IsPlainOldData = 1ull << 37,
	/** All bytes zero is its initial value. */
	CPF_ZeroConstructor = 1ull << 38,
	CPF_NoDestructor = 1ull << 39,
	/** Has a hash, so that it can be a key. */
	CPF_HasGetValueTypeHash = 1ull << 40,
	/** Travels in the message that a placed hologram sends to the server. */
	CPF_CustomSerialization = 1ull << 56,
};
ENUM_CLASS_FLAGS(EPropertyFlags)

/** How text export, import and comparison treat values. */
enum EPropertyPortFlags : uint32
{
	PPF_None = 0,
	/** Inside a list or struct: strings stand in quotes. */
	PPF_Delimited = 1u << 0,
	/** Written for a configuration file or the console. */
	PPF_Config = 1u << 1,
};
ENUM_CLASS_FLAGS(EPropertyPortFlags)
