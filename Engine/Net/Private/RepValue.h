#pragma once

#include "RepLayout.h"

class FReferenceCollector;
class UPackageMapClient;

/** A place in a received member that refers to an object: the step, and the element of each array around it. */
struct FRepPlace
{
	FNetworkGUID Target;
	uint16 Member = 0;
	uint16 Step = 0;
	/** The target has left and nobody was told. */
	bool bWasEmptied = false;
	TArray<int32, TInlineAllocator<2>> Elements;
};

/** Elements from the first to below the end. */
struct FRepRun
{
	int32 First;
	int32 End;
};

/**
 * The work on replicated values, step by step.
 *
 * What the server knows of a value lies in memory of the same shape, but pointers are kept as weak ones: a later object at the same
 * address is another one.
 */
namespace UE::Net
{
	inline constexpr uint32 KnownAlignment = 16;
	/** The next place where a value of that kind may lie. */
	inline uint32 Align(uint32 place, const FProperty* property)
	{
		const uint32 alignment = uint32(property->GetMinAlignment());
		return (place + alignment - 1) & ~(alignment - 1);
	}

	bool IsKnown(FRepSteps steps, const uint8* value, const uint8* known);
	void Keep(FRepSteps steps, const uint8* value, uint8* known);
	void Write(FRepSteps steps, FNetBitWriter& out, uint8* value);

	/**
	 * The size of an array, then runs of elements that changed after a given time: length, gap before them, elements. A length of 0
	 * ends the list, unless a run ended with the last element.
	 */
	void WriteElements(FRepSteps steps, FNetBitWriter& out, uint8* value, TConstArrayView<uint32> changedAt, uint32 since);
	/** Keeps an array and notes the time for each element that differs from the known one. */
	void KeepElements(FRepSteps steps, const uint8* value, uint8* known, TArray<uint32>& changedAt, uint32 now);
	/** What known structs refer to. */
	void ReportReferences(FRepSteps steps, uint8* known, FReferenceCollector& collector);

	/** Reads the number of the member that follows. Null at the end of the list, or after an error. */
	const FRepMember* ReadMember(const FRepLayout& layout, FNetBitReader& in);

	/** What a delta serialiser is told in both directions. */
	FNetDeltaSerializeInfo MakeDeltaInfo(UPackageMap* map, UNetConnection* connection, UObject* object, const FRepMember& member);
	bool SerializeDelta(FNetDeltaSerializeInfo& info);
}

/** Reads one member and lists what it refers to. */
class FRepReader
{
public:
	FRepReader(FNetBitReader& in, UPackageMapClient& map, const FRepLayout& layout, const FRepMember& member);

	void Read(uint8* value);

	uint16 GetMember() const { return Place.Member; }
	/** The references that were read. */
	const TArray<FRepPlace>& GetPlaces() const { return Places; }
	/** Whether a place of this member was read anew. */
	bool HasRead(const FRepPlace& place) const;

private:
	void Read(FRepSteps steps, uint8* value);
	/** What WriteElements wrote. */
	void ReadElements(uint8* value);
	void ReadArray(const FRepStep& step, FRepSteps inner, uint8* value);
	/** Elements from first to below end, for which there may be no room yet in an array that will have so many. */
	void ReadRun(const FRepStep& step, FRepSteps inner, uint8* value, FRepRun run, int32 count);
	UObject* ReadObject(const FRepStep& step);

	FNetBitReader& In;
	UPackageMapClient& Map;
	const FRepLayout& Layout;
	const FRepMember& Member;
	TArray<FRepPlace> Places;
	/** Which elements of an array were read, where not all were. */
	TArray<FRepRun, TInlineAllocator<2>> Runs;
	/** Where the reader is. */
	FRepPlace Place;
};
