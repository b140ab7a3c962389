#include "Crowd.h"

#include "Math/RandomStream.h"
#include "Misc/App.h"
#include "Misc/NetworkVersion.h"

#include <arpa/inet.h>
#include <chrono>
#include <sys/socket.h>
#include <unistd.h>

namespace
{
	constexpr int32 NumAddresses = 200;
	constexpr int32 NumStrangers = 600;
	constexpr uint32 Loopback = 0x7F000000;

	/** A socket with its own address on this computer. */
	class FLoopbackLine final : public INetTransport
	{
	public:
		FLoopbackLine(const FNetAddress& own, std::atomic<int64>& numSent)
			: Socket(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)), NumSent(numSent)
		{
			const sockaddr_in address = {.sin_family = AF_INET, .sin_port = htons(own.Port), .sin_addr = {htonl(own.Ip)}};
			// If the address is in use, the system picks another one.
			[[maybe_unused]] const int result = bind(Socket, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
		}
		~FLoopbackLine() override { close(Socket); }

		void Send(const FNetAddress& to, TConstArrayView<uint8> datagram) override
		{
			check(to.Ip >> 24 == Loopback >> 24);
			const sockaddr_in address = {.sin_family = AF_INET, .sin_port = htons(to.Port), .sin_addr = {htonl(to.Ip)}};
			sendto(Socket, datagram.GetData(), size_t(datagram.Num()), 0, reinterpret_cast<const sockaddr*>(&address),
				sizeof(address));
			++NumSent;
		}
		bool Receive(FNetAddress&, TArray<uint8>& outDatagram) override
		{
			uint8 bytes[MaxDatagramBytes];
			const ssize_t size = recv(Socket, bytes, sizeof(bytes), 0);
			outDatagram = TArray<uint8>(bytes, int32(FMath::Max<ssize_t>(size, 0)));
			return size > 0;
		}
		double GetTime() const override { return 0.; }

	private:
		const int Socket;
		std::atomic<int64>& NumSent;
	};

	FString MakeText(int32 length, int32 seed)
	{
		const FRandomStream random(seed);
		FString text;
		while (text.Len() < length)
		{
			text.AppendChar(TCHAR(TEXT('a') + random.RandRange(0, 25)));
		}
		return text;
	}
}

FCrowd::FCrowd(int port) : Server{Loopback + 1, uint16(port)}
{
	FNetworkVersion::SetProjectVersion(FApp::GetBuildVersion());
	Thread = std::thread([this] { Run(); });
}

FCrowd::~FCrowd()
{
	IsOver = true;
	Thread.join();
}

TUniquePtr<INetTransport> FCrowd::OpenLine()
{
	// These ports are below the range in which the system assigns ports, because other tests use assigned ports.
	constexpr int32 firstPort = 20000, numPorts = 100;
	// The addresses depend on the port of the server, because two crowds cannot share them. A socket without an own address would get the
	// players' address.
	const uint32 ip = Loopback + Server.Port * 256u + uint32(Turn % NumAddresses);
	const FNetAddress own = {ip, uint16(firstPort + Turn / NumAddresses % numPorts)};
	return MakeUnique<FLoopbackLine>(own, NumSent);
}

void FCrowd::Renew(TUniquePtr<FStranger>& stranger)
{
	++Turn;
	stranger = MakeUnique<FStranger>(OpenLine(), Server, [] { std::this_thread::sleep_for(std::chrono::microseconds(300)); });
	if (!stranger->HasLine())
	{
		return;
	}
	const FString account = MakeText(200, Turn);
	switch (Turn % 5)
	{
	case 0:
		stranger->Login(TEXT("?Name=Eve"), account, MakeText(900, Turn));
		break;
	case 1:
	case 2:
		// Keeps sending, but never loads the map.
		stranger->Login(TEXT("?Name=Eve"), account);
		break;
	case 3:
		stranger->Login(TEXT("?Name=Eve?") + MakeText(7000, Turn), account);
		break;
	default:
		stranger->Send(1, 0, [](FBitWriter& packet) { FStranger::AddPart(packet, 15000, 900, 1); });
	}
}

void FCrowd::Run()
{
	TArray<TUniquePtr<FStranger>> strangers;
	strangers.SetNum(NumStrangers);
	const TUniquePtr<INetTransport> noise = OpenLine();
	for (int32 round = 0; !IsOver; ++round)
	{
		Renew(strangers[round % NumStrangers]);
		// Each stranger sends something about once per second.
		if (const TUniquePtr<FStranger>& other = strangers[round * 7 % NumStrangers])
		{
			other->KeepAlive();
			other->TakeAnswers();
		}
		for (int32 count = 0; count < 4; ++count)
		{
			const FRandomStream random(round * 4 + count);
			TArray<uint8> bytes;
			while (bytes.Num() < 200)
			{
				bytes.Add(uint8(random.RandRange(0, 255)));
			}
			noise->Send(Server, bytes);
		}
		std::this_thread::sleep_for(std::chrono::milliseconds(1));
	}
}
