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

struct FAddressInfoResult
{
	FString QueryHostName;
	/** Addresses as text, for example "192.168.0.7". Empty if no host has this name. */
	TArray<FString> Results;
};

using FAsyncGetAddressInfoCallback = TFunction<void(FAddressInfoResult)>;
