#include "UdpTransport.h"

#include "Containers/StringConv.h"
#include "HAL/PlatformProcess.h"
#include "HAL/PlatformTime.h"
#include "HAL/RunnableThread.h"
#include "Misc/CommandLine.h"
#include "Misc/Parse.h"

#include <arpa/inet.h>
#include <cerrno>
#include <cstring>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

/** Maximum number of datagrams that wait for the game thread. Enough for several seconds on a full server. */
static constexpr int32 MaxArrived = 16384;

/** Simulates a bad connection by delaying or dropping datagrams. Only the transport's thread uses this object, except for `Sent`. */
struct FUdpTransport::FBadLine
{
	const FLineConditions Conditions;
	FLineDice Dice;
	/** Datagrams that the game has sent, but that the transport's thread has not handled yet. */
	TQueue<FDatagram, EQueueMode::Mpsc> Sent;
	TUnderWay<FDatagram> GoingOut;
	TUnderWay<FDatagram> ComingIn;
};

/** Reads the command-line switches that simulate a bad connection. Used to test the game on a single computer. */
static FLineConditions GetAskedConditions()
{
	FLineConditions conditions;
	float milliseconds = 0.f, percent = 0.f;
	FParse::Value(FCommandLine::Get(), TEXT("-PktLag="), milliseconds);
	conditions.Delay = Exchange(milliseconds, 0.f) / 1000.f;
	FParse::Value(FCommandLine::Get(), TEXT("-PktJitter="), milliseconds);
	conditions.Jitter = milliseconds / 1000.f;
	FParse::Value(FCommandLine::Get(), TEXT("-PktLoss="), percent);
	conditions.Loss = percent / 100.f;
	return conditions;
}

static sockaddr_in ToSocketAddress(uint32 ip, uint16 port)
{
	sockaddr_in address = {};
	address.sin_family = AF_INET;
	address.sin_addr.s_addr = htonl(ip);
	address.sin_port = htons(port);
	return address;
}

TUniquePtr<INetTransport> FUdpTransport::Open(uint16 port, INetPorter* porter, FString& outError)
{
	const int32 socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
	const sockaddr_in address = ToSocketAddress(INADDR_ANY, port);
	if (socket < 0 || bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) != 0)
	{
		outError = FString::Printf(TEXT("UDP port %u cannot be used: %S"), uint32(port), strerror(errno));
		if (socket >= 0)
		{
			close(socket);
		}
		return nullptr;
	}
	// Uses large buffers, so that no datagrams are lost while the thread gets no processor time.
	const int32 bufferSize = 4 << 20;
	setsockopt(socket, SOL_SOCKET, SO_RCVBUF, &bufferSize, sizeof(bufferSize));
	setsockopt(socket, SOL_SOCKET, SO_SNDBUF, &bufferSize, sizeof(bufferSize));
	return MakeUnique<FUdpTransport>(socket, porter, GetAskedConditions());
}

bool FUdpTransport::FindHost(const FString& host, uint32& outIp)
{
	const addrinfo wanted = {.ai_family = AF_INET, .ai_socktype = SOCK_DGRAM};
	addrinfo* found = nullptr;
	if (getaddrinfo(TCHAR_TO_UTF8(*host), nullptr, &wanted, &found) != 0)
	{
		return false;
	}
	outIp = ntohl(reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr);
	freeaddrinfo(found);
	return true;
}

FUdpTransport::FUdpTransport(int32 socket, INetPorter* porter, const FLineConditions& conditions)
	: Socket(socket)
	, OpenedAt(FPlatformTime::Seconds())
	, Porter(porter)
	, BadLine(conditions.IsPerfect() ? nullptr : new FBadLine{conditions})
	, Thread(FRunnableThread::Create(this, TEXT("NetReceive")))
{
	checkf(Thread, TEXT("There is no thread to read the network."));
}

FUdpTransport::~FUdpTransport()
{
	Thread.Reset();
	close(Socket);
}

void FUdpTransport::Send(const FNetAddress& to, TConstArrayView<uint8> datagram)
{
	BadLine ? BadLine->Sent.Enqueue({to, TArray<uint8>(datagram)}) : SendNow(to, datagram);
}

