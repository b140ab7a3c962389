#pragma once

#include "Containers/Array.h"
#include "Containers/ArrayView.h"
#include "Containers/String.h"
#include "Templates/UniquePtr.h"

struct FURL;

/** Where another machine is reached. In memory only the port counts. */
struct FNetAddress
{
	uint32 Ip = 0;
	uint16 Port = 0;

	ENGINE_API FString ToString(bool appendPort = true) const;
	bool operator==(const FNetAddress& other) const = default;
	friend uint32 GetTypeHash(const FNetAddress& address) { return address.Ip * 65537u + address.Port; }
};

class INetTransport;

/** Sees what arrives at a server before anybody else does. Called by one thread at a time: whichever the transport reads on. */
class INetPorter
{
public:
	/** False: nobody else needs to see it. */
	virtual bool LetsIn(INetTransport& transport, const FNetAddress& from, TConstArrayView<uint8> datagram) = 0;

protected:
	~INetPorter() = default;
};

/** Carries datagrams between machines. They may get lost, come twice, or overtake each other. */
class ENGINE_API INetTransport
{
public:
	/** Longer ones are lost. */
	static constexpr int32 MaxDatagramBytes = 1280;

	virtual ~INetTransport() = default;
	/** Any thread. */
	virtual void Send(const FNetAddress& to, TConstArrayView<uint8> datagram) = 0;
	/** The next datagram that has arrived; false when there is none. Game thread. */
	virtual bool Receive(FNetAddress& outFrom, TArray<uint8>& outDatagram) = 0;
	/** Seconds since it was opened. They go on while the game stands still, as those of the other machines do. */
	virtual double GetTime() const = 0;
	/** Gives the others a moment to answer. False when they cannot, because they have no time of their own. */
	virtual bool WaitForOthers() { return false; }

	/**
	 * The one that a URL asks for: "memory://..." stays in this process, all others go over UDP. Servers have a porter, who outlives the
	 * transport, and listen at the URL's port; clients are given any. Null with an error when there is none to be had.
	 */
	static TUniquePtr<INetTransport> Open(const FURL& url, INetPorter* porter, FString& outError);
	/** Where the URL's host is. False when nobody knows. */
	static bool FindHost(const FURL& url, FNetAddress& outAddress);
};
