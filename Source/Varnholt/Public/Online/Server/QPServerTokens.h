#pragma once

#include "Containers/String.h"
#include "Misc/DateTime.h"
#include "Online/QPPrivilegeLevel.h"
#include "UObject/Class.h"
#include "QPServerTokens.generated.h"

// Tokens with which a caller proves their rights to a server. As text, a token is its content, a dot, and a fingerprint. Only the server
// that created the token can check the fingerprint.

/** Token for callers of the server's interface. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FServerAuthenticationToken
{
	GENERATED_BODY()

	FString ToString() const;
	/** Returns false and the reason if the text is not a token. An unknown privilege level is read as NotAuthenticated. */
	bool FromString(const FString& text, FString& out_errorMessage);

	UPROPERTY(BlueprintReadWrite, SaveGame)
	EPrivilegeLevel PrivilegeLevel = EPrivilegeLevel::NotAuthenticated;
	UPROPERTY(BlueprintReadWrite, SaveGame)
	FString Fingerprint;
};

/** Token with which players join a server. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FServerEntryToken
{
	GENERATED_BODY()

	FString ToString() const;
	bool FromString(const FString& text, FString& out_errorMessage);

	UPROPERTY(BlueprintReadWrite)
	EPrivilegeLevel PrivilegeLevel = EPrivilegeLevel::NotAuthenticated;
	UPROPERTY(BlueprintReadWrite)
	FDateTime IssueDate = FDateTime(0);
	UPROPERTY(BlueprintReadWrite)
	FString Fingerprint;
};

/** Response to a player who wants to join. Contains secrets for this player only. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPServerJoinDataResponse
{
	GENERATED_BODY()

	/** Text in the join URL that identifies the encryption key. Does not contain the key itself. */
	UPROPERTY()
	FString EncryptionToken;
	UPROPERTY()
	FString EncryptionKey;
	UPROPERTY()
	FServerEntryToken ServerEntryToken;
};
