#pragma once

#include "Engine/PackageMapClient.h"
#include "NetGUIDCache.h"
#include "ObjectReplicator.h"
#include "UObject/ObjectGlobals.h"

/**
 * The server's and the client's part of replication, connected only by messages. A test may hold back or lose them:
 *
 *	FLine line;
 *	UThing* const copy = line.Open(thing);
 *	thing->Value = 3;
 *	line.Step();
 */
class FLine
{
public:
	/** Updates of all open objects in one pass. */
	struct FMessage
	{
		TArray<uint8> Names;
		int64 NumNameBits = 0;
		UPackageMapClient::FNamesUsed NamesUsed;
		TArray<uint8> Bytes;
		int64 NumBits = 0;
		bool bMustArrive = false;
		/** Index of each object, and the number of its update. */
		TArray<TPair<int32, uint32>> Updates;
	};

	FLine();

	/** Creates the client's copy. It gets its values with the next message. */
	template <typename T>
	T* Open(T* object, UObject* outer = nullptr)
	{
		T* const copy = NewObject<T>(outer);
		Add(object, copy);
		return copy;
	}
	void Add(UObject* object, UObject* copy);
	/** Removes the client's copy. */
	void Close(UObject* object);

	FMessage Write();
	/** Returns false if the client rejects the message. */
	bool Read(const FMessage& message);
	void Arrived(const FMessage& message);
	void Lost(const FMessage& message);
	/** Writes, reads and confirms a message. */
	void Step();

	/** Relation of the client to the objects: for example, whether it owns them. */
	ENetRelation Relation = ENetRelation::Simulated;

	const TSharedRef<FNetGUIDCache> ServerCache, ClientCache;
	UPackageMapClient *const ServerMap, *const ClientMap;

private:
	struct FOpen
	{
		TWeakObjectPtr<UObject> Object;
		FObjectReplicator Replicator;
	};
	TArray<TUniquePtr<FOpen>> Opened;
};
