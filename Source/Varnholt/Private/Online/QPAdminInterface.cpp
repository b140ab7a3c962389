#include "Online/QPAdminInterface.h"

#include "Engine/World.h"
#include "Framework/QPGameSession.h"
#include "Framework/QPLocalPlayer.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerControllerBase.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "VarnholtLog.h"

DEFINE_LOG_CATEGORY_STATIC(LogPlayers, Log, All);

int16 AQPAdminInterface::RequestIdCounter = 0;

bool AQPAdminInterface::IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector&) const
{
	return AQPGameSession::IsPlayerAdmin(Cast<APlayerController>(realViewer)) &&
		   (viewTarget == this || IsOwnedBy(viewTarget) || IsOwnedBy(realViewer));
}

AQPGameSession* AQPAdminInterface::GetGameSession() const
{
	return AQPGameSession::Get(GetWorld());
}

bool AQPAdminInterface::IsOwnerAdmin() const
{
	return AQPGameSession::IsPlayerAdmin(GetOwningPlayer());
}

AQPPlayerControllerBase* AQPAdminInterface::GetOwningPlayer() const
{
	return Cast<AQPPlayerControllerBase>(GetOwner());
}

UQPLocalPlayer* AQPAdminInterface::GetOwningLocalPlayer() const
{
	const APlayerController* const player = Cast<APlayerController>(GetOwner());
	return player ? Cast<UQPLocalPlayer>(player->GetLocalPlayer()) : nullptr;
}

static FString GetNameOf(const APlayerState* player)
{
	return player ? player->GetPlayerName() : FString(TEXT("nullptr"));
}

void AQPAdminInterface::LogAct(const TCHAR* act, const FString& what) const
{
	const auto quote = [](const FString& text) { return text.Replace(TEXT("\""), TEXT("'")); };
	UE_LOG(LogPlayers, Display, TEXT("\"%s\", an admin, %s \"%s\""),
		*quote(GetNameOf(GetOwningPlayer() ? GetOwningPlayer()->PlayerState.Get() : nullptr)), act, *quote(what));
}

void AQPAdminInterface::SaveGame(bool locally, const FString& saveName, const FOnAdminSaveGameComplete& completeDelegate)
{
	const int16 requestId = RequestIdCounter++;
	PendingSaveRequests.Add(requestId, completeDelegate);
	locally ? Internal_SaveGame(requestId, saveName) : Server_SaveGame(requestId, saveName);
}

bool AQPAdminInterface::Server_SaveGame_Validate(int16, const FString&)
{
	return true;
}

QP_SERVER_CALL(AQPAdminInterface, Server_SaveGame).EvenDead().ForAdmins();
void AQPAdminInterface::Server_SaveGame_Implementation(int16 requestId, const FString& saveGame)
{
	LogAct(TEXT("saves"), saveGame);
	Internal_SaveGame(requestId, saveGame);
}

void AQPAdminInterface::Internal_SaveGame(int16 requestId, const FString& saveName)
{
	if (UQPSaveSession* const session = UQPSaveSession::Get(GetWorld()))
	{
		session->SaveGame(
			saveName, FOnSaveGameComplete::CreateWeakLambda(this, [this, requestId](bool success, const FText& error, void*)
						  { Client_OnSaveGameCompleted(success, requestId, error); }));
	}
}

void AQPAdminInterface::Client_OnSaveGameCompleted_Implementation(bool success, int16 requestId, const FText& errorMessage)
{
	FOnAdminSaveGameComplete onComplete;
	PendingSaveRequests.RemoveAndCopyValue(requestId, onComplete);
	onComplete.ExecuteIfBound(success, errorMessage);
}

void AQPAdminInterface::EnumerateSaveGames(bool localSaves, const FOnAdminEnumerateSaveGamesComplete& completeDelegate)
{
	const int16 requestId = RequestIdCounter++;
	PendingEnumerateRequests.Add(requestId, completeDelegate);
	localSaves ? Internal_EnumerateSaveGames(requestId) : Server_EnumerateSaveGames(requestId);
}

bool AQPAdminInterface::Server_EnumerateSaveGames_Validate(int16)
{
	return true;
}

QP_SERVER_CALL(AQPAdminInterface, Server_EnumerateSaveGames).EvenDead().ForAdmins();
void AQPAdminInterface::Server_EnumerateSaveGames_Implementation(int16 requestId)
{
	Internal_EnumerateSaveGames(requestId);
}

