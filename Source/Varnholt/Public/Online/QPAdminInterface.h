#pragma once

#include "GameFramework/Info.h"
#include "Saving/QPSaveManagerInterface.h"
#include "QPAdminInterface.generated.h"

class AQPGameSession;
class AQPPlayerControllerBase;
class AQPPlayerState;
class UQPLocalPlayer;

DECLARE_DYNAMIC_DELEGATE_TwoParams(FOnAdminEnumerateSaveGamesComplete, bool, success, const TArray<FSaveHeader>&, saveGames);
DECLARE_DYNAMIC_DELEGATE_OneParam(FOnAdminDeleteSaveGameComplete, bool, success);
DECLARE_DYNAMIC_DELEGATE_TwoParams(FOnAdminSaveGameComplete, bool, success, FText, errorMessage);

/**
 * What a player with admin rights may ask of the server: its saves, and who plays.
 *
 * The server gives one to each of these players, and nobody else hears of it. What is asked for "locally" happens on this machine, for
 * hosts; everything else at the server, whose door looks at the sender's rights every time (ForAdmins). Answers come once, on the game
 * thread.
 */
UCLASS(Config = Engine)
class VARNHOLT_API AQPAdminInterface : public AInfo
{
	GENERATED_BODY()
public:
	AQPAdminInterface() { bReplicates = true; }
	bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& sourceLocation) const override;

	// Saves.

	UFUNCTION(BlueprintCallable)
	void SaveGame(bool locally, const FString& saveName, const FOnAdminSaveGameComplete& completeDelegate);
	UFUNCTION(BlueprintCallable)
	void EnumerateSaveGames(bool localSaves, const FOnAdminEnumerateSaveGamesComplete& completeDelegate);
	UFUNCTION(BlueprintCallable)
	void DeleteSaveFile(bool localSaves, const FString& saveName, const FOnAdminDeleteSaveGameComplete& completeDelegate);
	UFUNCTION(BlueprintCallable)
	void DeleteSaveFiles(
		bool localSaves, const TArray<FString>& saveNames, const FOnAdminDeleteSaveGameComplete& completeDelegate);
	UFUNCTION(BlueprintCallable)
	void DeleteSaveSession(
		bool localSaves, const FSessionSaveStruct& session, const FOnAdminDeleteSaveGameComplete& completeDelegate);
	UFUNCTION(BlueprintCallable)
	void LoadGame(bool locally, const FSaveHeader& save);
	/** Only if this machine has a save of that name, too. Guests rather give LoadGame what EnumerateSaveGames answers. */
	UFUNCTION(BlueprintCallable)
	void LoadGameByName(const FString& saveGameName);

	// Players.

	UFUNCTION(BlueprintCallable)
	void MakeAdmin(AQPPlayerState* playerState);
	/** Admins cannot be kicked. */
	UFUNCTION(BlueprintCallable, Server, Reliable, WithValidation)
	void KickPlayer(APlayerState* playerState);

	bool IsOwnerAdmin() const;
	AQPPlayerControllerBase* GetOwningPlayer() const;
	UQPLocalPlayer* GetOwningLocalPlayer() const;

private:
	/** Null where it is not the server's. */
	AQPGameSession* GetGameSession() const;
	/** Hosts read who did what. */
	void LogAct(const TCHAR* act, const FString& what) const;

	// The work, on the machine whose saves are meant.

	void Internal_SaveGame(int16 requestId, const FString& saveName);
	void Internal_EnumerateSaveGames(int16 requestId);
	void Internal_DeleteSaveFiles(int16 requestId, const TArray<FString>& saveNames);
	void Internal_LoadGame(const FSaveHeader& save) const;

	UFUNCTION(Server, Reliable, WithValidation)
	void Server_SaveGame(int16 requestId, const FString& saveGame);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_EnumerateSaveGames(int16 requestId);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_DeleteSaveFiles(const TArray<FString>& saveNames, int16 requestId);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_LoadGame(const FSaveHeader& header);
	UFUNCTION(Server, Reliable)
	void Server_MakeAdmin(AQPPlayerState* playerState);

	UFUNCTION(Client, Reliable)
	void Client_OnSaveGameCompleted(bool success, int16 requestId, const FText& errorMessage);
	UFUNCTION(Client, Reliable)
	void Client_OnEnumerateSaveGamesCompleted(bool success, int16 requestId, const TArray<FSaveHeader>& saves);
	UFUNCTION(Client, Reliable)
	void Client_DeleteSaveFilesCompleted(bool success, int16 requestId);

	/** Shared by all of this process, and by all kinds of requests. */
	static int16 RequestIdCounter;
	TMap<int16, FOnAdminEnumerateSaveGamesComplete> PendingEnumerateRequests;
	TMap<int16, FOnAdminDeleteSaveGameComplete> PendingDeleteRequests;
	TMap<int16, FOnAdminSaveGameComplete> PendingSaveRequests;
};
