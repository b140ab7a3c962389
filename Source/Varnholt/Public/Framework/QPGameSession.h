#pragma once

#include "GameFramework/GameSession.h"
#include "Player/QPClientIdentity.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "QPGameSession.generated.h"

class AQPPlayerControllerBase;
struct FSaveHeader;

/**
 * Remembers which remote players were admins of the last world. The next world gives them their rights back when they join. The list is
 * cleared when a main menu opens.
 *
 * Also remembers who has loaded the next world, because all players are told when they arrive.
 */
UCLASS()
class UQPTravellingAdmins : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	TArray<FClientIdentityInfo> Identities;
	/** Save that an admin has loaded last, and the message about it. */
	FString LoadedSave;
	FString LoadMessage;
};

/** Grants and revokes admin rights, and defines what admins may do. The host always has these rights. */
UCLASS(Config = Game)
class VARNHOLT_API AQPGameSession : public AGameSession
{
	GENERATED_BODY()
public:
	/** Returns the session of the world. Null on clients. */
	static AQPGameSession* Get(const UWorld* world);

	/** Use this to check admin rights. Also works on clients, because the player state is replicated. */
	static bool IsPlayerAdmin(const APlayerController* player);

	/**
	 * Runs an admin's console command, and returns its output. Remote admins can only use mAdminCommands, because other commands could
	 * write files.
	 */
	static FString RunAdminCommand(AQPPlayerControllerBase& admin, const FString& line);
	/** True while a command of a remote admin is running. Checked by commands that allow the host more than other admins. */
	static bool IsRunningForAdmin() { return RunningAdmin != nullptr; }
	/** Returns the admin whose command is running, or null for the host. Only valid during the command. */
	static AQPPlayerControllerBase* GetRunningAdmin() { return RunningAdmin; }

	void PostLogin(APlayerController* newPlayer) override;
	void NotifyLogout(const APlayerController* controller) override;
	// AQPPlayerControllerBase::OnAdminRightsGranted defines what admins can do
	void AddAdmin(APlayerController* player) override;
	void RemoveAdmin(APlayerController* player) override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	/** Has to be called before an admin loads a save. The players are told in the loaded game, because this world ends at once. */
	void AnnounceLoad(const FString& adminName, const FSaveHeader& save);

private:
	void GiveRightBack(APlayerController* player);
	void TellWhoLoaded(APlayerController* player) const;

	static AQPPlayerControllerBase* RunningAdmin;

	/** True once AnnounceLoad was called. Otherwise, EndPlay removes the old message, so that the next world does not show it. */
	bool mIsLoadAnnounced = false;

	UPROPERTY(GlobalConfig)
	TArray<FString> mAdminCommands;
};

/** Reports the progress of the game to online services. */
UCLASS()
class VARNHOLT_API AQPGameSessionOnline : public AQPGameSession
{
	GENERATED_BODY()
public:
	void HandleMatchHasStarted() override;
};
