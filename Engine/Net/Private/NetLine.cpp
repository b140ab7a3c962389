#include "NetLine.h"

#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"

/** How long the last words of a connection are repeated. */
static constexpr double GoodbyeSeconds = 3;

FNetLine::FNetLine(UNetConnection& connection, const TSharedRef<FNetGUIDCache>& cache, const FNetAddress& address, uint32 session)
	: Address(address)
	, Connection(connection)
	, Map(*NewObject<UPackageMapClient>(&connection))
	, Link(session, connection.GetDriver()->GetTime(), *this)
	, Names(&Map)
{
	Map.Initialize(cache);
	connection.PackageMap = &Map;
}

UNetDriver& FNetLine::GetDriver() const
{
	return *Connection.GetDriver();
}

// Sending.

FNetBitWriter FNetLine::Begin(ENetMessage kind) const
{
	FNetBitWriter message(&Map);
	Begin(message, kind);
	return message;
}

void FNetLine::Begin(FNetBitWriter& message, ENetMessage kind)
{
	message.Reset();
	uint32 number = uint32(kind);
	message.SerializeInt(number, uint32(ENetMessage::Count));
}

uint64 FNetLine::Send(const FNetBitWriter& message, bool mayGetLost, TConstArrayView<FNetReceipt> receipts)
{
	const bool needsNoOrder = SendNames();
	if (mayGetLost && needsNoOrder && message.GetNumBits() <= FPacketLink::MaxLooseBits)
	{
		Link.SendLoose(message, receipts);
		return 0;
	}
	return Link.SendOrdered(message, receipts);
}

bool FNetLine::SendNames()
{
	Begin(Names, ENetMessage::Names);
	const UPackageMapClient::FNamesUsed used = Map.WriteNames(Names);
	if (used.Batch)
	{
		const FNetReceipt receipt{FNetworkGUID(), FNetworkGUID(), used.Batch};
		Link.SendOrdered(Names, MakeArrayView(&receipt, 1));
	}
	return !used.bNeedsOrder;
}

void FNetLine::OnArrived(const FNetReceipt& receipt)
{
	Map.ConfirmNames(receipt.Update);
}

void FNetLine::Flush(INetTransport& transport)
{
	Link.Flush(GetDriver().GetTime(), [&](TConstArrayView<uint8> packet) { transport.Send(Address, packet); });
}

// Receiving.

void FNetLine::Receive(TConstArrayView<uint8> packet)
{
	if (!Link.Receive(packet, GetDriver().GetTime()))
	{
		FailToRead(TEXT("packet"));
	}
}

void FNetLine::OnMessage(const uint8* data, int64 numBits)
{
	if (Connection.IsClosed())
	{
		return;
	}
	FNetBitReader in(&Map, data, numBits);
	uint32 kind = 0;
	in.SerializeInt(kind, uint32(ENetMessage::Count));
	if (in.IsError() || kind >= uint32(ENetMessage::Count))
	{
		FailToRead(TEXT("message"));
	}
	else if (ENetMessage(kind) == ENetMessage::Close)
	{
		int32 result = 0;
		FString text;
		in << result << text;
		OnClosed(result, text);
	}
	else if (!Handle(ENetMessage(kind), in))
	{
		FailToRead(TEXT("message"));
	}
}

void FNetLine::FailToRead(const TCHAR* what)
{
	if (!Connection.IsClosed())
	{
		UE_LOG(LogNet, Error, TEXT("A %s of %s makes no sense: the connection ends"), what, *Address.ToString());
		Connection.Close(ENetCloseResult::Unreadable, TEXT("A message could not be read"));
	}
}

// The end.

void FNetLine::Close(int32 result, const FString& text)
{
	FNetBitWriter message = Begin(ENetMessage::Close);
	FString last = text;
	message << result << last;
	Send(message);
	ClosedAt = GetDriver().GetTime();
	bSaysGoodbye = true;
}

bool FNetLine::IsOver() const
{
	return Connection.IsClosed() && (!bSaysGoodbye || Link.IsAllDelivered() || GetDriver().GetTime() - ClosedAt > GoodbyeSeconds);
}
