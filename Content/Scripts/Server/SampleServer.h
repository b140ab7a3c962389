#pragma once

#include "Framework/QPDedicatedServerInterface.h"
#include "ServerAdmins.h"
#include "ServerTokens.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "SampleServer.generated.h"

/**
 * Features of a dedicated server of the sample game: administrators, invitations, and requests of external tools (USampleServerTools).
 *
 * The first administrator is named on the server's console: `AddAdmin Ann`. Players without an invitation can join as usual. Nothing hands
 * out tool tokens yet.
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
	/**
	 * Removes the administrator right permanently, also from a player who is not online. Returns false if no administrator has the name.
	 */
	bool ForgetAdmin(const FString& playerName);

private:
	FServerTokens Tokens;
	FServerAdmins Admins;
};
