#pragma once

#include "Containers/ArrayView.h"
#include "Fifo.h"
#include "Math/MathUtility.h"
#include "Misc/NetworkGuid.h"
#include "Serialization/BitReader.h"
#include "Serialization/BitWriter.h"
#include "Templates/Function.h"
#include "Templates/UniquePtr.h"

class FStreamPacker;
class FStreamUnpacker;

/** Identifies one object's update within a message. Passed to OnArrived or OnLost. */
struct FNetReceipt
{
	FNetworkGUID Actor;
	/** Object that was updated: the actor itself or one of its subobjects. */
	FNetworkGUID Object;
	uint32 Update = 0;
	/** ID of the object's current copy on the client. The server ignores receipts for older copies. */
	uint32 Stay = 0;
};

/** Limits for memory and work that the other side can cause. Exceeding them ends the connection. */
struct FLinkBudget
{
	/** Maximum size of an ordered message, in bytes. */
	int32 MessageBytes;
	/** Maximum number of bytes that are stored while earlier bytes are still missing. */
	int32 AheadBytes;
	/** Maximum number of separate parts of the stream that are stored while earlier bytes are missing. Adjacent parts count as one. */
	int32 PartsAhead;
	/** Maximum number of packets that are read in one frame. Packets beyond this limit count as lost. */
	int32 PacketsAtOnce;

	/** Limits for clients that have not joined yet. Large enough for the login. */
	static const FLinkBudget Stranger;
	/** Limits for clients that have joined. Large enough for the previews of a whole row of buildings. */
	static const FLinkBudget Player;
	/** Limits that clients apply to the data from the server. */
	static const FLinkBudget Server;
};

/** Callbacks of an FPacketLink: for received messages, and for sent updates that have arrived or were lost. */
class IPacketLinkUser
{
public:
	/** Called for each complete message. `data` is valid only during the call. */
	virtual void OnMessage(const uint8* data, int64 numBits) = 0;
	virtual void OnArrived(const FNetReceipt& receipt) = 0;
	virtual void OnLost(const FNetReceipt& receipt) = 0;

protected:
	~IPacketLinkUser() = default;
};

/**
 * One side of a connection between a server and a client. Datagrams may get lost or overtake each other.
 *
 * Ordered messages can have any size. All of them arrive, in order.
 *
 * Loose messages are small and may get lost. They never arrive twice, and never after a later loose message. The sender is told which of
 * them were lost.
 *
 * FLinkBudget limits the memory and time that the other side can use.
 *
 * Only servers compress ordered messages. A server must not decompress data from clients that have not joined.
 */
class ENGINE_API FPacketLink
{
public:
	/** Maximum size of a packet. Small enough that no router splits the datagram. */
	static constexpr int32 MaxPacketBytes = 1200;
	static constexpr int32 MaxLooseBits = 8 * 960;
	/** First four bytes of each packet. Known only to the server and this client. */
	const uint32 Session;

	FPacketLink(uint32 session, double now, IPacketLinkUser& user, bool isServer);
	~FPacketLink();

	/** Called when the other side has joined. Replaces the limits for strangers (FLinkBudget::Stranger) by those for players. */
	void Trust();

	/** Sends an ordered message. To find out whether it has arrived, pass the returned position to HasArrived. */
	uint64 SendOrdered(const FBitWriter& message, TConstArrayView<FNetReceipt> receipts = {});
	bool HasArrived(uint64 position) const { return position <= ConfirmedPosition; }
	void SendLoose(const FBitWriter& message, TConstArrayView<FNetReceipt> receipts = {});
	/** Returns true if the connection has capacity for more data. Checked before sending data that is not urgent. */
	bool HasRoom() const
	{
		constexpr int32 usualPacking = 4;
		const int32 waiting = LooseBytes.Num() + Queued.Num() / (bCompresses ? usualPacking : 1);
		return BytesUnderWay + int64(ArrivedBefore + Out.Num() - SentBefore) + waiting < Window;
	}
	/**
	 * Returns true if more data waits for its confirmation than any message needs. Then the connection has to end, because a client that
	 * requests data without ever confirming it would fill the memory.
	 */
	bool IsOverfull() const
	{
		constexpr int64 maxBytes = 32 << 20;
		return int64(Out.Num()) + Queued.Num() > maxBytes;
	}
	/** Sends the queued data, as far as the connection has capacity. Called once a frame. */
	void Flush(double now, TFunctionRef<void(TConstArrayView<uint8>)> send);

