#include "NetLine.h"

#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformTime.h"
#include "Misc/Crc.h"
#include "RemoteCalls.h"
#include "Transport/PacketCipher.h"
#include "UObject/Class.h"

static TAutoConsoleVariable<bool> EvenFrames(TEXT("net.EvenFrames"), true,
	TEXT("If 1, players who join receive a large factory more slowly on a slow server, and many expensive calls of a player are "
		 "spread over several frames, so that frames stay short."));

/** Time during which a closed connection repeats its last messages if they do not arrive, in seconds. */
static constexpr double GoodbyeSeconds = 3;
/** Limits for the messages that a client reads in one frame: always FewReadInFrame, and up to MostReadInFrame if there is time. */
static constexpr int32 MostReadInFrame = 1024;
static constexpr int32 FewReadInFrame = 64;
static constexpr double SecondsForReading = 0.03;
/**
 * Time that a server spends on the messages of one client per frame, in seconds. Further messages wait for the next frame. After a long
 * frame, this time is ShareForClient of that frame, because more messages have arrived.
 */
static constexpr double SecondsForClient = 0.02;
static constexpr double ShareForClient = 0.1;
/** Size of the backlog above which a server drops the packets of a client until it has read some of the waiting messages, in bytes. */
static constexpr int32 MaxBacklogBytes = 4 << 20;

FNetLine::FNetLine(UNetConnection& connection, const TSharedRef<FNetGUIDCache>& cache, const FNetAddress& address,
	const FHandshake::FCookie& cookie)
	: Address(address)
	, Connection(connection)
	, Map(*NewObject<UPackageMapClient>(&connection))
	, Cookie(cookie)
	, BeganAt(connection.GetDriver()->GetTime())
	, Link(cookie.GetSession(), connection.GetDriver()->GetTime(), *this, connection.GetDriver()->IsServer())
	, Names(&Map)
{
	Map.Initialize(cache);
	connection.PackageMap = &Map;
}

FNetLine::~FNetLine() = default;

UNetDriver& FNetLine::GetDriver() const
{
	return *Connection.GetDriver();
}

double FNetLine::GetAge() const
{
	return GetDriver().GetTime() - BeganAt;
}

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
	const TUniquePtr<FNetInterference>& interference = GetDriver().Interference;
	if (interference && interference->SendMessage)
	{
		uint64 position = 0;
		interference->SendMessage(message, [&](const FNetBitWriter& sent) { position = SendNow(sent, mayGetLost, receipts); });
		return position;
	}
	return SendNow(message, mayGetLost, receipts);
}

uint64 FNetLine::SendNow(const FNetBitWriter& message, bool mayGetLost, TConstArrayView<FNetReceipt> receipts)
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

bool FNetLine::WriteCall(FNetBitWriter& out, UObject* target, UFunction* function, void* parameters)
{
	const TUniquePtr<FNetInterference>& interference = GetDriver().Interference;
	if (interference && interference->ChangeCall)
	{
		parameters = interference->ChangeCall(*target, *function, parameters);
	}
	Begin(out, ENetMessage::Call);
	if (!UE::Net::WriteCall(out, target, function, parameters))
	{
		UE_LOG(LogNet, Warning, TEXT("The call of %s on %s is dropped: an argument could not be written"), *function->GetName(),
			*target->GetPathName());
		return false;
	}
	const ENetCallFate fate =
		interference && interference->DecideCall ? interference->DecideCall(Connection, *target, *function) : ENetCallFate::Sent;
	if (fate == ENetCallFate::Held)
	{
		SendNames();
		HeldCalls.Add(out);
	}
	CallsSent += fate == ENetCallFate::Sent;
	return fate == ENetCallFate::Sent;
}

void FNetLine::ReleaseCalls()
{
	for (const FNetBitWriter& call : HeldCalls)
	{
		Send(call);
	}
	CallsSent += HeldCalls.Num();
	HeldCalls.Reset();
}

void FNetLine::OnArrived(const FNetReceipt& receipt)
{
	Map.ConfirmNames(receipt.Update);
}

void FNetLine::Flush(INetTransport& transport)
{
	const auto send = [&](TConstArrayView<uint8> packet)
	{
		BytesSent += packet.Num();
		Outgoing = Introduction;
		// The client may not have the key until it sends an encrypted packet. Only then, the server encrypts and sends game data.
		if (Cipher && (bHasHeardCipher || !GetDriver().IsServer()))
		{
			Outgoing.Append(Cipher->Seal(packet));
		}
		else
		{
			AppendWithSum(Outgoing, packet);
		}
		transport.Send(Address, Outgoing);
	};
	const TUniquePtr<FNetInterference>& interference = GetDriver().Interference;
	Link.Flush(GetDriver().GetTime(), [&](TConstArrayView<uint8> packet)
		{ interference && interference->SendPacket ? interference->SendPacket(packet, send) : send(packet); });
}

void FNetLine::AppendWithSum(TArray<uint8>& datagram, TConstArrayView<uint8> packet)
{
	const uint32 sum = FCrc::MemCrc32(packet.GetData(), packet.Num());
	datagram.Append(packet.GetData(), packet.Num());
	datagram.Append(reinterpret_cast<const uint8*>(&sum), sizeof(sum));
}

bool FNetLine::TakeSum(TConstArrayView<uint8>& packet)
{
	uint32 sum = 0;
	if (packet.Num() < int32(sizeof(sum)))
	{
		return false;
	}
	const int32 length = packet.Num() - int32(sizeof(sum));
	FMemory::Memcpy(&sum, packet.GetData() + length, sizeof(sum));
	packet = packet.Left(length);
	return sum == FCrc::MemCrc32(packet.GetData(), length);
}

