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
	Dice = seed * 2 + 1;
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

float FMemoryNetwork::Roll()
{
	Dice = Dice * 1664525u + 1013904223u;
	return float(Dice >> 8) / float(1 << 24);
}

void FMemoryNetwork::Send(uint16 from, uint16 to, TConstArrayView<uint8> bytes)
{
	BytesSent += bytes.Num();
	if (Watch)
	{
		Watch(from, to, bytes);
	}
	FMachine* const target = Machines.Find(to);
	const bool isLost = Conditions.Loss > 0.f && Roll() < Conditions.Loss;
	if (!target || target->bUnplugged || Machines[from].bUnplugged || isLost)
	{
		return;
	}
	const double arrival = Now + Conditions.Delay + (Conditions.Jitter > 0.f ? Conditions.Jitter * Roll() : 0.f);
	int32 place = target->UnderWay.Num();
	while (place > 0 && target->UnderWay[place - 1].Arrival > arrival)
	{
		--place;
	}
	target->UnderWay.Insert({arrival, from, TArray<uint8>(bytes)}, place);
}

bool FMemoryNetwork::Receive(uint16 port, FDatagram& outDatagram)
{
	TArray<FDatagram>& underWay = Machines.FindChecked(port).UnderWay;
	if (underWay.IsEmpty() || underWay[0].Arrival > Now)
	{
		return false;
	}
	outDatagram = MoveTemp(underWay[0]);
	underWay.RemoveAt(0);
	return true;
}
