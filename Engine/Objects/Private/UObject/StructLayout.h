#pragma once

#include "Containers/Array.h"
#include "UObject/Property.h"

class FReferenceCollector;

/** What a place in a value holds that leads to objects. */
enum class EReferenceKind : uint8
{
	/** A pointer: UObject*, TObjectPtr or TSubclassOf. */
	Object,
	/** A TScriptInterface: the pointer to the object comes first. */
	Interface,
	Weak,
	Delegate,
	MulticastDelegate,
	/** A TArray whose elements have a layout of their own, found in Inner. */
	Array,
	Map,
	Set,
	/** A struct that reports further references itself. */
	Reporter,
};

/** One place that leads to objects, or a row of such places. */
struct FReferencePlace
{
	EReferenceKind Kind;
	uint32 Offset;
	/** Elements of a fixed array, and the distance between them. */
	int32 Count;
	int32 Stride;
	const FProperty* Property = nullptr;
	/** What the elements of a container hold, relative to each of them; for a map the keys, then the values. */
	const struct FReferenceMap* Inner[2] = {};
};

/** All places of a type that lead to objects, nested structs included, in the order of the property walk. */
struct FReferenceMap
{
	TArray<FReferencePlace> Places;

	void Add(const FProperty* property, uint32 base, bool strongOnly);
};

/**
 * What collection, copying and the rest of the object model need to know of a struct or class beside its properties.
 *
 * Built on first use from the properties and kept with the type. Any thread.
 */
struct FStructLayout
{
	static const FStructLayout& Get(const UStruct* type);

	/** Strong references only: what the collector follows. */
	FReferenceMap Strong;
	/** The same for walks over all objects: where plain pointers and arrays of them lie, and the places that are more than that. */
	TArray<uint32> StrongPointers;
	TArray<uint32> StrongArrays;
	FReferenceMap StrongOthers;
	/** Where all of these lie, once for each stretch of memory that the processor fetches at a time. */
	TArray<uint32> StrongLines;
	/** Weak ones and event bindings too: what must be re-aimed in a copy. */
	FReferenceMap All;

	/** How values get into a copy. */
	struct FCopyPlan
	{
		/** Bytes that are copied as they are, in runs as long as possible. */
		struct FRun
		{
			uint32 Offset;
			uint32 Size;
		};
		TArray<FRun> PlainRuns;
		/** Properties with values that copy themselves. */
		TArray<const FProperty*> Others;

		void Add(const FProperty* property);
		void JoinRuns();
	};
	FCopyPlan CopyOfAll;
	/** Without what a template or copied object keeps to itself. */
	static constexpr EPropertyFlags NotFromTemplate = CPF_Transient | CPF_DuplicateTransient;
	FCopyPlan CopyOfTemplate;

	/** Those that may stand in stored data, with what their tags say. */
	struct FStored
	{
		const FProperty* Property;
		FName Name;
		FName Type;
		FName Detail;
		/** Bytes that every value takes in an archive, or 0 when that depends on the value. */
		int32 FixedSize;
	};
	TArray<FStored> Stored;
	/** Whether all members belong into a saved game, although none says so: the engine's own structs. */
	bool bSavedWhole;

	/** Those that configuration fills. */
	TArray<const FProperty*> Configured;

private:
	explicit FStructLayout(const UStruct* type);
};
