#include "SamplePauseWindow.h"

#include "Components/EditableText.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Player/QPPlayerControllerBase.h"
#include "SampleButtons.h"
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

void USamplePauseWindow::Save()
{
	const TScriptInterface<IQPSaveManagerInterface> saves =
		GetOwningPlayer<AQPPlayerControllerBase>()->GetMostRelevantSaveManager();
	const UEditableText* const line = Cast<UEditableText>(GetWidgetFromName(TEXT("Line")));
	if (!saves || !line)
	{
		Tell(INVTEXT("Only the host can save this game."));
		return;
	}
	FOnSaveMgrInterfaceSaveGameComplete whenDone;
	whenDone.BindDynamic(this, &USamplePauseWindow::HearSaved);
	saves->SaveGame(line->GetText().ToString(), whenDone);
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
