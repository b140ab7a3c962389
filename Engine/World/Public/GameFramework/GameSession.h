#pragma once

#include "GameFramework/Info.h"
#include "GameSession.generated.h"

class APlayerController;
struct FUniqueNetIdRepl;

/** The door of a game: how many players there may be, who is admin, who is thrown out. On the server only. */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API AGameSession : public AInfo
{
	GENERATED_BODY()

public:
	/** Before there is a game state. */
	virtual void InitOptions(const FString& options);
	/** An error text refuses the player. */
	virtual FString ApproveLogin(const FString& options);
	virtual void PostLogin(APlayerController* newPlayer) {}
	virtual void RegisterPlayer(APlayerController* newPlayer, const FUniqueNetIdRepl& uniqueId, bool wasFromInvite);
	virtual void UnregisterPlayer(const APlayerController* exitingPlayer) {}
	virtual void NotifyLogout(const APlayerController* controller) {}
	virtual bool AtCapacity();
	virtual void AddAdmin(APlayerController* player) {}
	virtual void RemoveAdmin(APlayerController* player) {}
	/** False for a player at this machine, who cannot be kicked. */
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
