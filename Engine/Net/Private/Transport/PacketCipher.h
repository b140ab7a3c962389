#pragma once

#include "Containers/Array.h"
#include "Containers/ArrayView.h"

/**
 * Encrypts the packets of one line and recognises forged ones: AES-256-GCM, with a key of its own for each line and direction.
 *
 * Session and number of a packet stay readable; a bit of the session says that the rest is encrypted.
 */
class FPacketCipher
{
public:
	static constexpr uint32 EncryptedBit = 1u << 31;

	/** @param salt   known to both ends and never used again with the same key */
	FPacketCipher(TConstArrayView<uint8> key, TConstArrayView<uint8> salt, bool isServer);

	static bool IsEncrypted(TConstArrayView<uint8> packet);
	TArray<uint8> Seal(TConstArrayView<uint8> packet) const;
	/** False for a packet that was not sealed by the other end. */
	bool Open(TConstArrayView<uint8> sealed, TArray<uint8>& outPacket) const;

private:
	struct FKey
	{
		uint8 Bytes[32];
	};
	static FKey Derive(TConstArrayView<uint8> key, TConstArrayView<uint8> salt, uint8 direction);

	const FKey Sending;
	const FKey Receiving;
};
