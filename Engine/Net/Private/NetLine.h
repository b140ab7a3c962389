#pragma once

#include "Engine/PackageMapClient.h"
#include "Net/NetTransport.h"
#include "Transport/Handshake.h"
#include "Transport/PacketLink.h"

class FPacketCipher;
class UNetConnection;
class UNetDriver;

/** Kind of a message, written at its start. */
enum class ENetMessage : uint8
{
	/** Sent by the client: its version, and the token of an encryption key if it has one. */
	Hello,
	/** Sent by the server: whether the game has an encryption key for the client's token. */
	Encryption,
	/** Sent by the client: the player's options and id. */
	Login,
	/** Sent by the server: the map to load. */
	Welcome,
	/** Sent by the client when the map is loaded. */
	Joined,
	/** Sent by the client when a streaming level has become visible or was hidden. */
	LevelShown,
	/** Sent by either side: the connection ends, and why. */
	Close,
	/** Sent by the server: names of objects that later messages refer to. */
	Names,
	/** Sent by the server: changes of an actor and its subobjects. */
	Actor,
	/** Sent by the server when an actor is no longer replicated to the client (see EActorGone). */
	ActorGone,
	/** An actor of the map was destroyed before it was replicated. The client destroys its own copy. */
	PlacedActorDestroyed,
	Call,
	Count
};

/** Reason why an actor is no longer replicated to a client. */
enum class EActorGone : uint8
{
	Destroyed,
	/** The actor is no longer relevant for the client, but may come back. */
	Irrelevant,
	/** The client keeps the actor, and has authority over it from now on. */
	TornOff,
	Count
};

/** Builds, sends and receives the messages of a UNetConnection. FClientLine (server) and FServerLine (client) handle received messages. */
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

	/** Appends an unencrypted packet with a checksum. The receiver drops damaged packets, which then count as lost. */
	static void AppendWithSum(TArray<uint8>& datagram, TConstArrayView<uint8> packet);
	/** Removes the checksum from a packet. Returns false if the packet was damaged. */
	static bool TakeSum(TConstArrayView<uint8>& packet);
	void Receive(TConstArrayView<uint8> packet);
	/** Reads messages for which earlier frames had no time. Called at the start of each frame. */
	void ReadBacklog();
	/** Reads one received message. Returns false if the message is invalid. */
	bool Read(const uint8* data, int64 numBits);
	/**
	 * Encrypts the connection with this key and all earlier ones. Packets in both directions are encrypted as soon as the other side also has
	 * the keys.
	 */
	void AddKey(TConstArrayView<uint8> key);
	bool HasKey() const { return Cipher != nullptr; }
	/** Returns the text that the client signs to prove who it is. There has to be a key. */
	TConstArrayView<uint8> GetChallenge() const;
	bool IsEncrypted() const { return bHasHeardCipher; }
	/** Sends all messages queued since the last call. */
	void Flush(INetTransport& transport);
	/** Frees most of the connection's memory. Nothing can be sent afterwards. */
	void FreePacker() { Link.FreePacker(); }

	/** Returns a new message of this kind, without content. Pass it to Send. */
	FNetBitWriter Begin(ENetMessage kind) const;
	/** Starts a new message in `message`, whose old content is removed. Its memory is reused. */
	static void Begin(FNetBitWriter& message, ENetMessage kind);
	/**
	 * Sends a message. If it contains new object names, sends these first. Each of the `receipts` is later passed to OnArrived or OnLost.
	 *
	 * With `mayGetLost`, the message may be sent unreliably. Returns 0 in this case, otherwise a position for HasArrived.
	 */
	uint64 Send(const FNetBitWriter& message, bool mayGetLost = false, TConstArrayView<FNetReceipt> receipts = {});
	/**
	 * Sends the new object names that the last written message needs. Returns false if this message must be sent reliably, after the names.
	 */
	bool SendNames();
	/** Returns false if the call must not be sent: an argument could not be written, or a test intercepts the call. */
	bool WriteCall(FNetBitWriter& out, UObject* target, UFunction* function, void* parameters);
	void ReleaseCalls();
	bool HasArrived(uint64 position) const { return Link.HasArrived(position); }
	bool HasRoom() const { return Link.HasRoom(); }
	bool IsOverfull() const { return Link.IsOverfull(); }
	int64 GetBytesSent() const { return BytesSent; }
	int64 GetCallsSent() const { return CallsSent; }
	double GetLag() const { return Link.GetLag(); }
	double GetLastReceiveTime() const { return Link.GetLastReceiveTime(); }
	/** Seconds since the connection was opened. */
	double GetAge() const;
	/** Client: sets the handshake data that is sent in front of each packet until the server has answered. */
	void Introduce(TArray<uint8>&& introduction) { Introduction = MoveTemp(introduction); }
	bool IsIntroducing() const { return !Introduction.IsEmpty(); }
	/** Server: returns true while the client has not logged in. */
	virtual bool IsStranger() const { return false; }
	/** Called for a received FName that is new to this process. Returns false to reject it. */
	virtual bool MayBringName(FStringView name) { return true; }

	/** Sends a last message with the reason. Ignores all messages that arrive afterwards. */
	void Close(int32 result, const FString& text);
	/** Returns true if the connection is closed, and no longer waits for the other side to confirm its last messages. */
	bool IsOver() const;
	/** Returns when the network has to stop its work in this frame: `seconds` from now. There is no limit if net.EvenFrames is 0. */
	static double GetEndOfShare(double seconds);

protected:
	virtual void SendWaiting() {}
	/** Returns false if the message is invalid. */
	virtual bool Handle(ENetMessage kind, FNetBitReader& in) = 0;
	/** Called when the other side has ended the connection. */
	virtual void OnClosed(int32 result, const FString& text) = 0;
	void OnArrived(const FNetReceipt& receipt) override;
	/** Called when a client has joined. Replaces the strict limits for its messages with those for players. */
	void Trust() { Link.Trust(); }

	UNetConnection& Connection;
	UPackageMapClient& Map;

private:
	uint64 SendNow(const FNetBitWriter& message, bool mayGetLost, TConstArrayView<FNetReceipt> receipts);
	void OnMessage(const uint8* data, int64 numBits) final;
	/** Called before each message is read. Returns false if the message has to wait for a later frame. */
	bool MayReadMore();
	void ReadOrFail(const uint8* data, int64 numBits);
	void FailToRead();

	const FHandshake::FCookie Cookie;
	const double BeganAt;
	TArray<uint8> Introduction;
	TArray<uint8> Outgoing;
	FPacketLink Link;
	/** All keys that were added. */
	TArray<uint8> Key;
	TUniquePtr<FPacketCipher> Cipher;
	/** True once the other side has sent a packet that was encrypted with all keys. */
	bool bHasHeardCipher = false;
	/** Received messages that wait to be read, each preceded by its number of bits. */
	TFifo<uint8> Backlog;
	int32 NumInBacklog = 0;
	int32 NumReadInFrame = 0;
	/** Client: time at which it stops reading in this frame. */
	double ReadUntil = 0;
	/** Time spent on the messages of this frame, in seconds. */
	double SecondsRead = 0;
	FNetBitWriter Names;
	TArray<FNetBitWriter> HeldCalls;
	int64 BytesSent = 0;
	int64 CallsSent = 0;
	double ClosedAt = 0;
	bool bSaysGoodbye = false;
};
