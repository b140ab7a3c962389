#pragma once

#include "Containers/ArrayView.h"
#include "Containers/String.h"

/**
 * Proves to servers which computer and user a client belongs to. The client signs a text that is different for each connection. So a server
 * can recognize the player, but does not learn how to pretend to be this player on other servers.
 */
struct ENGINE_API FLoginKey
{
	/** Returns the public key of this computer and its user, as 64 hexadecimal digits. */
	static FString GetPublicKey();
	/** Signs a text as this computer and its user. */
	static TArray<uint8> Sign(TConstArrayView<uint8> text);
	static bool IsSigned(TConstArrayView<uint8> text, TConstArrayView<uint8> signature, const FString& publicKey);

	// Earlier versions had no keys. They told each server a secret (FPlatformMisc::GetFormerLoginId), which is still in saves.

	/** Returns a text with which the owner of the public key can prove knowledge of the secret. It is useless to others. */
	static FString Vouch(const FString& secret, const FString& publicKey);
	/** Returns true if the text was made from this secret. Always false for public keys, because everybody may know them. */
	static bool IsVouchedFor(const FString& secret, const FString& publicKey, const FString& text);
};
