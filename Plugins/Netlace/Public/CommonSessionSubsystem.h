#pragma once

#include "Async/Future.h"
#include "CommonSessionTypes.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "CommonSessionSubsystem.generated.h"

class UOnlineAsyncOperation;
class USessionMigrationSequence;

/** Creates, finds and joins sessions. */
UCLASS()
class NETLACE_API UCommonSessionSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()

public:
	bool ShouldCreateSubsystem(UObject* outer) const override;
	void Initialize(FSubsystemCollectionBase& collection) override;
	void Deinitialize() override;

	/** Creates a sequence that enters a session. The caller has to start the sequence. */
	UOnlineAsyncOperation* CreateSessionCreationSequence(const FCommonSessionCreationSettings& settings);
	USessionMigrationSequence* CreateSessionJoiningSequence(const FSessionJoinParams& params);

	/** Returns an invalid ID if the text is not a session ID. */
	FOnlineSessionId MakeOnlineSessionId(const FString& text) const;
	FString OnlineSessionIdToString(const FOnlineSessionId& id) const { return id.Guid.ToString(); }
	/** Finds a session by its ID. The future receives its value on the game thread. The value is null if the session is unknown. */
	TFuture<USessionInformation*> ResolveOnlineSession(ULocalUserInfo* user, const FOnlineSessionId& id);

	/**
	 * Meant for programs that an online service has started to join a session. This library has no such sessions and only records the call.
	 */
	void JoinStartupSession(ULocalUserInfo* user, FName sessionName) { StartupSessions.Add(sessionName); }
	const TArray<FName>& GetStartupSessions() const { return StartupSessions; }

	/** Sets the session that this computer hosts, or null. Nobody can join the previous one afterwards. */
	void SetHostedSession(USessionInformation* session);

private:
	void OnMapLoaded(UWorld* world);

	UPROPERTY()
	TObjectPtr<USessionInformation> HostedSession;
	TArray<FName> StartupSessions;
};
