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

/** Tells the sender of a message about its fate: which update of which object it was. */
struct FNetReceipt
{
	FNetworkGUID Actor;
	/** The actor itself or an object below it. */
	FNetworkGUID Object;
	uint32 Update = 0;
	/** An object may leave a client and come back: which time it was. */
	uint32 Stay = 0;
};

/** What the other end of a link may cost this machine. Whoever breaks it loses the link. */
struct FLinkBudget
{
	/** The longest ordered message. */
	int32 MessageBytes;
	/** Bytes that may come ahead of missing ones. */
	int32 AheadBytes;
	/** In how many parts, with gaps between them. */
	int32 PartsAhead;
	/** Packets that are read at one moment. More count as lost on the way. */
	int32 PacketsAtOnce;

	/** For those of whom nobody knows yet who they are: enough to say it. */
	static const FLinkBudget Stranger;
	/** For clients at a server. Of all that players do, the previews of a whole row of buildings take the most: a megabyte. */
	static const FLinkBudget Player;
	/** For a server at its clients. */
	static const FLinkBudget Server;
};

/** Whoever uses a link. */
class IPacketLinkUser
{
public:
	/** A whole message, as it was sent. The memory lasts for the call. */
	virtual void OnMessage(const uint8* data, int64 numBits) = 0;
	virtual void OnArrived(const FNetReceipt& receipt) = 0;
	virtual void OnLost(const FNetReceipt& receipt) = 0;

protected:
	~IPacketLinkUser() = default;
};

/**
 * One end of a line between two machines, over datagrams that may get lost or overtake each other.
 *
 * It carries two kinds of messages. Ordered ones all arrive, one after the other, however large. Loose ones are small and arrive at
 * most once, never behind a later one; the sender learns which were lost. What the other end can make it claim is in its budget: a
 * server's begins as that of a stranger.
 *
 * A server packs its ordered messages: the buildings that a client gets when it joins are much alike. Clients do not, since a server
 * does not unpack for strangers.
 */
class ENGINE_API FPacketLink
{
public:
	/** A datagram that no road on the way splits. */
	static constexpr int32 MaxPacketBytes = 1200;
	static constexpr int32 MaxLooseBits = 8 * 960;
	/** The first four bytes of each packet, which only the two ends know. */
	const uint32 Session;

	FPacketLink(uint32 session, double now, IPacketLinkUser& user, bool isServer);
	~FPacketLink();

	/** The other end is a player from here on. */
	void Trust();

	/** Answers the position behind the message among all that was said, for HasArrived. */
	uint64 SendOrdered(const FBitWriter& message, TConstArrayView<FNetReceipt> receipts = {});
	bool HasArrived(uint64 position) const { return position <= SaidAndArrived; }
	void SendLoose(const FBitWriter& message, TConstArrayView<FNetReceipt> receipts = {});
	/** Whether more would go out soon. Only what can wait needs to ask. */
	bool HasRoom() const
	{
		constexpr int32 usualPacking = 4;
		const int32 waiting = LooseBytes.Num() + Said.Num() / (bPacks ? usualPacking : 1);
		return BytesUnderWay + int64(ArrivedBefore + Out.Num() - SentBefore) + waiting < Window;
	}
	/** Sends what there is, as far as the line bears it. Once a frame. */
	void Flush(double now, TFunctionRef<void(TConstArrayView<uint8>)> send);

	/** Reads a datagram, calling the user for what it completes. False if it makes no sense. */
	bool Receive(TConstArrayView<uint8> packet, double now);

	/** Seconds there and back. */
	double GetLag() const { return Lag.GetUsual(); }
	double GetLastReceiveTime() const { return LastReceiveTime; }
	bool IsAllDelivered() const { return Out.IsEmpty() && Said.IsEmpty(); }

private:
	/** Packets whose fate is open. */
	static constexpr uint32 MaxPacketsUnderWay = 1024;
	static constexpr int32 MinWindow = 16 * MaxPacketBytes;

	/** A part of the stream. */
	struct FRange
	{
		uint64 Begin;
		uint64 End;
	};
	/** Parts of the stream, in order, with gaps between them. */
	class FRanges
	{
	public:
		void Add(FRange range);
		/** Where the parts that join a position end. They are taken out. */
		uint64 TakeFrom(uint64 position);
		/** Takes the first part, or its beginning. */
		FRange TakeFirst(uint64 atMost);
		bool Contains(FRange range) const;
		int32 Num() const { return Ranges.Num(); }
		bool IsEmpty() const { return Ranges.IsEmpty(); }

