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
 * Sends requests to web servers. A single background thread handles all transfers, without waiting for any server.
 *
 * Certificates are verified. Redirections, duration and response size are limited. Unfinished transfers are aborted when the program ends.
 */
class FHttpTransfers final : private FRunnable
{
public:
	/** Called on the background thread when a transfer has ended. The TOptional is empty if there was no response. */
	using FOnAnswer = TFunction<void(TOptional<FHttpAnswer>)>;

	static FHttpTransfers& Get();
	~FHttpTransfers() override;

	/** May be called on any thread. */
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
