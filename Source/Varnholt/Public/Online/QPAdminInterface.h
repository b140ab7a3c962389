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
 * Lets a player with admin rights manage the saves and players of the server. Replicated only to this player.
 *
 * Requests with `locally` or `localSaves` run on the admin's own computer. All others run on the server, which checks the sender's rights
 * at each call. Each request calls its delegate once, on the game thread.
 */
UCLASS(Config = Engine)
class VARNHOLT_API AQPAdminInterface : public AInfo
{
	GENERATED_BODY()
public:
	AQPAdminInterface() { bReplicates = true; }
	bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& sourceLocation) const override;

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
	/** Works only on the computer that hosts the game. Clients use LoadGame with a header from EnumerateSaveGames. */
	UFUNCTION(BlueprintCallable)
	void LoadGameByName(const FString& saveGameName);

	UFUNCTION(BlueprintCallable)
	void MakeAdmin(AQPPlayerState* playerState);
	/** Removes a player from the game. Has no effect on players with admin rights. */
	UFUNCTION(BlueprintCallable, Server, Reliable, WithValidation)
	void KickPlayer(APlayerState* playerState);

	bool IsOwnerAdmin() const;
	AQPPlayerControllerBase* GetOwningPlayer() const;
	UQPLocalPlayer* GetOwningLocalPlayer() const;

private:
	/** Null on clients. */
	AQPGameSession* GetGameSession() const;
	/** Logs what the admin has done, so that hosts can check it later. */
	void LogAct(const TCHAR* act, const FString& what) const;

	// Requests, executed on the computer that has the saves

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

	/** ID of the next request. All admin interfaces of this process use the same counter. */
	static int16 RequestIdCounter;
	TMap<int16, FOnAdminEnumerateSaveGamesComplete> PendingEnumerateRequests;
	TMap<int16, FOnAdminDeleteSaveGameComplete> PendingDeleteRequests;
	TMap<int16, FOnAdminSaveGameComplete> PendingSaveRequests;
};
