#include "Line.h"

#include <gtest/gtest.h>

FLine::FLine()
	: ServerCache(MakeShared<FNetGUIDCache>(true))
	, ClientCache(MakeShared<FNetGUIDCache>(false))
	, ServerMap(NewObject<UPackageMapClient>())
	, ClientMap(NewObject<UPackageMapClient>())
{
	ServerMap->Initialize(ServerCache);
	ClientMap->Initialize(ClientCache);
}

void FLine::Add(UObject* object, UObject* copy)
{
	ClientCache->Register(ServerCache->GetOrAssign(object), copy);
	Opened.Add(MakeUnique<FOpen>(FOpen{object, FObjectReplicator(FReplicatedObject::Get(object))}));
}

void FLine::Close(UObject* object)
{
	const FNetworkGUID guid = ServerCache->Find(object);
	UObject* const copy = ClientCache->Resolve(guid);
	ClientCache->Forget(guid);
	copy->MarkAsGarbage();
	Opened.RemoveAll([=](const TUniquePtr<FOpen>& opened) { return opened->Object == object; });
}

FLine::FMessage FLine::Write()
{
	FMessage message;
	FNetBitWriter out(ServerMap);
	FObjectUpdate update(ServerMap);
	for (int32 index = 0; index < Opened.Num(); ++index)
	{
		FOpen& opened = *Opened[index];
		FReplicatedObject::Get(opened.Object.Get())->Compare();
		if (opened.Replicator.Write(update, nullptr, Relation))
		{
			FNetworkGUID guid = ServerCache->Find(opened.Object.Get());
			out << guid;
			update.AppendTo(out);
			message.Updates.Emplace(index, update.Id);
			message.bMustArrive |= update.bMustArrive;
		}
	}
	message.Bytes = *out.GetBuffer();
	message.NumBits = out.GetNumBits();
	FNetBitWriter names(ServerMap);
	message.NamesUsed = ServerMap->WriteNames(names);
	message.Names = *names.GetBuffer();
	message.NumNameBits = names.GetNumBits();
	return message;
}

bool FLine::Read(const FMessage& message)
{
	if (message.NumNameBits > 0)
	{
		FNetBitReader names(ClientMap, message.Names.GetData(), message.NumNameBits);
		ClientMap->ReadNames(names);
		if (names.IsError())
		{
			return false;
		}
	}
	FNetBitReader in(ClientMap, message.Bytes.GetData(), message.NumBits);
	FReceivedUpdate update(*ClientMap, nullptr);
	while (!in.AtEnd())
	{
		FNetworkGUID guid;
		in << guid;
		if (!update.Read(ClientCache->Resolve(guid), in))
		{
			return false;
		}
	}
	if (in.IsError() || !update.ReadDeltas())
	{
		return false;
	}
	update.CallNotifies(nullptr);
	ClientCache->HealReferences();
	return true;
}

void FLine::Arrived(const FMessage& message)
{
	for (const auto& [index, id] : message.Updates)
	{
		Opened[index]->Replicator.OnArrived(id);
	}
	ServerMap->ConfirmNames(message.NamesUsed.Batch);
}

void FLine::Lost(const FMessage& message)
{
	EXPECT_FALSE(message.bMustArrive);
	EXPECT_FALSE(message.NamesUsed.bNeedsOrder);
	for (const auto& [index, id] : message.Updates)
	{
		Opened[index]->Replicator.OnLost(id);
	}
}

void FLine::Step()
{
	const FMessage message = Write();
	ASSERT_TRUE(Read(message));
	Arrived(message);
}
