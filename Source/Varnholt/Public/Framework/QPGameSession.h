#pragma once

#include "GameFramework/GameSession.h"
#include "QPGameSession.generated.h"

/** Knows who may administer the server. The host always may. */
UCLASS()
class VARNHOLT_API AQPGameSession : public AGameSession
{
	GENERATED_BODY()
public:
	bool IsPlayerAdmin(const APlayerController* player) const { return mLoggedInAdmins.Contains(player); }

	void PostLogin(APlayerController* newPlayer) override;
	void NotifyLogout(const APlayerController* controller) override;
	void AddAdmin(APlayerController* player) override;
	void RemoveAdmin(APlayerController* player) override;

private:
	UPROPERTY()
	TArray<TObjectPtr<APlayerController>> mLoggedInAdmins;
};

/** Tells online services how far the game is. */
UCLASS()
class VARNHOLT_API AQPGameSessionOnline : public AQPGameSession
{
	GENERATED_BODY()
public:
	void HandleMatchHasStarted() override;
};
