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

/** The addresses of a host: none when it is not known. */
struct FAddressInfoResult
{
	FString QueryHostName;
	/** As text, e.g. "192.168.0.7". */
	TArray<FString> Results;
};

using FAsyncGetAddressInfoCallback = TFunction<void(FAddressInfoResult)>;
