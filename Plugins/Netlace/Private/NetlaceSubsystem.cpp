#include "NetlaceSubsystem.h"

#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "NetlaceState.h"
#include "OnlineAsyncOperation.h"

bool UNetlaceSubsystem::bIsAbsent = false;

void UNetlaceSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	State = NewObject<UNetlaceState>(this);
}

UCommonUserSubsystem* UNetlaceSubsystem::GetUserManager() const
{
	return GetGameInstance()->GetSubsystem<UCommonUserSubsystem>();
}

void UNetlaceSubsystem::KeepAlive(UOnlineAsyncOperation* operation)
{
	Running.Add(operation);
}

void UNetlaceSubsystem::LetGo(UOnlineAsyncOperation* operation)
{
	Running.Remove(operation);
}
