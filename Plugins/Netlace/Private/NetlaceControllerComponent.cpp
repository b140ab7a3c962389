#include "NetlaceControllerComponent.h"

#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "LocalUserInfo.h"
#include "Net/Replication.h"

UNetlaceControllerComponent::UNetlaceControllerComponent()
{
	SetIsReplicatedByDefault(true);
}

void UNetlaceControllerComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UNetlaceControllerComponent, SessionId, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(UNetlaceControllerComponent, SessionSettings, COND_OwnerOnly);
}

USessionInformation* UNetlaceControllerComponent::FindSession() const
{
	const UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(GetWorld()->GetGameInstance());
	const ULocalUserInfo* const user = users ? users->GetFirstUserInfo() : nullptr;
	return user ? user->GetGameSession() : nullptr;
}

void UNetlaceControllerComponent::BeginPlay()
{
	Super::BeginPlay();
	const APlayerController* const player = Cast<APlayerController>(GetOwner());
	HostedSession = player && player->HasAuthority() && !player->IsLocalController() ? FindSession() : nullptr;
	if (USessionInformation* const session = HostedSession.Get())
	{
		for (USessionInformation::FOnAttributes* const event :
			{&session->OnAttributesAdded(), &session->OnAttributesUpdated(), &session->OnAttributesRemoved()})
		{
			event->AddWeakLambda(this, [this](const TArray<FGameplayTag>&) { TakeSettings(); });
		}
		SessionId = session->GetSessionId().Guid;
		TakeSettings();
	}
}

void UNetlaceControllerComponent::EndPlay(const EEndPlayReason::Type reason)
{
	if (USessionInformation* const session = HostedSession.Get())
	{
		session->OnAttributesAdded().RemoveAll(this);
		session->OnAttributesUpdated().RemoveAll(this);
		session->OnAttributesRemoved().RemoveAll(this);
	}
	Super::EndPlay(reason);
}

void UNetlaceControllerComponent::TakeSettings()
{
	SessionSettings = HostedSession->GetCustomSettings();
}

void UNetlaceControllerComponent::OnRep_Session()
{
	USessionInformation* const session = SessionId.IsValid() ? FindSession() : nullptr;
	if (!session)
	{
		return;
	}
	session->SetSessionId({SessionId});
	TArray<FGameplayTag> gone;
	for (const FCustomOnlineSessionSetting& known : session->GetCustomSettings())
	{
		if (!SessionSettings.ContainsByPredicate(
				[&known](const FCustomOnlineSessionSetting& setting) { return setting.Key == known.Key; }))
		{
			gone.Add(known.Key);
		}
	}
	session->RemoveCustomSettings(gone);
	session->UpdateCustomSettings(nullptr, SessionSettings);
}
