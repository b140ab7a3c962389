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

/** Where a call of a networked function runs: nowhere, remotely (on the server or on clients), locally, or both. */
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
 * Base of all objects that have reflection, a name, garbage collection and serialization.
 *
 * Create objects with NewObject, or with CreateDefaultSubobject inside constructors, never with `new`. The garbage collector
 * frees them, never `delete`. Only the game thread may create, rename and mark objects. Any thread may read them.
 */
class ENGINE_API UObject : public UObjectBase
{
public:
	using ThisClass = UObject;
	/** First number for the replicated members of subclasses. */
	enum class ENetFields_Private : int32
	{
		NETFIELD_REP_END = 0
	};

	UObject() = default;
	explicit UObject(const FObjectInitializer& initializer);
	~UObject() override;

	static UClass* StaticClass();

	// Lifecycle, in the order of the calls

	/** Called for every new object, including default objects. The default values are set, but saved and replicated values are not. */
	virtual void PostInitProperties() {}
	/** Called for objects from a package after their values were read. May be called repeatedly. */
	virtual void PostLoad() {}
	virtual void PreSave() {}
	/** Called before the object is freed. Remove bindings and clear static variables here. Referenced objects may be freed as well. */
	virtual void BeginDestroy();
	virtual void FinishDestroy();
	/** Calls BeginDestroy unless it was called before. For code that cannot wait for the garbage collector. */
	bool ConditionalBeginDestroy();
	bool ConditionalFinishDestroy();

	/**
	 * Destroys an object that is not an actor. IsValid and weak pointers treat it as deleted immediately, but it can be read until the next
	 * collection.
	 */
	void MarkAsGarbage();

	/** Keeps the object, and everything that it refers to, alive. May be called on any thread. */
	void AddToRoot();
	void RemoveFromRoot();

	// Serialization

	/** Reads or writes the reflected members by name. Overrides may add raw data after calling the base. */
	virtual void Serialize(FArchive& archive);
	virtual void Serialize(FStructuredArchiveRecord record);
	/**
	 * Reports references that are not in reflected members. A class with such references declares a static function of the same
	 * name, which first calls that of its base class. Called for each object during a collection, on any thread. It may read only
	 * the object `self`.
	 */
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** Returns the data version of the object's package, or the newest version for objects created at run time. Used in PostLoad. */
	int32 GetLinkerCustomVersion(const FGuid& key) const;

	/** Write the members with any of the flags to the configuration file of the class, and read all configured members again. */
	void SaveConfig(uint64 flags = CPF_Config | CPF_GlobalConfig);
	void ReloadConfig();

	// Outer and name

	/** Returns the nearest outer of this class, never the object itself. */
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
	/** Returns the path, for example "/Game/Maps/W.W:PersistentLevel.Actor.Component", or only the part below `stopOuter`. */
	FString GetPathName(const UObject* stopOuter = nullptr) const;
	/** Returns the class name, a blank and the path. */
	FString GetFullName(const UObject* stopOuter = nullptr) const;

	/**
	 * Moves the object to another name or outer. Returns false if the new name is already used. Without a name, the object keeps
	 * its own if that is free, otherwise it gets a new one.
	 */
	virtual bool Rename(const TCHAR* newName = nullptr, UObject* newOuter = nullptr, uint32 flags = 0);

	/** Returns the world of the object, by default that of its outers. Null for default objects and templates. */
	virtual UWorld* GetWorld() const;
	/** Returns the id under which the asset manager lists the object. Invalid if it does not list the object. */
	virtual FPrimaryAssetId GetPrimaryAssetId() const;

	// Class and interfaces

	/** Defined in UObject/Class.h. */
	bool IsA(const UClass* type) const;
	template <typename T>
	bool IsA() const
	{
		return IsA(T::StaticClass());
	}
	/** Returns true if the class implements the interface in C++ or in content. */
	template <typename T>
	bool Implements() const
	{
		return ImplementsInterface(T::StaticClass());
	}
	bool ImplementsInterface(const UClass* interfaceClass) const;

	/** Returns true if the object is only used in an editor and left out of the game. */
	virtual bool IsEditorOnly() const { return false; }
	/** Returns true for default objects, templates, and everything inside them. These do not take part in the game. */
	bool IsTemplate() const;
	/** Returns the source of the default values: the counterpart of a subobject in its outer's archetype, or the default object. */
	UObject* GetArchetype() const;

	// Subobjects

	/** Only for constructors. The name must never change, because code, saves and the network find the subobject by it. */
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

	// Functions by name

	/** Returns the most derived function of this name, or null if there is none. Not case-sensitive. Works inside constructors. */
	UFunction* FindFunction(FName name) const;
	UFunction* FindFunctionChecked(FName name) const;
	/** Calls a function. `parameters` is a block of memory with its parameters, followed by the result. */
	virtual void ProcessEvent(UFunction* function, void* parameters);
	/** Calls a function with a console line: its name, then its arguments. Returns true if a function was called. */
	bool CallFunctionByNameWithArguments(
		const TCHAR* line, FOutputDevice& output, UObject* executor, bool forceCallWithNonExec = false);
	virtual bool ProcessConsoleExec(const TCHAR* line, FOutputDevice& output, UObject* executor);

	// Replication and remote calls

	virtual void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const;
	virtual bool IsSupportedForNetworking() const;
	/** Returns true if the object has the same path on server and clients, so that references to it are sent as that path. */
	virtual bool IsNameStableForNetworking() const;
	/** Returns the id for marking changed members of this object, or -1 if it is not replicated. May be called on any thread. */
	int64 GetNetPushIdDynamic() const;
	/** Returns where a function call has to run: a combination of FunctionCallspace values. */
	virtual int32 GetFunctionCallspace(UFunction* function, FFrame* stack);
	virtual bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack);
};

ENGINE_API FString GetNameSafe(const UObject* object);
ENGINE_API FString GetPathNameSafe(const UObject* object);
ENGINE_API FString GetFullNameSafe(const UObject* object);
