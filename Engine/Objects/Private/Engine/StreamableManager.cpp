#include "Engine/StreamableManager.h"
#include "Async/Async.h"

void FStreamableHandle::StartStalledHandle()
{
	if (State != EState::Stalled)
	{
		return;
	}
	State = EState::Waiting;
	// The task holds a reference to this request, because the caller may release its handle.
	AsyncTask(ENamedThreads::GameThread, [self = AsShared()] { self->Complete(); });
}

void FStreamableHandle::Complete()
{
	if (State == EState::Waiting)
	{
		for (const FSoftObjectPath& path : Paths)
		{
			Assets.Add(path.TryLoad());
		}
		State = EState::Done;
		// Moves the callback to a local variable, because it may release this handle or bind another callback.
		const FStreamableDelegate callback = MoveTemp(Callback);
		callback.ExecuteIfBound();
	}
}

bool FStreamableHandle::BindCompleteDelegate(FStreamableDelegate callback)
{
	const bool isOpen = State == EState::Stalled || State == EState::Waiting;
	if (isOpen)
	{
		Callback = MoveTemp(callback);
	}
	return isOpen;
}

void FStreamableHandle::CancelHandle()
{
	State = EState::Canceled;
	Callback.Unbind();
	Assets.Empty();
}

void FStreamableHandle::AddReferencedObjects(FReferenceCollector& collector)
{
	collector.AddReferencedObjects(Assets);
}

TSharedPtr<FStreamableHandle> FStreamableManager::RequestAsyncLoad(TArray<FSoftObjectPath> paths, FStreamableDelegate callback,
	int32 priority, bool manageActiveHandle, bool startStalled, FString debugName)
{
	paths.RemoveAll([](const FSoftObjectPath& path) { return path.IsNull(); });
	if (paths.IsEmpty())
	{
		return nullptr;
	}
	const TSharedRef<FStreamableHandle> handle = MakeShared<FStreamableHandle>();
	handle->Paths = MoveTemp(paths);
	handle->Callback = MoveTemp(callback);
	handle->DebugName = MoveTemp(debugName);
	if (!startStalled)
	{
		handle->StartStalledHandle();
	}
	return handle;
}

TSharedPtr<FStreamableHandle> FStreamableManager::RequestAsyncLoad(const FSoftObjectPath& path, FStreamableDelegate callback,
	int32 priority, bool manageActiveHandle, bool startStalled, FString debugName)
{
	return RequestAsyncLoad(
		TArray<FSoftObjectPath>{path}, MoveTemp(callback), priority, manageActiveHandle, startStalled, MoveTemp(debugName));
}