	/** Frees the memory that compressing needs. Nothing can be sent afterwards. */
	void FreePacker();

	/** Reads a packet, and passes complete messages to `User`. Returns false if the packet is invalid. */
	bool Receive(TConstArrayView<uint8> packet, double now);

	/** Average round-trip time, in seconds. */
	double GetLag() const { return Lag.GetUsual(); }
	double GetLastReceiveTime() const { return LastReceiveTime; }
	bool IsAllDelivered() const { return Out.IsEmpty() && Queued.IsEmpty(); }
	/** Returns false if parts of ordered messages have arrived that could not be passed to `User` yet. */
	bool IsAllRead() const { return In.IsEmpty() && InAhead.IsEmpty(); }

private:
	/** Maximum number of packets that are neither confirmed nor lost. */
	static constexpr uint32 MaxPacketsUnderWay = 1024;
	static constexpr int32 MinWindow = 16 * MaxPacketBytes;

	/** Part of the ordered stream, from Begin up to End. The byte at End does not belong to it. */
	struct FRange
	{
		uint64 Begin;
		uint64 End;
	};
	/** Separate parts of the ordered stream, sorted by position. Parts that touch each other are merged. */
	class FRanges
	{
	public:
		void Add(FRange range);
		/** If the first part begins at or before `position`, removes it and returns its end. Otherwise returns `position`. */
		uint64 TakeFrom(uint64 position);
		/** Removes and returns the first part, or its first `atMost` bytes. */
		FRange TakeFirst(uint64 atMost);
		bool Contains(FRange range) const;
		int32 Num() const { return Ranges.Num(); }
		bool IsEmpty() const { return Ranges.IsEmpty(); }

	private:
		/** Returns the index of the first element of Ranges that ends at `position` or later. */
		int32 Find(uint64 position) const;

		TArray<FRange> Ranges;
	};
	/** Measures the round-trip time of packets. */
	class FLag
	{
	public:
		void Add(double seconds, double now);
		double GetUsual() const { return Usual; }
		/** Returns a time in seconds within which nearly all answers arrive. */
		double GetLongest() const { return Usual * 1.1 + Spread * 2; }
		/** Returns true if packets do not wait in a queue. Losses are then not caused by sending too much. */
		bool HasNoQueue() const { return Usual < FMath::Min(Shortest, ShortestBefore) * 1.25 + 0.02; }

	private:
		double Usual = 0;
		double Spread = 0;
		/** Shortest round-trip time in the current period of 10 seconds, and in the period before. */
		double Shortest = 1e9;
		double ShortestBefore = 1e9;
		double ShortestSince = 0;
	};
	struct FPacket
	{
		uint32 Number;
		double SentAt;
		int32 Bytes = 0;
		bool bHasLoose = false;
		bool bIsSettled = false;
		TArray<FRange, TInlineAllocator<1>> Ordered;
		TArray<FNetReceipt> Receipts;
	};
	struct FLoose
	{
		int64 NumBits;
		int32 NumReceipts;
	};
	/** A byte position in the queued messages, and the corresponding position in the stream, which may be compressed. */
	struct FMark
	{
		uint64 MessagePosition;
		uint64 Position;
	};
	struct FOrderedReceipt : FNetReceipt
	{
		uint64 Position;
	};

