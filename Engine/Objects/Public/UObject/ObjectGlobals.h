#pragma once

#include "Templates/Function.h"
#include "UObject/Object.h"

// Functions that create, find, load and copy objects

/**
 * Gives constructors access to the object creation that is running. Before a constructor calls that of its base, it can
 * replace or leave out subobjects that the base creates.
 */
class ENGINE_API FObjectInitializer
{
public:
	FObjectInitializer(const FObjectInitializer&) = delete;
	FObjectInitializer& operator=(const FObjectInitializer&) = delete;

	/** Returns the object creation that is running on this thread. Fatal outside constructors. */
	static const FObjectInitializer& Get();

	UObject* GetObj() const;
	UClass* GetClass() const;

	/** Makes the base create its subobject of this name with a more derived class. */
	template <typename T>
	const FObjectInitializer& SetDefaultSubobjectClass(FName name) const
	{
		return SetDefaultSubobjectClass(name, T::StaticClass());
	}
	const FObjectInitializer& SetDefaultSubobjectClass(FName name, const UClass* type) const;
	/** Makes the base leave out its subobject of this name. CreateDefaultSubobject returns null for it. */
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

/** Arguments of CreateObject. A null or abstract class is fatal, and so is an object without a name inside a constructor. */
struct FObjectCreation
{
	const UClass* Class = nullptr;
	/** Null means the transient package. */
	UObject* Outer = nullptr;
	/** None means the class name with a number. If a living object has this name, the new object gets a new name made from it. */
	FName Name;
	EObjectFlags Flags = RF_NoFlags;
	/** Object whose values are copied, or null to use the defaults of the class. */
	const UObject* Template = nullptr;
	/** Fatal if `Class` is neither this class nor derives from it. */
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

/** Returns a name that no object under this outer has. It is made from `baseName`, or from the class name if that is empty. */
ENGINE_API FName MakeUniqueObjectName(const UObject* outer, const UClass* type, FName baseName = FName());

/** Copies an object with all its inner objects. A null outer means the transient package. Without a name, the copy gets a new one. */
ENGINE_API UObject* StaticDuplicateObject(const UObject* source, UObject* outer, FName name = FName());
template <typename T>
T* DuplicateObject(const T* source, UObject* outer, FName name = FName())
{
	return static_cast<T*>(StaticDuplicateObject(source, outer, name));
}

/**
 * Finds an object in memory, by its path below `outer`, or by its full path if `outer` is null. A null `type` means any
 * class. A living object is preferred to a dead one of the same path. May be called on any thread.
 */
ENGINE_API UObject* StaticFindObject(const UClass* type, const UObject* outer, const TCHAR* path, bool exactClass = false);
/** Finds an object by its name directly below `outer`. */
ENGINE_API UObject* StaticFindObjectFast(const UClass* type, const UObject* outer, FName name, bool exactClass = false);
template <typename T>
T* FindObject(const UObject* outer, const TCHAR* path, bool exactClass = false)
{
	return static_cast<T*>(StaticFindObject(T::StaticClass(), outer, path, exactClass));
}

/** Returns the first object of this class with this name, in any package. For enums and other types, which are known by name only. */
ENGINE_API UObject* StaticFindFirstObject(const UClass* type, const TCHAR* name);
template <typename T>
T* FindFirstObject(const TCHAR* name)
{
	return static_cast<T*>(StaticFindFirstObject(T::StaticClass(), name));
}

/** Finds an object in memory, or loads its package. Returns null if there is none, or if it is of another class. Game thread only. */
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

/** Visits the objects directly below `outer`, or with `includeNested` at any depth, in order of creation. Garbage is skipped. */
ENGINE_API void ForEachObjectWithOuter(
	const UObject* outer, TFunctionRef<void(UObject*)> visit, bool includeNested = true, EObjectFlags exclude = RF_NoFlags);
