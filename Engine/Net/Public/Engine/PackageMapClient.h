#pragma once

#include "UObject/CoreNet.h"
#include "PackageMapClient.generated.h"

class FNetGUIDCache;

/**
 * Writes and reads the object references of one connection.
 *
 * Each reference is sent as a GUID. Some objects can be found by name on both sides: classes, assets, map actors and default subobjects.
 * Their name is sent together with the first message that refers to them. Until this name has arrived, all messages that refer to the
 * object have to be sent in the ordered stream.
 */
UCLASS(Transient)
class ENGINE_API UPackageMapClient : public UPackageMap
{
	GENERATED_BODY()

public:
	void Initialize(const TSharedRef<FNetGUIDCache>& cache) { Cache = cache; }

	bool SerializeObject(FArchive& archive, UClass* type, UObject*& object) override;
	bool MayBringName(FStringView name) override;

	/** Returns an invalid GUID if the object cannot be replicated. */
	FNetworkGUID GetNetGUIDFromObject(const UObject* object) const;
	/** Returns null if the object is unknown. `ignoreMustBeMapped` has no effect. */
	UObject* GetObjectFromNetGUID(const FNetworkGUID& guid, bool ignoreMustBeMapped = false);

	/** Result of WriteNames. */
	struct FNamesUsed
	{
		/** True if the message needs names that may not have arrived yet. It must be sent in order, after them. */
		bool bNeedsOrder = false;
		/** Id of the written names, for ConfirmNames. 0 if no names were written. */
		uint32 Batch = 0;
	};
	/** Call this after writing a message. Writes its new names to `out`, which must be sent before the message. */
	FNamesUsed WriteNames(FNetBitWriter& out);
	/** Called when the other side has received the names that WriteNames wrote. `batch` is FNamesUsed::Batch from that call. */
	void ConfirmNames(uint32 batch);
	void ReadNames(FNetBitReader& in);

	void WriteObject(FArchive& archive, const UObject* object);
	/** Reads a reference. Returns null if the object does not exist here yet. outGuid is always set, to find the object later. */
	UObject* ReadObject(FArchive& archive, FNetworkGUID& outGuid);
	FNetGUIDCache& GetCache() const { return *Cache; }

private:
	/** Sends the name of this object with the next message, unless the other side already has it. */
	void UseName(FNetworkGUID guid) const;
	/** Called after `numNew` GUIDs were added to Told. Checks the next 2 * numNew GUIDs in Told, and removes those of destroyed objects. */
	void ForgetDead(int32 numNew);

	TSharedPtr<FNetGUIDCache> Cache;

	// Mutable, because const functions also record which names have to be sent.

	/** GUIDs whose names the other side has, or will receive with the next messages. */
	mutable TSet<FNetworkGUID> Told;
	/** GUIDs whose names the next call of WriteNames will write. */
	mutable TArray<FNetworkGUID> NewNames;
	/** True if the current message must be sent in the ordered stream, because it needs names that may not have arrived yet. */
	mutable bool bNeedsOrder = false;
	/** GUIDs whose names were sent but not confirmed. The value is FNamesUsed::Batch. */
	TMap<FNetworkGUID, uint32> UnderWay;
	TMap<uint32, TArray<FNetworkGUID>> Batches;
	uint32 LastBatch = 0;
	int32 NextToForget = 0;
};
