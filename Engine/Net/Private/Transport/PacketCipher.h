#pragma once

#include "Containers/Array.h"
#include "Containers/ArrayView.h"

/**
 * Encrypts the packets of one connection, and detects forged ones. Uses AES-256-GCM, with a separate key for each connection and direction.
 *
 * The session id and the number of a packet are not encrypted. One bit of the session id tells whether the other data in the packet is
 * encrypted.
 */
class ENGINE_API FPacketCipher
{
public:
	static constexpr uint32 EncryptedBit = 1u << 31;
	/** Number of bytes that encryption adds to a packet. */
	static constexpr int32 TagBytes = 16;

	/** @param salt   known to both sides, and never used again with the same key */
	FPacketCipher(TConstArrayView<uint8> key, TConstArrayView<uint8> salt, bool isServer);

	static bool IsEncrypted(TConstArrayView<uint8> packet);
	TArray<uint8> Seal(TConstArrayView<uint8> packet) const;
	/** Decrypts a packet. Returns false if the packet does not come from the other side. */
	bool Open(TConstArrayView<uint8> sealed, TArray<uint8>& outPacket) const;
	/** Returns a text that only the two sides of this connection know. The client signs it to prove who it is. */
	TConstArrayView<uint8> GetChallenge() const { return Challenge.Bytes; }

private:
	struct FKey
	{
		uint8 Bytes[32];
	};
	static FKey Derive(TConstArrayView<uint8> key, TConstArrayView<uint8> salt, uint8 purpose);

	const FKey Sending;
	const FKey Receiving;
	const FKey Challenge;
};
