#pragma once

#include "CoreTypes.h"
#include "Serialization/Archive.h"

/** Id of an object, the same on server and clients. Assigned by the server. 0 means no object. */
class FNetworkGUID
{
public:
	uint64 ObjectId = 0;

	constexpr FNetworkGUID() = default;
	constexpr explicit FNetworkGUID(uint64 objectId) : ObjectId(objectId) {}

	bool IsValid() const { return ObjectId != 0; }
	void Reset() { ObjectId = 0; }

	friend bool operator==(FNetworkGUID a, FNetworkGUID b) { return a.ObjectId == b.ObjectId; }
	friend bool operator!=(FNetworkGUID a, FNetworkGUID b) { return a.ObjectId != b.ObjectId; }
	friend uint32 GetTypeHash(FNetworkGUID guid) { return uint32(guid.ObjectId) ^ uint32(guid.ObjectId >> 32) * 23; }
	friend FArchive& operator<<(FArchive& archive, FNetworkGUID& guid)
	{
		archive.SerializeIntPacked64(guid.ObjectId);
		return archive;
	}
};
