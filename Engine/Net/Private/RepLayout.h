#pragma once

#include "Containers/ArrayView.h"
#include "ObjectReplicator.h"
#include "UObject/Property.h"

enum class ERepStep : uint8
{
	/** Plain numbers. A single step handles all numbers that are next to each other in memory. */
	Bytes,
	Bool,
	/** Pointer to an object or a class. */
	Object,
	WeakObject,
	Interface,
	/** Any other value, which is handled by its FProperty: texts, names, paths, and structs with their own serializer. */
	Property,
	/** A TArray. The steps for one element follow. */
	Array,
};

/** One step of comparing, writing or reading a value. Faster than iterating over the properties in each update. */
struct FRepStep
{
	ERepStep Kind;
	/** Only for Bool: mask of the bits that the value uses in its byte. */
	uint8 Mask = 0;
	/** Only for Array: number of the following steps that describe one element. */
	uint16 NumInner = 0;
	uint32 Offset = 0;
	uint32 Size = 0;
	const FProperty* Property = nullptr;
};
using FRepSteps = TConstArrayView<FRepStep>;

/** A member that can be replicated, or one element of a fixed array. */
struct FRepMember
{
	bool IsReplicated() const { return Property != nullptr; }
	/** Returns true if a connection with this relation to the object receives the member. Does not check COND_InitialOnly. */
	bool IsFor(ENetRelation relation) const;

	/** Reflection data of the member. Null if the member is not replicated. */
	const FProperty* Property = nullptr;
	uint32 Offset = 0;
	/** Offset of the member's default value in FRepDefaults. Clients know this value without an update. */
	uint32 KnownOffset = 0;
	uint16 FirstStep = 0;
	uint16 NumSteps = 0;
	ELifetimeCondition Condition = COND_None;
	bool bNotifyAlways = false;
	/** True if the member has a delta serializer, which finds the changes for each connection itself. */
	bool bIsDelta = false;
	/** True if a net serializer writes the member. Some serializers write each change only once, so updates are sent reliably. */
	bool bWritesOnce = false;
	/** True if comparing the member may access the objects to which it refers. The server then protects them from garbage collection. */
	bool bKeepsReferences = false;
	/** Index among the arrays that are compared and sent element by element. INDEX_NONE for other members. */
	int32 ArrayIndex = INDEX_NONE;
	/** Called after a change was received. Null if there is none. Its parameter, if any, gets the previous value. */
	UFunction* Notify = nullptr;
};

/** Describes how the replicated members of a class are compared, written and read. Constant once built. */
class FRepLayout
{
public:
	static TSharedRef<const FRepLayout> Get(UClass* type);
	explicit FRepLayout(UClass* type);

	/** Indexed by FProperty::RepIndex. */
	TArray<FRepMember> Members;
	/** Indices of the members that are compared with their last known values in each net pass. */
	TArray<uint16> Polled;
	/** Indices of the members that are compared only after code has marked them as changed. */
	TArray<uint16> PushBased;
	/** Indices of the members with a delta serializer. */
	TArray<uint16> Deltas;
	/** Mask that selects the dirty flags of the push-based members in Deltas. */
	uint64 DeltaMarks = 0;
	/** Indices of the compared members for which bKeepsReferences is true. */
	TArray<uint16> Referencers;
	bool bPollsDeltas = false;
	int32 NumArrays = 0;
	/** Number of bytes that a copy of all compared members needs. */
	uint32 KnownSize = 0;

	FRepSteps GetSteps(const FRepMember& member) const { return {Steps.GetData() + member.FirstStep, member.NumSteps}; }
	uint16 GetStepIndex(const FRepStep& step) const { return uint16(&step - Steps.GetData()); }

private:
	void AddMember(const UClass* type, const FLifetimeProperty& registered, const FRepRecord& record);
	void AddSteps(const FProperty* property, uint32 offset, FRepMember& member);
	void AddStructSteps(const FStructProperty* property, uint32 offset, FRepMember& member);

	TArray<FRepStep> Steps;
	/** Index of the Bytes step to which the next number in memory can be added. INDEX_NONE if there is none. */
	int32 OpenBytes = INDEX_NONE;
};

/** Initial values of the replicated members. They are the same for all objects with the same archetype, on server and clients. */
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
