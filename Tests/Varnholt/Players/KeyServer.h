#pragma once

#include "Net/EncryptionKeyResponse.h"
#include "SampleServer.h"
#include "KeyServer.generated.h"

/** Features of a dedicated server that encrypts connections. All connections use the same token and key. */
UCLASS()
class UKeyServer : public USampleServer
{
	GENERATED_BODY()
public:
	/** True while the server of a test is created. */
	static inline bool IsWanted = false;
	static FEncryptionData GetSecret()
	{
		return {.Key = {7, 1, 8, 2, 8, 1, 8, 2, 8, 4, 5, 9, 0, 4, 5, 2}, .Identifier = TEXT("Rose")};
	}

	bool ShouldCreateSubsystem(UObject*) const override { return IsWanted; }
	void GetEncryptionKeyResponse(FEncryptionKeyResponse& out_response, const FString& token) override
	{
		out_response.Response =
			token == GetSecret().Identifier ? EEncryptionResponse::Success : EEncryptionResponse::InvalidToken;
		out_response.EncryptionData = GetSecret();
	}
};
