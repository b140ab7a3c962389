#include "SamplePauseWindow.h"

#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "Interface/QPGameUI.h"
#include "Online/QPAdminInterface.h"
#include "Online/QPNetworkLibrary.h"
#include "Player/QPPlayerController.h"
#include "SampleContent.h"
#include "SampleOptionsMenu.h"
#include "SamplePlayerDisplay.h"
#include "SampleTextLine.h"
#include "SampleWidgets.h"
#include "Saving/QPSaveManagerInterface.h"
#include "Saving/QPSaveSession.h"
#include "SessionChoice.h"

void USamplePauseWindow::NativeConstruct()
{
	Super::NativeConstruct();
	BindSampleButtons(*this);
	OfferSessions(*this);
}

FReply USamplePauseWindow::NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	USampleTextLine* const line = Cast<USampleTextLine>(GetWidgetFromName(TEXT("Line")));
	return line && line->OpenKeyboard(event) ? FReply::Handled() : Super::NativeOnKeyDown(geometry, event);
}

void USamplePauseWindow::Feedback()
{
	const FString words = ReadLine(*this);
	if (words.IsEmpty())
	{
		ShowMessage(*this, INVTEXT("Write your feedback into the line first."));
		return;
	}
	FUserFeedbackFrontEndData feedback;
	feedback.typeOfFeedback = TEXT("Feedback");
	feedback.body = words;
	ShowMessage(*this, UQPNetworkLibrary::SubmitFeedback(feedback, GetOwningPlayer())
						   ? INVTEXT("Your feedback is being sent.")
						   : INVTEXT("This game cannot send feedback, because no address is configured."));
}

void USamplePauseWindow::Save()
{
	const AQPPlayerControllerBase* const player = GetOwningPlayer<AQPPlayerControllerBase>();
	const AQPGameState* const game = AQPGameState::Find(GetWorld());
	if (!player || !game)
	{
		return;
	}
	const TScriptInterface<IQPSaveManagerInterface> saves = player->GetMostRelevantSaveManager();
	const FString wanted = ReadLine(*this);
	// Without a name from the player, uses the game's name, as autosaves do.
	const FString name = wanted.IsEmpty() ? game->GetSessionName() : wanted;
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
		ShowMessage(*this, INVTEXT("Only the host and admins can save this game."));
	}
}

void USamplePauseWindow::Administer()
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	if (UQPGameUI* const screen = player ? player->GetGameUI() : nullptr)
	{
		screen->PushWidget(
			CreateWidget<UQPInteractWidget>(GetOwningPlayer(), LoadSample<UQPInteractWidget>(TEXT("Interface/Window_Admin"))));
	}
}

void USamplePauseWindow::HearSaved(bool success, FText errorMessage)
{
	ShowMessage(*this, success ? INVTEXT("The game is saved.") : errorMessage);
}

void USamplePauseWindow::Options()
{
	USampleOptionsMenu::Open(GetOwningPlayer());
}

void USamplePauseWindow::Respawn()
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	if (player && player->NeedRespawn())
	{
		// A dead player needs no warning.
		HearRespawn(true);
		return;
	}
	FPopupClosed whenAnswered;
	whenAnswered.BindDynamic(this, &USamplePauseWindow::HearRespawn);
	UQPBlueprintFunctionLibrary::AddPopupWithCloseDelegate(GetOwningPlayer(), INVTEXT("Respawn"),
		USamplePlayerDisplay::KeepsPockets()
			? INVTEXT("Your character dies, and you continue at the starting point.")
			: INVTEXT("Your character dies, and you continue at the starting point. Your items stay here."),
		whenAnswered, EPopupId::PID_OK_CANCEL, nullptr, this, true);
}

void USamplePauseWindow::HearRespawn(bool isConfirmed)
{
	AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	if (isConfirmed && player)
	{
		CloseWindow(*this);
		player->NeedRespawn() ? player->StartRespawn() : player->Suicide();
	}
}

void USamplePauseWindow::Close()
{
	CloseWindow(*this);
}

void USamplePauseWindow::Leave()
{
	UQPSaveSession* const session = UQPSaveSession::Get(this);
	const FString refusal = session ? session->SaveBeforeCommand(TEXT("Press Leave")) : FString();
	if (refusal.IsEmpty())
	{
		UQPBlueprintFunctionLibrary::TravelToMainMenu(GetOwningPlayer());
	}
	else
	{
		ShowMessage(*this, FText::FromString(refusal));
	}
}
