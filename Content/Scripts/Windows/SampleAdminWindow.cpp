#include "SampleAdminWindow.h"

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "GameFramework/GameStateBase.h"
#include "Online/QPAdminInterface.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "PressLine.h"
#include "SampleSaveRow.h"
#include "Saving/QPSaveSystem.h"
#include "TimerManager.h"

AQPAdminInterface* USampleAdminWindow::GetAdmin() const
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	return player ? player->GetAdminInterface() : nullptr;
}

void USampleAdminWindow::NativeConstruct()
{
	Super::NativeConstruct();
	AskForSaves();
	// Asks again regularly, because autosaves and other administrators change the list.
	constexpr float UntilItAsksAgain = 3.f;
	GetWorld()->GetTimerManager().SetTimer(Asking, this, &USampleAdminWindow::AskForSaves, UntilItAsksAgain, true);
}

void USampleAdminWindow::NativeDestruct()
{
	if (const UWorld* const world = GetWorld())
	{
		world->GetTimerManager().ClearTimer(Asking);
	}
	Super::NativeDestruct();
}

void USampleAdminWindow::AskForSaves()
{
	if (AQPAdminInterface* const admin = GetAdmin())
	{
		FOnAdminEnumerateSaveGamesComplete whenListed;
		whenListed.BindDynamic(this, &USampleAdminWindow::HearSaves);
		admin->EnumerateSaveGames(false, whenListed);
	}
}

void USampleAdminWindow::HearSaves(bool, const TArray<FSaveHeader>& saveGames)
{
	Saves = saveGames;
	UQPSaveSystem::SortSaves(Saves, ESaveSortMode::SSM_Time, ESaveSortDirection::SSD_Descending);
}

void USampleAdminWindow::List()
{
	AQPAdminInterface* const admin = GetAdmin();
	if (!admin)
	{
		Add(TEXT("Only admins of this game can use this window"));
		return;
	}
	for (const TObjectPtr<APlayerState>& each : GetWorld()->GetGameState()->PlayerArray)
	{
		AQPPlayerState* const player = Cast<AQPPlayerState>(each.Get());
		if (!player)
		{
			continue;
		}
		const FString name = player->GetPlayerName();
		if (player->IsServerAdmin())
		{
			Add(name + TEXT(" (admin)"));
			continue;
		}
		Add(name, {{TEXT("Kick ") + name, [admin, player] { admin->KickPlayer(player); }},
					  {TEXT("Trust ") + name, [admin, player] { admin->MakeAdmin(player); }}});
	}
	for (const FSaveHeader& save : Saves)
	{
		const FString text = FString::Printf(TEXT("%s, saved on %s UTC, %s"), *save.SaveName,
			*save.SaveDateTime.ToString(TEXT("%Y-%m-%d at %H:%M")), *TellPlayTime(save));
		Add(text, {{TEXT("Load ") + save.SaveName,
					   [admin, save]
					   {
						   admin->LoadGame(false, save);
						   ExpectTravel();
					   }},
					  {TEXT("Delete ") + save.SaveName, [this, admin, save]
						  {
							  FOnAdminDeleteSaveGameComplete whenDeleted;
							  whenDeleted.BindDynamic(this, &USampleAdminWindow::HearDeleted);
							  admin->DeleteSaveFile(false, save.SaveName, whenDeleted);
						  }}});
	}
}

static const FScriptBodyRegistration ListAll(
	TEXT("Admin.List"), MakeScriptBody([](USampleAdminWindow* window) { window->List(); }));
