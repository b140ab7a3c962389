#pragma once

#include "AddressInfoTypes.h"
#include "Templates/Function.h"
#include "UObject/NameTypes.h"

/** Finds hosts by name. */
class ENGINE_API ISocketSubsystem
{
public:
	/** There is one, whatever platform the caller names. */
	static ISocketSubsystem* Get(FName platform = NAME_None);

	/** Of this machine; empty when it has none but the one that leads to itself. */
	FString GetLocalHostAddr() const;
	/** Calls back on another thread, in every case. */
	void GetAddressInfoAsync(FAsyncGetAddressInfoCallback callback, const TCHAR* hostName, const TCHAR* serviceName = nullptr,
		EAddressInfoFlags queryFlags = EAddressInfoFlags::Default, FName protocolType = NAME_None,
		ESocketType socketType = SOCKTYPE_Unknown);

	/** For tests: knows the addresses, in place of the network. Called on the other thread. */
	void SetHosts(TFunction<TArray<FString>(const FString&)> hosts) { Hosts = MoveTemp(hosts); }

private:
	TFunction<TArray<FString>(const FString&)> Hosts;
};
