#include "PacketCipher.h"

#include "HAL/Memory.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

namespace
{
	/** Size of the session id and the packet number. Both are not encrypted, but any change to them is detected. */
	constexpr int32 HeaderBytes = 8;

	/** Uses the packet number as nonce, because each number is used only once. */
	void GetNonce(const uint8* packet, uint8 (&nonce)[12])
	{
		FMemory::Memzero(nonce);
		FMemory::Memcpy(nonce, packet + 4, 4);
	}

	struct FContext
	{
		FContext() : Context(EVP_CIPHER_CTX_new()) {}
		~FContext() { EVP_CIPHER_CTX_free(Context); }
		operator EVP_CIPHER_CTX*() const { return Context; }
		EVP_CIPHER_CTX* const Context;
	};
}

FPacketCipher::FPacketCipher(TConstArrayView<uint8> key, TConstArrayView<uint8> salt, bool isServer)
	: Sending(Derive(key, salt, isServer)), Receiving(Derive(key, salt, !isServer)), Challenge(Derive(key, salt, 2))
{
}

FPacketCipher::FKey FPacketCipher::Derive(TConstArrayView<uint8> key, TConstArrayView<uint8> salt, uint8 purpose)
{
	TArray<uint8> text(salt);
	text.Add(purpose);
	FKey derived;
	uint32 size = sizeof(derived.Bytes);
	HMAC(EVP_sha256(), key.GetData(), key.Num(), text.GetData(), size_t(text.Num()), derived.Bytes, &size);
	return derived;
}

bool FPacketCipher::IsEncrypted(TConstArrayView<uint8> packet)
{
	return packet.Num() > 3 && packet[3] & 0x80;
}

TArray<uint8> FPacketCipher::Seal(TConstArrayView<uint8> packet) const
{
	TArray<uint8> sealed(packet);
	sealed.AddUninitialized(TagBytes);
	sealed[3] |= 0x80;
	uint8 nonce[12];
	GetNonce(sealed.GetData(), nonce);
	const FContext context;
	uint8* const content = sealed.GetData() + HeaderBytes;
	int size = 0;
	const bool isDone = EVP_EncryptInit_ex(context, EVP_aes_256_gcm(), nullptr, Sending.Bytes, nonce) &&
						EVP_EncryptUpdate(context, nullptr, &size, sealed.GetData(), HeaderBytes) &&
						EVP_EncryptUpdate(context, content, &size, content, packet.Num() - HeaderBytes) &&
						EVP_EncryptFinal_ex(context, content + size, &size) &&
						EVP_CIPHER_CTX_ctrl(context, EVP_CTRL_GCM_GET_TAG, TagBytes, sealed.GetData() + packet.Num());
	checkf(isDone, TEXT("A packet could not be encrypted."));
	return sealed;
}

bool FPacketCipher::Open(TConstArrayView<uint8> sealed, TArray<uint8>& outPacket) const
{
	if (sealed.Num() < HeaderBytes + TagBytes)
	{
		return false;
	}
	outPacket = TArray<uint8>(sealed);
	uint8 nonce[12];
	GetNonce(outPacket.GetData(), nonce);
	const FContext context;
	uint8* const content = outPacket.GetData() + HeaderBytes;
	const int32 length = sealed.Num() - HeaderBytes - TagBytes;
	int size = 0;
	const bool isSound = EVP_DecryptInit_ex(context, EVP_aes_256_gcm(), nullptr, Receiving.Bytes, nonce) &&
						 EVP_DecryptUpdate(context, nullptr, &size, outPacket.GetData(), HeaderBytes) &&
						 EVP_DecryptUpdate(context, content, &size, content, length) &&
						 EVP_CIPHER_CTX_ctrl(context, EVP_CTRL_GCM_SET_TAG, TagBytes, content + length) &&
						 EVP_DecryptFinal_ex(context, content + size, &size) > 0;
	outPacket[3] &= 0x7F;
	outPacket.SetNum(HeaderBytes + length, false);
	return isSound;
}
