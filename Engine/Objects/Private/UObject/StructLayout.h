#pragma once

#include "Containers/Array.h"
#include "UObject/Property.h"

class FReferenceCollector;

/** Types of members that refer to objects. */
enum class EReferenceKind : uint8
{
	/** A pointer: UObject*, TObjectPtr or TSubclassOf. */
	Object,
	/** A TScriptInterface. The pointer to the object is its first member. */
	Interface,
	Weak,
	Delegate,
	MulticastDelegate,
	/** A TArray whose elements contain references. `Inner` describes one element. */
	Array,
	Map,
	Set,
	/** A struct that reports further references itself. */
	Reporter,
};

/** Member that refers to objects, or a fixed array of such members. */
struct FReferencePlace
{
	EReferenceKind Kind;
	uint32 Offset;
	/** Number of elements of a fixed array, and the distance between them in bytes. */
	int32 Count;
	int32 Stride;
	const FProperty* Property = nullptr;
	/** References inside the elements of a container, relative to each element. For a map: those of the keys, then of the values. */
	const struct FReferenceMap* Inner[2] = {};
};

/** All members of a type that refer to objects, including members of nested structs, in the order of the properties. */
struct FReferenceMap
{
	TArray<FReferencePlace> Places;

	void Add(const FProperty* property, uint32 base, bool strongOnly);
};

/**
 * Data about a struct or class that garbage collection, copying and other parts of the object system need.
 *
 * Computed from the properties on first use, and stored with the type. May be used on any thread.
 */
struct FStructLayout
{
	static const FStructLayout& Get(const UStruct* type);

	/** Only strong references, which the garbage collector follows. */
	FReferenceMap Strong;
	/** Same references for fast loops: offsets of plain pointers, offsets of arrays of pointers, and all other members. */
	TArray<uint32> StrongPointers;
	TArray<uint32> StrongArrays;
	FReferenceMap StrongOthers;
	/** Offsets of all cache lines that contain these references, so that each line can be loaded once. */
	TArray<uint32> StrongLines;
	/** All references, including weak ones and delegates. In a copy of an object, they have to refer to the copied objects. */
	FReferenceMap All;

	/** How the values are copied. */
	struct FCopyPlan
	{
		/** Range of bytes that is copied as one block. Ranges are as long as possible. */
		struct FRun
		{
			uint32 Offset;
			uint32 Size;
		};
		TArray<FRun> PlainRuns;
		/** Properties whose values have to be copied by their own operations. */
		TArray<const FProperty*> Others;

		void Add(const FProperty* property);
		void JoinRuns();
	};
	FCopyPlan CopyOfAll;
	/** Properties that are not copied from a template or a duplicated object. */
	static constexpr EPropertyFlags NotFromTemplate = CPF_Transient | CPF_DuplicateTransient;
	FCopyPlan CopyOfTemplate;

	/** Properties that may appear in stored data, with the contents of their tags. */
	struct FStored
	{
		const FProperty* Property;
		FName Name;
		FName Type;
		FName Detail;
		/** Number of bytes that every value takes in an archive. 0 if it depends on the value. */
		int32 FixedSize;
	};
	TArray<FStored> Stored;
	/** True if all members belong in saved games, although none is marked SaveGame. Applies to the engine's own structs. */
	bool bSavedWhole;

	/** Properties that are read from the configuration. */
	TArray<const FProperty*> Configured;

private:
	explicit FStructLayout(const UStruct* type);
};
