#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "HAL/CriticalSection.h"
#include "HAL/Runnable.h"
#include "HAL/RunnableThread.h"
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
 * Sends requests to web servers and receives the responses. A single background thread handles all transfers. It never waits for one
 * server, so a slow server does not delay the other transfers.
 *
 * The certificates of servers are verified. The number of redirections, the duration of a transfer and the size of a response are limited.
 * When the program ends, unfinished transfers are aborted.
 */
class FHttpTransfers final : private FRunnable
{
public:
	/**
	 * Function that is called when a transfer has ended. Called on the background thread. The TOptional is empty if there was no response.
	 */
	using FOnAnswer = TFunction<void(TOptional<FHttpAnswer>)>;

	static FHttpTransfers& Get();
	~FHttpTransfers() override;

	/** Starts a transfer. May be called on any thread. */
	void Start(FHttpQuestion question, FOnAnswer onAnswer);
	/** Waits until all transfers that were started have ended. */
	void Finish();

private:
	struct FTransfer;

	FHttpTransfers();
	uint32 Run() override;
	void Stop() override;
	void TakeNewOnes();
	void EndTransfer(void* handle, int32 result);

	/** Handle that the library libcurl uses for all transfers. */
	void* Multi = nullptr;
	FCriticalSection Section;
	TArray<TUniquePtr<FTransfer>> New;
	TArray<TUniquePtr<FTransfer>> UnderWay;
	TAtomic<int32> NumUnanswered = 0;
	TAtomic<bool> bIsStopping = false;
	TUniquePtr<FRunnableThread> Thread;
};
