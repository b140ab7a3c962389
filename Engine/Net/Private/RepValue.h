#pragma once

#include "RepLayout.h"

class FReferenceCollector;
class UPackageMapClient;

/** Position of an object reference in a received member: the step, and one index for each array that contains the reference. */
struct FRepPlace
{
	FNetworkGUID Target;
	uint16 Member = 0;
	uint16 Step = 0;
	/** True if the reference is null because its target was removed. The next received value then always calls the notify function. */
	bool bWasEmptied = false;
	TArray<int32, TInlineAllocator<2>> Elements;
};

/** Range of array elements from First up to End, which is not included. */
struct FRepRun
{
	int32 First;
	int32 End;
};

/**
 * Functions that compare, write and read replicated values, step by step (see FRepStep).
 *
 * The parameter `known` is a copy of the last compared value, with weak pointers to objects.
 */
namespace UE::Net
{
	inline constexpr uint32 KnownAlignment = 16;
	/** Returns the next offset that has the alignment of this property. */
	inline uint32 Align(uint32 place, const FProperty* property)
	{
		const uint32 alignment = uint32(property->GetMinAlignment());
		return (place + alignment - 1) & ~(alignment - 1);
	}

	bool IsKnown(FRepSteps steps, const uint8* value, const uint8* known);
	void Keep(FRepSteps steps, const uint8* value, uint8* known);
	void Write(FRepSteps steps, FNetBitWriter& out, uint8* value);

	/**
	 * Writes the size of an array, then the elements that changed after `since`.
	 *
	 * Changed neighbors form a run: its length, the number of skipped elements before it, and its elements. A length of 0 follows the last
	 * run, unless this run reaches the end of the array.
	 */
	void WriteElements(FRepSteps steps, FNetBitWriter& out, uint8* value, TConstArrayView<uint32> changedAt, uint32 since);
	/** Updates `known` to the values in the array. Sets `changedAt` to `now` for each element that changed. */
	void KeepElements(FRepSteps steps, const uint8* value, uint8* known, TArray<uint32>& changedAt, uint32 now);
	/** Reports the objects to which the structs in `known` refer, so that they are not garbage collected. */
	void ReportReferences(FRepSteps steps, uint8* known, FReferenceCollector& collector);

	/** Reads a member's index and returns the member. Null after the last member, or after an error. */
	const FRepMember* ReadMember(const FRepLayout& layout, FNetBitReader& in);

	/**
	 * Client: sets received numbers to zero if they are infinite, NaN or far too large. Only a malicious server sends such numbers. They would
	 * soon end the game, because no code expects them.
	 */
	void ReplaceInfinite(const FProperty& property, void* value);
	void ReplaceInfinite(const UScriptStruct& type, void* value);

	/** Returns the argument for SerializeDelta. The caller has to set its Writer or Reader. */
	FNetDeltaSerializeInfo MakeDeltaInfo(UPackageMap* map, UNetConnection* connection, UObject* object, const FRepMember& member);
	bool SerializeDelta(FNetDeltaSerializeInfo& info);
}

/** Reads one member, and lists the object references in it. */
class FRepReader
{
public:
	FRepReader(FNetBitReader& in, UPackageMapClient& map, const FRepLayout& layout, const FRepMember& member);

	void Read(uint8* value);

	uint16 GetMember() const { return Place.Member; }
	/** Positions of object references within the member that was read. */
	const TArray<FRepPlace>& GetPlaces() const { return Places; }
	/** Returns true if the update contained a new value for the reference at this position. */
	bool HasRead(const FRepPlace& place) const;

private:
	void Read(FRepSteps steps, uint8* value);
	/** Reads what WriteElements wrote. */
	void ReadElements(uint8* value);
	void ReadArray(const FRepStep& step, FRepSteps inner, uint8* value);
	/** Reads the elements in `run` and enlarges the array if necessary. `count` is the array size in the message. */
	void ReadRun(const FRepStep& step, FRepSteps inner, uint8* value, FRepRun run, int32 count);
	UObject* ReadObject(const FRepStep& step);

	FNetBitReader& In;
	UPackageMapClient& Map;
	const FRepLayout& Layout;
	const FRepMember& Member;
	TArray<FRepPlace> Places;
	/** Ranges of elements that were read, if the member is an array that is sent element by element. Otherwise empty. */
	TArray<FRepRun, TInlineAllocator<2>> Runs;
	/** Position of the value that is currently read, within the member. */
	FRepPlace Place;
};
