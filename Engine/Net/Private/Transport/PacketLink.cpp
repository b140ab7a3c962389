#include "PacketLink.h"

#include "HAL/Memory.h"
#include "StreamPacker.h"

// Format of a packet:
//
//   uint32    session id
//   uint32    number of the packet, from 1 on
//   packed    distance to the sender's oldest packet that is neither confirmed nor lost; * 2, plus 1 if the sender wants an answer
//   packed    highest packet number received from the other side
//   packed    number of bytes in the answer
//   answer    one bit for each packet before that number, counted down; set if the packet was accepted
//   content   loose messages, then parts of the ordered stream, up to the end:
//     packed  bits * 2                            message
//     packed  bytes * 2 + 1    packed64 position  part
//
// In the ordered stream, each message follows its number of bits (uint32) and starts with a whole byte. A server compresses this
// stream: it sends one deflate stream, which is flushed in each frame.

namespace
{
	/** Maximum size of the header before each loose message and each part of the ordered stream, in bytes. */
	constexpr int32 PartHeaderBytes = 12;
	/** If this number of later packets has arrived, a missing packet counts as lost. */
	constexpr uint32 NumOvertaking = 3;
	/** Maximum number of bytes that are sent twice as a precaution, if packets often get lost. */
	constexpr int32 RepeatedBytes = 240;
	constexpr double NoticeableLoss = 0.001;
	/** If nothing else is sent for this time, the last bytes of the stream are sent again. */
	constexpr double RepeatSeconds = 0.03;
	/** Minimum time without sending before an extra packet asks for a missing confirmation, in seconds. */
	constexpr double ProbeSeconds = 0.05;
	constexpr double KeepAliveSeconds = 1;
	/** Maximum number of unconfirmed bytes. Also the maximum number of received bytes that wait for missing earlier bytes. */
	constexpr int32 MaxAhead = 1 << 20;
	/** Maximum number of ordered messages that are reported as arrived in one frame. Prevents long frames. */
	constexpr int32 ReceiptsPerFlush = 2048;
}

const FLinkBudget FLinkBudget::Stranger = {16 << 10, 16 << 10, 16, 16};
const FLinkBudget FLinkBudget::Player = {2 << 20, MaxAhead, 2048, 2048};
const FLinkBudget FLinkBudget::Server = {64 << 20, MaxAhead, 2048, 2048};

FPacketLink::FPacketLink(uint32 session, double now, IPacketLinkUser& user, bool isServer)
	: Session(session)
	, User(user)
	, LastSendTime(now)
	, bCompresses(isServer)
	, LastReceiveTime(now)
	, Budget(isServer ? FLinkBudget::Stranger : FLinkBudget::Server)
	, Unpacker(isServer ? nullptr : MakeUnique<FStreamUnpacker>())
{
}

FPacketLink::~FPacketLink() = default;

void FPacketLink::Trust()
{
	Budget = FLinkBudget::Player;
	bIsTrusted = true;
}

int32 FPacketLink::FRanges::Find(uint64 position) const
{
	int32 begin = 0;
	for (int32 end = Ranges.Num(); begin < end;)
	{
		const int32 middle = (begin + end) / 2;
		Ranges[middle].End < position ? begin = middle + 1 : end = middle;
	}
	return begin;
}

void FPacketLink::FRanges::Add(FRange range)
{
	const int32 place = Find(range.Begin);
	int32 end = place;
	for (; end < Ranges.Num() && Ranges[end].Begin <= range.End; ++end)
	{
		range = {FMath::Min(range.Begin, Ranges[end].Begin), FMath::Max(range.End, Ranges[end].End)};
	}
	if (end == place)
	{
		Ranges.Insert(range, place);
		return;
	}
	Ranges[place] = range;
	Ranges.RemoveAt(place + 1, end - place - 1, false);
}

uint64 FPacketLink::FRanges::TakeFrom(uint64 position)
{
	if (!Ranges.IsEmpty() && Ranges[0].Begin <= position)
	{
		position = FMath::Max(position, Ranges[0].End);
		Ranges.RemoveAt(0, 1, false);
	}
	return position;
}

FPacketLink::FRange FPacketLink::FRanges::TakeFirst(uint64 atMost)
{
	FRange& first = Ranges[0];
	const FRange taken = {first.Begin, FMath::Min(first.End, first.Begin + atMost)};
	first.Begin = taken.End;
	if (first.Begin == first.End)
	{
		Ranges.RemoveAt(0, 1, false);
	}
	return taken;
}

