#include "OnlineAsyncOperation.h"

#include "Async/Async.h"
#include "Engine/GameInstance.h"
#include "NetlaceSubsystem.h"
#include "UObject/WeakObjectPtrTemplates.h"

void UOnlineAsyncOperation::Start()
{
	if (State != EState::New)
	{
		return;
	}
	State = EState::Running;
	if (UNetlaceSubsystem* const keeper = UGameInstance::GetSubsystem<UNetlaceSubsystem>(GetTypedOuter<UGameInstance>()))
	{
		keeper->KeepAlive(this);
	}
	AsyncTask(ENamedThreads::GameThread,
		[weak = TWeakObjectPtr<UOnlineAsyncOperation>(this)]
		{
			UOnlineAsyncOperation* const operation = weak.Get();
			if (operation && operation->IsRunning())
			{
				operation->Run();
			}
		});
}

void UOnlineAsyncOperation::Finish(bool success)
{
	if (State == EState::Finished)
	{
		return;
	}
	State = EState::Finished;
	bFailed = !success;
	OnEnded(success);
	OnFinished.Broadcast(this);
	if (UNetlaceSubsystem* const keeper = UGameInstance::GetSubsystem<UNetlaceSubsystem>(GetTypedOuter<UGameInstance>()))
	{
		keeper->LetGo(this);
	}
}
