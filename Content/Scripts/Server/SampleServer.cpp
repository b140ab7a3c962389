#include "SampleServer.h"

#include "CommonSessionSubsystem.h"
#include "Framework/QPGameMode.h"
#include "Net/EncryptionKeyResponse.h"
#include "SampleServerRules.h"
#include "SessionMigrationSequence.h"

bool USampleServer::ShouldCreateSubsystem(UObject* outer) const
{
	return CastChecked<UGameInstance>(outer)->IsDedicatedServerInstance();
}

UQPDedicatedServerGameModeComponentInterface* USampleServer::CreateGameModeComponent(AQPGameMode* gameMode)
{
	return NewObject<USampleServerRules>(gameMode);
}

USessionMigrationSequence* USampleServer::CreateSessionAndTravelToMap(const FCommonSessionCreationSettings& settings)
{
	return Cast<USessionMigrationSequence>(
		GetGameInstance()->GetSubsystem<UCommonSessionSubsystem>()->CreateSessionCreationSequence(settings));
}

void USampleServer::GetEncryptionKeyResponse(FEncryptionKeyResponse& out_response, const FString&)
{
	out_response.Response = EEncryptionResponse::InvalidToken;
	out_response.ErrorMsg = TEXT("This server has no encryption keys. Join without EncryptionToken");
}

EEncryptionFailureAction USampleServer::GetEncryptionFailureAction(UNetConnection*)
{
	return EEncryptionFailureAction::RejectConnection;
}
