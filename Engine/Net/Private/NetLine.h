#pragma once

#include "Engine/PackageMapClient.h"
#include "Net/NetTransport.h"
#include "Transport/Handshake.h"
#include "Transport/PacketLink.h"

class FPacketCipher;
class UNetConnection;
class UNetDriver;

/** What a message is about: the first thing in each. */
enum class ENetMessage : uint8
{
	/** Client: what it speaks, and the token of a key if it has one. */
	Hello,
	/** Server: whether the line is going to be encrypted. */
	Encryption,
	/** Client: who comes, and with which options. */
	Login,
	/** Server: the map to load. */
	Welcome,
	/** Client: the map is there. */
	Joined,
	/** Client: a streaming level has become visible, or is hidden. */
	LevelShown,
	/** The other side ends the connection, and says why. */
	Close,
	/** Names that later messages rely on. */
	Names,
	/** What changed about an actor and the objects below it. */
	Actor,
	/** The client loses an actor. */
	ActorGone,
	/** An actor of the map was destroyed before the client could know it. */
	PlacedActorDestroyed,
	Call,
	Count
};

/** Why a client loses an actor. */
enum class EActorGone : uint8
{
	Destroyed,
	/** It no longer concerns the client, but may come back. */
	Irrelevant,
	/** The client keeps its copy and rules over it from then on. */
	TornOff,
	Count
};

/**
 * The working half of a UNetConnection: builds messages, sends them, and hands what arrives to its heirs, who know what to do with it:
 * FClientLine on the server, FServerLine on a client.
 */
class ENGINE_API FNetLine : public IPacketLinkUser
{
public:
	FNetLine(UNetConnection& connection, const TSharedRef<FNetGUIDCache>& cache, const FNetAddress& address,
		const FHandshake::FCookie& cookie);
	virtual ~FNetLine();

	const FNetAddress Address;
	uint32 GetSession() const { return Link.Session; }
	UNetConnection& GetConnection() const { return Connection; }
	UNetDriver& GetDriver() const;

	/** Adds a packet as it is sent without a key: what was damaged on the way is recognised, and counts as lost. */
	static void AppendWithSum(TArray<uint8>& datagram, TConstArrayView<uint8> packet);
	/** False if it was damaged. */
	static bool TakeSum(TConstArrayView<uint8>& packet);
	void Receive(TConstArrayView<uint8> packet);
	/** Client, at the start of a frame: more may have arrived in the last one than could be read without a hitch. */
	void ReadBacklog();
	/** Reads one message that has arrived. False if it makes no sense. */
	bool Read(const uint8* data, int64 numBits);
	/** From here on all is encrypted in both directions, as soon as the other end has the key too. */
	void SetKey(TConstArrayView<uint8> key);
	bool IsEncrypted() const { return bHasHeardCipher; }
	/** Sends what was said since the last time. */
	void Flush(INetTransport& transport);

	/** An empty message of that kind, for Send. */
	FNetBitWriter Begin(ENetMessage kind) const;
	/** Empties a message to use its memory again. */
	static void Begin(FNetBitWriter& message, ENetMessage kind);
	/**
	 * With the names that it needs in front. A message that may get lost goes beside the ordered stream if it is small enough, and
	 * then the answer is 0, else the position behind it.
	 */
	uint64 Send(const FNetBitWriter& message, bool mayGetLost = false, TConstArrayView<FNetReceipt> receipts = {});
	/** For a message that is sent later. False if it must not get lost: it relies on names that are still under way. */
	bool SendNames();
	/** False if the call must not go out: an argument cannot be written, which is logged, or a test keeps it back. */
	bool WriteCall(FNetBitWriter& out, UObject* target, UFunction* function, void* parameters);
	void ReleaseCalls();
	bool HasArrived(uint64 position) const { return Link.HasArrived(position); }
	bool HasRoom() const { return Link.HasRoom(); }
	int64 GetBytesSent() const { return BytesSent; }
	int64 GetCallsSent() const { return CallsSent; }
	double GetLag() const { return Link.GetLag(); }
	double GetLastReceiveTime() const { return Link.GetLastReceiveTime(); }
	/** Seconds since the line was made. */
	double GetAge() const;
	/** Client: goes in front of each packet until the server has answered. */
	void Introduce(TArray<uint8>&& introduction) { Introduction = MoveTemp(introduction); }
	bool IsIntroducing() const { return !Introduction.IsEmpty(); }
	/** Server: nobody knows yet who is at the other end. */
	virtual bool IsStranger() const { return false; }
	/** Whether the other end may bring a name that is new here. It is counted. */
	virtual bool MayBringName(FStringView name) { return true; }

	/** Says goodbye. From then on nothing that arrives counts. */
	void Close(int32 result, const FString& text);
	/** Nothing more to say, or nobody who hears it. */
	bool IsOver() const;
	/** When newcomers have had their share of a frame: they get a large factory by and by, so that nobody feels it. */
	static double GetEndOfShare(double seconds);

protected:
	/** What was said and has not gone out yet. */
	virtual void SendWaiting() {}
	/** False if the message makes no sense. */
	virtual bool Handle(ENetMessage kind, FNetBitReader& in) = 0;
	/** The other side has ended the connection. */
	virtual void OnClosed(int32 result, const FString& text) = 0;
	void OnArrived(const FNetReceipt& receipt) override;
	/** The other end has said who it is, and may cost more from now on. */
	void Trust() { Link.Trust(); }

	UNetConnection& Connection;
	UPackageMapClient& Map;

private:
	void OnMessage(const uint8* data, int64 numBits) final;
	/** Client, for each message. */
	bool MayReadMore();
	void ReadOrFail(const uint8* data, int64 numBits);
	void FailToRead();

	const FHandshake::FCookie Cookie;
	const double BeganAt;
	TArray<uint8> Introduction;
	TArray<uint8> Outgoing;
	FPacketLink Link;
	TUniquePtr<FPacketCipher> Cipher;
	/** The other end has used the key. */
	bool bHasHeardCipher = false;
	/** Whole messages, each with its number of bits in front. */
	TFifo<uint8> Backlog;
	int32 NumInBacklog = 0;
	int32 NumReadInFrame = 0;
	double ReadUntil = 0;
	FNetBitWriter Names;
	TArray<FNetBitWriter> HeldCalls;
	int64 BytesSent = 0;
	int64 CallsSent = 0;
	double ClosedAt = 0;
	bool bSaysGoodbye = false;
};