	private:
		/** The first that ends there or later. */
		int32 Find(uint64 position) const;

		TArray<FRange> Ranges;
	};
	/** How long packets take there and back. */
	class FLag
	{
	public:
		void Add(double seconds, double now);
		double GetUsual() const { return Usual; }
		/** Hardly any answer takes longer. */
		double GetLongest() const { return Usual * 1.1 + Spread * 2; }
		/** Nothing waits in a queue on the way, so what gets lost is not our doing. */
		bool IsRoadFree() const { return Usual < FMath::Min(Shortest, ShortestBefore) * 1.25 + 0.02; }

	private:
		double Usual = 0;
		double Spread = 0;
		/** Of late and of the time before, since roads change. */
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
	/** What was said up to some position is in the stream up to another. */
	struct FMark
	{
		uint64 Said;
		uint64 Position;
	};
	struct FOrderedReceipt : FNetReceipt
	{
		uint64 Position;
	};

	/** Moves what was said into the stream. */
	void Pack();
	void WriteHeader(uint32 oldest, bool wantsAnswer);
	bool AddLoose(FPacket& packet);
	bool HasOrdered() const;
	bool AddOrdered(FPacket& packet);
	bool ShouldRepeat() const;
	/** What was sent already and may have got lost. */
	void RepeatOrdered(FPacket& packet, int32 atMost);
	void AddPart(FPacket& packet, FRange part);
	/** Nobody waits for them, so they do not wait for the line either. */
	void LoseLoose();
	void Settle(FPacket& packet, bool hasArrived);
	void Arrive(FRange part);
	void TellArrived();

	bool ReadAnswers(FBitReader& in, double now);
	bool ReadContent(FBitReader& in, TConstArrayView<uint8> packet);
	bool ReceiveOrdered(FRange part, const uint8* data);
	bool Unpack(TConstArrayView<uint8> bytes);
	bool DeliverOrdered();
	bool HasReceived(uint32 number) const;
	void NoteReceived(uint32 number);

	IPacketLinkUser& User;

	// Sending.

	FBitWriter Packet;
	uint32 LastNumber = 0;
	TFifo<FPacket> UnderWay;
	int32 BytesUnderWay = 0;
	/** How many bytes may be under way: grows while all arrives, shrinks when something does not. */
	int32 Window = 64 * MaxPacketBytes;
	uint32 WindowShrunkAt = 0;
	double LastSendTime;
	/** The last bytes of the stream went out once. */
	bool bIsLastUnrepeated = false;
	FLag Lag;
	/** Of the packets of late. */
	double LossShare = 0;

	/** Ordered messages since the last flush. */
	TArray<uint8> Said;
	uint64 SaidBefore = 0;
	uint64 SaidAndArrived = 0;
	TFifo<FMark> Marks;
	/** A server does. The packer is large, and made when there is something to say to a player. */
	const bool bPacks;
	bool bIsTrusted = false;
	TUniquePtr<FStreamPacker> Packer;

	/** The ordered stream from the first byte on that is not known to have arrived. */
	TFifo<uint8> Out;
	uint64 ArrivedBefore = 0;
	/** All before it was sent at least once. */
	uint64 SentBefore = 0;
	FRanges ArrivedAhead;
	FRanges Lost;
	TFifo<FOrderedReceipt> OrderedReceipts;

	TFifo<uint8> LooseBytes;
	TFifo<FLoose> Loose;
	TFifo<FNetReceipt> LooseReceipts;

	// Receiving.

	uint32 LastReceived = 0;
	/** The other side wants to know of packets from this one on. */
	uint32 AnswerFrom = 1;
	uint64 Received[MaxPacketsUnderWay / 64] = {};
	bool bOwesAnswer = false;
	double LastReceiveTime;
	int32 NumAtOnce = 0;
	FLinkBudget Budget;

	/** Null at a server. */
	TUniquePtr<FStreamUnpacker> Unpacker;
	/** Unpacked, from the first message on that is not complete. */
	TFifo<uint8> In;
	uint64 InBefore = 0;
	FRanges InAhead;
	/** From InBefore on; filled where InAhead says so. */
	TFifo<uint8> Ahead;
};
