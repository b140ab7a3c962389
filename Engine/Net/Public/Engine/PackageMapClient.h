#pragma once

#include "UObject/CoreNet.h"
#include "PackageMapClient.generated.h"

class FNetGUIDCache;

/**
 * The references that cross one connection.
 *
 * Objects that were made on the server go by their number alone. What both sides know by name (classes, assets, level-placed
 * actors, default subobjects) gets a number too: the other side learns the name with the first message that needs it, and that
 * message and all others that rely on the name have to travel in the ordered stream until it has arrived.
 */
UCLASS(Transient)
class ENGINE_API UPackageMapClient : public UPackageMap
{
	GENERATED_BODY()

public:
	void Initialize(const TSharedRef<FNetGUIDCache>& cache) { Cache = cache; }

	bool SerializeObject(FArchive& archive, UClass* type, UObject*& object) override;
	bool MayBringName(FStringView name) override;

	/** Invalid for an object that does not cross the line. */
	FNetworkGUID GetNetGUIDFromObject(const UObject* object) const;
	/** Null when unknown. A reference need not be there: nothing is logged, whatever the flag says. */
	UObject* GetObjectFromNetGUID(const FNetworkGUID& guid, bool ignoreMustBeMapped = false);

	// For whoever builds messages.

	/** What has to be known about the references in a message. */
	struct FNamesUsed
	{
		/** The message has to travel in the ordered stream, behind the names written. */
		bool bNeedsOrder = false;
		/** For ConfirmNames; 0 if no names were written. */
		uint32 Batch = 0;
	};
	/** Call it when a message is complete: writes the names that the other side has to read first. */
	FNamesUsed WriteNames(FNetBitWriter& out);
	/** The names of that batch have arrived. */
	void ConfirmNames(uint32 batch);
	/** Reads what WriteNames wrote. */
	void ReadNames(FNetBitReader& in);

	// For whoever reads and writes references one by one.

	void WriteObject(FArchive& archive, const UObject* object);
	/** Also says which number was read, so that an object that is not there yet can be put in its place later. */
	UObject* ReadObject(FArchive& archive, FNetworkGUID& outGuid);
	FNetGUIDCache& GetCache() const { return *Cache; }

private:
	/** The other side has to know the name behind a number. */
	void UseName(FNetworkGUID guid) const;
	/** The names of dead objects go by turns. */
	void ForgetDead(int32 numNew);

	TSharedPtr<FNetGUIDCache> Cache;

	// What the other side knows of names changes by asking for a number.

	mutable TSet<FNetworkGUID> Told;
	/** Written into no batch yet. */
	mutable TArray<FNetworkGUID> NewNames;
	/** Since the last WriteNames. */
	mutable bool bNeedsOrder = false;
	/** Written, not confirmed: by batch. */
	TMap<FNetworkGUID, uint32> UnderWay;
	TMap<uint32, TArray<FNetworkGUID>> Batches;
	uint32 LastBatch = 0;
	int32 NextToForget = 0;
};
