#pragma once

#include "Framework/QPDedicatedServerInterface.h"
#include "ServerAdmins.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "SampleServer.generated.h"

/** Features of a dedicated server of the sample game. The first administrator is named on the server's console: `AddAdmin Ann`. */
UCLASS()
class SAMPLESCRIPTS_API USampleServer : public UGameInstanceSubsystem, public IQPDedicatedServerInterface
{
	GENERATED_BODY()
public:
	bool ShouldCreateSubsystem(UObject* outer) const override;

	bool HandleStartGameInstance() override { return false; }
	UQPDedicatedServerGameModeComponentInterface* CreateGameModeComponent(AQPGameMode* gameMode) override;
	USessionMigrationSequence* CreateSessionAndTravelToMap(const FCommonSessionCreationSettings& settings) override;
	/** Refuses every token, because this server has no encryption keys. */
	void GetEncryptionKeyResponse(FEncryptionKeyResponse& out_response, const FString& encryptionToken) override;
	EEncryptionFailureAction GetEncryptionFailureAction(UNetConnection* connection) override;

	FServerAdmins& GetAdmins() { return Admins; }

private:
	FServerAdmins Admins;
};
