#pragma once

#include "Framework/QPDedicatedServerInterface.h"
#include "Framework/QPGameSession.h"
#include "GameFramework/OnlineReplStructs.h"
#include "Online/Server/DedicatedServerUtilities.h"
#include "Online/Server/HTTPSharedDataTypes.h"
#include "Online/Server/QPServerErrorResponse.h"
#include "Online/Server/QPServerTokens.h"
#include "Online/Server/QPTLSTypes.h"
#include "Player/QPClientIdentity.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "SampleServer.generated.h"

class AQPPlayerState;

/**
 * What a dedicated server of the sample game has of its own: administrators, invitations, and an interface for tools.
 *
 * Whoever types at its console names the first administrator: `AddAdmin Ann`. Whoever has no token plays as everybody does. Nothing
 * hands out tokens or listens for tools yet: IssueToken and Ask wait for a door of their own.
 */
UCLASS()
class SAMPLESCRIPTS_API USampleServer : public UGameInstanceSubsystem, public IQPDedicatedServerInterface
{
	GENERATED_BODY()
public:
	bool ShouldCreateSubsystem(UObject* outer) const override;
	void Initialize(FSubsystemCollectionBase& collection) override;

	bool HandleStartGameInstance() override { return false; }
	UQPDedicatedServerGameModeComponentInterface* CreateGameModeComponent(AQPGameMode* gameMode) override;
	USessionMigrationSequence* CreateSessionAndTravelToMap(const FCommonSessionCreationSettings& settings) override;
	void GetEncryptionKeyResponse(FEncryptionKeyResponse& out_response, const FString& encryptionToken) override;
	EEncryptionFailureAction GetEncryptionFailureAction(UNetConnection* connection) override;

	// Administrators are known again, by account and machine, until somebody takes the right away. They stay on the disk.

	/** False when there was none of that name. */
	bool ForgetAdmin(const FString& playerName);
	bool IsAdmin(const FClientIdentityInfo& identity, const FUniqueNetIdRepl& login);
	void RememberAdmin(const AQPPlayerState& player);

	// Tokens. Those of another server, and those that somebody has changed, are not genuine.

	/** For a tool, which keeps it: it is good as long as this server has its key, ServerKey.bin beside the saves. */
	FString IssueToken(EPrivilegeLevel level) const;
	/** None without the right; the reason is for the log. */
	EPrivilegeLevel CheckToken(const FString& token, FString& out_errorMessage) const;
	EPrivilegeLevel CheckInvitation(const FString& token, FString& out_errorMessage) const;

	/** Calls one of the functions below by its name. */
	FQPServerErrorResponse Ask(
		const FString& token, const FString& function, const FQPRequestPayload& request, FString& out_answer);

	/** For whoever shall join, with that right. */
	UFUNCTION()
	void Invite(const FString& request, FString& out_answer, FQPServerErrorResponse& out_response);
	UFUNCTION()
	void QueryServerState(const FString& request, FString& out_answer, FQPServerErrorResponse& out_response);

private:
	struct FAdmin
	{
		FString Name;
		FClientIdentityInfo Identity;
	};

	void LoadKey();
	void SaveKey() const;
	/** By this server, or by another one of this account, which has the same key and the same administrators. */
	FDateTime FindLastRevocation() const;
	/** Now. Invitations count whole seconds, and one from the second of the last revocation would be void. */
	FDateTime GetDateAfterRevocation() const;
	/** Before each look and each change: other servers of this account may have the same. */
	void LoadAdmins();
	void SaveAdmins();
	/** @param use   what the token is for: none is good for anything else */
	FString Sign(const TCHAR* use, const FString& payload) const;
	bool IsGenuine(const TCHAR* use, const FString& token) const;

	FOSSLKey Key;
	TArray<FAdmin> Admins;
	/** Invitations from before then make nobody an administrator. Kept with the key. */
	FDateTime LastRevocation = FDateTime(0);
	/** Keys of connections, by their tokens. */
	TMap<FString, FString> ConnectionKeys;
};

/** Who comes in, and what they may do. */
UCLASS()
class USampleServerRules : public UQPDedicatedServerGameModeComponentInterface
{
	GENERATED_BODY()
public:
	bool PreLogin(UPlayer* player, const FString& options, const FUniqueNetIdRepl& uniqueId, FString& errorMessage,
		TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& out_data) override;
	void PostLogin(
		APlayerController* newPlayer, const TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& data) override;
	TSubclassOf<AQPGameSession> OverrideGameSessionClass(TSubclassOf<AQPGameSession> sessionClass) const override;

private:
	USampleServer& GetServer() const;
};

/** Tells the server who administers it, also when other administrators have decided that. */
UCLASS()
class ASampleServerSession : public AQPGameSessionOnline
{
	GENERATED_BODY()
public:
	void AddAdmin(APlayerController* player) override;
	/** Also whenever they leave, so the server still knows them: USampleServer::ForgetAdmin takes the right for good. */
	void RemoveAdmin(APlayerController* player) override;
};
