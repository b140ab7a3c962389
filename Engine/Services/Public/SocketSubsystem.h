#pragma once

#include "AddressInfoTypes.h"
#include "Templates/Function.h"
#include "UObject/NameTypes.h"

/** Finds the addresses of hosts by name. */
class ENGINE_API ISocketSubsystem
{
public:
	/** Returns the only subsystem, whatever `platform` is. */
	static ISocketSubsystem* Get(FName platform = NAME_None);

	/** Returns the address of this computer. Empty if it has only the loopback address. */
	FString GetLocalHostAddr() const;
	/** Looks up the addresses on a background thread, which also calls `callback`. */
	void GetAddressInfoAsync(FAsyncGetAddressInfoCallback callback, const TCHAR* hostName, const TCHAR* serviceName = nullptr,
		EAddressInfoFlags queryFlags = EAddressInfoFlags::Default, FName protocolType = NAME_None,
		ESocketType socketType = SOCKTYPE_Unknown);

	/** For tests: `hosts` returns the addresses in place of the network. Called on the background thread of the lookup. */
	void SetHosts(TFunction<TArray<FString>(const FString&)> hosts) { Hosts = MoveTemp(hosts); }

private:
	TFunction<TArray<FString>(const FString&)> Hosts;
};
