#pragma once

#include "Containers/Array.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/ObjectTable.h"

/** What is known of an object while its constructors run. Lies on the stack of whoever creates it. */
struct FObjectInitializer::FState
{
	struct FOverride
	{
		FName Name;
		/** Null leaves the subobject out. */
		const UClass* Class;
	};

	const UClass* Class;
	UObject* Object;
	UObject* Outer;
	FName Name;
	EObjectFlags Flags;
	/** A template whose values come over, or null for those of the class. */
	const UObject* Template = nullptr;
	/** The copy that this object is made for, if it is one of several. */
	class FObjectCopier* Copier = nullptr;
	/** The creation whose constructor started this one. */
	FState* Enclosing = nullptr;
	TArray<FOverride, TInlineAllocator<4>> Overrides;
	/** Those made so far, inner ones first: their values and PostInitProperties wait for the end of the outermost constructor. */
	TArray<UObject*> Subobjects;

	/** What the constructors get to see. */
	const FObjectInitializer Initializer{*this};

	const FOverride* FindOverride(FName name) const;
};

/** Makes objects: gives them name and place, lets constructors know of it, and fills in their defaults. */
class FObjectFactory
{
public:
	/** With a copier, the new object becomes part of the copy that is under way. */
	static UObject* Create(const FObjectCreation& creation, class FObjectCopier* copier = nullptr);
	static UObject* CreateSubobject(
		FObjectInitializer::FState& owner, FName name, const UClass* returnType, const UClass* type, bool isTransient);

	/** A name that is free under the outer: the base, "_" and a number. */
	static FName MakeFreeName(const UObject* outer, const UClass* type, FName base);

	/**
	 * Makes the description of a native type, or a package: any thread, before main, and before the class of such objects exists.
	 * SetClass follows as soon as it does.
	 */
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

	/** The creation that runs constructors on this thread, or null. */
	static FObjectInitializer::FState* GetCurrent();

private:
	friend UClass;

	static void Construct(FObjectInitializer::FState& state);
	static void BeginConstruction(FObjectInitializer::FState& state, int32 size, int32 alignment);
	static void EndConstruction(FObjectInitializer::FState& state);
	/** Fills in what the constructors left to class, template or configuration, then runs PostInitProperties. */
	static void Finish(FObjectInitializer::FState& state);
	static void SetDefaults(FObjectInitializer::FState& state);
	static void SetClassDefaults(UObject* object, UObject* root);
};
