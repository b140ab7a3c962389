#include "SessionHostingSequence.h"

#include "CommonSessionSubsystem.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "GameFramework/HUD.h"
#include "GameFramework/PlayerController.h"
#include "LocalUserInfo.h"
#include "SessionCreationInteractionHandler.h"
#include "SessionDefinition.h"
#include "TravelOptions.h"

void USessionHostingSequence::SetUp(const FCommonSessionCreationSettings& settings)
{
	Settings = settings;
	SessionDefinition = settings.SessionDefinition;
	SessionInformation = NewObject<USessionInformation>(this);
	SessionInformation->UpdateCustomSettings(nullptr, settings.CustomSettings);
	SessionInformation->ApplyProfile(settings.ProfileName);
}

void USessionHostingSequence::Prepare()
{
	bIsOnline = CanBeOnline();
	ISessionCreationInteractionHandler* const handler = bIsOnline ? nullptr : FindHandler();
	if (!handler)
	{
		TravelSoon();
		return;
	}
	bIsAsking = true;
	handler->ShowSessionCreationFailurePopup(
		TDelegate<void(EOfflineSessionPromptResult)>::CreateUObject(this, &ThisClass::OnAnswer));
}

void USessionHostingSequence::OnAnswer(EOfflineSessionPromptResult answer)
{
	if (!bIsAsking)
	{
		return;
	}
	bIsAsking = false;
	if (answer == EOfflineSessionPromptResult::CreateOfflineSession)
	{
		TravelSoon();
	}
	else
	{
		Finish(false);
	}
}

bool USessionHostingSequence::CanBeOnline() const
{
	const ULocalUserInfo* const user = Settings.UserInfo;
	const UOnlineBackend* const backend = user ? user->GetPlatformBackend() : nullptr;
	return !backend || user->GetLoginStatusForBackend(backend) == UE::Online::ELoginStatus::LoggedIn;
}

ISessionCreationInteractionHandler* USessionHostingSequence::FindHandler() const
{
	const APlayerController* const player = GetGameInstance()->GetFirstLocalPlayerController();
	return player ? Cast<ISessionCreationInteractionHandler>(player->GetHUD()) : nullptr;
}

void USessionHostingSequence::OnEnded(bool success)
{
	ISessionCreationInteractionHandler* const handler = bIsAsking ? FindHandler() : nullptr;
	if (handler)
	{
		bIsAsking = false;
		handler->HideSessionCreationFailurePopup();
	}
	Super::OnEnded(success);
}

FString USessionHostingSequence::MakeTravelURL(const TMap<FString, FString>& loginOptions) const
{
	TMap<FString, FString> options = Settings.Options;
	options.Append(loginOptions);
	options.Add(SessionDefinitionOption, GetNameSafe(SessionDefinition));
	if (IsOpen())
	{
		options.Add(TEXT("listen"), FString());
	}
	return Settings.MapAssetPath.GetPackageName().ToString() + MakeTravelOptions(options);
}

bool USessionHostingSequence::IsOpen() const
{
	return bIsOnline && (!SessionDefinition || SessionDefinition->bJoinable);
}

bool USessionHostingSequence::BringsGuests() const
{
	const UWorld* const world = GetGameInstance()->GetWorld();
	return IsOpen() && world && (world->GetNetMode() == NM_ListenServer || world->GetNetMode() == NM_DedicatedServer);
}

bool USessionHostingSequence::IsDestination(const UWorld* world) const
{
	return world->URL.HasOption(SessionDefinitionOption);
}

void USessionHostingSequence::OnArrived(UWorld* world)
{
	if (world->GetNetMode() == NM_ListenServer || world->GetNetMode() == NM_DedicatedServer)
	{
		SessionInformation->SetHostAddress(FString::Printf(TEXT("127.0.0.1:%d"), world->URL.Port));
		GetGameInstance()->GetSubsystem<UCommonSessionSubsystem>()->SetHostedSession(SessionInformation);
	}
}
