#pragma once

#include "Engine/EngineTypes.h"
#include "Engine/GameInstance.h"
#include "UObject/Interface.h"
#include "QPDedicatedServerInterface.generated.h"

class AController;
class AQPGameMode;
class AQPGameSession;
class APlayerController;
class UPlayer;
class UQPDedicatedServerGameModeComponentInterface;
class USessionMigrationSequence;
struct FCommonSessionCreationSettings;
struct FUniqueNetIdRepl;

/** Data that a game mode component passes from its PreLogin() to its PostLogin(). */
class FDedicatedServerGameModeComponentPreLoginDataInterface
{
public:
	virtual ~FDedicatedServerGameModeComponentPreLoginDataInterface() = default;
};

UINTERFACE()
class VARNHOLT_API UQPDedicatedServerInterface : public UInterface
{
	GENERATED_BODY()
};

/** Interface of the separate module that runs dedicated servers. Without this module, only players can host games. */
class VARNHOLT_API IQPDedicatedServerInterface
{
	GENERATED_BODY()
public:
	/** Returns true if this module has started the game itself. Otherwise, the game starts as usual, with its first map. */
	virtual bool HandleStartGameInstance() = 0;
	/** Never returns null. */
	virtual UQPDedicatedServerGameModeComponentInterface* CreateGameModeComponent(AQPGameMode* gameMode) = 0;
	/** Returns the steps that start a new session. The caller has to run these steps. Can return null. */
	virtual USessionMigrationSequence* CreateSessionAndTravelToMap(const FCommonSessionCreationSettings& settings) = 0;
	/** Returns the key for a client that connects with this token. */
	virtual void GetEncryptionKeyResponse(FEncryptionKeyResponse& out_response, const FString& encryptionToken) = 0;
	virtual EEncryptionFailureAction GetEncryptionFailureAction(UNetConnection* connection) = 0;
};

/** Extension of the game mode for dedicated servers. The base class changes nothing. */
UCLASS(Abstract)
class VARNHOLT_API UQPDedicatedServerGameModeComponentInterface : public UObject
{
	GENERATED_BODY()
public:
	AQPGameMode* GetOwnerGameMode() const;
	UWorld* GetWorld() const override;

	virtual void NotifyBeginPlay() {}
	virtual void NotifyEndPlay(EEndPlayReason::Type reason) {}
	virtual void Tick(float deltaSeconds) {}
	virtual void NotifyInitGame(const FString& mapName, const FString& options, FString& errorMessage) {}
	/** Called at the beginning of AQPGameMode::Login. If it returns false, the player is refused with the error message. */
	virtual bool PreLogin(UPlayer* player, const FString& options, const FUniqueNetIdRepl& uniqueId, FString& errorMessage,
		TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& out_data)
	{
		return true;
	}
	/** Called by AQPGameMode::Login. The player has a controller, but no character yet. */
	virtual void PostLogin(
		APlayerController* newPlayer, const TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& data)
	{
	}
	virtual void NotifyPlayerLogout(AController* controller) {}
	virtual bool ShouldSkipOnboarding(bool defaultValue) const { return defaultValue; }
	virtual bool IsPaused(bool defaultValue) const { return defaultValue; }
	/** @param sessionClass   session class of the game mode; null if it does not derive from AQPGameSession */
	virtual TSubclassOf<AQPGameSession> OverrideGameSessionClass(TSubclassOf<AQPGameSession> sessionClass) const
	{
		return sessionClass;
	}
};