void AQPAdminInterface::Internal_EnumerateSaveGames(int16 requestId)
{
	if (UQPSaveSystem* const saveSystem = UQPSaveSystem::Get(GetWorld()))
	{
		saveSystem->NativeEnumerateSaveGamesAsync(
			[weak = TWeakObjectPtr<AQPAdminInterface>(this), requestId](const TArray<FSaveHeader>& saves)
			{
				if (AQPAdminInterface* const admin = weak.Get())
				{
					admin->Client_OnEnumerateSaveGamesCompleted(true, requestId, saves);
				}
			});
	}
}

void AQPAdminInterface::Client_OnEnumerateSaveGamesCompleted_Implementation(
	bool success, int16 requestId, const TArray<FSaveHeader>& saves)
{
	FOnAdminEnumerateSaveGamesComplete onComplete;
	PendingEnumerateRequests.RemoveAndCopyValue(requestId, onComplete);
	onComplete.ExecuteIfBound(success, saves);
}

void AQPAdminInterface::DeleteSaveFile(
	bool localSaves, const FString& saveName, const FOnAdminDeleteSaveGameComplete& completeDelegate)
{
	DeleteSaveFiles(localSaves, {saveName}, completeDelegate);
}

void AQPAdminInterface::DeleteSaveSession(
	bool localSaves, const FSessionSaveStruct& session, const FOnAdminDeleteSaveGameComplete& completeDelegate)
{
	TArray<FString> saveNames;
	for (const FSaveHeader& save : session.SaveHeaders)
	{
		saveNames.Add(save.SaveName);
	}
	DeleteSaveFiles(localSaves, saveNames, completeDelegate);
}

void AQPAdminInterface::DeleteSaveFiles(
	bool localSaves, const TArray<FString>& saveNames, const FOnAdminDeleteSaveGameComplete& completeDelegate)
{
	const int16 requestId = RequestIdCounter++;
	PendingDeleteRequests.Add(requestId, completeDelegate);
	localSaves ? Internal_DeleteSaveFiles(requestId, saveNames) : Server_DeleteSaveFiles(saveNames, requestId);
}

bool AQPAdminInterface::Server_DeleteSaveFiles_Validate(const TArray<FString>&, int16)
{
	return true;
}

QP_SERVER_CALL(AQPAdminInterface, Server_DeleteSaveFiles).EvenDead().ForAdmins().MaxEntries(1000);
void AQPAdminInterface::Server_DeleteSaveFiles_Implementation(const TArray<FString>& saveNames, int16 requestId)
{
	LogAct(TEXT("deletes"), FString::Join(saveNames, TEXT(", ")));
	Internal_DeleteSaveFiles(requestId, saveNames);
}

void AQPAdminInterface::Internal_DeleteSaveFiles(int16 requestId, const TArray<FString>& saveNames)
{
	if (UQPSaveSystem* const saveSystem = UQPSaveSystem::Get(GetWorld()))
	{
		saveSystem->DeleteSaveFiles(saveNames,
			UQPSaveSystem::FOnDeleteSaveGamesComplete::CreateWeakLambda(
				this, [this, requestId](bool success, void*) { Client_DeleteSaveFilesCompleted(success, requestId); }),
			nullptr);
	}
}

void AQPAdminInterface::Client_DeleteSaveFilesCompleted_Implementation(bool success, int16 requestId)
{
	FOnAdminDeleteSaveGameComplete onComplete;
	PendingDeleteRequests.RemoveAndCopyValue(requestId, onComplete);
	onComplete.ExecuteIfBound(success);
}

void AQPAdminInterface::LoadGame(bool locally, const FSaveHeader& save)
{
	locally ? Internal_LoadGame(save) : Server_LoadGame(save);
}

void AQPAdminInterface::LoadGameByName(const FString& saveGameName)
{
	const UQPSaveSystem* const saveSystem = UQPSaveSystem::Get(GetWorld());
	FSaveHeader save;
	if (saveGameName.IsEmpty())
	{
		UE_LOG(LogSave, Error, TEXT("Trying to load a save with an empty name"));
	}
	else if (!saveSystem)
	{
		UE_LOG(LogSave, Error, TEXT("Couldn't find a save system"));
	}
	else if (saveSystem->LoadSaveGameHeaderSync(saveGameName, save))
	{
		Server_LoadGame(save);
	}
	else
	{
		UE_LOG(LogSave, Error, TEXT("Couldn't find a save with the Save Name: %s"), *saveGameName);
	}
}

