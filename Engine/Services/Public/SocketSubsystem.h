#pragma once

#include "AddressInfoTypes.h"
#include "Templates/Function.h"
#include "UObject/NameTypes.h"

/** Finds the network addresses of computers. */
class ENGINE_API ISocketSubsystem
{
public:
	/** Returns the subsystem. There is only one, so the parameter is ignored. */
	static ISocketSubsystem* Get(FName platform = NAME_None);

	/** Returns the IPv4 address of this computer. Empty if there is only the loopback address. */
	FString GetLocalHostAddr() const;
	/** Searches for the addresses of a host on a background thread, and then calls `callback` on that thread. */
	void GetAddressInfoAsync(FAsyncGetAddressInfoCallback callback, const TCHAR* hostName, const TCHAR* serviceName = nullptr,
		EAddressInfoFlags queryFlags = EAddressInfoFlags::Default, FName protocolType = NAME_None,
		ESocketType socketType = SOCKTYPE_Unknown);

	/** Sets a function that returns the addresses of a host, for tests. Called on a background thread. */
	void SetHosts(TFunction<TArray<FString>(const FString&)> hosts) { Hosts = MoveTemp(hosts); }

private:
	TFunction<TArray<FString>(const FString&)> Hosts;
};
