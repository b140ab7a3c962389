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

/** Carries datagrams between machines. They may get lost, come twice, or overtake each other. Game thread. */
class INetTransport
{
public:
	virtual ~INetTransport() = default;
	virtual void Send(const FNetAddress& to, TConstArrayView<uint8> datagram) = 0;
	/** The next datagram that has arrived; false when there is none. */
	virtual bool Receive(FNetAddress& outFrom, TArray<uint8>& outDatagram) = 0;

	/**
	 * The one that a URL asks for: "memory://..." stays in this process, all others go over UDP. Servers listen at the URL's port,
	 * clients are given any. Null with an error when there is none to be had.
	 */
	static TUniquePtr<INetTransport> Open(const FURL& url, bool listen, FString& outError);
	/** Where the URL's host is. False when nobody knows. */
	static bool FindHost(const FURL& url, FNetAddress& outAddress);
};
