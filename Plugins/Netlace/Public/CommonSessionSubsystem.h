#pragma once

#include "Async/Future.h"
#include "CommonSessionTypes.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "CommonSessionSubsystem.generated.h"

class UOnlineAsyncOperation;
class USessionMigrationSequence;

/** Makes, finds and joins sessions. */
UCLASS()
class NETLACE_API UCommonSessionSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()

public:
	bool ShouldCreateSubsystem(UObject* outer) const override;
	void Initialize(FSubsystemCollectionBase& collection) override;
	void Deinitialize() override;

	/** Both have to be started. */
	UOnlineAsyncOperation* CreateSessionCreationSequence(const FCommonSessionCreationSettings& settings);
	USessionMigrationSequence* CreateSessionJoiningSequence(const FSessionJoinParams& params);

	/** Invalid for a text that names no session. */
	FOnlineSessionId MakeOnlineSessionId(const FString& text) const;
	FString OnlineSessionIdToString(const FOnlineSessionId& id) const { return id.Guid.ToString(); }
	/** Answers on the game thread; null for a session that nobody knows. */
	TFuture<USessionInformation*> ResolveOnlineSession(ULocalUserInfo* user, const FOnlineSessionId& id);

	/** The session in which the program was asked to start. There is none here: the call is kept. */
	void JoinStartupSession(ULocalUserInfo* user, FName sessionName) { StartupSessions.Add(sessionName); }
	const TArray<FName>& GetStartupSessions() const { return StartupSessions; }

	/** The session that this machine is the host of; null for none. Nobody can join the one before any more. */
	void SetHostedSession(USessionInformation* session);

private:
	void OnMapLoaded(UWorld* world);

	UPROPERTY()
	TObjectPtr<USessionInformation> HostedSession;
	TArray<FName> StartupSessions;
};
