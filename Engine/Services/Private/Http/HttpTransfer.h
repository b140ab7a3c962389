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
 * Asks web servers, all at once on one thread of its own: a slow one holds up nobody else.
 *
 * Certificates are checked; redirections, time and size of an answer are limited. What is still under way when the program ends is
 * broken off.
 */
class FHttpTransfers final : private FRunnable
{
public:
	/** Called on the thread of the transfers. Unset without an answer. */
	using FOnAnswer = TFunction<void(TOptional<FHttpAnswer>)>;

	static FHttpTransfers& Get();
	~FHttpTransfers() override;

	/** Any thread. */
	void Start(FHttpQuestion question, FOnAnswer onAnswer);
	/** Returns when all that was asked so far has its answer. */
	void Finish();

private:
	struct FTransfer;

	FHttpTransfers();
	uint32 Run() override;
	void Stop() override;
	void TakeNewOnes();
	void EndTransfer(void* handle, int32 result);

	/** Of the library that does the talking. */
	void* Multi = nullptr;
	FCriticalSection Section;
	TArray<TUniquePtr<FTransfer>> New;
	TArray<TUniquePtr<FTransfer>> UnderWay;
	TAtomic<int32> NumUnanswered = 0;
	TAtomic<bool> bIsStopping = false;
	TUniquePtr<FRunnableThread> Thread;
};
