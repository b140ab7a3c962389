#pragma once

#include "Net/NetTransport.h"
#include "Templates/Atomic.h"

struct evp_mac_ctx_st;

/**
 * Handshake that opens a connection between a client and a server.
 *
 * The client asks, and the server answers with a cookie. The client sends this cookie in front of its first packets, until they are
 * answered. Before that the server stores nothing, so that nobody can fill its memory from forged addresses. The first bytes of the cookie
 * are the session id, which starts every packet. Datagrams of the handshake have 0 there.
 *
 * On the server, FHandshake also filters what the transport receives. Requests and forged cookies never reach the game thread.
 */
class ENGINE_API FHandshake final : public INetPorter
{
public:
	enum class EStep : uint8
	{
		Ask,
		Cookie,
		/** Client: shows the cookie. A packet follows. */
		Show,
		/** Server: refuses the connection, because there are too many. */
		Full,
		/**
		 * Server: does not know the connection of a packet, or no longer knows it. FMessage::Attempt is then the session id. The server
		 * also answers this to a cookie that is too old or comes from an earlier server. FMessage::Attempt is then the number that the
		 * client has sent.
		 */
		Unknown,
		Count
	};
	struct FCookie
	{
		uint8 Bytes[16] = {};

		uint32 GetSession() const;
		/** Returns the session id of a packet, encrypted or not. */
		static uint32 ReadSession(TConstArrayView<uint8> packet);
	};
	struct FMessage
	{
		EStep Step = EStep::Ask;
		/** Number that the client has chosen for this attempt. */
		uint64 Attempt = 0;
		FCookie Cookie;
	};

	FHandshake();
	~FHandshake();

	static bool IsHandshake(TConstArrayView<uint8> datagram);
	static bool Read(TConstArrayView<uint8> datagram, FMessage& outMessage);
	/** Returns the datagram for a message. An answer is never longer than its request. */
	static TArray<uint8> Write(const FMessage& message);
	/** Returns the packet that follows a shown cookie. */
	static TConstArrayView<uint8> GetPacket(TConstArrayView<uint8> datagram);
	static uint64 MakeAttempt();

	// Server side

	/** Sets the current time, which decides whether a cookie has expired. Any thread. */
	void SetTime(double now) { Period = uint32(now / CookieSeconds) + 1; }
	/** Answers requests. Returns true for cookies that were made for their sender, and for all packets outside the handshake. */
	bool LetsIn(INetTransport& transport, const FNetAddress& from, TConstArrayView<uint8> datagram) override;

private:
	static constexpr double CookieSeconds = 15;
	FCookie Sign(const FNetAddress& address, uint64 attempt, uint32 period) const;

	uint8 Secret[16];
	/** Used by one thread at a time, the one that reads the transport. */
	evp_mac_ctx_st* const Signer;
	TAtomic<uint32> Period = 1;
};
