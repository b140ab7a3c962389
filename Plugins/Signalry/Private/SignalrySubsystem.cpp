#include "SignalrySubsystem.h"

#include "Engine/GameInstance.h"

bool USignalrySubsystem::bIsAbsent = false;

FDelegateHandle USignalrySubsystem::AddOnGameplayEventDelegate(FOnGameplayEvent listener)
{
	Listeners.RemoveAll([](const FListener& known) { return !known.Delegate.IsBound(); });
	const FDelegateHandle handle(FDelegateHandle::GenerateNewHandle);
	Listeners.Add({handle, MoveTemp(listener)});
	return handle;
}

void USignalrySubsystem::RemoveOnGameplayEventDelegate(FDelegateHandle handle)
{
	Listeners.RemoveAll([handle](const FListener& listener) { return listener.Handle == handle; });
}

void USignalrySubsystem::Tell(
	const UGameInstance* game, const FGameplayTag& tag, const TArray<APlayerController*>& instigators, FVariant payload)
{
	USignalrySubsystem* const events = UGameInstance::GetSubsystem<USignalrySubsystem>(game);
	if (events && tag.IsValid())
	{
		events->DispatchGameplayEvent(tag, instigators, MoveTemp(payload));
	}
}

void USignalrySubsystem::DispatchGameplayEvent(FGameplayTag tag, const TArray<APlayerController*>& instigators, FVariant payload)
{
	constexpr int32 numKept = 1024;
	if (Records.Num() == numKept)
	{
		Records.RemoveAt(0, numKept / 4);
	}
	Records.Add({tag, instigators.Num(), payload});

	const FGameplayEvent event{tag, instigators, MoveTemp(payload)};
	for (const FListener& listener : TArray<FListener>(Listeners))
	{
		// A previous listener may have removed this one.
		if (Listeners.ContainsByPredicate([&listener](const FListener& known) { return known.Handle == listener.Handle; }))
		{
			listener.Delegate.ExecuteIfBound(event);
		}
	}
}
