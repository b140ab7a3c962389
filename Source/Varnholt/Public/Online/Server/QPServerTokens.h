#pragma once

#include "Containers/String.h"
#include "Misc/DateTime.h"
#include "Online/QPPrivilegeLevel.h"
#include "UObject/Class.h"
#include "QPServerTokens.generated.h"

// By tokens somebody shows a server what they may do. As text a token is its content, a dot, and the fingerprint by which the server
// knows its own work: only the server can tell whether that is genuine.

/** For whoever uses the server's interface. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FServerAuthenticationToken
{
	GENERATED_BODY()

	FString ToString() const;
	/** False, with the reason, for a text that is no token. Rights that nobody knows are none. */
	bool FromString(const FString& text, FString& out_errorMessage);

	UPROPERTY(BlueprintReadWrite, SaveGame)
	EPrivilegeLevel PrivilegeLevel = EPrivilegeLevel::NotAuthenticated;
	UPROPERTY(BlueprintReadWrite, SaveGame)
	FString Fingerprint;
};

/** For whoever comes to play. */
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

/** What a server gives to somebody who wants to join: secrets, for that person alone. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPServerJoinDataResponse
{
	GENERATED_BODY()

	/** Stands for the key in the URL. */
	UPROPERTY()
	FString EncryptionToken;
	UPROPERTY()
	FString EncryptionKey;
	UPROPERTY()
	FServerEntryToken ServerEntryToken;
};
