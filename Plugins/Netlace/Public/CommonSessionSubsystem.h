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

	/** The caller has to start the returned sequences. */
	UOnlineAsyncOperation* CreateSessionCreationSequence(const FCommonSessionCreationSettings& settings);
	USessionMigrationSequence* CreateSessionJoiningSequence(const FSessionJoinParams& params);

	/** Returns an invalid ID if the text is not a session ID. */
	FOnlineSessionId MakeOnlineSessionId(const FString& text) const;
	FString OnlineSessionIdToString(const FOnlineSessionId& id) const { return id.Guid.ToString(); }
	/** The result is set on the game thread. Null if the session is unknown. */
	TFuture<USessionInformation*> ResolveOnlineSession(ULocalUserInfo* user, const FOnlineSessionId& id);

	/** Would join the session that the program was started for. This library has no such sessions and only records the call. */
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
