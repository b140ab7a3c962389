#include "SocketSubsystem.h"

#include "Async/Async.h"
#include "Containers/StringConv.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>

static FString ToText(const sockaddr* address)
{
	ANSICHAR text[INET6_ADDRSTRLEN] = {};
	const void* const bytes = address->sa_family == AF_INET
								  ? static_cast<const void*>(&reinterpret_cast<const sockaddr_in*>(address)->sin_addr)
								  : &reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr;
	inet_ntop(address->sa_family, bytes, text, sizeof(text));
	return FString(text);
}

static TArray<FString> LookUp(const FString& hostName)
{
	addrinfo hints = {};
	hints.ai_family = AF_UNSPEC;
	hints.ai_socktype = SOCK_DGRAM;
	addrinfo* found = nullptr;
	TArray<FString> addresses;
	if (getaddrinfo(TCHAR_TO_UTF8(*hostName), nullptr, &hints, &found) == 0)
	{
		for (const addrinfo* info = found; info; info = info->ai_next)
		{
			addresses.Add(ToText(info->ai_addr));
		}
		freeaddrinfo(found);
	}
	return addresses;
}

ISocketSubsystem* ISocketSubsystem::Get(FName)
{
	static ISocketSubsystem subsystem;
	return &subsystem;
}

FString ISocketSubsystem::GetLocalHostAddr() const
{
	ifaddrs* interfaces = nullptr;
	if (getifaddrs(&interfaces) != 0)
	{
		return FString();
	}
	FString address;
	for (const ifaddrs* entry = interfaces; entry && address.IsEmpty(); entry = entry->ifa_next)
	{
		if (entry->ifa_addr && entry->ifa_addr->sa_family == AF_INET && !(entry->ifa_flags & IFF_LOOPBACK))
		{
			address = ToText(entry->ifa_addr);
		}
	}
	freeifaddrs(interfaces);
	return address;
}

void ISocketSubsystem::GetAddressInfoAsync(
	FAsyncGetAddressInfoCallback callback, const TCHAR* hostName, const TCHAR*, EAddressInfoFlags, FName, ESocketType)
{
	AsyncTask(ENamedThreads::AnyThread,
		[callback = MoveTemp(callback), hosts = Hosts, name = FString(hostName)] {
			callback({name, hosts ? hosts(name) : LookUp(name)});
		});
}
