#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "OnlineAsyncOperation.generated.h"

/**
 * Something that takes time and then has succeeded or failed: a login, a session that is made.
 *
 * It finishes once, and never inside the call that starts it, so that callers may listen and store it in any order. It keeps itself alive
 * while it runs.
 */
UCLASS()
class NETLACE_API UOnlineAsyncOperation : public UObject
{
	GENERATED_BODY()

public:
	using FOnFinished = TMulticastDelegate<void(UOnlineAsyncOperation*)>;

	FName GetOperationName() const { return OperationName; }
	void SetOperationName(FName name) { OperationName = name; }

	/** Does nothing when it has begun already. */
	void Start();
	bool IsRunning() const { return State == EState::Running; }
	bool IsFinished() const { return State == EState::Finished; }
	/** False while it runs. */
	bool HasFailed() const { return bFailed; }
	FDelegateHandle AddOperationFinishedDelegate(FOnFinished::FDelegate listener) { return OnFinished.Add(MoveTemp(listener)); }

	/** Ends it now, whatever is left to do. Only the first end counts. */
	void Finish(bool success);

protected:
	/** In a frame after `Start`. The base has nothing to do and succeeds. */
	virtual void Run() { Finish(true); }
	/** It was running until now. */
	virtual void OnEnded(bool success) {}

private:
	enum class EState : uint8
	{
		New,
		Running,
		Finished
	};

	FName OperationName;
	FOnFinished OnFinished;
	EState State = EState::New;
	bool bFailed = false;
};
