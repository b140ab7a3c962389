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

/** Where a networked function has to run: nowhere, on this computer (Local), on the server or clients (Remote), or both. */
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
 * Base class of all objects that have reflection, a name, garbage collection and serialization.
 *
 * Create objects with NewObject, or in constructors with CreateDefaultSubobject. Never use `new` or `delete`. Any thread may read objects.
 * Only the game thread may create and rename them or mark them as garbage.
 */
class ENGINE_API UObject : public UObjectBase
{
public:
	using ThisClass = UObject;
	/** Indices of the replicated members. The indices of a subclass begin at the NETFIELD_REP_END of its parent class. */
	enum class ENetFields_Private : int32
	{
		NETFIELD_REP_END = 0
	};

	UObject() = default;
	explicit UObject(const FObjectInitializer& initializer);
	~UObject() override;

	static UClass* StaticClass();

	// Lifecycle, in the order of the calls

	/** Called for every new object, including default objects, before saved or replicated values are set. */
	virtual void PostInitProperties() {}
	/** Called for objects from a package after their values were read. May be called several times. */
	virtual void PostLoad() {}
	virtual void PreSave() {}
	/** Called before the object is freed. Remove bindings and clear static pointers to it here. Other objects may already be freed. */
	virtual void BeginDestroy();
	virtual void FinishDestroy();
	/** Calls BeginDestroy unless it was already called. For code that cannot wait for the garbage collector. */
	bool ConditionalBeginDestroy();
	bool ConditionalFinishDestroy();

	/**
	 * Destroys an object that is not an actor. Weak pointers to it become null. Its memory stays readable until the next garbage
	 * collection.
	 */
	void MarkAsGarbage();

	/** Keeps the object alive, and all objects to which it refers. Can be called on any thread. */
	void AddToRoot();
	void RemoveFromRoot();

	// Serialization

	/** Reads or writes the reflected members by name. Overrides may add raw data after calling the base. */
	virtual void Serialize(FArchive& archive);
	virtual void Serialize(FStructuredArchiveRecord record);
	/**
	 * Reports references that are not in reflected members to the garbage collector.
	 *
	 * Classes with such references declare a static function with this name. It has to call the base function first. It runs on any thread,
	 * and may read only `self`.
	 */
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** Returns the version of data format `key` in which this object was saved. Objects created at run time have the newest version. */
	int32 GetLinkerCustomVersion(const FGuid& key) const;

	/** SaveConfig writes members with any of the flags to the configuration file. ReloadConfig reads all configured members. */
	void SaveConfig(uint64 flags = CPF_Config | CPF_GlobalConfig);
	void ReloadConfig();

	// Outer and name

	/** Returns the nearest outer of class T. Never returns the object itself. */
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
	/** Returns the path, such as "/Game/Maps/W.W:PersistentLevel.Actor.Component", or only the part after `stopOuter`. */
	FString GetPathName(const UObject* stopOuter = nullptr) const;
	/** Returns the class name, a blank and the path. */
	FString GetFullName(const UObject* stopOuter = nullptr) const;

	/** Changes the name or outer. Returns false if `newName` is already used. Without `newName`, keeps the old name if possible. */
	virtual bool Rename(const TCHAR* newName = nullptr, UObject* newOuter = nullptr, uint32 flags = 0);

	/** Returns the world of the object's outer. Null for default objects and templates. */
	virtual UWorld* GetWorld() const;
	/** Returns the id under which the asset manager lists the object. Invalid if it is not listed. */
	virtual FPrimaryAssetId GetPrimaryAssetId() const;

	// Class and interfaces

	/** Returns true if the object is of class `type` or a subclass. Defined in UObject/Class.h. */
	bool IsA(const UClass* type) const;
	template <typename T>
	bool IsA() const
	{
		return IsA(T::StaticClass());
	}
	/** Returns true if the object implements the interface, either in C++ or in its Blueprint class. */
	template <typename T>
	bool Implements() const
	{
		return ImplementsInterface(T::StaticClass());
	}
	bool ImplementsInterface(const UClass* interfaceClass) const;

	/** Returns true if the object is only used in an editor and left out of the game. */
	virtual bool IsEditorOnly() const { return false; }
	/** Returns true for default objects, templates and objects inside them. They only provide values. */
	bool IsTemplate() const;
	/** Returns the object with the default values. For a subobject, this is the matching subobject of the outer's archetype. */
	UObject* GetArchetype() const;

	// Subobjects

	/** Creates a subobject. Only for constructors. Never change the name, because saved games and the network use it. */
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

	/** Returns the most derived function with this name, or null. Not case-sensitive. Can be used in constructors. */
	UFunction* FindFunction(FName name) const;
	UFunction* FindFunctionChecked(FName name) const;
	/** Calls a function. `parameters` is a block of memory with its parameters, followed by the result. */
	virtual void ProcessEvent(UFunction* function, void* parameters);
	/** Runs a console line that consists of a function name and arguments. Returns true if a function was called. */
	bool CallFunctionByNameWithArguments(
		const TCHAR* line, FOutputDevice& output, UObject* executor, bool forceCallWithNonExec = false);
	virtual bool ProcessConsoleExec(const TCHAR* line, FOutputDevice& output, UObject* executor);

	// Replication and remote calls

	virtual void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const;
	virtual bool IsSupportedForNetworking() const;
	/** Returns true if the object has the same path on server and clients. References are then sent as this path. */
	virtual bool IsNameStableForNetworking() const;
	/** Returns the object's id for replication, or -1 if it is not replicated. Any thread. */
	int64 GetNetPushIdDynamic() const;
	/** Returns where a function call has to run: a combination of FunctionCallspace values. */
	virtual int32 GetFunctionCallspace(UFunction* function, FFrame* stack);
	virtual bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack);
};

ENGINE_API FString GetNameSafe(const UObject* object);
ENGINE_API FString GetPathNameSafe(const UObject* object);
ENGINE_API FString GetFullNameSafe(const UObject* object);
