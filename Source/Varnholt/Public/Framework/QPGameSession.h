#pragma once

#include "GameFramework/GameSession.h"
#include "QPGameSession.generated.h"

class AQPPlayerControllerBase;

/** Knows who may administer the server, and what that allows. The host always may. */
UCLASS(Config = Game)
class VARNHOLT_API AQPGameSession : public AGameSession
{
	GENERATED_BODY()
public:
	bool IsPlayerAdmin(const APlayerController* player) const { return mLoggedInAdmins.Contains(player); }

	/**
	 * Runs what an admin types at the server's console from elsewhere, and answers what that says. Only the lines that the configuration
	 * names are for admins: others write files, play with the host's hands or take the right from somebody. The host may everything.
	 */
	FString RunAdminCommand(AQPPlayerControllerBase& admin, const FString& line) const;
	/** True while such a line runs. Commands that can do more than an admin may ask for it. */
	static bool IsRunningForAdmin() { return IsForAdmin; }

	void PostLogin(APlayerController* newPlayer) override;
	void NotifyLogout(const APlayerController* controller) override;
	void AddAdmin(APlayerController* player) override;
	void RemoveAdmin(APlayerController* player) override;

private:
	static bool IsForAdmin;

	UPROPERTY(GlobalConfig)
	TArray<FString> mAdminCommands;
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
