#pragma once

#include "GameFramework/Info.h"
#include "GameSession.generated.h"

class APlayerController;
struct FUniqueNetIdRepl;

/** Admission of players: limits their number, manages admins and kicks players. Exists on the server only. */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API AGameSession : public AInfo
{
	GENERATED_BODY()

public:
	/** Called before the game state is spawned. */
	virtual void InitOptions(const FString& options);
	/** Returns an empty text if the player may join, otherwise the error message for the player. */
	virtual FString ApproveLogin(const FString& options);
	virtual void PostLogin(APlayerController* newPlayer) {}
	virtual void RegisterPlayer(APlayerController* newPlayer, const FUniqueNetIdRepl& uniqueId, bool wasFromInvite);
	virtual void UnregisterPlayer(const APlayerController* exitingPlayer) {}
	virtual void NotifyLogout(const APlayerController* controller) {}
	virtual bool AtCapacity();
	virtual void AddAdmin(APlayerController* player) {}
	virtual void RemoveAdmin(APlayerController* player) {}
	/** Returns false for a local player, who cannot be kicked. */
	virtual bool KickPlayer(APlayerController* player, const FText& reason);
	virtual void ReturnToMainMenuHost();

	virtual void HandleMatchIsWaitingToStart() {}
	virtual void HandleMatchHasStarted() {}
	virtual void HandleMatchHasEnded() {}

	UPROPERTY(GlobalConfig)
	int32 MaxPlayers = 16;

private:
	int32 LastPlayerId = 0;
};
