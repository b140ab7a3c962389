#include "Engine/PackageMapClient.h"
#include "HeldReferences.h"
#include "ObjectReplicator.h"
#include "RepValue.h"

/** Data of members with their own delta serializer, kept until all plain values are set. */
struct FReceivedUpdate::FDeltas
{
	FDeltas(UObject* object, FNetBitReader& message, int64 numBits) : Object(object), In(message, numBits) {}

	FWeakObjectPtr Object;
	FNetBitReader In;
};

FReceivedUpdate::FReceivedUpdate(UPackageMapClient& map, UNetConnection* connection)
	: Map(map), Connection(connection), Notifies(MakeUnique<FRepNotifies>())
{
}

FReceivedUpdate::~FReceivedUpdate() = default;

bool FReceivedUpdate::Read(UObject* object, FNetBitReader& message)
{
	uint64 header = 0;
	message.SerializeIntPacked64(header);
	FNetBitReader values(message, int64(header >> 1));
	bool isSound = !message.IsError() && (!object || header >> 1 == 0 || ReadValues(object, values));
	if (isSound && header & 1)
	{
		uint64 deltaBits = 0;
		message.SerializeIntPacked64(deltaBits);
		TUniquePtr<FDeltas> deltas = MakeUnique<FDeltas>(object, message, int64(deltaBits));
		isSound = !message.IsError();
		if (object && isSound)
		{
			Deltas.Add(MoveTemp(deltas));
		}
	}
	if (!isSound)
	{
		message.SetError();
		UE_LOG(LogNet, Error, TEXT("Received invalid data for %s"), *GetPathNameSafe(object));
	}
	return isSound;
}

bool FReceivedUpdate::ReadValues(UObject* object, FNetBitReader& in)
{
	const TSharedRef<const FRepLayout> layout = FRepLayout::Get(object->GetClass());
	FNetGUIDCache& cache = Map.GetCache();
	uint8* const memory = reinterpret_cast<uint8*>(object);
	while (const FRepMember* const member = UE::Net::ReadMember(*layout, in))
	{
		if (member->bIsDelta)
		{
			return false;
		}
		Notifies->Remember(object, *member);
		FRepReader reader(in, Map, *layout, *member);
		reader.Read(memory + member->Offset);
		if (in.IsError())
		{
			return false;
		}
		UE::Net::ReplaceInfinite(*member->Property, memory + member->Offset);
		const bool wasEmptied = cache.GetReferences().Replace(object, layout, reader, cache);
		Notifies->Decide(object, *member, member->bNotifyAlways || member->bWritesOnce || wasEmptied);
	}
	return !in.IsError() && in.AtEnd();
}

bool FReceivedUpdate::ReadDeltas()
{
	for (const TUniquePtr<FDeltas>& deltas : Deltas)
	{
		UObject* const object = deltas->Object.Get();
		if (object && !ReadDeltas(object, deltas->In))
		{
			UE_LOG(LogNet, Error, TEXT("Received invalid data for %s"), *object->GetPathName());
			return false;
		}
	}
	return true;
}

bool FReceivedUpdate::ReadDeltas(UObject* object, FNetBitReader& in)
{
	const TSharedRef<const FRepLayout> layout = FRepLayout::Get(object->GetClass());
	while (const FRepMember* const member = UE::Net::ReadMember(*layout, in))
	{
		if (!member->bIsDelta)
		{
			return false;
		}
		Notifies->Remember(object, *member);
		FNetDeltaSerializeInfo info = UE::Net::MakeDeltaInfo(&Map, Connection, object, *member);
		info.Reader = &in;
		UE::Net::SerializeDelta(info);
		if (in.IsError())
		{
			return false;
		}
		Notifies->Decide(object, *member, true);
	}
	return !in.IsError() && in.AtEnd();
}

void FReceivedUpdate::CallNotifies(const UObject* actor)
{
	Notifies->Call(actor);
}
