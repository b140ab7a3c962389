#pragma once

#include "Net/NetTransport.h"

/** Datagrams over UDP and IPv4, between real machines or processes. */
class FUdpTransport final : public INetTransport
{
public:
	static TUniquePtr<INetTransport> Open(uint16 port, FString& outError);
	static bool FindHost(const FString& host, uint32& outIp);

	explicit FUdpTransport(int32 socket) : Socket(socket) {}
	~FUdpTransport() override;

	void Send(const FNetAddress& to, TConstArrayView<uint8> datagram) override;
	bool Receive(FNetAddress& outFrom, TArray<uint8>& outDatagram) override;

private:
	const int32 Socket;
};
