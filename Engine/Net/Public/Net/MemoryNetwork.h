#pragma once

#include "Containers/Map.h"
#include "Net/LineTrouble.h"
#include "Net/NetTransport.h"
#include "Templates/Function.h"

/**
 * The network of "memory://" URLs: joins the machines that live in one process, with all the trouble a real one has.
 *
 * Its time is that of Advance, and its dice are seeded, so that a run can be repeated exactly.
 */
class ENGINE_API FMemoryNetwork
{
public:
	static FMemoryNetwork& Get();

	/** Forgets what is under way, and begins anew with perfect lines. */
	void Reset(uint32 seed = 1);
	void Advance(float seconds) { Now += seconds; }
	/** For whatever is sent from now on. */
	void SetConditions(const FLineConditions& conditions) { Conditions = conditions; }
	/** A machine whose cable is pulled neither hears nor is heard. */
	void SetUnplugged(uint16 port, bool unplugged);

	/** Null when the port is taken. 0 takes any. */
	TUniquePtr<INetTransport> Open(uint16 port, INetPorter* porter = nullptr);
	int64 GetBytesSent() const { return BytesSent; }
	/** Sees all datagrams, lost ones included. */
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

	void Send(uint16 from, uint16 to, TConstArrayView<uint8> bytes);
	bool Receive(uint16 port, FDatagram& outDatagram) { return Machines.FindChecked(port).UnderWay.Take(Now, outDatagram); }

	TMap<uint16, FMachine> Machines;
	FLineConditions Conditions;
	double Now = 0;
	int64 BytesSent = 0;
	FLineDice Dice;
};
