#pragma once

#include "Containers/ArrayView.h"
#include "ObjectReplicator.h"
#include "UObject/Property.h"

/** What is done with one part of a value. */
enum class ERepStep : uint8
{
	/** Numbers as they lie in memory, neighbours in one piece. */
	Bytes,
	Bool,
	/** A pointer to an object or a class. */
	Object,
	WeakObject,
	Interface,
	/** Left to the property: texts, names, paths, structs with a form of their own. */
	Property,
	/** A TArray. The steps for one element follow. */
	Array,
};

/** One step of comparing or moving a value. Structs are taken apart into these, so that nobody walks properties later. */
struct FRepStep
{
	ERepStep Kind;
	/** Bool: its bits in the byte. */
	uint8 Mask = 0;
	/** Array: how many of the steps that follow are for its elements. */
	uint16 NumInner = 0;
	uint32 Offset = 0;
	uint32 Size = 0;
	const FProperty* Property = nullptr;
};
using FRepSteps = TConstArrayView<FRepStep>;

/** A replicated member, or one element of a fixed array. */
struct FRepMember
{
	bool IsReplicated() const { return Property != nullptr; }
	/** Whether a connection of that kind gets it. What is sent only at first is the caller's business. */
	bool IsFor(ENetRelation relation) const;

	/** Null where no member is registered under the number. */
	const FProperty* Property = nullptr;
	uint32 Offset = 0;
	/** Where it lies in FRepDefaults. */
	uint32 KnownOffset = 0;
	uint16 FirstStep = 0;
	uint16 NumSteps = 0;
	ELifetimeCondition Condition = COND_None;
	bool bNotifyAlways = false;
	/** Has a delta serialiser: is asked for each connection, not compared. */
	bool bIsDelta = false;
	/** Some part of it has a serialiser of its own, which may run only once for each sending. */
	bool bWritesOnce = false;
	/** And compares itself, maybe by objects that it refers to. */
	bool bKeepsReferences = false;
	/** Of arrays that are compared and sent element by element: which one it is. */
	int32 ArrayIndex = INDEX_NONE;
	/** Told of a received change, with the previous value if it takes one. */
	UFunction* Notify = nullptr;
};

/** How the replicated members of a class are compared, written and read: made once from its properties, constant from then on. */
class FRepLayout
{
public:
	static TSharedRef<const FRepLayout> Get(UClass* type);
	explicit FRepLayout(UClass* type);

	/** By FProperty::RepIndex. */
	TArray<FRepMember> Members;
	/** Members that are compared in each pass; those compared only after a mark; those asked for deltas. */
	TArray<uint16> Polled;
	TArray<uint16> PushBased;
	TArray<uint16> Deltas;
	/** Marks that make push-based ones of these news. The others are asked in each pass. */
	uint64 DeltaMarks = 0;
	/** Members whose known values may refer to objects. */
	TArray<uint16> Referencers;
	bool bPollsDeltas = false;
	int32 NumArrays = 0;
	/** Of all known values side by side. */
	uint32 KnownSize = 0;

	FRepSteps GetSteps(const FRepMember& member) const { return {Steps.GetData() + member.FirstStep, member.NumSteps}; }
	uint16 GetStepIndex(const FRepStep& step) const { return uint16(&step - Steps.GetData()); }

private:
	void AddMember(const UClass* type, const FLifetimeProperty& registered, const FRepRecord& record);
	void AddSteps(const FProperty* property, uint32 offset, FRepMember& member);
	void AddStructSteps(const FStructProperty* property, uint32 offset, FRepMember& member);

	TArray<FRepStep> Steps;
	/** The last step if numbers behind it may join it, else INDEX_NONE. */
	int32 OpenBytes = INDEX_NONE;
};

/** The values that every object of a kind starts with on all machines, kept as UE::Net::Keep does. */
class FRepDefaults
{
public:
	static TSharedRef<const FRepDefaults> Get(UObject* archetype);
	explicit FRepDefaults(UObject* archetype);
	~FRepDefaults();
	FRepDefaults(const FRepDefaults&) = delete;
	FRepDefaults& operator=(const FRepDefaults&) = delete;

	const FRepLayout& GetLayout() const { return *Layout; }
	const uint8* GetValue(const FRepMember& member) const { return Values + member.KnownOffset; }

private:
	const TSharedRef<const FRepLayout> Layout;
	uint8* const Values;
};
