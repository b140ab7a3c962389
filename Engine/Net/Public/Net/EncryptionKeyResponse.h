#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

/** What a connection is encrypted with. */
struct FEncryptionData
{
	TArray<uint8> Key;
	/** By which those who keep keys know this one. */
	TArray<uint8> Fingerprint;
	FString Identifier;
};

enum class EEncryptionResponse : uint8
{
	Success,
	Failure,
	/** Nobody has heard of the token. */
	InvalidToken
};

/** A game instance's answer to the question for a connection's key. */
struct FEncryptionKeyResponse
{
	EEncryptionResponse Response = EEncryptionResponse::Failure;
	FString ErrorMsg;
	FEncryptionData EncryptionData;
};
