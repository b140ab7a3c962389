#pragma once

#include "Containers/Map.h"
#include "Misc/DateTime.h"
#include "Online/Server/QPServerTokens.h"
#include "Online/Server/QPTLSTypes.h"

/**
 * A dedicated server's key, and what it hands out with it: tokens for tools, invitations for players. Those of another server, and
 * those that somebody has changed, are not genuine.
 */
class SAMPLESCRIPTS_API FServerTokens
{
public:
	/** ServerKey.bin beside the saves. Where there is none, the server takes a new key. */
	void LoadKey();

	/** For a tool, which keeps it: it is good as long as the server has its key. */
	FString IssueToken(EPrivilegeLevel level) const;
	/** None without the right; the reason is for the log. */
	EPrivilegeLevel CheckToken(const FString& token, FString& out_errorMessage) const;

	/** For whoever shall join, with that right. */
	FQPServerJoinDataResponse Invite(EPrivilegeLevel level);
	EPrivilegeLevel CheckInvitation(const FString& token, FString& out_errorMessage) const;
	/** Invitations from before this call make nobody an administrator. */
	void RevokeInvitations();
	/** For the connection of somebody invited, once. False when nobody was invited with this token. */
	bool TakeConnectionKey(const FString& encryptionToken, TArray<uint8>& out_key);

private:
	void SaveKey() const;
	/** By this server, or by another one of this account, which has the same key and the same administrators. */
	FDateTime FindLastRevocation() const;
	/** Now. Invitations count whole seconds, and one from the second of the last revocation would be void. */
	FDateTime GetDateAfterRevocation() const;
	/** @param use   what the token is for: none is good for anything else */
	FString Sign(const TCHAR* use, const FString& payload) const;
	bool IsGenuine(const TCHAR* use, const FString& token) const;

	FOSSLKey Key;
	/** Kept with the key. */
	FDateTime LastRevocation = FDateTime(0);
	/** By their tokens. */
	TMap<FString, TArray<uint8>> ConnectionKeys;
};
