#pragma once

#include "Containers/ContainersFwd.h"
#include "UObject/ObjectBase.h"
#include "UObject/ObjectPtr.h"

class FArchive;
class FObjectInitializer;
class FOutputDevice;
class FReferenceCollector;
class FString;
class FStructuredArchiveRecord;
class UFunction;
class UPackage;
class UWorld;
struct FFrame;
struct FGuid;
struct FLifetimeProperty;
struct FOutParmRec;
struct FPrimaryAssetId;

/** Where a function that may travel runs: nowhere, on the other side, here, or both. */
namespace FunctionCallspace
{
	enum Type : int32
	{
		Absorbed = 0,
		Remote = 1,
		Local = 2
	};
}

/**
 * The base of everything that is described at run time, named, collected and saved.
 *
 * Created by NewObject (or CreateDefaultSubobject inside constructors), never by `new`; freed by the collector, never by
 * `delete`. Creating, renaming and marking are for the game thread, reading for every thread.
 */
class ENGINE_API UObject : public UObjectBase
{
public:
	using ThisClass = UObject;
	/** Where the numbers of replicated members begin. */
	enum class ENetFields_Private : int32
	{
		NETFIELD_REP_END = 0
	};

	UObject() = default;
	explicit UObject(const FObjectInitializer& initializer);
	~UObject() override;

	static UClass* StaticClass();

	// Life, in the order in which it happens.

	/** Every new object, default objects included: the defaults are in place, saved and replicated values are not. */
	virtual void PostInitProperties() {}
	/** Objects that came from a package, once their values are read. Calling it again does no harm. */
	virtual void PostLoad() {}
	virtual void PreSave() {}
	/** The collector is about to free the object: drop bindings and clear statics. Others it refers to may go too. */
	virtual void BeginDestroy();
	virtual void FinishDestroy();
	/** Runs BeginDestroy unless it has run already; for those who cannot wait for the collector. */
	bool ConditionalBeginDestroy();
	bool ConditionalFinishDestroy();

	/** Destroys a plain object: invalid and unseen by weak pointers at once, readable until the next collection. */
	void MarkAsGarbage();

	/** Keeps the object, and what it refers to, through collections. Any thread. */
	void AddToRoot();
	void RemoveFromRoot();

	// Data.

	/** The base writes and reads reflected members by name; overrides may add raw data after it. */
	virtual void Serialize(FArchive& archive);
	virtual void Serialize(FStructuredArchiveRecord record);
	/**
	 * Reports what reflected members do not show. Classes hide it with their own, which calls the base's first. Runs on any thread,
	 * one for each object, while a collection holds up everything else: it reads its own object and no other.
	 */
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** The version that the object's package was stored with; the newest for objects made at run time. Asked in PostLoad. */
	int32 GetLinkerCustomVersion(const FGuid& key) const;

	/** Writes the members with any of the flags to the configuration file of the class, or reads them all again. */
	void SaveConfig(uint64 flags = CPF_Config | CPF_GlobalConfig);
	void ReloadConfig();

	// Place and name.

	/** The nearest outer of that class, never the object itself. */
	template <typename T>
	T* GetTypedOuter() const
	{
		return static_cast<T*>(GetTypedOuter(T::StaticClass()));
	}
	UObject* GetTypedOuter(const UClass* type) const;
	UPackage* GetPackage() const;
	UPackage* GetOutermost() const { return GetPackage(); }
	bool IsIn(const UObject* someOuter) const;

	FString GetName() const;
	/** "/Game/Maps/W.W:PersistentLevel.Actor.Component", or the part of it below `stopOuter`. */
	FString GetPathName(const UObject* stopOuter = nullptr) const;
	/** Class name, blank, path. */
	FString GetFullName(const UObject* stopOuter = nullptr) const;

	/**
	 * Moves the object to another name or outer; the old name is free afterwards. False when the new name is taken. Without a name
	 * it keeps its own where that is free, else gets a fresh one.
	 */
	virtual bool Rename(const TCHAR* newName = nullptr, UObject* newOuter = nullptr, uint32 flags = 0);

	/** The world this belongs to, through the outers unless a class knows better; null for defaults and templates. */
	virtual UWorld* GetWorld() const;
	/** How the asset manager lists the object; invalid for all that it does not list. */
	virtual FPrimaryAssetId GetPrimaryAssetId() const;

	// Kind.

	/** Inline in UObject/Class.h. */
	bool IsA(const UClass* type) const;
	template <typename T>
	bool IsA() const
	{
		return IsA(T::StaticClass());
	}
	/** Native or in content only. */
	template <typename T>
	bool Implements() const
	{
		return ImplementsInterface(T::StaticClass());
	}
	bool ImplementsInterface(const UClass* interfaceClass) const;

	/** Left out of games. */
	virtual bool IsEditorOnly() const { return false; }
	/** A default object or template, or inside one: such objects keep out of play. */
	bool IsTemplate() const;
	/** What this object took its defaults from: a template, its outer's counterpart, or the class default object. */
	UObject* GetArchetype() const;

	// Subobjects.

	/** Constructors only. The name is fixed: code, saves and the network look the subobject up by it. */
	template <typename T>
	T* CreateDefaultSubobject(FName name, bool isTransient = false)
	{
		return static_cast<T*>(CreateDefaultSubobject(name, T::StaticClass(), T::StaticClass(), isTransient));
	}
	template <typename T, typename Class>
	T* CreateDefaultSubobject(FName name, bool isTransient = false)
	{
		return static_cast<T*>(CreateDefaultSubobject(name, T::StaticClass(), Class::StaticClass(), isTransient));
	}
	UObject* CreateDefaultSubobject(FName name, UClass* returnType, UClass* classToCreate, bool isTransient);
	UObject* GetDefaultSubobjectByName(FName name) const;

	// Functions by name.

	/** The most derived entry of that name, ignoring case; null when there is none. Works inside constructors. */
	UFunction* FindFunction(FName name) const;
	UFunction* FindFunctionChecked(FName name) const;
	/** Runs a function on a block that holds its parameters, results included. */
	virtual void ProcessEvent(UFunction* function, void* parameters);
	/** A console line: function name, then arguments. True when a function took it. */
	bool CallFunctionByNameWithArguments(
		const TCHAR* line, FOutputDevice& output, UObject* executor, bool forceCallWithNonExec = false);
	virtual bool ProcessConsoleExec(const TCHAR* line, FOutputDevice& output, UObject* executor);

	// Network.

	virtual void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const;
	virtual bool IsSupportedForNetworking() const;
	/** Both sides know it by name, so that references to it travel as a path. */
	virtual bool IsNameStableForNetworking() const;
	/** The number that marks of changed members go by; -1 until the object is replicated to somebody. Any thread. */
	int64 GetNetPushIdDynamic() const;
	/** Where a call belongs: a FunctionCallspace. */
	virtual int32 GetFunctionCallspace(UFunction* function, FFrame* stack);
	virtual bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack);
};

ENGINE_API FString GetNameSafe(const UObject* object);
ENGINE_API FString GetPathNameSafe(const UObject* object);
ENGINE_API FString GetFullNameSafe(const UObject* object);
