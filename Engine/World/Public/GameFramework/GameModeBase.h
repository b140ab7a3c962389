#pragma once

#include "GameFramework/Info.h"
#include "GameModeBase.generated.h"

class AController;
class AGameSession;
class AGameStateBase;
class AHUD;
class APawn;
class APlayerController;
class APlayerState;
class ASpectatorPawn;
class UPlayer;
struct FUniqueNetIdRepl;

/**
 * The rules of a game: who may join, with which pawn, and where. Exists on the server only.
 *
 * Spawned before all other actors. InitGame runs before any other actor is initialized.
 */
UCLASS(Config = Game, NotPlaceable, Blueprintable, Transient)
class ENGINE_API AGameModeBase : public AInfo
{
	GENERATED_BODY()

public:
	explicit AGameModeBase(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// ---- Start ----

	/** The base function stores the options and spawns the session. If an override sets errorMessage, the map is not started. */
	virtual void InitGame(const FString& mapName, const FString& options, FString& errorMessage);
	/** Called after the game state was spawned. */
	virtual void InitGameState() {}
	virtual void StartPlay();
	virtual TSubclassOf<AGameSession> GetGameSessionClass() const;
	virtual bool HasMatchStarted() const;
	virtual int32 GetNumPlayers();

	// ---- Login ----

	virtual void PreLogin(
		const FString& options, const FString& address, const FUniqueNetIdRepl& uniqueId, FString& errorMessage);
	/** Callback that receives the result of PreLoginAsync. An empty message means that the player may join. */
	DECLARE_DELEGATE_OneParam(FOnPreLoginCompleteDelegate, const FString& /*errorMessage*/);
	/** For games that cannot decide immediately whether a player may join. The base function calls PreLogin and answers immediately. */
	virtual void PreLoginAsync(const FString& options, const FString& address, const FUniqueNetIdRepl& uniqueId,
		const FOnPreLoginCompleteDelegate& onComplete);
	/** Creates controller and player state. Returns null to reject the player. The client receives the error message. */
	virtual APlayerController* Login(UPlayer* newPlayer, ENetRole remoteRole, const FString& portal, const FString& options,
		const FUniqueNetIdRepl& uniqueId, FString& errorMessage);
	virtual void PostLogin(APlayerController* newPlayer);
	virtual void Logout(AController* exiting);
	virtual APlayerController* SpawnPlayerController(ENetRole remoteRole, const FString& options);
	virtual FString InitNewPlayer(APlayerController* newController, const FUniqueNetIdRepl& uniqueId, const FString& options,
		const FString& portal = FString());
	virtual void GenericPlayerInitialization(AController* controller);
	virtual void InitializeHUDForPlayer(APlayerController* newPlayer);
	virtual void ChangeName(AController* controller, const FString& newName, bool nameChange);
	UFUNCTION(BlueprintNativeEvent)
	void HandleStartingNewPlayer(APlayerController* NewPlayer);
	virtual void HandleStartingNewPlayer_Implementation(APlayerController* NewPlayer);
	UFUNCTION(BlueprintNativeEvent)
	bool MustSpectate(APlayerController* NewPlayerController) const;
	virtual bool MustSpectate_Implementation(APlayerController* NewPlayerController) const { return false; }

	// ---- Giving a player a new pawn (restart), in steps that can be overridden one by one ----

	virtual void RestartPlayer(AController* newPlayer);
	virtual void RestartPlayerAtPlayerStart(AController* newPlayer, AActor* startSpot);
	/** Makes the controller take over its new pawn, and sets the control rotation. */
	virtual void FinishRestartPlayer(AController* newPlayer, const FRotator& startRotation);
	virtual void FailedToRestartPlayer(AController* newPlayer);
	virtual bool ShouldSpawnAtStartSpot(AController* player);
	UFUNCTION(BlueprintNativeEvent)
	AActor* FindPlayerStart(AController* Player, const FString& IncomingName = TEXT(""));
	virtual AActor* FindPlayerStart_Implementation(AController* Player, const FString& IncomingName);
	UFUNCTION(BlueprintNativeEvent)
	AActor* ChoosePlayerStart(AController* Player);
	virtual AActor* ChoosePlayerStart_Implementation(AController* Player);
	UFUNCTION(BlueprintNativeEvent)
	bool PlayerCanRestart(APlayerController* Player);
	virtual bool PlayerCanRestart_Implementation(APlayerController* Player);
	UFUNCTION(BlueprintNativeEvent)
	APawn* SpawnDefaultPawnFor(AController* NewPlayer, AActor* StartSpot);
	virtual APawn* SpawnDefaultPawnFor_Implementation(AController* NewPlayer, AActor* StartSpot);
	UFUNCTION(BlueprintNativeEvent)
	APawn* SpawnDefaultPawnAtTransform(AController* NewPlayer, const FTransform& SpawnTransform);
	virtual APawn* SpawnDefaultPawnAtTransform_Implementation(AController* NewPlayer, const FTransform& SpawnTransform);
	UFUNCTION(BlueprintNativeEvent)
	void InitStartSpot(AActor* StartSpot, AController* NewPlayer);
	virtual void InitStartSpot_Implementation(AActor* StartSpot, AController* NewPlayer) {}
	UFUNCTION(BlueprintNativeEvent)
	UClass* GetDefaultPawnClassForController(AController* InController);
	virtual UClass* GetDefaultPawnClassForController_Implementation(AController* InController);

	// ---- During play ----

	virtual bool AllowCheats(APlayerController* controller);
	virtual bool AllowPausing(APlayerController* controller = nullptr);
	using FCanUnpause = TDelegate<bool()>;
	virtual bool SetPause(APlayerController* controller, FCanUnpause canUnpauseDelegate = FCanUnpause());
	virtual bool ClearPause();
	virtual bool IsPaused() const;
	virtual void ReturnToMainMenuHost();
	virtual void ProcessServerTravel(const FString& url, bool absolute = false);

	void PreInitializeComponents() override;
	template <typename T>
	T* GetGameState() const
	{
		return Cast<T>(GameState);
	}

	UPROPERTY()
	FString OptionsString;
	UPROPERTY()
	TSubclassOf<AGameSession> GameSessionClass;
	UPROPERTY()
	TSubclassOf<AGameStateBase> GameStateClass;
	UPROPERTY()
	TSubclassOf<APlayerController> PlayerControllerClass;
	UPROPERTY()
	TSubclassOf<APlayerState> PlayerStateClass;
	UPROPERTY()
	TSubclassOf<AHUD> HUDClass;
	UPROPERTY()
	TSubclassOf<APawn> DefaultPawnClass;
	UPROPERTY()
	TSubclassOf<ASpectatorPawn> SpectatorClass;
	UPROPERTY(Transient)
	TObjectPtr<AGameSession> GameSession;
	UPROPERTY(Transient)
	TObjectPtr<AGameStateBase> GameState;
	UPROPERTY()
	FText DefaultPlayerName;
	UPROPERTY()
	uint8 bStartPlayersAsSpectators : 1 = false;
	UPROPERTY()
	uint8 bPauseable : 1 = true;

protected:
	TArray<FCanUnpause> Pausers;
};
