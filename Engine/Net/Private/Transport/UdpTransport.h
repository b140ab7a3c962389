#pragma once

#include "Containers/Queue.h"
#include "HAL/Runnable.h"
#include "Net/LineTrouble.h"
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
	/** Switches of the command line can give the machine a bad line. */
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
		/** Where it comes from or, on its way out, where it goes. */
		FNetAddress Address;
		TArray<uint8> Bytes;
	};
	struct FBadLine;

	uint32 Run() override;
	void Stop() override;
	void SendNow(const FNetAddress& to, TConstArrayView<uint8> datagram) const;
	void Arrive(const FNetAddress& from, TConstArrayView<uint8> datagram);
	/** Waits a moment for something to arrive, and hands on what has been under way for long enough. */
	void WaitOnBadLine();

	const int32 Socket;
	const double OpenedAt;
	INetPorter* const Porter;
	TQueue<FDatagram> Arrived;
	TAtomic<int32> NumArrived = 0;
	TAtomic<bool> bIsStopping = false;
	/** Null for a line that is as good as it gets. */
	const TUniquePtr<FBadLine> BadLine;
	TUniquePtr<FRunnableThread> Thread;
};
