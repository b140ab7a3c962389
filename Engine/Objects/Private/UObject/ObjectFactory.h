#pragma once

#include "Containers/Array.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/ObjectTable.h"

/** State of an object creation while constructors run. Stored on the stack of the function that creates the object. */
struct FObjectInitializer::FState
{
	struct FOverride
	{
		FName Name;
		/** Class of the subobject. Null if the subobject is not to be created. */
		const UClass* Class;
	};

	const UClass* Class;
	UObject* Object;
	UObject* Outer;
	FName Name;
	EObjectFlags Flags;
	/** Object whose values are copied, or null to use the defaults of the class. */
	const UObject* Template = nullptr;
	/** Copy operation that creates this object. Null if there is none. */
	class FObjectCopier* Copier = nullptr;
	/** State of the unfinished object whose constructor creates this one. Null if there is none. */
	FState* Enclosing = nullptr;
	TArray<FOverride, TInlineAllocator<4>> Overrides;
	/** Subobjects that were created so far, inner ones first. */
	TArray<UObject*> Subobjects;

	/** Object that is passed to the constructors. */
	const FObjectInitializer Initializer{*this};

	const FOverride* FindOverride(FName name) const;
};

/** Creates objects: assigns name and outer, runs the constructors, and sets the default values. */
class FObjectFactory
{
public:
	/** If the object is created as part of a copy operation, `copier` is this operation. */
	static UObject* Create(const FObjectCreation& creation, class FObjectCopier* copier = nullptr);
	static UObject* CreateSubobject(
		FObjectInitializer::FState& owner, FName name, const UClass* returnType, const UClass* type, bool isTransient);

	/** Returns a name that is free under the outer: `base`, "_" and a number. */
	static FName MakeFreeName(const UObject* outer, const UClass* type, FName base);

	/** Creates a package, or the description of a native type or function, still without a class. Any thread, even before main. */
	template <typename T>
	static T* CreateDescription(UObject* outer, FName name, EInternalObjectFlags marks = EInternalObjectFlags::Native)
	{
		FObjectInitializer::FState state{nullptr, nullptr, outer, name, RF_NoFlags};
		BeginConstruction(state, sizeof(T), alignof(T));
		T* const description = ::new (state.Object) T();
		EndConstruction(state);
		FObjectTable::GetSlot(description).Marks.Store(uint32(marks), EMemoryOrder::Relaxed);
		return description;
	}
	static void SetClass(UObjectBase* object, UClass* type) { object->ClassPrivate = type; }

	/** Returns the state of the object that is being constructed on this thread. Null if there is none. */
	static FObjectInitializer::FState* GetCurrent();

private:
	friend UClass;

	static void Construct(FObjectInitializer::FState& state);
	static void BeginConstruction(FObjectInitializer::FState& state, int32 size, int32 alignment);
	static void EndConstruction(FObjectInitializer::FState& state);
	/** Sets the values that come from the class, the template or the configuration, then calls PostInitProperties. */
	static void Finish(FObjectInitializer::FState& state);
	static void SetDefaults(FObjectInitializer::FState& state);
	static void SetClassDefaults(UObject* object, UObject* root);
};
