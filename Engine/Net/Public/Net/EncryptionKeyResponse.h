#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

struct FEncryptionData
{
	TArray<uint8> Key;
	/** Identifies the key, for code that stores keys. Not used for the encryption. */
	TArray<uint8> Fingerprint;
	FString Identifier;
};

enum class EEncryptionResponse : uint8
{
	Success,
	Failure,
	InvalidToken
};

/** Answer of a game instance that was asked for the encryption key of a connection. */
struct FEncryptionKeyResponse
{
	EEncryptionResponse Response = EEncryptionResponse::Failure;
	FString ErrorMsg;
	FEncryptionData EncryptionData;
};
