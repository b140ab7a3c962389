#include "SamplePauseWindow.h"

#include "Components/EditableText.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Interface/QPGameUI.h"
#include "Online/QPAdminInterface.h"
#include "Online/QPNetworkLibrary.h"
#include "Player/QPPlayerController.h"
#include "SampleButtons.h"
#include "SampleContent.h"
#include "SampleOptionsMenu.h"
#include "SampleTextLine.h"
#include "Saving/QPSaveManagerInterface.h"

void USamplePauseWindow::NativeConstruct()
{
	Super::NativeConstruct();
	BindSampleButtons(*this);
}

FReply USamplePauseWindow::NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	USampleTextLine* const line = Cast<USampleTextLine>(GetWidgetFromName(TEXT("Line")));
	return line && line->OpenKeyboard(event) ? FReply::Handled() : Super::NativeOnKeyDown(geometry, event);
}

FString USamplePauseWindow::GetLine() const
{
	const UEditableText* const line = Cast<UEditableText>(GetWidgetFromName(TEXT("Line")));
	return line ? line->GetText().ToString() : FString();
}

void USamplePauseWindow::Feedback()
{
	const FString words = GetLine().TrimStartAndEnd();
	if (words.IsEmpty())
	{
		Tell(INVTEXT("Write into the line first what you want to say."));
		return;
	}
	FUserFeedbackFrontEndData feedback;
	feedback.typeOfFeedback = TEXT("Feedback");
	feedback.body = words;
	Tell(UQPNetworkLibrary::SubmitFeedback(feedback, GetOwningPlayer()) ? INVTEXT("Your feedback is on its way.")
																		: INVTEXT("This game has nowhere to send feedback to."));
}

void USamplePauseWindow::Save()
{
	const AQPPlayerControllerBase* const player = GetOwningPlayer<AQPPlayerControllerBase>();
	const TScriptInterface<IQPSaveManagerInterface> saves = player->GetMostRelevantSaveManager();
	const FString name = GetLine();
	if (saves)
	{
		FOnSaveMgrInterfaceSaveGameComplete whenDone;
		whenDone.BindDynamic(this, &USamplePauseWindow::HearSaved);
		saves->SaveGame(name, whenDone);
	}
	else if (AQPAdminInterface* const admin = player->GetAdminInterface())
	{
		FOnAdminSaveGameComplete whenDone;
		whenDone.BindDynamic(this, &USamplePauseWindow::HearSaved);
		admin->SaveGame(false, name, whenDone);
	}
	else
	{
		Tell(INVTEXT("Only the host and administrators can save this game."));
	}
}

void USamplePauseWindow::Administer()
{
	GetOwningPlayer<AQPPlayerController>()->GetGameUI()->PushWidget(
		CreateWidget<UQPInteractWidget>(GetOwningPlayer(), LoadSample<UQPInteractWidget>(TEXT("Interface/Window_Admin"))));
}

void USamplePauseWindow::HearSaved(bool success, FText errorMessage)
{
	Tell(success ? INVTEXT("The game is saved.") : errorMessage);
}

void USamplePauseWindow::Options()
{
	USampleOptionsMenu::Open(GetOwningPlayer());
}

void USamplePauseWindow::Leave()
{
	UQPBlueprintFunctionLibrary::TravelToMainMenu(GetOwningPlayer());
}

void USamplePauseWindow::Tell(const FText& message)
{
	UQPBlueprintFunctionLibrary::AddPopupWithCloseDelegate(
		GetOwningPlayer(), FText(), message, FPopupClosed(), EPopupId::PID_OK, nullptr, this, true);
}
