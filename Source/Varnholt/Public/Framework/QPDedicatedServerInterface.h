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

/** What a component wants to carry from a login's beginning to its end. */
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

/** A service of the game instance that runs dedicated servers. Lives in a module of its own; without it, players host their games. */
class VARNHOLT_API IQPDedicatedServerInterface
{
	GENERATED_BODY()
public:
	/** True when it has started the game by itself, without a first map. */
	virtual bool HandleStartGameInstance() = 0;
	/** Never null. */
	virtual UQPDedicatedServerGameModeComponentInterface* CreateGameModeComponent(AQPGameMode* gameMode) = 0;
	/** How a game begins there. The save system starts the sequence; null for none. */
	virtual USessionMigrationSequence* CreateSessionAndTravelToMap(const FCommonSessionCreationSettings& settings) = 0;
	/** For a client that comes with that token. */
	virtual void GetEncryptionKeyResponse(FEncryptionKeyResponse& out_response, const FString& encryptionToken) = 0;
	virtual EEncryptionFailureAction GetEncryptionFailureAction(UNetConnection* connection) = 0;
};

/** What a dedicated server adds to the rules of its worlds. The base adds nothing. */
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
	/** The first step of AQPGameMode::Login, not of its PreLogin. False refuses the player, with that message. */
	virtual bool PreLogin(UPlayer* player, const FString& options, const FUniqueNetIdRepl& uniqueId, FString& errorMessage,
		TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& out_data)
	{
		return true;
	}
	/** Still within AQPGameMode::Login: the player has not got back yet what they left. */
	virtual void PostLogin(
		APlayerController* newPlayer, const TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& data)
	{
	}
	virtual void NotifyPlayerLogout(AController* controller) {}
	virtual bool ShouldSkipOnboarding(bool defaultValue) const { return defaultValue; }
	virtual bool IsPaused(bool defaultValue) const { return defaultValue; }
	/** @param sessionClass   the game's own; null when that is none of the game's */
	virtual TSubclassOf<AQPGameSession> OverrideGameSessionClass(TSubclassOf<AQPGameSession> sessionClass) const
	{
		return sessionClass;
	}
};
