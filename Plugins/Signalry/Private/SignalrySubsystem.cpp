#include "SignalrySubsystem.h"

FDelegateHandle USignalrySubsystem::AddOnGameplayEventDelegate(FOnGameplayEvent::FDelegate listener)
{
	return OnGameplayEvent.Add(MoveTemp(listener));
}

void USignalrySubsystem::RemoveOnGameplayEventDelegate(FDelegateHandle handle)
{
	OnGameplayEvent.Remove(handle);
}
