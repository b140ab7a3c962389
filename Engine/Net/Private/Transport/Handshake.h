#pragma once

#include "Net/NetTransport.h"

/**
 * How a client and a server agree on a connection.
 *
 * The client asks, the server answers with a cookie, the client shows it. Until then the server remembers nothing, so that nobody can
 * fill its memory from addresses that are not their own. The cookie's first bytes are the session, which goes in front of all packets;
 * datagrams of the handshake have 0 there.
 */
class ENGINE_API FHandshake
{
public:
	enum class EStep : uint8
	{
		Ask,
		Cookie,
		Show
	};
	struct FCookie
	{
		uint8 Bytes[16] = {};

		uint32 GetSession() const;
		/** The session of a packet, encrypted or not. */
		static uint32 ReadSession(TConstArrayView<uint8> packet);
	};
	struct FMessage
	{
		EStep Step = EStep::Ask;
		/** The client's number for this attempt. */
		uint64 Attempt = 0;
		FCookie Cookie;
	};

	FHandshake();

	static bool IsHandshake(TConstArrayView<uint8> datagram);
	static bool Read(TConstArrayView<uint8> datagram, FMessage& outMessage);
	/** All steps have the same length, so that no answer is longer than its question. */
	static TArray<uint8> Write(const FMessage& message);
	static uint64 MakeAttempt();

	/** Server: the cookie of that address and attempt. It holds for some seconds. */
	FCookie MakeCookie(const FNetAddress& address, uint64 attempt, double now) const;
	bool IsValid(const FNetAddress& address, const FMessage& message, double now) const;

private:
	static constexpr double CookieSeconds = 15;
	FCookie Sign(const FNetAddress& address, uint64 attempt, uint32 time) const;

	uint8 Secret[32];
};
