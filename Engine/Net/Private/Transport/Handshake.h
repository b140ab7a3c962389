#pragma once

#include "Containers/Set.h"
#include "KeyAgreement.h"
#include "Net/NetTransport.h"
#include "Templates/Atomic.h"

struct evp_mac_ctx_st;

/**
 * Handshake that opens a connection between a client and a server.
 *
 * The client sends a request, and the server answers with a cookie. The client sends this cookie in front of its first packets, until the
 * server answers one of them. Before the server has received the cookie, it stores nothing about the client. So nobody can fill the
 * server's memory with requests from forged addresses.
 *
 * With the cookie, both sides also exchange their public keys (see FKeyAgreement). So the client's first packet is already encrypted.
 *
 * The first bytes of the cookie are the session id, with which every packet begins. Datagrams of the handshake have 0 in this place.
 *
 * On the server, FHandshake also filters the datagrams that the transport receives. Requests and forged cookies never reach the game
 * thread.
 */
class ENGINE_API FHandshake final : public INetPorter
{
public:
	enum class EStep : uint8
	{
		Ask,
		Cookie,
		/** Client: sends the server's cookie back. The rest of the datagram is a normal packet. */
		Show,
		/** Server: refuses the connection, because there are too many connections. */
		Full,
		/** Server: refuses a packet with an unknown session id or an expired cookie. FMessage::Attempt contains the unknown session id. */
		Unknown,
		/** Client: like Show, with the client's public key before the packet. */
		ShowKey,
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
		/** Number that the client has chosen for this attempt to connect. */
		uint64 Attempt = 0;
		FCookie Cookie;
		/** Sent in the steps Cookie and ShowKey. Empty if the sender does not encrypt. */
		TArray<uint8> PublicKey;
	};

	FHandshake();
	~FHandshake();

	static bool IsHandshake(TConstArrayView<uint8> datagram);
	static bool Read(TConstArrayView<uint8> datagram, FMessage& outMessage);
	/** Returns the datagram. Answers are never longer than requests, so that nobody can misuse them to flood others. */
	static TArray<uint8> Write(const FMessage& message);
	/** Returns the client's packet, which is at the end of a datagram of the steps Show and ShowKey. */
	static TConstArrayView<uint8> GetPacket(TConstArrayView<uint8> datagram);
	static uint64 MakeAttempt();

	// Server side

	/** Sets the current time, which decides whether a cookie has expired. Can be called on any thread. */
	void SetTime(double now) { Period = uint32(now / CookieSeconds) + 1; }
	/** Answers requests for a cookie. Returns false if the datagram needs no further processing. */
	bool LetsIn(INetTransport& transport, const FNetAddress& from, TConstArrayView<uint8> datagram) override;
	const FKeyAgreement& GetAgreement() const { return Agreement; }
	/**
	 * Called when a connection has ended. Its cookie, of which `session` is a part, cannot open another connection. Otherwise, somebody who has
	 * recorded the packets could log in again as the same player. Game thread only.
	 */
	void Spend(uint32 session);
	bool IsSpent(uint32 session) const { return Spent.Contains(session) || SpentEarlier.Contains(session); }

private:
	/** A cookie is valid until the end of the next period. */
	static constexpr double CookieSeconds = 15;
	FCookie Sign(const FNetAddress& address, uint64 attempt, uint32 period) const;

	/** The same for all clients, so that strangers cannot make the server create keys. */
	const FKeyAgreement Agreement;
	const TArray<uint8> PublicKey;
	uint8 Secret[16];
	/** Computes the signature of cookies. Used only by the thread that reads the transport. */
	evp_mac_ctx_st* const Signer;
	TAtomic<uint32> Period = 1;
	/** Session ids that were spent since the period SpentSince, and before it. Removed once their cookies have expired. */
	TSet<uint32> Spent;
	TSet<uint32> SpentEarlier;
	uint32 SpentSince = 0;
};
