#include "Net/MemoryNetwork.h"

class FMemoryTransport final : public INetTransport
{
public:
	FMemoryTransport(uint16 port, INetPorter* porter) : Port(port), Porter(porter) {}
	~FMemoryTransport() override { FMemoryNetwork::Get().Machines.Remove(Port); }

	void Send(const FNetAddress& to, TConstArrayView<uint8> datagram) override
	{
		FMemoryNetwork::Get().Send(Port, to.Port, datagram);
	}
	double GetTime() const override { return FMemoryNetwork::Get().Now - OpenedAt; }
	bool Receive(FNetAddress& outFrom, TArray<uint8>& outDatagram) override
	{
		FMemoryNetwork::FDatagram datagram;
		while (FMemoryNetwork::Get().Receive(Port, datagram))
		{
			outFrom = {0, datagram.From};
			outDatagram = MoveTemp(datagram.Bytes);
			if (!Porter || Porter->LetsIn(*this, outFrom, outDatagram))
			{
				return true;
			}
		}
		return false;
	}

private:
	const uint16 Port;
	INetPorter* const Porter;
	const double OpenedAt = FMemoryNetwork::Get().Now;
};

FMemoryNetwork& FMemoryNetwork::Get()
{
	static FMemoryNetwork network;
	return network;
}

void FMemoryNetwork::Reset(uint32 seed)
{
	for (auto& [port, machine] : Machines)
	{
		machine = FMachine();
	}
	Conditions = FLineConditions();
	BytesSent = 0;
	Watch = nullptr;
	Dice = FLineDice(seed);
}

void FMemoryNetwork::SetUnplugged(uint16 port, bool unplugged)
{
	Machines.FindChecked(port).bUnplugged = unplugged;
}

TUniquePtr<INetTransport> FMemoryNetwork::Open(uint16 port, INetPorter* porter)
{
	constexpr uint16 firstFree = 49152;
	for (uint16 free = firstFree; port == 0; ++free)
	{
		port = Machines.Contains(free) ? 0 : free;
	}
	if (Machines.Contains(port))
	{
		return nullptr;
	}
	Machines.Add(port);
	return MakeUnique<FMemoryTransport>(port, porter);
}

void FMemoryNetwork::Send(uint16 from, uint16 to, TConstArrayView<uint8> bytes)
{
	BytesSent += bytes.Num();
	if (Watch)
	{
		Watch(from, to, bytes);
	}
	FMachine* const target = Machines.Find(to);
	double arrival;
	if (Dice.Throw(Conditions, Now, arrival) && target && !target->bUnplugged && !Machines[from].bUnplugged)
	{
		target->UnderWay.Add(arrival, {from, TArray<uint8>(bytes)});
	}
}
