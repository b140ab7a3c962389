#include "UdpTransport.h"

#include "Containers/StringConv.h"
#include "Math/MathUtility.h"

#include <arpa/inet.h>
#include <cerrno>
#include <cstring>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

static sockaddr_in ToSocketAddress(uint32 ip, uint16 port)
{
	sockaddr_in address = {};
	address.sin_family = AF_INET;
	address.sin_addr.s_addr = htonl(ip);
	address.sin_port = htons(port);
	return address;
}

TUniquePtr<INetTransport> FUdpTransport::Open(uint16 port, FString& outError)
{
	const int32 socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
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
	// A client that joins gets much at once, and a server hears from everybody between two frames.
	const int32 bufferSize = 4 << 20;
	setsockopt(socket, SOL_SOCKET, SO_RCVBUF, &bufferSize, sizeof(bufferSize));
	setsockopt(socket, SOL_SOCKET, SO_SNDBUF, &bufferSize, sizeof(bufferSize));
	return MakeUnique<FUdpTransport>(socket);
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

FUdpTransport::~FUdpTransport()
{
	close(Socket);
}

void FUdpTransport::Send(const FNetAddress& to, TConstArrayView<uint8> datagram)
{
	// What does not go out counts as lost on the way.
	const sockaddr_in address = ToSocketAddress(to.Ip, to.Port);
	sendto(Socket, datagram.GetData(), size_t(datagram.Num()), 0, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
}

bool FUdpTransport::Receive(FNetAddress& outFrom, TArray<uint8>& outDatagram)
{
	constexpr int32 maxSize = 2048;
	outDatagram.SetNumUninitialized(maxSize, false);
	sockaddr_in from = {};
	socklen_t fromSize = sizeof(from);
	ssize_t size;
	do
	{
		size = recvfrom(Socket, outDatagram.GetData(), maxSize, 0, reinterpret_cast<sockaddr*>(&from), &fromSize);
		// A machine that we wrote to may say that nobody listens there. That is no end of what others send.
	} while (size < 0 && (errno == EINTR || errno == ECONNREFUSED));
	outFrom = {ntohl(from.sin_addr.s_addr), ntohs(from.sin_port)};
	outDatagram.SetNum(int32(FMath::Max<ssize_t>(size, 0)), false);
	return size >= 0;
}
