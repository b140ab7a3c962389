#pragma once

#include "Framework/QPDedicatedServerInterface.h"
#include "ServerAdmins.h"
#include "ServerTokens.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "SampleServer.generated.h"

/**
 * What a dedicated server of the sample game has of its own: administrators, invitations, and answers for tools (USampleServerTools).
 *
 * Whoever types at its console names the first administrator: `AddAdmin Ann`. Whoever has no token plays as everybody does. Nothing
 * hands out tokens yet.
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

	FServerTokens& GetTokens() { return Tokens; }
	FServerAdmins& GetAdmins() { return Admins; }
	/** For good, also whoever is not there. False when there was none of that name. */
	bool ForgetAdmin(const FString& playerName);

private:
	FServerTokens Tokens;
	FServerAdmins Admins;
};
