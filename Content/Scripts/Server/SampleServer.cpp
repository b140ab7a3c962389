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

void USampleServer::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	Tokens.LoadKey();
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

void USampleServer::GetEncryptionKeyResponse(FEncryptionKeyResponse& out_response, const FString& encryptionToken)
{
	if (!Tokens.TakeConnectionKey(encryptionToken, out_response.EncryptionData.Key))
	{
		out_response.Response = EEncryptionResponse::InvalidToken;
		out_response.ErrorMsg = TEXT("The invitation is invalid or was used already");
		return;
	}
	out_response.Response = EEncryptionResponse::Success;
	out_response.EncryptionData.Identifier = encryptionToken;
}

EEncryptionFailureAction USampleServer::GetEncryptionFailureAction(UNetConnection*)
{
	return EEncryptionFailureAction::RejectConnection;
}

bool USampleServer::ForgetAdmin(const FString& playerName)
{
	const bool wasAdmin = Admins.Forget(playerName);
	// Invitations contain no name, so an unused one could still make this player an administrator.
	Tokens.RevokeInvitations();
	return wasAdmin;
}
