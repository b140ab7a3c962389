#pragma once

#include "Templates/Function.h"
#include "UObject/Object.h"

// Functions that create, find, load and copy objects

/**
 * Gives constructors access to the object creation that is currently running. Before a constructor calls the constructor of its base class,
 * it can replace subobjects that the base class creates, or leave them out.
 */
class ENGINE_API FObjectInitializer
{
public:
	FObjectInitializer(const FObjectInitializer&) = delete;
	FObjectInitializer& operator=(const FObjectInitializer&) = delete;

	/** Returns the initializer of the object that is being constructed on this thread. Fatal if no constructor is running. */
	static const FObjectInitializer& Get();

	UObject* GetObj() const;
	UClass* GetClass() const;

	/** Replaces the class of the subobject `name`, which the constructor of the base class creates. */
	template <typename T>
	const FObjectInitializer& SetDefaultSubobjectClass(FName name) const
	{
		return SetDefaultSubobjectClass(name, T::StaticClass());
	}
	const FObjectInitializer& SetDefaultSubobjectClass(FName name, const UClass* type) const;
	/** Prevents the base class from creating its subobject with this name. CreateDefaultSubobject returns null for it. */
	const FObjectInitializer& DoNotCreateDefaultSubobject(FName name) const;

	template <typename T>
	T* CreateDefaultSubobject(UObject* outer, FName name, bool isTransient = false) const
	{
		return static_cast<T*>(CreateDefaultSubobject(outer, name, T::StaticClass(), T::StaticClass(), isTransient));
	}
	UObject* CreateDefaultSubobject(
		UObject* outer, FName name, const UClass* returnType, const UClass* type, bool isTransient) const;

	struct FState;

private:
	friend FState;
	explicit FObjectInitializer(FState& state) : State(state) {}

	FState& State;
};

/** Returns true while the constructor of any object runs on this thread. */
ENGINE_API bool IsInObjectConstructor();

/** Parameters of CreateObject. The class must not be null or abstract. */
struct FObjectCreation
{
	const UClass* Class = nullptr;
	/** Null means the transient package. */
	UObject* Outer = nullptr;
	/** If the name is None or already used, a new name is generated. */
	FName Name;
	EObjectFlags Flags = RF_NoFlags;
	/** Object whose values are copied, or null to use the defaults of the class. */
	const UObject* Template = nullptr;
	/** Class from which `Class` has to derive. Otherwise, CreateObject stops the program with a fatal error. */
	const UClass* Base = nullptr;
};
ENGINE_API UObject* CreateObject(const FObjectCreation& creation);

ENGINE_API UPackage* GetTransientPackage();

template <typename T>
T* NewObject(UObject* outer, const UClass* type, FName name = FName(), EObjectFlags flags = RF_NoFlags, UObject* source = nullptr)
{
	return static_cast<T*>(CreateObject({type, outer, name, flags, source, T::StaticClass()}));
}

template <typename T>
T* NewObject(UObject* outer = nullptr)
{
	return static_cast<T*>(CreateObject({T::StaticClass(), outer}));
}

template <typename T>
T* NewObject(UObject* outer, FName name, EObjectFlags flags = RF_NoFlags, UObject* source = nullptr)
{
	return static_cast<T*>(CreateObject({T::StaticClass(), outer, name, flags, source}));
}

/** Returns an unused name in this outer. It begins with `baseName`, or with the class name if `baseName` is None. */
ENGINE_API FName MakeUniqueObjectName(const UObject* outer, const UClass* type, FName baseName = FName());

/** Copies an object with all its inner objects. Without `outer`, uses the transient package. Without `name`, generates a name. */
ENGINE_API UObject* StaticDuplicateObject(const UObject* source, UObject* outer, FName name = FName());
template <typename T>
T* DuplicateObject(const T* source, UObject* outer, FName name = FName())
{
	return static_cast<T*>(StaticDuplicateObject(source, outer, name));
}

/**
 * Finds an object in memory. `path` is relative to `outer`, or a full path if `outer` is null. Any thread.
 *
 * Returns an object marked as garbage only if there is no other at this path.
 */
ENGINE_API UObject* StaticFindObject(const UClass* type, const UObject* outer, const TCHAR* path, bool exactClass = false);
/** Finds an object by its name directly inside `outer`. */
ENGINE_API UObject* StaticFindObjectFast(const UClass* type, const UObject* outer, FName name, bool exactClass = false);
template <typename T>
T* FindObject(const UObject* outer, const TCHAR* path, bool exactClass = false)
{
	return static_cast<T*>(StaticFindObject(T::StaticClass(), outer, path, exactClass));
}

/** Returns the first object with this class and name, in any package. For enums and other types whose package is unknown. */
ENGINE_API UObject* StaticFindFirstObject(const UClass* type, const TCHAR* name);
template <typename T>
T* FindFirstObject(const TCHAR* name)
{
	return static_cast<T*>(StaticFindFirstObject(T::StaticClass(), name));
}

/** Finds an object in memory, or loads its package. Null if it is missing or of another class. Game thread only. */
ENGINE_API UObject* StaticLoadObject(const UClass* type, UObject* outer, const TCHAR* path, const TCHAR* fileName = nullptr);
/** Finds or loads a class ("/Game/Dir/BP_X.BP_X_C"). Returns null if the class is neither `base` nor derives from it. */
ENGINE_API UClass* StaticLoadClass(const UClass* base, UObject* outer, const TCHAR* path);
template <typename T>
T* LoadObject(UObject* outer, const TCHAR* path)
{
	return static_cast<T*>(StaticLoadObject(T::StaticClass(), outer, path));
}
template <typename T>
UClass* LoadClass(UObject* outer, const TCHAR* path)
{
	return StaticLoadClass(T::StaticClass(), outer, path);
}

/**
 * Visits the objects directly inside `outer`, in order of creation. With `includeNested`, also visits the objects inside them. Garbage is
 * skipped.
 */
ENGINE_API void ForEachObjectWithOuter(
	const UObject* outer, TFunctionRef<void(UObject*)> visit, bool includeNested = true, EObjectFlags exclude = RF_NoFlags);
