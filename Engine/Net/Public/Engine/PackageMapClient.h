#pragma once

#include "UObject/CoreNet.h"
#include "PackageMapClient.generated.h"

class FNetGUIDCache;

/**
 * Writes and reads the object references of one connection.
 *
 * Objects that were created on the server are sent as a GUID only. Objects that both sides know by name (classes, assets, map actors,
 * default subobjects) have a GUID too. The other side learns the name with the first message that needs it. Until the name has arrived,
 * this message and all others that rely on it have to travel in the ordered stream.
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
	/** Returns null if the object is unknown. That is never logged, whatever `ignoreMustBeMapped` says. */
	UObject* GetObjectFromNetGUID(const FNetworkGUID& guid, bool ignoreMustBeMapped = false);

	/** Result of WriteNames. Tells how to send the message that relies on the names. */
	struct FNamesUsed
	{
		/** True if the message has to travel in the ordered stream, behind the names. */
		bool bNeedsOrder = false;
		/** Id for ConfirmNames. 0 if no names were written. */
		uint32 Batch = 0;
	};
	/** Writes the names that the other side has to read before a message. Called when that message is complete. */
	FNamesUsed WriteNames(FNetBitWriter& out);
	/** Called when the names of a batch have arrived. */
	void ConfirmNames(uint32 batch);
	/** Reads what WriteNames wrote. */
	void ReadNames(FNetBitReader& in);

	void WriteObject(FArchive& archive, const UObject* object);
	/** Reads a reference. Also returns its GUID, so that an object that does not exist yet can be filled in later. */
	UObject* ReadObject(FArchive& archive, FNetworkGUID& outGuid);
	FNetGUIDCache& GetCache() const { return *Cache; }

private:
	/** Notes that the other side has to know the name behind a GUID. */
	void UseName(FNetworkGUID guid) const;
	/** Removes GUIDs of destroyed objects from Told, a few at a time. */
	void ForgetDead(int32 numNew);

	TSharedPtr<FNetGUIDCache> Cache;

	// Mutable, because asking for a GUID also notes that the other side needs its name.

	/** GUIDs whose names the other side knows or is about to receive. */
	mutable TSet<FNetworkGUID> Told;
	/** GUIDs whose names are not in a batch yet. */
	mutable TArray<FNetworkGUID> NewNames;
	/** True if something written since the last WriteNames needs the ordered stream. */
	mutable bool bNeedsOrder = false;
	/** GUIDs whose names were sent but not confirmed, with their batch. */
	TMap<FNetworkGUID, uint32> UnderWay;
	TMap<uint32, TArray<FNetworkGUID>> Batches;
	uint32 LastBatch = 0;
	int32 NextToForget = 0;
};
