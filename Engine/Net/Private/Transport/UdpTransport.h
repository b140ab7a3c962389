#pragma once

#include "Containers/Queue.h"
#include "HAL/Runnable.h"
#include "Net/NetTransport.h"

class FRunnableThread;

/**
 * Datagrams over UDP and IPv4, between real machines or processes.
 *
 * A thread reads them all the time: a long frame loses nothing, and what strangers pour in costs no frame.
 */
class FUdpTransport final : public INetTransport, private FRunnable
{
public:
	static TUniquePtr<INetTransport> Open(uint16 port, INetPorter* porter, FString& outError);
	static bool FindHost(const FString& host, uint32& outIp);

	FUdpTransport(int32 socket, INetPorter* porter);
	~FUdpTransport() override;

	void Send(const FNetAddress& to, TConstArrayView<uint8> datagram) override;
	bool Receive(FNetAddress& outFrom, TArray<uint8>& outDatagram) override;
	double GetTime() const override;
	bool WaitForOthers() override;

private:
	struct FDatagram
	{
		FNetAddress From;
		TArray<uint8> Bytes;
	};

	uint32 Run() override;
	void Stop() override;

	const int32 Socket;
	const double OpenedAt;
	INetPorter* const Porter;
	TQueue<FDatagram> Arrived;
	TAtomic<int32> NumArrived = 0;
	TAtomic<bool> bIsStopping = false;
	TUniquePtr<FRunnableThread> Thread;
};
