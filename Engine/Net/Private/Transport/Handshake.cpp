#include "Handshake.h"

#include "HAL/Memory.h"
#include "PacketCipher.h"
#include "PacketLink.h"
#include "Serialization/BitReader.h"
#include "Serialization/BitWriter.h"

#include <openssl/core_names.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/params.h>
#include <openssl/rand.h>

// Format of a datagram: uint32 0, uint32 protocol version (Language), uint8 step, uint64 attempt, 16 bytes cookie, 32 bytes public key.
//
// The server's refusal EStep::Unknown has no cookie, because long answers to short requests could flood other computers. Therefore, requests
// for a cookie contain an empty public key. Earlier versions did not send it. They get no key, but can still read why they are refused.

/**
 * Version of the protocol. Has to be changed when the format of packets changes, or of the messages Hello and Close. A server ignores
 * clients with another version, so their players never learn the reason. For other messages, change MessageFormat instead
 * (InterfaceVersion.cpp).
 */
static constexpr uint32 Language = 0x4E455402;
static constexpr int32 BytesBeforeCookie = 17;
static constexpr int32 LongestShowBytes = BytesBeforeCookie + int32(sizeof(FHandshake::FCookie)) + FKeyAgreement::KeyBytes +
										  FPacketLink::MaxPacketBytes + FPacketCipher::TagBytes;
static_assert(LongestShowBytes <= INetTransport::MaxDatagramBytes);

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

static EVP_MAC_CTX* MakeSigner()
{
	EVP_MAC* const siphash = EVP_MAC_fetch(nullptr, "SIPHASH", nullptr);
	EVP_MAC_CTX* const signer = EVP_MAC_CTX_new(siphash);
	EVP_MAC_free(siphash);
	return signer;
}

FHandshake::FHandshake() : PublicKey(Agreement.GetPublicKey()), Signer(MakeSigner())
{
	checkf(Signer && RAND_bytes(Secret, sizeof(Secret)) == 1, TEXT("There are no cookies without random numbers."));
}

FHandshake::~FHandshake()
{
	EVP_MAC_CTX_free(Signer);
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
	outMessage.Step = EStep(step);
	if (outMessage.Step != EStep::Unknown)
	{
		in.Serialize(outMessage.Cookie.Bytes, sizeof(FCookie));
	}
	const bool hasKey = outMessage.Step == EStep::ShowKey || (outMessage.Step == EStep::Cookie && !in.AtEnd());
	outMessage.PublicKey.SetNumZeroed(hasKey ? FKeyAgreement::KeyBytes : 0);
	in.Serialize(outMessage.PublicKey.GetData(), outMessage.PublicKey.Num());
	return !in.IsError() && language == Language && step < uint8(EStep::Count);
}

TArray<uint8> FHandshake::Write(const FMessage& message)
{
	FBitWriter out;
	uint32 session = 0, language = Language;
	uint8 step = uint8(message.Step);
	uint64 attempt = message.Attempt;
	FCookie cookie = message.Cookie;
	out << session << language << step << attempt;
	if (message.Step != EStep::Unknown)
	{
		out.Serialize(cookie.Bytes, sizeof(FCookie));
	}
	TArray<uint8> key = message.Step == EStep::Show ? TArray<uint8>() : message.PublicKey;
	key.SetNumZeroed(message.Step == EStep::Ask ? FKeyAgreement::KeyBytes : key.Num());
	out.Serialize(key.GetData(), key.Num());
	return *out.GetBuffer();
}

TConstArrayView<uint8> FHandshake::GetPacket(TConstArrayView<uint8> datagram)
{
	FMessage message;
	const int32 before = BytesBeforeCookie + int32(sizeof(FCookie)) + (Read(datagram, message) ? message.PublicKey.Num() : 0);
	return datagram.Num() > before ? datagram.RightChop(before) : TConstArrayView<uint8>();
}

// Server side

FHandshake::FCookie FHandshake::Sign(const FNetAddress& address, uint64 attempt, uint32 period) const
{
	const struct
	{
		uint64 Attempt;
		uint32 Ip, Port, Period, Unused;
	} text = {attempt, address.Ip, address.Port, period, 0};
	FCookie cookie;
	size_t size = 0;
	const bool isDone = EVP_MAC_init(Signer, Secret, sizeof(Secret), nullptr) &&
						EVP_MAC_update(Signer, reinterpret_cast<const uint8*>(&text), sizeof(text)) &&
						EVP_MAC_final(Signer, cookie.Bytes, &size, sizeof(cookie.Bytes));
	checkf(isDone && size == sizeof(cookie.Bytes), TEXT("A cookie could not be signed."));
	return cookie;
}

bool FHandshake::LetsIn(INetTransport& transport, const FNetAddress& from, TConstArrayView<uint8> datagram)
{
	FMessage message;
	if (!IsHandshake(datagram))
	{
		return true;
	}
	if (!Read(datagram, message))
	{
		return false;
	}
	const uint32 period = Period;
	if (message.Step == EStep::Ask)
	{
		FMessage answer{EStep::Cookie, message.Attempt, Sign(from, message.Attempt, period), PublicKey};
		if (datagram.Num() < BytesBeforeCookie + int32(sizeof(FCookie)) + PublicKey.Num())
		{
			answer.PublicKey.Empty();
		}
		transport.Send(from, Write(answer));
	}
	const auto isFrom = [&](uint32 signedAt)
	{
		const FCookie cookie = Sign(from, message.Attempt, signedAt);
		return CRYPTO_memcmp(cookie.Bytes, message.Cookie.Bytes, sizeof(cookie.Bytes)) == 0;
	};
	const bool isShown = message.Step == EStep::Show || message.Step == EStep::ShowKey;
	const bool isKnown = isShown && (isFrom(period) || isFrom(period - 1));
	if (isShown && !isKnown)
	{
		transport.Send(from, Write({EStep::Unknown, message.Attempt}));
	}
	return isKnown;
}

void FHandshake::Spend(uint32 session)
{
	constexpr uint32 validPeriods = 2;
	if (Period - SpentSince >= validPeriods)
	{
		SpentEarlier = Exchange(Spent, TSet<uint32>());
		SpentSince = Period;
	}
	Spent.Add(session);
}
