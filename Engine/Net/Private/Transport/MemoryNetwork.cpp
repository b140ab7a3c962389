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
	bool WaitForOthers() override
	{
		FMemoryNetwork::Get().RepeatLost(Port);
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
	Lost.Reset();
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
	const bool isLost = !Dice.Throw(Conditions, Now, arrival);
	if (!target || target->bUnplugged || Machines[from].bUnplugged)
	{
		return;
	}
	if (isLost)
	{
		constexpr double SecondsUntilRepeated = 1;
		Lost.RemoveAll([this](const FLost& datagram) { return datagram.Time < Now - SecondsUntilRepeated; });
		Lost.Add({Now, to, {from, TArray<uint8>(bytes)}});
	}
	else
	{
		target->UnderWay.Add(arrival, {from, TArray<uint8>(bytes)});
	}
}

void FMemoryNetwork::RepeatLost(uint16 from)
{
	for (FLost& datagram : Lost)
	{
		FMachine* const target = datagram.Sent.From == from && Conditions.Loss < 1.f ? Machines.Find(datagram.To) : nullptr;
		if (target)
		{
			target->UnderWay.Add(Now + Conditions.Delay + Conditions.Jitter, MoveTemp(datagram.Sent));
		}
	}
	Lost.RemoveAll([from](const FLost& datagram) { return datagram.Sent.From == from; });
}
