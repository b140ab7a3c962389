#include "Net/NetTransport.h"

#include "Engine/EngineBaseTypes.h"
#include "Net/MemoryNetwork.h"
#include "UdpTransport.h"

static bool IsInMemory(const FURL& url)
{
	return url.Protocol == TEXT("memory");
}

FString FNetAddress::ToString(bool appendPort) const
{
	FString text = FString::Printf(TEXT("%u.%u.%u.%u"), Ip >> 24, Ip >> 16 & 255, Ip >> 8 & 255, Ip & 255);
	if (appendPort)
	{
		text += FString::Printf(TEXT(":%u"), uint32(Port));
	}
	return text;
}

TUniquePtr<INetTransport> INetTransport::Open(const FURL& url, INetPorter* porter, FString& outError)
{
	const uint16 port = porter ? uint16(url.Port) : 0;
	if (!IsInMemory(url))
	{
		return FUdpTransport::Open(port, porter, outError);
	}
	TUniquePtr<INetTransport> transport = FMemoryNetwork::Get().Open(port, porter);
	if (!transport)
	{
		outError = FString::Printf(TEXT("Port %d is already in use"), url.Port);
	}
	return transport;
}

bool INetTransport::FindHost(const FURL& url, FNetAddress& outAddress)
{
	outAddress = {0, uint16(url.Port)};
	return IsInMemory(url) || FUdpTransport::FindHost(url.Host, outAddress.Ip);
}
