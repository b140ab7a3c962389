#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/GameMode.h"
#include "Misc/DateTime.h"
#include "Player/QPClientIdentity.h"
#include "Saving/SaveHeader.h"
#include "QPGameMode.generated.h"

class AQPPlayerState;
class APlayerStart;
class FVariant;
class UQPDedicatedServerGameModeComponentInterface;
class UQPErrorMessage;
class UQPRemoteCallObject;
class UQPSaveSession;

/** The save with which a world begins. */
struct FGameModeLoadData
{
	bool IsLoadingSave = false;
	/** Name of the requested save. Also set if no save with this name exists. */
	FString SaveName;
	/** True to prefer a save in the common folder to one with the same name in the account's folder. */
	bool IsInCommon = false;
	/** True for a save that is delivered with the game. */
	bool IsBundled = false;

	/** Reason why the new world cannot be played, for the log. Empty if there is no problem. */
	FString Failure;
	/** Error message that tells players the reason in Failure. */
	TSubclassOf<UQPErrorMessage> FailureMessage;
};

/**
 * Game mode of all worlds and the main menu. Starts the subsystems, lets players join, and restores the characters of returning players.
 */
UCLASS()
class VARNHOLT_API AQPGameMode : public AGameMode, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPGameMode();

	// Starting a world (QPGameMode.cpp)

	void InitGame(const FString& mapName, const FString& options, FString& errorMessage) override;
	void InitGameState() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;
	bool IsPaused() const override;
	/** Always false, because the game has its own cheats. */
	bool AllowCheats(APlayerController* controller) override { return false; }

	UFUNCTION(BlueprintPure)
	bool IsMainMenuGameMode() const { return mIsMainMenu; }
	const FString& GetSaveSessionName() const { return mSaveSessionName; }
	UFUNCTION(BlueprintCallable)
	void SetSaveSessionName(const FString& name);
	/** Returns true if the name, with the suffixes of autosaves and backups, can be part of file names. */
	static bool IsSoundSessionName(const FString& name);
	/** Options of the travel URL with which this world was opened, except MapOptionsToNeverSave. */
	const FString& GetCurrentOptions() const { return mCurrentOptions; }
	/** Real time from sunrise to sunset, in minutes. If it is 0 or less, AQPTimeOfDaySubsystem uses its own value. */
	float GetDayLength() const { return mDayLength; }
	float GetNightLength() const { return mNightLength; }
	bool ShouldSkipOnboarding() const;

	// Options of the travel URL

	static const FString StartLocationOption;
	static const FString LoadGameOption;
	static const FString LoadFromCommonOption;
	/** Continues the session from its newest save, or starts a new session. Meant for servers with a fixed command line. */
	static const FString ContinueOption;
	static const FString SessionNameOption;
	static const FString SkipOnboarding;
	static const FString AdvancedGameSettingsOption;
	static const FString EnableAdvancedGameSettingsOption;
	static const FString AllowPossessAnyOption;
	/** Options that are not stored in saves, because they are valid only for one start of the world, or contain secrets. */
	static const TSet<FString> MapOptionsToNeverSave;

	// Saves, and the daily restart of servers (QPGameModeSaving.cpp)

	/** Null in the main menu. */
	UQPSaveSession* GetSaveSession() const { return mSaveSession; }
	FGameModeLoadData GetLoadData() const { return mLoadData; }
	/** Returns the number of the preferred next autosave. If that file exists, the save session replaces the oldest autosave. */
	uint8 GenerateNextAutoSaveId();
	/** Name of the save that RebootSession() writes before it restarts the world from this save. */
	FString GetRestartSessionSaveName() const;
	/** Saves the world, and then restarts it from this save. All players travel along. */
	UFUNCTION()
	void RebootSession();
	/** Travels to the requested world. If it cannot begin, for example because of a damaged save, the current world continues. */
	void ProcessServerTravel(const FString& url, bool absolute) override;
	/** Shows the problem in the chat of the host, if the host is a player. */
	void TellHost(const FString& problem) const;
	UFUNCTION(Exec)
	void TriggerWorldSave(const FString& saveName);
	/** Like TriggerWorldSave, but writes to the folder of the saves that are delivered with the game. */
	UFUNCTION(Exec)
	void TriggerBundledWorldSave(const FString& saveName);

	/** Logs the ID by which other players can find the session. */
	UFUNCTION(Exec)
	void PrintSessionId();
	UFUNCTION(Exec)
	void ShowInviteUI();
	/** Reports new foundations to statistics and achievements, without building any. */
	UFUNCTION(Exec)
	void BuildFoundationsBro(int32 count);

	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }
	/** Never called. The save system finds referenced objects by itself. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override;

	// Joining and leaving (QPGameModePlayers.cpp)

	/** Gives every current and later player a remote call object of this class. False if already registered, abstract or null. */
	UFUNCTION(BlueprintCallable)
	bool RegisterRemoteCallObjectClass(TSubclassOf<UQPRemoteCallObject> inClass);

	void PreLogin(
		const FString& options, const FString& address, const FUniqueNetIdRepl& uniqueId, FString& errorMessage) override;
	APlayerController* Login(UPlayer* newPlayer, ENetRole remoteRole, const FString& portal, const FString& options,
		const FUniqueNetIdRepl& uniqueId, FString& errorMessage) override;
	void PostLogin(APlayerController* newPlayer) override;
	void Logout(AController* exiting) override;
	bool FindInactivePlayer(APlayerController* controller) override;
	void RestartPlayer(AController* newPlayer) override;
	APawn* SpawnDefaultPawnAtTransform_Implementation(AController* NewPlayer, const FTransform& SpawnTransform) override;

	// Player starts (QPGameModeStarts.cpp)

	AActor* ChoosePlayerStart_Implementation(AController* Player) override;
	void Debug_SetStartingPoint(FName tag) { mDebugStartingPointTagName = tag; }
	/** Returns true for a living character that nobody controls. */
	static bool IsValidPawnToReclaim(const APawn* pawn);
	/** Capsule size of the default player character. Returns false and changes nothing if the default pawn is not a character. */
	static bool GetDefaultPlayerCapsuleSize(UWorld* world, float& out_radius, float& out_halfHeight);

