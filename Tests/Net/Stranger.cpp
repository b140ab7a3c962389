#include "Stranger.h"

#include "InterfaceVersion.h"
#include "NetLine.h"

FStranger::FStranger(TUniquePtr<INetTransport> transport, const FNetAddress& server, TFunctionRef<void()> wait)
	: Server(server), Transport(MoveTemp(transport))
{
	FHandshake::FMessage message{FHandshake::EStep::Ask, FHandshake::MakeAttempt()};
	Transport->Send(Server, FHandshake::Write(message));
	wait();
	FNetAddress from;
	TArray<uint8> answer;
	if (Transport->Receive(from, answer) && FHandshake::Read(answer, message))
	{
		Session = message.Cookie.GetSession();
		message.Step = FHandshake::EStep::Show;
		Introduction = FHandshake::Write(message);
	}
}

void FStranger::Send(uint32 number, uint32 back, TFunctionRef<void(FBitWriter&)> writeContent)
{
	LastNumber = number;
	FBitWriter packet;
	uint32 nothing = 0;
	packet << Session << number;
	packet.SerializeIntPacked(back);
	packet.SerializeIntPacked(nothing);
	packet.SerializeIntPacked(nothing);
	writeContent(packet);
	TArray<uint8> datagram = Introduction;
	FNetLine::AppendWithSum(datagram, *packet.GetBuffer());
	Transport->Send(Server, datagram);
}

void FStranger::AddPart(FBitWriter& packet, uint64 position, TConstArrayView<uint8> bytes)
{
	uint32 header = uint32(bytes.Num()) << 1 | 1;
	packet.SerializeIntPacked(header);
	packet.SerializeIntPacked64(position);
	packet.Serialize(const_cast<uint8*>(bytes.GetData()), bytes.Num());
}

void FStranger::AddPart(FBitWriter& packet, uint64 position, uint32 numBytes, uint8 value)
{
	TArray<uint8> bytes;
	bytes.Init(value, int32(numBytes));
	AddPart(packet, position, bytes);
}

void FStranger::Say(const FBitWriter& message)
{
	const uint32 numBits = uint32(message.GetNumBits());
	TArray<uint8> bytes(reinterpret_cast<const uint8*>(&numBits), sizeof(numBits));
	bytes.Append(message.GetData(), int32(message.GetNumBytes()));
	constexpr int32 most = 1000;
	for (int32 begin = 0; begin < bytes.Num(); begin += most)
	{
		const TConstArrayView<uint8> part(bytes.GetData() + begin, FMath::Min(most, bytes.Num() - begin));
		Send(LastNumber + 1, 0, [&](FBitWriter& packet) { AddPart(packet, NumSaid, part); });
		NumSaid += uint64(part.Num());
	}
}

static FBitWriter Begin(ENetMessage kind)
{
	FBitWriter message;
	uint32 number = uint32(kind);
	message.SerializeInt(number, uint32(ENetMessage::Count));
	return message;
}

void FStranger::Greet(FString version)
{
	FBitWriter hello = Begin(ENetMessage::Hello);
	FString token;
	hello << version << token;
	Say(hello);
}

void FStranger::Login(const FString& options, const FString& account, const FString& olderService)
{
	Greet(UE::Net::GetInterfaceVersion());
	FBitWriter login = Begin(ENetMessage::Login);
	FString text = options;
	int32 speed = 0;
	uint8 length = uint8(FMath::Clamp(account.Len(), 1, 255));
	uint8 isOlder = !olderService.IsEmpty();
	login << text << speed << length << isOlder;
	if (isOlder)
	{
		FString service = olderService;
		login << service;
	}
	else
	{
		uint8 service = 0;
		login << service;
	}
	for (int32 index = 0; index < length; ++index)
	{
		uint8 letter = uint8(index < account.Len() ? account[index] : TEXT(' '));
		login << letter;
	}
	Say(login);
}

void FStranger::Join()
{
	Say(Begin(ENetMessage::Joined));
}

void FStranger::Leave()
{
	FBitWriter close = Begin(ENetMessage::Close);
	int32 result = 0;
	FString text;
	close << result << text;
	Say(close);
}

void FStranger::KeepAlive()
{
	Send(LastNumber + 1, 0, [](FBitWriter&) {});
}

int32 FStranger::TakeAnswers()
{
	int32 longest = 0;
	FNetAddress from;
	for (TArray<uint8> answer; Transport->Receive(from, answer);)
	{
		longest = FMath::Max(longest, answer.Num());
	}
	return longest;
}
