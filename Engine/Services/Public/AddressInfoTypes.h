#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/Function.h"

enum class EAddressInfoFlags : uint32
{
	Default = 0
};

enum ESocketType
{
	SOCKTYPE_Unknown,
	SOCKTYPE_Datagram,
	SOCKTYPE_Streaming
};

/** Addresses of a host. Empty if the host is unknown. */
struct FAddressInfoResult
{
	FString QueryHostName;
	/** As text, for example "192.168.0.7". */
	TArray<FString> Results;
};

using FAsyncGetAddressInfoCallback = TFunction<void(FAddressInfoResult)>;
