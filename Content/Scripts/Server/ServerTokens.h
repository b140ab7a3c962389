#pragma once

#include "Containers/Map.h"
#include "Misc/DateTime.h"
#include "Online/Server/QPServerTokens.h"
#include "Online/Server/QPTLSTypes.h"

/**
 * Key of a dedicated server, and the data that the server signs with the key: tokens for external tools, and invitations for players.
 *
 * Tokens that were changed, or signed by another server, are rejected.
 */
class SAMPLESCRIPTS_API FServerTokens
{
public:
	/** Loads ServerKey.bin from the folder of the saves. Creates a new key if the file does not exist. */
	void LoadKey();

	/** Creates a token for an external tool. It is valid as long as the server keeps its key. */
	FString IssueToken(EPrivilegeLevel level) const;
	/** Returns None if the token is not valid. The error message is for the log. */
	EPrivilegeLevel CheckToken(const FString& token, FString& out_errorMessage) const;

	/** Creates an invitation for a player, who gets that privilege level. */
	FQPServerJoinDataResponse Invite(EPrivilegeLevel level);
	EPrivilegeLevel CheckInvitation(const FString& token, FString& out_errorMessage) const;
	/** Turns all existing administrator invitations into ordinary ones. Players can still join with them. */
	void RevokeInvitations();
	/** Returns the key that encrypts an invited player's connection. Each key can be taken once. Returns false for an unknown token. */
	bool TakeConnectionKey(const FString& encryptionToken, TArray<uint8>& out_key);

private:
	void SaveKey() const;
	/** Returns when administrator tokens were last revoked. Another server that uses the same key file may have revoked them. */
	FDateTime FindLastRevocation() const;
	/** Returns the current time, but at least one second after the last revocation. Otherwise, a new invitation could count as revoked. */
	FDateTime GetDateAfterRevocation() const;
	/** @param use   purpose of the token; a token for one purpose is not valid for another */
	FString Sign(const TCHAR* use, const FString& payload) const;
	bool IsGenuine(const TCHAR* use, const FString& token) const;

	FOSSLKey Key;
	/** Administrator tokens that were issued until this time are invalid. Stored in the file of the key. */
	FDateTime LastRevocation = FDateTime(0);
	/** Maps the encryption token of each invited player to the key that encrypts the player's connection. */
	TMap<FString, TArray<uint8>> ConnectionKeys;
};