bool FPacketLink::FRanges::Contains(FRange range) const
{
	const int32 place = Find(range.End);
	return place < Ranges.Num() && Ranges[place].Begin <= range.Begin;
}

void FPacketLink::FLag::Add(double seconds, double now)
{
	constexpr double shortestLasts = 10;
	if (now - ShortestSince > shortestLasts)
	{
		ShortestBefore = Exchange(Shortest, seconds);
		ShortestSince = now;
	}
	Shortest = FMath::Min(Shortest, seconds);
	if (Usual == 0)
	{
		Usual = seconds;
		Spread = seconds / 4;
	}
	Spread += (FMath::Abs(seconds - Usual) - Spread) / 8;
	Usual += (seconds - Usual) / 8;
}

uint64 FPacketLink::SendOrdered(const FBitWriter& message, TConstArrayView<FNetReceipt> receipts)
{
	const uint32 numBits = uint32(message.GetNumBits());
	Queued.Append(reinterpret_cast<const uint8*>(&numBits), sizeof(numBits));
	Queued.Append(message.GetData(), int32(message.GetNumBytes()));
	const uint64 position = QueuedBegin + Queued.Num();
	for (const FNetReceipt& receipt : receipts)
	{
		OrderedReceipts.Add({receipt, position});
	}
	return position;
}

void FPacketLink::Pack()
{
	if (Queued.IsEmpty())
	{
		return;
	}
	if (bCompresses && !bIsTrusted)
	{
		FStreamPacker::Wrap(Queued, Out);
	}
	else if (bCompresses)
	{
		Packer = Packer ? MoveTemp(Packer) : MakeUnique<FStreamPacker>();
		Packer->Pack(Queued, Out);
	}
	else
	{
		Out.Append(Queued.GetData(), Queued.Num());
	}
	QueuedBegin += Queued.Num();
	Queued.Reset();
	Marks.Add({QueuedBegin, ArrivedBefore + Out.Num()});
}

void FPacketLink::FreePacker()
{
	Packer.Reset();
}

void FPacketLink::SendLoose(const FBitWriter& message, TConstArrayView<FNetReceipt> receipts)
{
	check(message.GetNumBits() <= MaxLooseBits);
	Loose.Add({message.GetNumBits(), receipts.Num()});
	LooseBytes.Append(message.GetData(), int32(message.GetNumBytes()));
	LooseReceipts.Append(receipts.GetData(), receipts.Num());
}

void FPacketLink::Flush(double now, TFunctionRef<void(TConstArrayView<uint8>)> send)
{
	TellArrived();
	Pack();
	while (true)
	{
		const uint32 oldest = UnderWay.IsEmpty() ? LastNumber + 1 : UnderWay[0].Number;
		const bool isDead = LastNumber - oldest + 1 >= MaxPacketsUnderWay;
		if (isDead)
		{
			LoseLoose();
		}
		const bool hasContent = !isDead && (!Loose.IsEmpty() || HasOrdered());
		// Sends a probe if there is nothing else to send, because a loss is only noticed when a later packet is confirmed.
		const double silence = now - LastSendTime;
		const double patience = FMath::Max3(ProbeSeconds, Lag.GetLongest(), (now - LastReceiveTime) / 8);
		const bool isProbe = silence >= KeepAliveSeconds || (!UnderWay.IsEmpty() && silence >= patience) ||
							 (ShouldRepeat() && silence >= RepeatSeconds);
		if (!hasContent && !isProbe && !bOwesAnswer)
		{
			return;
		}
		FPacket packet{++LastNumber, now};
		WriteHeader(oldest, hasContent || isProbe);
		while (hasContent && AddLoose(packet))
		{
		}
		const uint64 sentBefore = SentBefore;
		while (hasContent && AddOrdered(packet))
		{
		}
		if (packet.Ordered.IsEmpty() && (isProbe || (hasContent && ShouldRepeat())))
		{
			RepeatOrdered(packet, isProbe ? MaxPacketBytes : RepeatedBytes);
		}
		if (hasContent || isProbe)
		{
			bIsLastUnrepeated = SentBefore > sentBefore;
		}
		send({Packet.GetData(), int32(Packet.GetNumBytes())});
		LastSendTime = now;
		bOwesAnswer = false;
		if (hasContent || isProbe)
		{
			packet.Bytes = int32(Packet.GetNumBytes());
			BytesUnderWay += packet.Bytes;
			UnderWay.Add(MoveTemp(packet));
		}
	}
}

void FPacketLink::LoseLoose()
{
	for (const FNetReceipt& receipt : LooseReceipts)
	{
		User.OnLost(receipt);
	}
	LooseReceipts.Remove(LooseReceipts.Num());
	LooseBytes.Remove(LooseBytes.Num());
	Loose.Remove(Loose.Num());
}

