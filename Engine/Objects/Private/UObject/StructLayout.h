#pragma once

#include "Containers/Array.h"
#include "UObject/Property.h"

class FReferenceCollector;

/** Kind of a member that refers to objects. */
enum class EReferenceKind : uint8
{
	/** A pointer: UObject*, TObjectPtr or TSubclassOf. */
	Object,
	/** A TScriptInterface. The pointer to the object is its first member. */
	Interface,
	Weak,
	Delegate,
	MulticastDelegate,
	/** A TArray whose elements contain references. `Inner` describes the references in one element. */
	Array,
	Map,
	Set,
	/** A struct with an AddStructReferencedObjects function, which reports references in addition to those in the properties. */
	Reporter,
};

/** Member that refers to objects, or a fixed array of such members. */
struct FReferencePlace
{
	EReferenceKind Kind;
	uint32 Offset;
	/** Number of elements if the member is a fixed array. Otherwise 1. */
	int32 Count;
	/** Distance between two elements of the array, in bytes. */
	int32 Stride;
	const FProperty* Property = nullptr;
	/** References in the elements of a container, with offsets relative to the element. For maps: [0] keys, [1] values. */
	const struct FReferenceMap* Inner[2] = {};
};

/** All members of a type that refer to objects, including members of nested structs, in the order of the properties. */
struct FReferenceMap
{
	TArray<FReferencePlace> Places;

	void Add(const FProperty* property, uint32 base, bool strongOnly);
};

/** Data about a type for garbage collection, copying and other parts of the object system. Computed on first use. Any thread. */
struct FStructLayout
{
	static const FStructLayout& Get(const UStruct* type);

	/** Strong references. Only these keep objects alive. */
	FReferenceMap Strong;
	/** Offsets of the plain pointers in Strong. Stored separately for fast loops. */
	TArray<uint32> StrongPointers;
	/** Offsets of the members that are arrays of pointers. */
	TArray<uint32> StrongArrays;
	/** References in Strong that are neither in StrongPointers nor in StrongArrays. */
	FReferenceMap StrongOthers;
	/** Offsets of all cache lines that contain strong references, so that each line is loaded only once. */
	TArray<uint32> StrongLines;
	/** All references, including weak references and delegates. Used to redirect references to inner objects when an object is copied. */
	FReferenceMap All;

	/** Describes how the values of a type are copied. */
	struct FCopyPlan
	{
		/** Range of bytes that is copied as one block. */
		struct FRun
		{
			uint32 Offset;
			uint32 Size;
		};
		TArray<FRun> PlainRuns;
		/** Properties whose values cannot be copied as bytes. */
		TArray<const FProperty*> Others;

		void Add(const FProperty* property);
		void JoinRuns();
	};
	FCopyPlan CopyOfAll;
	/** Properties that are not copied from a template or a duplicated object. */
	static constexpr EPropertyFlags NotFromTemplate = CPF_Transient | CPF_DuplicateTransient;
	FCopyPlan CopyOfTemplate;

	/** Property that can appear in saved data. The three names are saved before its value. */
	struct FStored
	{
		const FProperty* Property;
		FName Name;
		FName Type;
		FName Detail;
		/** Size of each saved value in bytes. 0 if the size depends on the value. */
		int32 FixedSize;
	};
	TArray<FStored> Stored;
	/** True if all members are saved, although none is marked SaveGame. Only for the engine's own structs. */
	bool bSavedWhole;

	/** Properties that are read from the configuration files. */
	TArray<const FProperty*> Configured;

private:
	explicit FStructLayout(const UStruct* type);
};