bool AQPAdminInterface::Server_LoadGame_Validate(const FSaveHeader&)
{
	return true;
}

QP_SERVER_CALL(AQPAdminInterface, Server_LoadGame).EvenDead().ForAdmins().MaxText(10000);
void AQPAdminInterface::Server_LoadGame_Implementation(const FSaveHeader& header)
{
	const UQPSaveSystem* const saveSystem = UQPSaveSystem::Get(GetWorld());
	if (!saveSystem)
	{
		return;
	}
	LogAct(TEXT("loads"), header.SaveName);
	// Uses only the name and the folder from the client. All other values are read from the save on the server.
	FSaveHeader save;
	const bool isInCommon = header.SaveLocationInfo != ESaveLocationInfo::SLI_Default;
	const FString problem = saveSystem->ExplainWhyNotToLoad(header.SaveName, FString(), isInCommon);
	if (problem.IsEmpty() && saveSystem->LoadSaveGameHeaderSync(header.SaveName, save, isInCommon))
	{
		GetGameSession()->AnnounceLoad(GetNameOf(GetOwningPlayer()->PlayerState), save);
		Internal_LoadGame(save);
	}
	else
	{
		UE_LOG(LogSave, Warning, TEXT("%s. The current game continues"), *problem);
		AQPChatManager::TellPlayer(GetOwningPlayer(), problem);
	}
}

void AQPAdminInterface::Internal_LoadGame(const FSaveHeader& save) const
{
	UQPSaveSystem* const saveSystem = UQPSaveSystem::Get(GetWorld());
	if (saveSystem && GetOwningPlayer())
	{
		saveSystem->LoadSaveFile(save, FLoadSaveFileParameters(), GetOwningPlayer());
	}
}

void AQPAdminInterface::MakeAdmin(AQPPlayerState* playerState)
{
	Server_MakeAdmin(playerState);
}

QP_SERVER_CALL(AQPAdminInterface, Server_MakeAdmin).EvenDead().ForAdmins().OnAnyPlayer();
void AQPAdminInterface::Server_MakeAdmin_Implementation(AQPPlayerState* playerState)
{
	if (!playerState)
	{
		return;
	}
	if (IsValid(playerState) && !playerState->IsServerAdmin())
	{
		LogAct(TEXT("makes an admin of"), GetNameOf(playerState));
		GetGameSession()->AddAdmin(playerState->GetPlayerController());
		return;
	}
	UE_LOG(LogGame, Warning,
		TEXT("%s, who is a server admin tried to promote player %s to admin, while they already possess this privilege."),
		*GetNameOf(GetOwningPlayer()->PlayerState), *GetNameOf(playerState));
}

bool AQPAdminInterface::KickPlayer_Validate(APlayerState*)
{
	return true;
}

// KickPlayer_Implementation checks the admin rights itself, so that the log can name the player whom the sender tried to kick.
QP_SERVER_CALL(AQPAdminInterface, KickPlayer).EvenDead().OnAnyPlayer();
void AQPAdminInterface::KickPlayer_Implementation(APlayerState* playerState)
{
	const AQPPlayerControllerBase* const sender = GetOwningPlayer();
	const FString senderName = GetNameOf(sender ? sender->PlayerState.Get() : nullptr);
	if (!IsOwnerAdmin())
	{
		UE_LOG(LogGame, Warning, TEXT("%s that's not admin, tried to kick player %s"), *senderName, *GetNameOf(playerState));
		return;
	}
	const AQPPlayerState* const target = Cast<AQPPlayerState>(playerState);
	if (!target)
	{
		return;
	}
	if (!IsValid(target) || target->IsServerAdmin())
	{
		UE_LOG(LogGame, Warning, TEXT("%s, who is a server admin tried to kick player %s, who is also an admin."), *senderName,
			*GetNameOf(target));
		return;
	}
	if (APlayerController* const player = target->GetPlayerController())
	{
		LogAct(TEXT("kicks"), GetNameOf(target));
		GetGameSession()->KickPlayer(player, FText::FromStringTable(TEXT("Menus_UI"), TEXT("Players/Messages/YouGotKicked")));
	}
}