void FPacketLink::WriteHeader(uint32 oldest, bool wantsAnswer)
{
	Packet.Reset();
	uint32 session = Session;
	uint32 back = (LastNumber - oldest) << 1 | uint32(wantsAnswer);
	// Confirms at most MaxPacketsUnderWay packets. The other side already counts older packets as lost.
	const uint32 answered = LastReceived > AnswerFrom ? FMath::Min(LastReceived - AnswerFrom, MaxPacketsUnderWay) : 0;
	uint32 answerBytes = (answered + 7) / 8;
	Packet << session << LastNumber;
	Packet.SerializeIntPacked(back);
	Packet.SerializeIntPacked(LastReceived);
	Packet.SerializeIntPacked(answerBytes);
	for (uint32 number = LastReceived; answerBytes > 0; --answerBytes)
	{
		uint8 answer = 0;
		for (int32 bit = 0; bit < 8; ++bit)
		{
			--number;
			answer |= uint8(HasReceived(number)) << bit;
		}
		Packet << answer;
	}
}

bool FPacketLink::AddLoose(FPacket& packet)
{
	if (Loose.IsEmpty() || Packet.GetNumBits() + Loose[0].NumBits > (MaxPacketBytes - PartHeaderBytes) * 8)
	{
		return false;
	}
	const FLoose message = Loose[0];
	uint32 header = uint32(message.NumBits) << 1;
	const int32 numBytes = int32((message.NumBits + 7) / 8);
	Packet.SerializeIntPacked(header);
	Packet.Serialize(LooseBytes.GetData(), numBytes);
	packet.Receipts.Append(LooseReceipts.GetData(), message.NumReceipts);
	packet.bHasLoose = true;
	LooseBytes.Remove(numBytes);
	LooseReceipts.Remove(message.NumReceipts);
	Loose.Remove(1);
	return true;
}

bool FPacketLink::HasOrdered() const
{
	// Limits lost bytes too. Otherwise, a client that confirms nearly nothing could make the server repeat a megabyte in each frame. The
	// limit for lost bytes is higher, so that they arrive in time on a bad connection.
	const bool hasNew = SentBefore < ArrivedBefore + uint64(FMath::Min<int64>(Out.Num(), MaxAhead));
	return Lost.IsEmpty() ? hasNew && BytesUnderWay < Window : BytesUnderWay < Window + MinWindow;
}

bool FPacketLink::AddOrdered(FPacket& packet)
{
	const int64 room = MaxPacketBytes - PartHeaderBytes - Packet.GetNumBytes();
	if (room <= 0 || !HasOrdered())
	{
		return false;
	}
	FRange part;
	if (!Lost.IsEmpty())
	{
		part = Lost.TakeFirst(uint64(room));
		// Skips bytes that have arrived after they were considered lost.
		part.Begin = FMath::Max(part.Begin, ArrivedBefore);
		if (part.Begin >= part.End || ArrivedAhead.Contains(part))
		{
			return true;
		}
	}
	else
	{
		const uint64 end = ArrivedBefore + uint64(FMath::Min<int64>(Out.Num(), MaxAhead));
		part = {SentBefore, FMath::Min<uint64>(SentBefore + room, end)};
		SentBefore = part.End;
		const uint64 repeated = LossShare > NoticeableLoss ? uint64(FMath::Min<int64>(RepeatedBytes, room)) : 0;
		if (part.End - part.Begin < repeated)
		{
			part.Begin = FMath::Max(ArrivedBefore, part.End - FMath::Min(part.End, repeated));
		}
	}
	AddPart(packet, part);
	return true;
}

bool FPacketLink::ShouldRepeat() const
{
	return bIsLastUnrepeated && LossShare > NoticeableLoss;
}

void FPacketLink::RepeatOrdered(FPacket& packet, int32 atMost)
{
	const int64 room = MaxPacketBytes - PartHeaderBytes - Packet.GetNumBytes();
	const uint64 size = FMath::Min<uint64>(SentBefore - ArrivedBefore, uint64(FMath::Clamp<int64>(room, 0, atMost)));
	if (size > 0)
	{
		const uint64 begin = bIsLastUnrepeated ? SentBefore - size : ArrivedBefore;
		AddPart(packet, {begin, begin + size});
	}
}

void FPacketLink::AddPart(FPacket& packet, FRange part)
{
	uint32 header = uint32(part.End - part.Begin) << 1 | 1;
	Packet.SerializeIntPacked(header);
	Packet.SerializeIntPacked64(part.Begin);
	Packet.Serialize(Out.GetData() + (part.Begin - ArrivedBefore), int64(part.End - part.Begin));
	packet.Ordered.Add(part);
}

