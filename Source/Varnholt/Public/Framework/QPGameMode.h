#pragma once

#include "GameFramework/GameMode.h"
#include "Misc/DateTime.h"
#include "Player/QPClientIdentity.h"
#include "Saving/QPSaveInterface.h"
#include "Saving/SaveHeader.h"
#include "QPGameMode.generated.h"

class AQPPlayerState;
class APlayerStart;
class FVariant;
class UQPDedicatedServerGameModeComponentInterface;
class UQPErrorMessage;
class UQPRemoteCallObject;
class UQPSaveSession;

/** The save that a world begins with. */
struct FGameModeLoadData
{
	bool IsLoadingSave = false;
	/** Also kept when there is no such save. */
	FString SaveName;
	/** Of the same game, the newest first: for whoever asked for the game, if that save is damaged. */
	TArray<FSaveHeader> OlderSaves;
	/** The save of this name that all accounts share is meant, if there is one. */
	bool IsInCommon = false;
	/** It is one of the project's own. */
	bool IsBundled = false;

	/** Why nobody plays in the world that has begun, for the log. Empty when all is well. */
	FString Failure;
	/** The same, for players. */
	TSubclassOf<UQPErrorMessage> FailureMessage;
};

/**
 * The rules of every world, and of the main menu. Starts the services, lets players in, gives them back what they left, and chooses
 * where they appear.
 */
UCLASS()
class VARNHOLT_API AQPGameMode : public AGameMode, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPGameMode();

	// A world begins (QPGameMode.cpp).

	void InitGame(const FString& mapName, const FString& options, FString& errorMessage) override;
	void InitGameState() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;
	bool IsPaused() const override;
	/** The game has cheats of its own. */
	bool AllowCheats(APlayerController* controller) override { return false; }

	UFUNCTION(BlueprintPure)
	bool IsMainMenuGameMode() const { return mIsMainMenu; }
	const FString& GetSaveSessionName() const { return mSaveSessionName; }
	UFUNCTION(BlueprintCallable)
	void SetSaveSessionName(const FString& name);
	/** Names become parts of file names, together with what autosaves and backups add. */
	static bool IsSoundSessionName(const FString& name);
	/** Of the travel URL, without those that belong to one start only. */
	const FString& GetCurrentOptions() const { return mCurrentOptions; }
	/** Minutes; 0 and below leave it to the world. */
	float GetDayLength() const { return mDayLength; }
	float GetNightLength() const { return mNightLength; }
	bool ShouldSkipOnboarding() const;

	// Options of the travel URL.

	static const FString StartLocationOption;
	static const FString LoadGameOption;
	static const FString LoadFromCommonOption;
	/** Goes on with the newest save of the game of that name, or begins it. For services, which always start with the same line. */
	static const FString ContinueOption;
	static const FString SessionNameOption;
	static const FString SkipOnboarding;
	static const FString AdvancedGameSettingsOption;
	static const FString EnableAdvancedGameSettingsOption;
	static const FString AllowPossessAnyOption;
	/** They say how a world begins, and are wrong or secret the next time. */
	static const TSet<FString> MapOptionsToNeverSave;

	// Saves, and the daily restart of servers (QPGameModeSaving.cpp).

	/** Null in the main menu. */
	UQPSaveSession* GetSaveSession() const { return mSaveSession; }
	FGameModeLoadData GetLoadData() const { return mLoadData; }
	uint8 GenerateNextAutoSaveId();
	/** The name under which the game is saved to be begun anew at once. */
	FString GetRestartSessionSaveName() const;
	/** Saves the world and travels to the save, with everybody. */
	UFUNCTION()
	void RebootSession();
	/** Stays, with everybody, if the world that is wanted cannot begin. */
	void ProcessServerTravel(const FString& url, bool absolute) override;
	/** In the chat of whoever hosts and plays. */
	void TellHost(const FString& problem) const;
	/** Saves the world now, under that name. */
	UFUNCTION(Exec)
	void TriggerWorldSave(const FString& saveName);
	/** The same, into the folder of the project's own saves. */
	UFUNCTION(Exec)
	void TriggerBundledWorldSave(const FString& saveName);

	/** Tells in the log by what others may find the session. */
	UFUNCTION(Exec)
	void PrintSessionId();
	UFUNCTION(Exec)
	void ShowInviteUI();
	/** Lets statistics and achievements believe in so many new foundations. */
	UFUNCTION(Exec)
	void BuildFoundationsBro(int32 count);

	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }
	/** Everything depends on it: never called. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override;

	// Players come and go (QPGameModePlayers.cpp).

	/** False for a class that is registered, abstract or null. Players who are here get their object at once. */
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

	// Where they appear (QPGameModeStarts.cpp).

	AActor* ChoosePlayerStart_Implementation(AController* Player) override;
	void Debug_SetStartingPoint(FName tag) { mDebugStartingPointTagName = tag; }
	/** Somebody's living body, which nobody is in. */
	static bool IsValidPawnToReclaim(const APawn* pawn);
	/** Of those who play here. False, and nothing changes, where players have no such body. */
	static bool GetDefaultPlayerCapsuleSize(UWorld* world, float& out_radius, float& out_halfHeight);

