#pragma once

#include "Containers/Map.h"
#include "Net/LineTrouble.h"
#include "Net/NetTransport.h"
#include "Templates/Function.h"

/**
 * Network for "memory://" URLs. Connects servers and clients within one process, and simulates delays and losses.
 *
 * Time passes only through Advance, and the random numbers are seeded, so that a run can be repeated exactly.
 */
class ENGINE_API FMemoryNetwork
{
public:
	static FMemoryNetwork& Get();

	/** Drops all datagrams that are on their way, and starts again with perfect connections. */
	void Reset(uint32 seed = 1);
	void Advance(float seconds) { Now += seconds; }
	/** Sets the quality of the connections for all datagrams that are sent from now on. */
	void SetConditions(const FLineConditions& conditions) { Conditions = conditions; }
	/** Disconnects or reconnects the server or client at a port. While disconnected, it can neither send nor receive. */
	void SetUnplugged(uint16 port, bool unplugged);

	/** 0 chooses a free port. Returns null if the port is in use. */
	TUniquePtr<INetTransport> Open(uint16 port, INetPorter* porter = nullptr);
	int64 GetBytesSent() const { return BytesSent; }
	/** Called for each datagram that is sent, even if it gets lost. */
	TFunction<void(uint16 from, uint16 to, TConstArrayView<uint8> bytes)> Watch;

private:
	friend class FMemoryTransport;

	struct FDatagram
	{
		uint16 From;
		TArray<uint8> Bytes;
	};
	struct FMachine
	{
		TUnderWay<FDatagram> UnderWay;
		bool bUnplugged = false;
	};
	/** A datagram that got lost, and when it was sent. */
	struct FLost
	{
		double Time;
		uint16 To;
		FDatagram Sent;
	};

	void Send(uint16 from, uint16 to, TConstArrayView<uint8> bytes);
	/**
	 * Delivers the datagrams from this port that got lost in the last second. Called when a port closes, because its last messages could not
	 * be repeated later.
	 */
	void RepeatLost(uint16 from);
	bool Receive(uint16 port, FDatagram& outDatagram) { return Machines.FindChecked(port).UnderWay.Take(Now, outDatagram); }

	TMap<uint16, FMachine> Machines;
	TArray<FLost> Lost;
	FLineConditions Conditions;
	double Now = 0;
	int64 BytesSent = 0;
	FLineDice Dice;
};
