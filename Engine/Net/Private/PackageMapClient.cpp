#include "Engine/PackageMapClient.h"

#include "Engine/Level.h"
#include "Engine/NetConnection.h"
#include "NetGUIDCache.h"
#include "NetLine.h"
#include "RemoteCalls.h"
#include "Templates/Casts.h"
#include "UObject/Class.h"

namespace
{
	/** Written by a client instead of a GUID, if the object has no GUID. The name of the object follows. */
	constexpr uint64 NameFollows = 1;

	/**
	 * Returns true if a client may refer to this object. Class defaults, destroyed actors, the actors of hidden levels and everything inside
	 * of them can still be found, but calls expect objects that take part in the game.
	 */
	bool MayClientUse(const UObject* object)
	{
		for (const UObject* outer = object; outer; outer = outer->GetOuter())
		{
			const ULevel* const level = Cast<ULevel>(outer);
			if (!IsValid(outer) || outer->HasAnyFlags(RF_ClassDefaultObject | RF_ArchetypeObject) ||
				(level && !level->bIsVisible))
			{
				return false;
			}
		}
		return true;
	}
}

bool UPackageMapClient::SerializeObject(FArchive& archive, UClass* type, UObject*& object)
{
	if (archive.IsLoading())
	{
		FNetworkGUID guid;
		object = ReadObject(archive, guid);
		object = object && (!type || object->IsA(type)) ? object : nullptr;
	}
	else
	{
		WriteObject(archive, object);
	}
	return !archive.IsError();
}

bool UPackageMapClient::MayBringName(FStringView name)
{
	const UNetConnection* const connection = GetTypedOuter<UNetConnection>();
	return !connection || connection->GetLine().MayBringName(name);
}

FNetworkGUID UPackageMapClient::GetNetGUIDFromObject(const UObject* object) const
{
	const FNetworkGUID guid = Cache->GetOrAssign(object);
	if (Cache->IsServer() && FNetGUIDCache::IsNamed(guid))
	{
		UseName(guid);
	}
	return guid;
}

UObject* UPackageMapClient::GetObjectFromNetGUID(const FNetworkGUID& guid, bool ignoreMustBeMapped)
{
	return Cache->Resolve(guid);
}

void UPackageMapClient::WriteObject(FArchive& archive, const UObject* object)
{
	FNetworkGUID guid = GetNetGUIDFromObject(object);
	FNetName name;
	if (guid.IsValid() || Cache->IsServer() || !IsValid(object) || !object->IsNameStableForNetworking() ||
		!Cache->FindName(object, name))
	{
		archive << guid;
		return;
	}
	guid.ObjectId = NameFollows;
	archive << guid << name;
}

UObject* UPackageMapClient::ReadObject(FArchive& archive, FNetworkGUID& outGuid)
{
	archive << outGuid;
	UObject* found = nullptr;
	if (outGuid.ObjectId == NameFollows)
	{
		outGuid.Reset();
		FNetName name;
		archive << name;
		found = archive.IsError() ? nullptr : Cache->FindNamed(name);
	}
	else if (outGuid.IsValid())
	{
		found = Cache->Resolve(outGuid);
	}
	// A client ignores only default objects of actors. They are in no world, so a malicious server could end the client's game with them.
	const bool isUsable = Cache->IsServer() ? MayClientUse(found) : !found || !found->IsTemplate() || !UE::Net::GetActorOf(found);
	return isUsable ? found : nullptr;
}

void UPackageMapClient::UseName(FNetworkGUID guid) const
{
	bool wasTold = false;
	Told.Add(guid, &wasTold);
	if (!wasTold)
	{
		NewNames.Add(guid);
	}
	bNeedsOrder |= !wasTold || (!UnderWay.IsEmpty() && UnderWay.Contains(guid));
}

UPackageMapClient::FNamesUsed UPackageMapClient::WriteNames(FNetBitWriter& out)
{
	FNamesUsed used;
	used.bNeedsOrder = bNeedsOrder;
	bNeedsOrder = false;
	if (NewNames.IsEmpty())
	{
		return used;
	}
	used.Batch = ++LastBatch;
	uint32 count = uint32(NewNames.Num());
	out.SerializeIntPacked(count);
	for (FNetworkGUID guid : NewNames)
	{
		// If the object was destroyed, the name stays empty, and the other side finds no object.
		FNetName name;
		if (const UObject* const object = Cache->Resolve(guid))
		{
			Cache->FindName(object, name);
		}
		out << guid << name;
		UnderWay.Add(guid, used.Batch);
	}
	ForgetDead(NewNames.Num());
	Batches.Add(used.Batch, Exchange(NewNames, TArray<FNetworkGUID>()));
	return used;
}

void UPackageMapClient::ConfirmNames(uint32 batch)
{
	TArray<FNetworkGUID> names;
	Batches.RemoveAndCopyValue(batch, names);
	for (const FNetworkGUID name : names)
	{
		// If the name was sent again in a later batch, only the confirmation of that later batch counts.
		if (UnderWay.FindRef(name) == batch)
		{
			UnderWay.Remove(name);
		}
	}
}

void UPackageMapClient::ReadNames(FNetBitReader& in)
{
	uint32 count = 0;
	in.SerializeIntPacked(count);
	for (; count > 0 && !in.IsError(); --count)
	{
		FNetworkGUID guid;
		FNetName name;
		in << guid << name;
		if (!in.IsError())
		{
			Cache->RegisterName(guid, MoveTemp(name));
		}
	}
}

void UPackageMapClient::ForgetDead(int32 numNew)
{
	// Checks two old entries for each new one, and removes destroyed objects. This spreads the work over many frames.
	for (int32 left = 2 * numNew; left > 0 && Told.GetMaxIndex() > 0; --left)
	{
		NextToForget = (NextToForget + 1) % Told.GetMaxIndex();
		const FSetElementId id = FSetElementId::FromInteger(NextToForget);
		if (Told.IsValidId(id) && !Cache->Resolve(Told[id]))
		{
			Told.Remove(id);
		}
	}
}
