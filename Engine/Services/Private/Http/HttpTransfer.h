#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/Tuple.h"

/** All that a transfer needs to know. */
struct FHttpQuestion
{
	FString URL;
	FString Verb;
	TArray<TPair<FString, FString>> Headers;
	FString Content;
};

/** Of a transfer that came to an end. */
struct FHttpAnswer
{
	int32 Code;
	FString Content;
};

/**
 * Asks a web server and waits for the answer, up to half a minute. Any thread.
 *
 * Certificates are checked; redirections and size of the answer are limited. False without an answer.
 */
bool TransferHttp(const FHttpQuestion& question, FHttpAnswer& outAnswer);