void FNetLine::AddKey(TConstArrayView<uint8> key)
{
	Key.Append(key);
	Cipher = MakeUnique<FPacketCipher>(Key, Cookie.Bytes, GetDriver().IsServer());
	bHasHeardCipher = false;
}

TConstArrayView<uint8> FNetLine::GetChallenge() const
{
	return Cipher->GetChallenge();
}

void FNetLine::Receive(TConstArrayView<uint8> packet)
{
	TArray<uint8> opened;
	if (FPacketCipher::IsEncrypted(packet))
	{
		// Ignores packets that cannot be decrypted. Anybody can send such a packet, so it does not end the connection.
		if (!Cipher || !Cipher->Open(packet, opened))
		{
			return;
		}
		if (!bHasHeardCipher && !(Link.IsAllRead() && NumInBacklog == 0))
		{
			// Somebody else has sent unencrypted data in advance, so that it would be read as data of the other side.
			FailToRead();
			return;
		}
		bHasHeardCipher = true;
		packet = opened;
	}
	else if (bHasHeardCipher || (Cipher && !GetDriver().IsServer()) || !TakeSum(packet))
	{
		// A client with a key never reads unencrypted packets. An altered server could otherwise let its guests log in to another server, and
		// then tell them what to do there.
		return;
	}
	if (GetDriver().IsServer() && Backlog.Num() > MaxBacklogBytes)
	{
		// The packet counts as lost, so the client sends its messages again later. The backlog could otherwise fill the memory.
		return;
	}
	Introduction.Reset();
	if (!Link.Receive(packet, GetDriver().GetTime()))
	{
		FailToRead();
	}
}

void FNetLine::OnMessage(const uint8* data, int64 numBits)
{
	if (Connection.IsClosed())
	{
		return;
	}
	if (NumInBacklog > 0 || !MayReadMore())
	{
		Backlog.Append(reinterpret_cast<const uint8*>(&numBits), sizeof(numBits));
		Backlog.Append(data, int32((numBits + 7) / 8));
		++NumInBacklog;
		return;
	}
	ReadOrFail(data, numBits);
}

double FNetLine::GetEndOfShare(double seconds)
{
	return EvenFrames.GetValueOnGameThread() ? FPlatformTime::Seconds() + seconds : TNumericLimits<double>::Max();
}

bool FNetLine::MayReadMore()
{
	++NumReadInFrame;
	if (GetDriver().IsServer())
	{
		return SecondsRead < FMath::Max(SecondsForClient, ShareForClient * GetDriver().GetFrameSeconds()) ||
			   !EvenFrames.GetValueOnGameThread();
	}
	return NumReadInFrame <= FewReadInFrame || (NumReadInFrame <= MostReadInFrame && FPlatformTime::Seconds() < ReadUntil);
}

void FNetLine::ReadBacklog()
{
	NumReadInFrame = 0;
	SecondsRead = 0;
	ReadUntil = GetEndOfShare(SecondsForReading);
	// A client always reads at least 1/32 of its backlog, which could otherwise grow forever. A server has MaxBacklogBytes instead.
	for (int32 share = GetDriver().IsServer() ? 0 : NumInBacklog / 32;
		 NumInBacklog > 0 && (MayReadMore() || NumReadInFrame <= share);)
	{
		int64 numBits;
		FMemory::Memcpy(&numBits, Backlog.GetData(), sizeof(numBits));
		ReadOrFail(Backlog.GetData() + sizeof(numBits), numBits);
		Backlog.Remove(int32(sizeof(numBits) + (numBits + 7) / 8));
		--NumInBacklog;
	}
}

void FNetLine::ReadOrFail(const uint8* data, int64 numBits)
{
	const double begin = FPlatformTime::Seconds();
	if (!Connection.IsClosed() && !Read(data, numBits))
	{
		FailToRead();
	}
	SecondsRead += FPlatformTime::Seconds() - begin;
}

bool FNetLine::Read(const uint8* data, int64 numBits)
{
	FNetBitReader in(&Map, data, numBits);
	uint32 kind = 0;
	in.SerializeInt(kind, uint32(ENetMessage::Count));
	if (in.IsError() || kind >= uint32(ENetMessage::Count))
	{
		return false;
	}
	if (ENetMessage(kind) != ENetMessage::Close)
	{
		return Handle(ENetMessage(kind), in);
	}
	int32 result = 0;
	FString text;
	in << result << text;
	OnClosed(result, text);
	return true;
}

void FNetLine::FailToRead()
{
	if (IsStranger() && !Connection.IsClosed())
	{
		GetDriver().OnConnectionLost(Connection, ENetworkFailure::ConnectionLost, TEXT("The client sent invalid data"));
	}
	else if (!Connection.IsClosed())
	{
		// Omits clients that have not joined yet, because Close logs the reason for them.
		UE_CLOG(!GetDriver().IsServer() || Connection.PlayerController, LogNet, Error,
			TEXT("%s sent invalid data and was disconnected"), *Address.ToString());
		Connection.Close(ENetCloseResult::Unreadable, TEXT("A message could not be read"));
		if (!GetDriver().IsServer())
		{
			GetDriver().OnConnectionLost(Connection, ENetworkFailure::ConnectionLost,
				TEXT("The data from the server could not be read. Maybe you and the server have different versions of the game"));
		}
	}
}

void FNetLine::Close(int32 result, const FString& text)
{
	SendWaiting();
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
