#pragma once

#include "Templates/Function.h"
#include "UObject/Object.h"

// Creating, finding, loading and copying objects.

/**
 * The creation that is under way, as constructors see it: they name the subobjects that a base constructor shall make
 * differently or not at all, before they call it.
 */
class ENGINE_API FObjectInitializer
{
public:
	FObjectInitializer(const FObjectInitializer&) = delete;
	FObjectInitializer& operator=(const FObjectInitializer&) = delete;

	/** The creation of this thread; fatal outside constructors. */
	static const FObjectInitializer& Get();

	UObject* GetObj() const;
	UClass* GetClass() const;

	/** Has the base make its subobject of that name with a more derived class. */
	template <typename T>
	const FObjectInitializer& SetDefaultSubobjectClass(FName name) const
	{
		return SetDefaultSubobjectClass(name, T::StaticClass());
	}
	const FObjectInitializer& SetDefaultSubobjectClass(FName name, const UClass* type) const;
	/** Has the base leave the subobject of that name out: CreateDefaultSubobject gives null for it. */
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

/** True while the constructor of any object runs on this thread. */
ENGINE_API bool IsInObjectConstructor();

/** What NewObject hands over. A null class, an abstract one or an unnamed object inside a constructor is fatal. */
struct FObjectCreation
{
	const UClass* Class = nullptr;
	/** Null means the transient package. */
	UObject* Outer = nullptr;
	/** None: class name and a number. Taken by a live object: a fresh name made from this one. */
	FName Name;
	EObjectFlags Flags = RF_NoFlags;
	/** Where values come from instead of the class's defaults. */
	const UObject* Template = nullptr;
	/** What the class has to be or derive from: anything else is fatal. */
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

/** A name that no object has under that outer, made from the base text, or from the class's name without one. */
ENGINE_API FName MakeUniqueObjectName(const UObject* outer, const UClass* type, FName baseName = FName());

/** A deep copy, inner objects included. Null outer means the transient package; no name means a fresh one. */
ENGINE_API UObject* StaticDuplicateObject(const UObject* source, UObject* outer, FName name = FName());
template <typename T>
T* DuplicateObject(const T* source, UObject* outer, FName name = FName())
{
	return static_cast<T*>(StaticDuplicateObject(source, outer, name));
}

/**
 * Finds an object in memory: below the outer, or anywhere by its full path when that is null. Null class means any.
 * A live object wins over a dead one of the same path. Any thread.
 */
ENGINE_API UObject* StaticFindObject(const UClass* type, const UObject* outer, const TCHAR* path, bool exactClass = false);
/** The same for a name directly below the outer. */
ENGINE_API UObject* StaticFindObjectFast(const UClass* type, const UObject* outer, FName name, bool exactClass = false);
template <typename T>
T* FindObject(const UObject* outer, const TCHAR* path, bool exactClass = false)
{
	return static_cast<T*>(StaticFindObject(T::StaticClass(), outer, path, exactClass));
}

/** The first object of that class with this name, wherever it lies: enums and other types are known by their name alone. */
ENGINE_API UObject* StaticFindFirstObject(const UClass* type, const TCHAR* name);
template <typename T>
T* FindFirstObject(const TCHAR* name)
{
	return static_cast<T*>(StaticFindFirstObject(T::StaticClass(), name));
}

/** Finds an object in memory, else loads its package at once. Null when there is none, or one of another class. Game thread. */
ENGINE_API UObject* StaticLoadObject(const UClass* type, UObject* outer, const TCHAR* path, const TCHAR* fileName = nullptr);
/** The same for a class ("/Game/Dir/BP_X.BP_X_C") that is the base or derives from it. */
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

/** Visits what lies directly below the outer, or at any depth, in order of creation. Garbage is left out. */
ENGINE_API void ForEachObjectWithOuter(
	const UObject* outer, TFunctionRef<void(UObject*)> visit, bool includeNested = true, EObjectFlags exclude = RF_NoFlags);
