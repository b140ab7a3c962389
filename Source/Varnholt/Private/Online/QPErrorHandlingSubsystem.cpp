#include "Online/QPErrorHandlingSubsystem.h"

#include "CommonSessionTypes.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPPopupWidgetContent.h"
#include "Settings/QPUISettings.h"
#include "SignalrySubsystem.h"
#include "Subsystems/SubsystemCollection.h"
#include "View/MVVMView.h"

void UQPErrorDescriptor::Init(FName errorCode, const FText& errorDescription, const FString& errorDetails)
{
	ErrorCode = errorCode;
	ErrorDescription = errorDescription;
	ErrorDetails = errorDetails;
}

void UQPErrorHandlingSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	if (USignalrySubsystem* const events = collection.InitializeDependency<USignalrySubsystem>())
	{
		events->AddOnGameplayEventDelegate(
			USignalrySubsystem::FOnGameplayEvent::CreateUObject(this, &ThisClass::HandleGameplayEvent));
	}
}

static const FErrorDescriptor* FindDescriptor(const UDataTable* table, const FGameplayTag& tag)
{
	TArray<FErrorDescriptor*> rows;
	if (table)
	{
		table->GetAllRows(TEXT("errors"), rows);
	}
	FErrorDescriptor* const* const row =
		rows.FindByPredicate([&tag](const FErrorDescriptor* candidate) { return candidate->ErrorTags.HasTagExact(tag); });
	return row ? *row : nullptr;
}

void UQPErrorHandlingSubsystem::HandleGameplayEvent(const FGameplayEvent& event)
{
	if (!event.Tag.MatchesTag(FCommonUserTags::OnlineError))
	{
		return;
	}
	const UQPUISettings* const settings = UQPUISettings::Get();
	const FErrorDescriptor* const error = FindDescriptor(settings->mErrorDescriptorTable.LoadSynchronous(), event.Tag);
	if (!error || !error->bShowPopup)
	{
		return;
	}
	const TSubclassOf<UQPPopupWidgetContent> ofError = error->PopupClass.LoadSynchronous();
	const TSubclassOf<UQPPopupWidgetContent> type = ofError ? ofError.Get() : settings->mDefaultErrorPopupClass.LoadSynchronous();
	const UWorld* const world = GetGameInstance()->GetWorld();
	APlayerController* const player = world ? world->GetFirstPlayerController() : nullptr;
	UQPPopupWidgetContent* const content = type && player ? CreateWidget<UQPPopupWidgetContent>(player, type) : nullptr;
	if (!content)
	{
		return;
	}
	if (UMVVMView* const view = content->GetExtension<UMVVMView>())
	{
		UQPErrorDescriptor* const descriptor = NewObject<UQPErrorDescriptor>(content);
		descriptor->Init(error->ErrorCode, error->ErrorDescription, event.Payload.GetValueOr(FString()));
		view->SetViewModel(TEXT("ErrorDescriptor"), descriptor);
	}
	UQPBlueprintFunctionLibrary::AddPopupWithContent(
		player, FText(), FText(), FPopupClosed(), content, EPopupId::PID_OK, nullptr, false);
}