	/** Appends the queued messages to Out, the bytes to send. A server compresses them first. */
	void Pack();
	void WriteHeader(uint32 oldest, bool wantsAnswer);
	bool AddLoose(FPacket& packet);
	bool HasOrdered() const;
	bool AddOrdered(FPacket& packet);
	bool ShouldRepeat() const;
	/** Repeats bytes of an earlier packet, because that packet may have been lost. */
	void RepeatOrdered(FPacket& packet, int32 atMost);
	void AddPart(FPacket& packet, FRange part);
	/** Drops all queued messages of SendLoose and reports them as lost, because too many packets are unconfirmed. */
	void LoseLoose();
	void Settle(FPacket& packet, bool hasArrived);
	void Arrive(FRange part);
	void TellArrived();

	bool ReadAnswers(FBitReader& in, double now);
	/** Passes the packet's ordered messages to `User`, and its loose messages only if `takesLoose` is set. */
	bool ReadContent(FBitReader& in, TConstArrayView<uint8> packet, bool takesLoose);
	bool ReceiveOrdered(FRange part, const uint8* data);
	bool Unpack(TConstArrayView<uint8> bytes);
	bool DeliverOrdered();
	bool HasReceived(uint32 number) const;
	void NoteReceived(uint32 number);

	IPacketLinkUser& User;

	// State for sending packets

	FBitWriter Packet;
	uint32 LastNumber = 0;
	TFifo<FPacket> UnderWay;
	int32 BytesUnderWay = 0;
	/** Maximum number of bytes on the way. Grows while packets arrive, and shrinks when one is lost. */
	int32 Window = 64 * MaxPacketBytes;
	uint32 WindowShrunkAt = 0;
	double LastSendTime;
	/** True while the newest bytes of the stream have been sent only once. */
	bool bIsLastUnrepeated = false;
	FLag Lag;
	/** Fraction of the latest packets that were lost. */
	double LossShare = 0;

	/** Ordered messages that were queued since the last flush. */
	TArray<uint8> Queued;
	/** Position of the first byte in Queued: the number of bytes in all earlier ordered messages. */
	uint64 QueuedBegin = 0;
	/** Position up to which the other side has confirmed the ordered messages. */
	uint64 ConfirmedPosition = 0;
	TFifo<FMark> Marks;
	/** True on a server, which compresses its stream. */
	const bool bCompresses;
	bool bIsTrusted = false;
	/** Created only when there is something to send to a player, because it needs much memory. */
	TUniquePtr<FStreamPacker> Packer;

	/** The ordered stream, from the first unconfirmed byte on. */
	TFifo<uint8> Out;
	/** Position of the first byte in Out. All earlier bytes have arrived. */
	uint64 ArrivedBefore = 0;
	/** Position in the stream up to which everything was sent at least once. */
	uint64 SentBefore = 0;
	FRanges ArrivedAhead;
	FRanges Lost;
	TFifo<FOrderedReceipt> OrderedReceipts;

	TFifo<uint8> LooseBytes;
	TFifo<FLoose> Loose;
	TFifo<FNetReceipt> LooseReceipts;

	// State for receiving packets

	uint32 LastReceived = 0;
	/** Number of the oldest packet whose sender still waits for a confirmation. */
	uint32 AnswerFrom = 1;
	uint64 Received[MaxPacketsUnderWay / 64] = {};
	bool bOwesAnswer = false;
	double LastReceiveTime;
	int32 NumAtOnce = 0;
	FLinkBudget Budget;

	/** Decompresses the ordered stream that the server sends. Null on a server. */
	TUniquePtr<FStreamUnpacker> Unpacker;
	/** Decompressed stream. Begins with the first message that is not complete yet. */
	TFifo<uint8> In;
	/** Position up to which the stream was received without gaps. */
	uint64 InBefore = 0;
	FRanges InAhead;
	/** Bytes received while earlier ones are missing. Begins at InBefore and contains gaps. InAhead lists the received parts. */
	TFifo<uint8> Ahead;
};
