#pragma once

#include "GameFramework/GameSession.h"
#include "Player/QPClientIdentity.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "QPGameSession.generated.h"

class AQPPlayerControllerBase;

/** Which guests administered the world that ended last: the next one gives them the right back as they arrive. Main menus forget it. */
UCLASS()
class UQPTravellingAdmins : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	TArray<FClientIdentityInfo> Identities;
};

/** Gives and takes the right to administer the server, and knows what it allows. The host always has it. */
UCLASS(Config = Game)
class VARNHOLT_API AQPGameSession : public AGameSession
{
	GENERATED_BODY()
public:
	/** That of the world, on its server. Null elsewhere. */
	static AQPGameSession* Get(const UWorld* world);

	/** Whoever wants to know asks this. Also at clients: the player's state tells it to all machines. */
	static bool IsPlayerAdmin(const APlayerController* player);

	/**
	 * Runs what an admin types at the server's console from elsewhere, and answers what that says. Only the lines that the configuration
	 * names are for admins: others write files, play with the host's hands or take the right from somebody. The host may type anything.
	 */
	static FString RunAdminCommand(AQPPlayerControllerBase& admin, const FString& line);
	/** True while such a line runs. Commands that can do more than an admin may ask for it. */
	static bool IsRunningForAdmin() { return RunningAdmin != nullptr; }
	/** Whose line that is, for commands that have an answer only later. Null for the host. */
	static AQPPlayerControllerBase* GetRunningAdmin() { return RunningAdmin; }

	void PostLogin(APlayerController* newPlayer) override;
	void NotifyLogout(const APlayerController* controller) override;
	// What the right consists of, the player's controller says (AQPPlayerControllerBase::OnAdminRightsGranted).
	void AddAdmin(APlayerController* player) override;
	void RemoveAdmin(APlayerController* player) override;
	void EndPlay(const EEndPlayReason::Type reason) override;

private:
	void GiveRightBack(APlayerController* player);

	static AQPPlayerControllerBase* RunningAdmin;

	UPROPERTY(GlobalConfig)
	TArray<FString> mAdminCommands;
};

/** Tells online services how far the game is. */
UCLASS()
class VARNHOLT_API AQPGameSessionOnline : public AQPGameSession
{
	GENERATED_BODY()
public:
	void HandleMatchHasStarted() override;
};
