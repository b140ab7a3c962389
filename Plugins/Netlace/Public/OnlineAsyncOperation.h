#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "OnlineAsyncOperation.generated.h"

/**
 * An operation that takes time and then succeeds or fails, for example a login or the creation of a session.
 *
 * The operation finishes once, and never inside the call that starts it. So callers can add listeners and store the operation in any order.
 * The operation stays alive while it runs.
 */
UCLASS()
class NETLACE_API UOnlineAsyncOperation : public UObject
{
	GENERATED_BODY()

public:
	using FOnFinished = TMulticastDelegate<void(UOnlineAsyncOperation*)>;

	FName GetOperationName() const { return OperationName; }
	void SetOperationName(FName name) { OperationName = name; }

	/** Does nothing if the operation was started before. */
	void Start();
	bool IsRunning() const { return State == EState::Running; }
	bool IsFinished() const { return State == EState::Finished; }
	/** Returns false while the operation is running. */
	bool HasFailed() const { return bFailed; }
	FDelegateHandle AddOperationFinishedDelegate(FOnFinished::FDelegate listener) { return OnFinished.Add(MoveTemp(listener)); }

	/** Ends the operation now, even if something is left to do. Only the first call has an effect. */
	void Finish(bool success);

protected:
	/** Called some time after `Start` has returned. The base class succeeds immediately. */
	virtual void Run() { Finish(true); }
	/** Called when the operation ends, before the listeners. */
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