protected:
	UPROPERTY(EditDefaultsOnly)
	bool mIsMainMenu = false;

private:
	void ChooseSave(const FString& options);
	void ChooseNewestSave(const FString& sessionName);
	bool IsOfDedicatedServer() const;
	/** The world that has begun only ends. */
	void Fail(TSubclassOf<UQPErrorMessage> message, const FString& reason);
	/** Keeps the game for this program. Fails when another one plays it: both would write over each other's saves. */
	void HoldGame(const FString& sessionName);
	void CheckSaveFolder();
	/** Name and starting area, where no save brings them. */
	void BeginNewSession(const FString& options);
	/** Names come from travel URLs and from saves of others. */
	void RepairSessionName();
	void LoadChosenSave();
	/** The chosen one, or an older one of its game. */
	void LoadFirstSoundSave();
	/** Players come back to the main menu, a server ends: both are told why. */
	void LeaveFailedGame();
	void RecalculateSessionRestartTime();
	void TickSessionRebootTimer();
	FString BuildRestartSessionURL(const FString& saveName) const;

	void DiscoverDefaultRemoteCallObjects();
	/** Closes that of the same person, if there is one. Answers why they cannot come. */
	FString ReplaceEarlierConnection(const FString& options, const FUniqueNetIdRepl& uniqueId);
	/** Of those who left. Saves would keep for good what nobody can take up. */
	void ForgetNobodysStates();
	FName ChooseArea(const TMap<FName, TArray<APlayerStart*>>& starts) const;
	void BroadcastChatMessage(AQPPlayerState* player, const TCHAR* key) const;

	UPROPERTY()
	TObjectPtr<UQPSaveSession> mSaveSession;
	FGameModeLoadData mLoadData;
	UPROPERTY(SaveGame)
	FString mSaveSessionName;
	/** The first autosave is number 0. */
	UPROPERTY(SaveGame)
	uint8 mLastAutoSaveId = 255;
	/** The area in which players begin. */
	UPROPERTY(SaveGame)
	FName mStartingPointTagName;
	FName mDebugStartingPointTagName;
	UPROPERTY(Transient)
	TArray<TSubclassOf<UQPRemoteCallObject>> mRemoteCallObjectsClassNames;
	/** Null unless a module for dedicated servers is there. */
	UPROPERTY(Transient)
	TObjectPtr<UQPDedicatedServerGameModeComponentInterface> mDedicatedServerInterface;
	/** Whoever says a name gets what was left under it, wherever they come from. */
	bool mAllowPossessAny = false;
	FString mCurrentOptions;
	float mDayLength = -1.f;
	float mNightLength = -1.f;

	// By the clock on the wall.

	FDateTime mSessionStartTime;
	FDateTime mSessionRestartTime;
	/** Counts down through the notifications, the longest ahead first. */
	int32 mNextRestartNotificationIndex = 100;
	bool mIsRebootPending = false;
};
