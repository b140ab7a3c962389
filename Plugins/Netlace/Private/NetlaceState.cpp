#include "NetlaceState.h"

#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "GameplayTagContainerViewModel.h"
#include "OnlineBackend.h"
#include "SessionDefinition.h"
#include "SessionMigrationSequence.h"

UNetlaceState::UNetlaceState()
{
	TagContainer = CreateDefaultSubobject<UGameplayTagContainerViewModel>(TEXT("TagContainer"));
	PlatformBackend = CreateDefaultSubobject<UOnlineBackend>(TEXT("Null"));
}

ULocalUserInfo* UNetlaceState::GetFirstUserInfo() const
{
	const UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(GetTypedOuter<UGameInstance>());
	return users ? users->GetFirstUserInfo() : nullptr;
}

USessionDefinition* UNetlaceState::GetSessionDefinitionByName(FName name) const
{
	for (const TSoftObjectPtr<USessionDefinition>& definition : SessionDefinitions)
	{
		if (FName(*definition.GetAssetName()) == name)
		{
			return definition.LoadSynchronous();
		}
	}
	return nullptr;
}

void UNetlaceState::AddSessionDefinition(USessionDefinition* definition)
{
	SessionDefinitions.Add(definition);
}

USessionDefinition* UNetlaceState::GetDefaultSessionDefinition() const
{
	return SessionDefinitions.IsEmpty() ? nullptr : SessionDefinitions[0].LoadSynchronous();
}