void FPacketLink::Settle(FPacket& packet, bool hasArrived)
{
	packet.bIsSettled = true;
	BytesUnderWay -= packet.Bytes;
	LossShare += (double(!hasArrived) - LossShare) / 256;
	// If packets do not queue up on the way, sending less would not prevent losses. Window then shrinks less.
	const bool hasNoQueue = Lag.HasNoQueue();
	if (hasArrived)
	{
		// Grows fast until the first loss, more slowly afterwards, and slowest while packets wait in a queue.
		Window += WindowShrunkAt == 0 ? packet.Bytes
				  : hasNoQueue        ? packet.Bytes / 8
									  : FMath::Max(1, MaxPacketBytes * packet.Bytes / Window);
		Window = FMath::Min(Window, MaxAhead);
	}
	else if (packet.Number >= WindowShrunkAt)
	{
		Window = FMath::Max(hasNoQueue ? Window / 10 * 9 : Window / 2, MinWindow);
		WindowShrunkAt = LastNumber + 1;
	}
	for (const FRange part : packet.Ordered)
	{
		if (hasArrived)
		{
			Arrive(part);
		}
		else
		{
			Lost.Add(part);
		}
	}
	for (const FNetReceipt& receipt : packet.Receipts)
	{
		hasArrived ? User.OnArrived(receipt) : User.OnLost(receipt);
	}
}

void FPacketLink::Arrive(FRange part)
{
	ArrivedAhead.Add(part);
	const uint64 arrived = ArrivedAhead.TakeFrom(ArrivedBefore);
	Out.Remove(int32(arrived - ArrivedBefore));
	ArrivedBefore = arrived;
	while (!Marks.IsEmpty() && Marks[0].Position <= ArrivedBefore)
	{
		ConfirmedPosition = Marks[0].MessagePosition;
		Marks.Remove(1);
	}
}

void FPacketLink::TellArrived()
{
	for (int32 count = ReceiptsPerFlush; count > 0 && !OrderedReceipts.IsEmpty(); --count)
	{
		if (!HasArrived(OrderedReceipts[0].Position))
		{
			return;
		}
		User.OnArrived(OrderedReceipts[0]);
		OrderedReceipts.Remove(1);
	}
}

bool FPacketLink::HasReceived(uint32 number) const
{
	const uint32 place = number % MaxPacketsUnderWay;
	return number <= LastReceived && number + MaxPacketsUnderWay > LastReceived && (Received[place / 64] >> place % 64 & 1);
}

void FPacketLink::NoteReceived(uint32 number)
{
	const auto set = [this](uint32 other, bool value)
	{
		const uint32 place = other % MaxPacketsUnderWay;
		Received[place / 64] = (Received[place / 64] & ~(1ull << place % 64)) | uint64(value) << place % 64;
	};
	if (number > LastReceived)
	{
		for (uint32 skipped = FMath::Max(LastReceived + 1, number - FMath::Min(number, MaxPacketsUnderWay)); skipped < number;
			 ++skipped)
		{
			set(skipped, false);
		}
		LastReceived = number;
	}
	set(number, true);
}

bool FPacketLink::Receive(TConstArrayView<uint8> packet, double now)
{
	FBitReader in(packet.GetData(), int64(packet.Num()) * 8);
	uint32 session = 0, number = 0, back = 0;
	in << session << number;
	in.SerializeIntPacked(back);
	if (in.IsError() || number == 0 || back >> 1 >= number)
	{
		return false;
	}
	NumAtOnce = now == LastReceiveTime ? NumAtOnce + 1 : 1;
	if (NumAtOnce > Budget.PacketsAtOnce)
	{
		return true;
	}
	LastReceiveTime = now;
	bOwesAnswer |= back & 1;
	AnswerFrom = FMath::Max(AnswerFrom, number - (back >> 1));
	if (!ReadAnswers(in, now))
	{
		return false;
	}
	const bool isKnown = number + MaxPacketsUnderWay <= LastReceived || HasReceived(number);
	const bool isOvertaken = number < LastReceived && !in.AtEnd() && !(packet[int32(in.GetPosBits() / 8)] & 2);
	if (isKnown)
	{
		return true;
	}
	// Loose messages must not arrive after later ones, so the sender has to count an overtaken packet as lost. Its parts of the ordered
	// stream are read nevertheless. They would otherwise arrive only when the sender repeats them.
	if (!isOvertaken)
	{
		NoteReceived(number);
	}
	return ReadContent(in, packet, !isOvertaken);
}