void FUdpTransport::SendNow(const FNetAddress& to, TConstArrayView<uint8> datagram) const
{
	// Errors are ignored: a datagram that cannot be sent counts as lost.
	const sockaddr_in address = ToSocketAddress(to.Ip, to.Port);
	sendto(Socket, datagram.GetData(), size_t(datagram.Num()), MSG_DONTWAIT, reinterpret_cast<const sockaddr*>(&address),
		sizeof(address));
}

bool FUdpTransport::Receive(FNetAddress& outFrom, TArray<uint8>& outDatagram)
{
	FDatagram datagram;
	if (!Arrived.Dequeue(datagram))
	{
		return false;
	}
	--NumArrived;
	outFrom = datagram.Address;
	outDatagram = MoveTemp(datagram.Bytes);
	return true;
}

double FUdpTransport::GetTime() const
{
	return FPlatformTime::Seconds() - OpenedAt;
}

bool FUdpTransport::WaitForOthers()
{
	FPlatformProcess::Sleep(0.002f);
	return true;
}

void FUdpTransport::Arrive(const FNetAddress& from, TConstArrayView<uint8> datagram)
{
	if ((!Porter || Porter->LetsIn(*this, from, datagram)) && NumArrived < MaxArrived)
	{
		++NumArrived;
		Arrived.Enqueue({from, TArray<uint8>(datagram)});
	}
}

void FUdpTransport::WaitOnBadLine()
{
	pollfd incoming = {.fd = Socket, .events = POLLIN};
	poll(&incoming, 1, 1);
	const double now = GetTime();
	double arrival;
	FDatagram datagram;
	while (BadLine->Sent.Dequeue(datagram))
	{
		if (BadLine->Dice.Throw(BadLine->Conditions, now, arrival))
		{
			BadLine->GoingOut.Add(arrival, MoveTemp(datagram));
		}
	}
	while (BadLine->GoingOut.Take(now, datagram))
	{
		SendNow(datagram.Address, datagram.Bytes);
	}
	while (BadLine->ComingIn.Take(now, datagram))
	{
		Arrive(datagram.Address, datagram.Bytes);
	}
}

uint32 FUdpTransport::Run()
{
	constexpr int32 batch = 64;
	struct FSlot
	{
		sockaddr_in From;
		iovec Place;
		uint8 Bytes[MaxDatagramBytes];
	};
	const TUniquePtr<FSlot[]> slots(new FSlot[batch]);
	mmsghdr headers[batch] = {};
	while (!bIsStopping)
	{
		if (BadLine)
		{
			WaitOnBadLine();
		}
		for (int32 index = 0; index < batch; ++index)
		{
			FSlot& slot = slots[index];
			slot.Place = {slot.Bytes, sizeof(slot.Bytes)};
			headers[index].msg_hdr = {
				.msg_name = &slot.From, .msg_namelen = sizeof(slot.From), .msg_iov = &slot.Place, .msg_iovlen = 1};
		}
		const int32 count = recvmmsg(Socket, headers, batch, BadLine ? MSG_DONTWAIT : MSG_WAITFORONE, nullptr);
		if (count < 0 && errno != EINTR && errno != EAGAIN)
		{
			// Receiving failed, for example because the network is down. The thread waits a moment before it tries again.
			FPlatformProcess::Sleep(0.001f);
		}
		for (int32 index = 0; index < count; ++index)
		{
			const FSlot& slot = slots[index];
			const FNetAddress from = {ntohl(slot.From.sin_addr.s_addr), ntohs(slot.From.sin_port)};
			const TConstArrayView<uint8> datagram(slot.Bytes, int32(headers[index].msg_len));
			const bool isWhole = !datagram.IsEmpty() && !(headers[index].msg_hdr.msg_flags & MSG_TRUNC);
			double arrival;
			if (isWhole && !BadLine)
			{
				Arrive(from, datagram);
			}
			else if (isWhole && BadLine->Dice.Throw(BadLine->Conditions, GetTime(), arrival))
			{
				BadLine->ComingIn.Add(arrival, {from, TArray<uint8>(datagram)});
			}
		}
	}
	// Sends the last datagrams, which the simulation of a bad connection may still delay.
	while (BadLine && !(BadLine->GoingOut.IsEmpty() && BadLine->Sent.IsEmpty()))
	{
		FPlatformProcess::Sleep(0.001f);
		WaitOnBadLine();
	}
	return 0;
}

void FUdpTransport::Stop()
{
	bIsStopping = true;
	// Ends the thread's call of recvmmsg. This works although a UDP socket has no connection to shut down.
	shutdown(Socket, SHUT_RD);
}
