#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Misc/Optional.h"
#include "Templates/Atomic.h"
#include "Templates/Function.h"
#include "Templates/Tuple.h"

/** Request to a web server, as it is sent. */
struct FHttpQuestion
{
	FString URL;
	FString Verb;
	TArray<TPair<FString, FString>> Headers;
	FString Content;
};

/** Response of a web server. */
struct FHttpAnswer
{
	int32 Code;
	FString Content;
};

/**
 * Sends requests to web servers. Each request has its own thread, so that a slow server delays nothing else.
 *
 * Certificates are verified. Redirections, duration and response size are limited. Unfinished transfers are aborted when the program ends.
 */
class FHttpTransfers
{
public:
	/** Called on the request's own thread when the transfer has ended. The TOptional is empty if there was no response. */
	using FOnAnswer = TFunction<void(TOptional<FHttpAnswer>)>;

	static FHttpTransfers& Get();

	/** May be called on any thread. */
	void Start(FHttpQuestion question, FOnAnswer onAnswer);
	/** Waits until all transfers that were started have ended. */
	void Finish();

private:
	FHttpTransfers();
	TOptional<FHttpAnswer> Transfer(const FHttpQuestion& question);

	TAtomic<int32> NumRunning = 0;
	TAtomic<bool> bIsExiting = false;
};