bool FPacketLink::ReadAnswers(FBitReader& in, double now)
{
	uint32 highest = 0, numBytes = 0;
	in.SerializeIntPacked(highest);
	in.SerializeIntPacked(numBytes);
	uint8 answer[MaxPacketsUnderWay / 8];
	if (in.IsError() || highest > LastNumber || numBytes > sizeof(answer))
	{
		return false;
	}
	in.Serialize(answer, numBytes);
	if (in.IsError())
	{
		return false;
	}
	for (int32 index = 0; index < UnderWay.Num() && UnderWay[index].Number <= highest; ++index)
	{
		FPacket& packet = UnderWay[index];
		const uint32 before = highest - packet.Number;
		const bool hasArrived = before == 0 || (before <= numBytes * 8 && (answer[(before - 1) / 8] >> (before - 1) % 8 & 1));
		if (before == 0 && !packet.bIsSettled)
		{
			Lag.Add(now - packet.SentAt, now);
		}
		// Messages from SendLoose are lost once a later packet has arrived, because the receiver rejects late ones.
		const bool isOverdue = before >= NumOvertaking || (before > 0 && now - packet.SentAt > Lag.GetLongest());
		if (!packet.bIsSettled && (hasArrived || packet.bHasLoose || isOverdue))
		{
			Settle(packet, hasArrived);
		}
	}
	while (!UnderWay.IsEmpty() && UnderWay[0].bIsSettled)
	{
		UnderWay.Remove(1);
	}
	return true;
}

bool FPacketLink::ReadContent(FBitReader& in, TConstArrayView<uint8> packet, bool takesLoose)
{
	while (!in.AtEnd())
	{
		uint32 header = 0;
		uint64 position = 0;
		in.SerializeIntPacked(header);
		const bool isOrdered = header & 1;
		if (isOrdered)
		{
			in.SerializeIntPacked64(position);
		}
		const uint8* const data = packet.GetData() + in.GetPosBits() / 8;
		const int64 size = header >> 1;
		const FBitReader content(in, isOrdered ? size * 8 : (size + 7) & ~7ll);
		if (in.IsError())
		{
			return false;
		}
		if (isOrdered)
		{
			if (!ReceiveOrdered({position, position + size}, data))
			{
				return false;
			}
		}
		else if (takesLoose)
		{
			User.OnMessage(data, size);
		}
	}
	return !in.IsError();
}

bool FPacketLink::ReceiveOrdered(FRange part, const uint8* data)
{
	if (part.End <= InBefore || part.Begin == part.End)
	{
		return true;
	}
	const uint64 latest = InBefore + uint64(Budget.AheadBytes);
	if (part.Begin > latest || part.End > latest || InAhead.Num() > Budget.PartsAhead)
	{
		return false;
	}
	const uint64 start = FMath::Max(part.Begin, InBefore);
	data += start - part.Begin;
	const int32 size = int32(part.End - start);
	if (start == InBefore && InAhead.IsEmpty())
	{
		InBefore = part.End;
		return Unpack({data, size});
	}
	const int32 place = int32(start - InBefore);
	Ahead.GrowTo(place + size);
	FMemory::Memcpy(Ahead.GetData() + place, data, size);
	InAhead.Add({start, part.End});
	const uint64 complete = InAhead.TakeFrom(InBefore);
	const int32 numComplete = int32(complete - InBefore);
	InBefore = complete;
	const bool isSound = Unpack({Ahead.GetData(), numComplete});
	Ahead.Remove(numComplete);
	return isSound;
}

bool FPacketLink::Unpack(TConstArrayView<uint8> bytes)
{
	const auto take = [this](TConstArrayView<uint8> unpacked)
	{
		In.Append(unpacked.GetData(), unpacked.Num());
		return DeliverOrdered();
	};
	return Unpacker ? Unpacker->Unpack(bytes, take) : take(bytes);
}

bool FPacketLink::DeliverOrdered()
{
	constexpr int32 headerBytes = sizeof(uint32);
	while (In.Num() >= headerBytes)
	{
		uint32 numBits;
		FMemory::Memcpy(&numBits, In.GetData(), headerBytes);
		const int32 numBytes = int32((uint64(numBits) + 7) / 8);
		if (numBytes > Budget.MessageBytes)
		{
			return false;
		}
		if (In.Num() < headerBytes + numBytes)
		{
			break;
		}
		User.OnMessage(In.GetData() + headerBytes, numBits);
		In.Remove(headerBytes + numBytes);
	}
	return true;
}
