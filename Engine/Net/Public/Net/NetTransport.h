#pragma once

#include "Containers/Array.h"
#include "Containers/ArrayView.h"
#include "Containers/String.h"
#include "Templates/UniquePtr.h"

struct FURL;

/** Address of a server or client. FMemoryNetwork uses only the port. */
struct FNetAddress
{
	uint32 Ip = 0;
	uint16 Port = 0;

	ENGINE_API FString ToString(bool appendPort = true) const;
	bool operator==(const FNetAddress& other) const = default;
	friend uint32 GetTypeHash(const FNetAddress& address) { return address.Ip * 65537u + address.Port; }
};

class INetTransport;

/** Filters the datagrams that arrive at a server. Called by one thread at a time: the one that reads the transport. */
class INetPorter
{
public:
	/** Returns true if the datagram is to be passed on to the server. */
	virtual bool LetsIn(INetTransport& transport, const FNetAddress& from, TConstArrayView<uint8> datagram) = 0;

protected:
	~INetPorter() = default;
};

/** Sends and receives datagrams. A datagram may get lost, arrive twice, or overtake others. */
class ENGINE_API INetTransport
{
public:
	/** Longer datagrams are lost. */
	static constexpr int32 MaxDatagramBytes = 1300;

	virtual ~INetTransport() = default;
	/** Can be called on any thread. */
	virtual void Send(const FNetAddress& to, TConstArrayView<uint8> datagram) = 0;
	/** Takes the next received datagram. Returns false if there is none. Game thread only. */
	virtual bool Receive(FNetAddress& outFrom, TArray<uint8>& outDatagram) = 0;
	/** Seconds since the transport was opened. Unlike the world's clock, this clock counts the whole duration of a long frame. */
	virtual double GetTime() const = 0;
	/** Waits a moment for the other side. Returns false in a simulated network, where only tests advance the time. */
	virtual bool WaitForOthers() { return false; }

	/**
	 * Opens the transport for a URL: "memory://..." within this process, otherwise UDP. Returns null and an error message on failure.
	 *
	 * Servers listen at the URL's port, clients at any free port. `porter` filters the datagrams that a server receives, and has to outlive
	 * the transport.
	 */
	static TUniquePtr<INetTransport> Open(const FURL& url, INetPorter* porter, FString& outError);
	/** Finds the address of the URL's host. Returns false if the host is unknown. */
	static bool FindHost(const FURL& url, FNetAddress& outAddress);
};
