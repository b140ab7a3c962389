#include "Framework/QPFrontendStateComponent.h"

#include "CommonSessionSubsystem.h"
#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPNetlaceModeModel.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPMainMenuHUD.h"
#include "Interface/QPPopupWidgetContent.h"
#include "Online/QPNetlaceSettings.h"
#include "OnlineAsyncOperation.h"
#include "Settings/QPGameUserSettings.h"

static const FName Initial = TEXT("Initial");
static const FName CrossPlay = TEXT("CrossPlay");
static const FName CrossPlayOff = TEXT("CrossPlayOff");

void UQPFrontendStateComponent::BeginPlay()
{
	Super::BeginPlay();
	UGameInstance* const game = GetWorld()->GetGameInstance();
	UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(game);
	if (!users || !game->GetFirstGamePlayer())
	{
		return;
	}
	const UQPNetlaceSettings* const settings = UQPNetlaceSettings::Get();
	for (UDataTable* const table : {settings->GetOnlineStatDataTable(), settings->GetOnlineAggregatedStatDataTable()})
	{
		if (table)
		{
			users->RegisterStats(table);
		}
	}
	StartAuthentication(Initial);
	const APlayerController* const player = game->GetPrimaryPlayerController(false);
	if (AQPMainMenuHUD* const hud = player ? player->GetHUD<AQPMainMenuHUD>() : nullptr)
	{
		hud->Native_ShowMainMenu();
	}
}

void UQPFrontendStateComponent::EndPlay(const EEndPlayReason::Type reason)
{
	// Ignores the result of a login that ends after the main menu was left.
	mAuthenticationSequence = nullptr;
	OnlineModeSelectionConfirmed(false);
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->OnNetlaceModeChangedDelegate.RemoveDynamic(this, &UQPFrontendStateComponent::OnNetlaceModeChanged);
	}
	Super::EndPlay(reason);
}

void UQPFrontendStateComponent::StartAuthentication(FName name)
{
	UGameInstance* const game = GetWorld()->GetGameInstance();
	UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(game);
	mAuthenticationSequence = users->CreateAuthenticationSequence(game->GetFirstGamePlayer()->GetPlatformUserId(), name);
	check(mAuthenticationSequence);
	mAuthenticationSequence->AddOperationFinishedDelegate(
		UOnlineAsyncOperation::FOnFinished::FDelegate::CreateUObject(this, &UQPFrontendStateComponent::OnAuthenticationFinished));
	users->EnqueueAuthenticationSequence(mAuthenticationSequence);
}

TFuture<ENetlaceMode> UQPFrontendStateComponent::AskForNetlaceMode(TSubclassOf<UQPPopupWidgetContent> question)
{
	APlayerController* const player = GetWorld()->GetGameInstance()->GetPrimaryPlayerController(false);
	UQPPopupWidgetContent* const content = CreateWidget<UQPPopupWidgetContent>(player, question.Get());
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	if (!content || !settings)
	{
		return TFuture<ENetlaceMode>();
	}
	UQPBlueprintFunctionLibrary::ClearPopupQueueOfContentClass(player, question);
	OnlineModeSelectionConfirmed(false);
	mNetlaceModeModel = NewObject<UQPNetlaceModeModel>(this);
	mNetlaceModeModel->SetSelectedMode(settings->GetPreferredNetlaceMode());
	content->mInstigator = mNetlaceModeModel;
	mPendingNetlaceMode.Emplace();
	FPopupClosed onClosed;
	onClosed.BindDynamic(this, &UQPFrontendStateComponent::OnlineModeSelectionConfirmed);
	UQPBlueprintFunctionLibrary::AddPopupWithContent(player, FText(), FText(), onClosed, content, EPopupId::PID_OK, this, true);
	return mPendingNetlaceMode->GetFuture();
}

void UQPFrontendStateComponent::OnlineModeSelectionConfirmed(bool popupConfirmed)
{
	// Resets the pending question first, because the code that receives the answer may ask the next question immediately.
	TOptional<TPromise<ENetlaceMode>> pending = Exchange(mPendingNetlaceMode, {});
	const UQPNetlaceModeModel* const model = Exchange(mNetlaceModeModel, nullptr);
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	if (!pending || !settings)
	{
		return;
	}
	if (popupConfirmed)
	{
		settings->SetPreferredNetlaceMode(model->GetSelectedMode());
	}
	pending->SetValue(settings->GetPreferredNetlaceMode());
}

void UQPFrontendStateComponent::OnNetlaceModeChanged(ENetlaceMode mode)
{
	const bool isCrossPlay = mode == ENetlaceMode::CrossPlay;
	mIsEnablingCrossPlay |= isCrossPlay;
	StartAuthentication(isCrossPlay ? CrossPlay : CrossPlayOff);
}

void UQPFrontendStateComponent::OnAuthenticationFinished(UOnlineAsyncOperation* sequence)
{
	// Ignores an authentication that was replaced by a newer one, because the player has changed the online mode in the meantime.
	if (!sequence || sequence != mAuthenticationSequence)
	{
		return;
	}
	mAuthenticationSequence = nullptr;
	const bool wasEnablingCrossPlay = Exchange(mIsEnablingCrossPlay, false);
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	if (sequence->GetOperationName() == Initial)
	{
		if (settings)
		{
			settings->OnNetlaceModeChangedDelegate.AddUniqueDynamic(this, &UQPFrontendStateComponent::OnNetlaceModeChanged);
		}
		settings && settings->GetPreferredNetlaceMode() == ENetlaceMode::CrossPlay ? StartAuthentication(CrossPlay)
																				   : JoinStartupSession();
	}
	else if (sequence->GetOperationName() == CrossPlay)
	{
		if (!sequence->HasFailed())
		{
			JoinStartupSession();
		}
		else if (settings && wasEnablingCrossPlay)
		{
			settings->SetPreferredNetlaceMode(ENetlaceMode::PlatformOnly);
		}
	}
}

void UQPFrontendStateComponent::JoinStartupSession()
{
	UGameInstance* const game = GetWorld()->GetGameInstance();
	const UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(game);
	if (UCommonSessionSubsystem* const sessions = UGameInstance::GetSubsystem<UCommonSessionSubsystem>(game))
	{
		sessions->JoinStartupSession(users->GetUserInfoForLocalPlayer(game->GetFirstGamePlayer()), TEXT("GameSession"));
	}
}
