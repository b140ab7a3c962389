#pragma once

#include "Engine/PackageMapClient.h"
#include "NetGUIDCache.h"
#include "ObjectReplicator.h"
#include "UObject/ObjectGlobals.h"

/**
 * A server's half of replication and a client's with nothing but messages in between, which a test may hold back or lose:
 *
 *	FLine line;
 *	UThing* const copy = line.Open(thing);
 *	thing->Value = 3;
 *	line.Step();
 */
class FLine
{
public:
	/** What all open objects had to say in one pass. */
	struct FMessage
	{
		TArray<uint8> Names;
		int64 NumNameBits = 0;
		UPackageMapClient::FNamesUsed NamesUsed;
		TArray<uint8> Bytes;
		int64 NumBits = 0;
		bool bMustArrive = false;
		/** The object's place and its update. */
		TArray<TPair<int32, uint32>> Updates;
	};

	FLine();

	/** Makes the client's copy. Its values come with the next message. */
	template <typename T>
	T* Open(T* object, UObject* outer = nullptr)
	{
		T* const copy = NewObject<T>(outer);
		Add(object, copy);
		return copy;
	}
	void Add(UObject* object, UObject* copy);
	/** The client's copy leaves. */
	void Close(UObject* object);

	FMessage Write();
	/** False if the client refuses it. */
	bool Read(const FMessage& message);
	void Arrived(const FMessage& message);
	void Lost(const FMessage& message);
	/** All of it without trouble. */
	void Step();

	/** What the connection is to the objects. */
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
