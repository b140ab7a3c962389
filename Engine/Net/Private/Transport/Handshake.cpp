#include "Handshake.h"

#include "HAL/Memory.h"
#include "PacketCipher.h"
#include "Serialization/BitReader.h"
#include "Serialization/BitWriter.h"

#include <openssl/crypto.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

// A datagram: uint32 0, uint32 what both sides speak, uint8 step, uint64 attempt, 16 bytes cookie.

/** Changes with the form of packets and messages. */
static constexpr uint32 Language = 0x4E455401;

uint32 FHandshake::FCookie::GetSession() const
{
	uint32 session;
	FMemory::Memcpy(&session, Bytes, sizeof(session));
	session &= ~FPacketCipher::EncryptedBit;
	return session ? session : 1;
}

uint32 FHandshake::FCookie::ReadSession(TConstArrayView<uint8> packet)
{
	uint32 session = 0;
	if (packet.Num() >= int32(sizeof(session)))
	{
		FMemory::Memcpy(&session, packet.GetData(), sizeof(session));
	}
	return session & ~FPacketCipher::EncryptedBit;
}

FHandshake::FHandshake()
{
	checkf(RAND_bytes(Secret, sizeof(Secret)) == 1, TEXT("There are no random numbers."));
}

uint64 FHandshake::MakeAttempt()
{
	uint64 attempt = 0;
	RAND_bytes(reinterpret_cast<uint8*>(&attempt), sizeof(attempt));
	return attempt;
}

bool FHandshake::IsHandshake(TConstArrayView<uint8> datagram)
{
	return FCookie::ReadSession(datagram) == 0;
}

bool FHandshake::Read(TConstArrayView<uint8> datagram, FMessage& outMessage)
{
	FBitReader in(datagram.GetData(), int64(datagram.Num()) * 8);
	uint32 session = 0, language = 0;
	uint8 step = 0;
	in << session << language << step << outMessage.Attempt;
	in.Serialize(outMessage.Cookie.Bytes, sizeof(FCookie));
	outMessage.Step = EStep(step);
	return !in.IsError() && language == Language && step <= uint8(EStep::Show);
}

TArray<uint8> FHandshake::Write(const FMessage& message)
{
	FBitWriter out;
	uint32 session = 0, language = Language;
	uint8 step = uint8(message.Step);
	uint64 attempt = message.Attempt;
	FCookie cookie = message.Cookie;
	out << session << language << step << attempt;
	out.Serialize(cookie.Bytes, sizeof(FCookie));
	return *out.GetBuffer();
}

FHandshake::FCookie FHandshake::Sign(const FNetAddress& address, uint64 attempt, uint32 time) const
{
	const struct
	{
		uint64 Attempt;
		uint32 Ip, Port, Time, Unused;
	} text = {attempt, address.Ip, address.Port, time, 0};
	uint8 digest[EVP_MAX_MD_SIZE];
	uint32 size = 0;
	HMAC(EVP_sha256(), Secret, sizeof(Secret), reinterpret_cast<const uint8*>(&text), sizeof(text), digest, &size);
	FCookie cookie;
	FMemory::Memcpy(cookie.Bytes, digest, sizeof(cookie.Bytes));
	return cookie;
}

FHandshake::FCookie FHandshake::MakeCookie(const FNetAddress& address, uint64 attempt, double now) const
{
	return Sign(address, attempt, uint32(now / CookieSeconds) + 1);
}

bool FHandshake::IsValid(const FNetAddress& address, const FMessage& message, double now) const
{
	const uint32 time = uint32(now / CookieSeconds) + 1;
	for (const uint32 signedAt : {time, time - 1})
	{
		const FCookie cookie = Sign(address, message.Attempt, signedAt);
		if (CRYPTO_memcmp(cookie.Bytes, message.Cookie.Bytes, sizeof(cookie.Bytes)) == 0)
		{
			return true;
		}
	}
	return false;
}
