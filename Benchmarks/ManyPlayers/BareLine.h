#pragma once

#include "Engine/EngineBaseTypes.h"
#include "InterfaceVersion.h"
#include "Net/MemoryNetwork.h"
#include "NetLine.h"

/** Client without a world: joins, acknowledges all packets and ignores their content. */
class FBareLine final : public IPacketLinkUser
{
public:
	explicit FBareLine(int32 number) : Number(number), Transport(FMemoryNetwork::Get().Open(0))
	{
		Transport->Send(Server, FHandshake::Write(Handshake));
	}

	/** Called once per frame. */
	void Step()
	{
		FNetAddress from;
		for (TArray<uint8> datagram; Transport->Receive(from, datagram);)
		{
			TConstArrayView<uint8> packet = datagram;
			if (!Link && FHandshake::Read(datagram, Handshake))
			{
				Join();
			}
			else if (Link && !FHandshake::IsHandshake(datagram) && FNetLine::TakeSum(packet))
			{
				Introduction.Reset();
				Link->Receive(packet, Transport->GetTime());
			}
		}
		if (Link)
		{
			Link->Flush(Transport->GetTime(),
				[this](TConstArrayView<uint8> packet)
				{
					TArray<uint8> datagram = Introduction;
					FNetLine::AppendWithSum(datagram, packet);
					Transport->Send(Server, datagram);
				});
		}
	}

private:
	void Join()
	{
		Link = MakeUnique<FPacketLink>(Handshake.Cookie.GetSession(), Transport->GetTime(), *this, false);
		Handshake.Step = FHandshake::EStep::Show;
		Introduction = FHandshake::Write(Handshake);
		FString version = UE::Net::GetInterfaceVersion(), token;
		FString options = FString::Printf(TEXT("?Name=Player%d"), Number);
		int32 speed = 0;
		// The null online service (0) takes any bytes as the ID of an account.
		uint8 length = 1, isOlder = 0, service = 0, account = uint8(Number);
		Say(ENetMessage::Hello, [&](FBitWriter& out) { out << version << token; });
		Say(ENetMessage::Login, [&](FBitWriter& out) { out << options << speed << length << isOlder << service << account; });
	}
	void Say(ENetMessage kind, TFunctionRef<void(FBitWriter&)> write)
	{
		FBitWriter message;
		uint32 number = uint32(kind);
		message.SerializeInt(number, uint32(ENetMessage::Count));
		write(message);
		Link->SendOrdered(message);
	}

	void OnMessage(const uint8*, int64) override
	{
		// The server's first message names the map to load.
		if (!Exchange(bIsWelcome, true))
		{
			Say(ENetMessage::Joined, [](FBitWriter&) {});
		}
	}
	void OnArrived(const FNetReceipt&) override {}
	void OnLost(const FNetReceipt&) override {}

	const int32 Number;
	const FNetAddress Server = {0, uint16(FURL::DefaultPort)};
	const TUniquePtr<INetTransport> Transport;
	FHandshake::FMessage Handshake{FHandshake::EStep::Ask, FHandshake::MakeAttempt()};
	TArray<uint8> Introduction;
	TUniquePtr<FPacketLink> Link;
	bool bIsWelcome = false;
};