protected:
	UPROPERTY(EditDefaultsOnly)
	bool mIsMainMenu = false;

private:
	void ChooseSave(const FString& options);
	void ChooseNewestSave(const FString& sessionName);
	bool IsOfDedicatedServer() const;
	/** Marks the world as failed. When it begins play, a dedicated server exits, and other games show the message. */
	void Fail(TSubclassOf<UQPErrorMessage> message, const FString& reason);
	/** Locks the session's saves for this process. Calls Fail if another process plays this session. */
	void HoldGame(const FString& sessionName);
	void CheckSaveFolder();
	/** Sets the session name and the starting area of a world without a save. */
	void BeginNewSession(const FString& options);
	/** Replaces an invalid name. Names can come from travel URLs, and from saves of other players. */
	void RepairSessionName();
	void LoadChosenSave();
	/** Sends players back to the main menu, or stops a dedicated server, and reports the reason. */
	void LeaveFailedGame();
	void RecalculateSessionRestartTime();
	void TickSessionRebootTimer();
	FString BuildRestartSessionURL(const FString& saveName) const;

	void DiscoverDefaultRemoteCallObjects();
	/** Returns an error message if the player cannot use this account. Disconnects the earlier client of the same player, if there is one. */
	FString ClaimAccount(const FString& options, const FUniqueNetIdRepl& uniqueId);
	/** Returns false for a new player if too many others from this network address have joined and left within the last hour. */
	bool MayBeNew(const FString& options, const FString& address, const FUniqueNetIdRepl& uniqueId);
	FName ChooseArea(const TMap<FName, TArray<APlayerStart*>>& starts) const;
	void BroadcastChatMessage(AQPPlayerState* player, const TCHAR* key) const;

	UPROPERTY()
	TObjectPtr<UQPSaveSession> mSaveSession;
	FGameModeLoadData mLoadData;
	UPROPERTY(SaveGame)
	FString mSaveSessionName;
	/** Initially 255, so that the first autosave gets the number 0. */
	UPROPERTY(SaveGame)
	uint8 mLastAutoSaveId = 255;
	/** Tag of the area in which players start. */
	UPROPERTY(SaveGame)
	FName mStartingPointTagName;
	FName mDebugStartingPointTagName;
	UPROPERTY(Transient)
	TArray<TSubclassOf<UQPRemoteCallObject>> mRemoteCallObjectsClassNames;
	/** Null if there is no module for dedicated servers. */
	UPROPERTY(Transient)
	TObjectPtr<UQPDedicatedServerGameModeComponentInterface> mDedicatedServerInterface;
	/** If true, players get back their character and items by name alone, even from another computer. */
	bool mAllowPossessAny = false;
	/** A player of a client who has joined for the first time. Used by MayBeNew. */
	struct FNewcomer
	{
		/** Invalid if the player has left without having changed anything. */
		TWeakObjectPtr<const AQPPlayerState> Player;
		FString Address;
		/** Real time of the world when the player joined, in seconds. */
		double Time;
	};
	TArray<FNewcomer> mNewcomers;
	FString mCurrentOptions;
	float mDayLength = -1.f;
	float mNightLength = -1.f;

	// Start and planned restart of this session, in the local time of the server

	FDateTime mSessionStartTime;
	FDateTime mSessionRestartTime;
	/** Index of the next warning in mServerRestartNotificationTimings, from the last to the first. 100 stands for the last. */
	int32 mNextRestartNotificationIndex = 100;
	bool mIsRebootPending = false;
};
