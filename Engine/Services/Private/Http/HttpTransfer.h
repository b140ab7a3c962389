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

/** Request that a transfer sends. */
struct FHttpQuestion
{
	FString URL;
	FString Verb;
	TArray<TPair<FString, FString>> Headers;
	FString Content;
};

/** Response to a completed transfer. */
struct FHttpAnswer
{
	int32 Code;
	FString Content;
};

/**
 * Sends requests to web servers. All of them run at the same time on one separate thread, so that a slow server does not delay the others.
 *
 * Certificates are checked. Redirections, duration and size of a response are limited. Transfers that are still running when
 * the program ends are aborted.
 */
class FHttpTransfers final : private FRunnable
{
public:
	/** Called on the thread of the transfers with the response, or with an empty TOptional if there was none. */
	using FOnAnswer = TFunction<void(TOptional<FHttpAnswer>)>;

	static FHttpTransfers& Get();
	~FHttpTransfers() override;

	/** May be called on any thread. */
	void Start(FHttpQuestion question, FOnAnswer onAnswer);
	/** Returns when all requests made so far are answered. */
	void Finish();

private:
	struct FTransfer;

	FHttpTransfers();
	uint32 Run() override;
	void Stop() override;
	void TakeNewOnes();
	void EndTransfer(void* handle, int32 result);

	/** Handle of the HTTP library for all transfers. */
	void* Multi = nullptr;
	FCriticalSection Section;
	TArray<TUniquePtr<FTransfer>> New;
	TArray<TUniquePtr<FTransfer>> UnderWay;
	TAtomic<int32> NumUnanswered = 0;
	TAtomic<bool> bIsStopping = false;
	TUniquePtr<FRunnableThread> Thread;
};
