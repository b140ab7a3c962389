#pragma once

#include "Net/NetTransport.h"
#include "Templates/Atomic.h"

struct evp_mac_ctx_st;

/**
 * How a client and a server agree on a connection.
 *
 * The client asks, the server answers with a cookie, and the client shows it in front of its first packets until it is answered. The
 * server remembers nothing before that, so that nobody can fill its memory from addresses that are not their own. The cookie's first
 * bytes are the session, which goes in front of all packets; datagrams of the handshake have 0 there.
 *
 * The server's one is the porter of its transport: questions and forged cookies never reach the game thread.
 */
class ENGINE_API FHandshake final : public INetPorter
{
public:
	enum class EStep : uint8
	{
		Ask,
		Cookie,
		/** A packet follows. */
		Show,
		/** In place of a connection: there are too many. */
		Full,
		/**
		 * To whoever sends packets of a connection that the server does not have (any more): Attempt is its session. Or to whoever shows a
		 * cookie that is too old, or of the server that was there before: then it is theirs.
		 */
		Unknown,
		Count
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
	~FHandshake();

	static bool IsHandshake(TConstArrayView<uint8> datagram);
	static bool Read(TConstArrayView<uint8> datagram, FMessage& outMessage);
	/** No answer is longer than its question. */
	static TArray<uint8> Write(const FMessage& message);
	/** What follows a shown cookie. */
	static TConstArrayView<uint8> GetPacket(TConstArrayView<uint8> datagram);
	static uint64 MakeAttempt();

	// Server.

	/** By which cookies grow old. Any thread. */
	void SetTime(double now) { Period = uint32(now / CookieSeconds) + 1; }
	/** Answers questions, and lets through whoever shows the cookie that was made for them. */
	bool LetsIn(INetTransport& transport, const FNetAddress& from, TConstArrayView<uint8> datagram) override;

private:
	static constexpr double CookieSeconds = 15;
	FCookie Sign(const FNetAddress& address, uint64 attempt, uint32 period) const;

	uint8 Secret[16];
	/** Used by one thread at a time: that of the transport. */
	evp_mac_ctx_st* const Signer;
	TAtomic<uint32> Period = 1;
};
