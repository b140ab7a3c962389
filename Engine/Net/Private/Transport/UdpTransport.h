#pragma once

#include "Containers/Queue.h"
#include "HAL/Runnable.h"
#include "Net/LineTrouble.h"
#include "Net/NetTransport.h"

class FRunnableThread;

/**
 * Sends and receives datagrams over UDP and IPv4, between computers or between processes.
 *
 * A separate thread reads the datagrams all the time. So none are lost during a long frame, and unwanted datagrams do not slow down the
 * game.
 */
class FUdpTransport final : public INetTransport, private FRunnable
{
public:
	/** Opens a socket. Command-line switches can simulate a bad connection. */
	static TUniquePtr<INetTransport> Open(uint16 port, INetPorter* porter, FString& outError);
	static bool FindHost(const FString& host, uint32& outIp);

	FUdpTransport(int32 socket, INetPorter* porter, const FLineConditions& conditions);
	~FUdpTransport() override;

	void Send(const FNetAddress& to, TConstArrayView<uint8> datagram) override;
	bool Receive(FNetAddress& outFrom, TArray<uint8>& outDatagram) override;
	double GetTime() const override;
	bool WaitForOthers() override;

private:
	struct FDatagram
	{
		/** Sender of a received datagram, or receiver of one that is sent. */
		FNetAddress Address;
		TArray<uint8> Bytes;
	};
	struct FBadLine;

	uint32 Run() override;
	void Stop() override;
	void SendNow(const FNetAddress& to, TConstArrayView<uint8> datagram) const;
	void Arrive(const FNetAddress& from, TConstArrayView<uint8> datagram);
	/** Simulates a bad connection: waits up to 1 ms for datagrams, then passes on those whose delay is over. */
	void WaitOnBadLine();

	const int32 Socket;
	const double OpenedAt;
	INetPorter* const Porter;
	TQueue<FDatagram> Arrived;
	TAtomic<int32> NumArrived = 0;
	TAtomic<bool> bIsStopping = false;
	/** Null unless a bad connection is simulated. */
	const TUniquePtr<FBadLine> BadLine;
	TUniquePtr<FRunnableThread> Thread;
};
