#pragma once

#include "Net/NetTransport.h"
#include "Serialization/BitWriter.h"
#include "Templates/Function.h"

/** An attacker who knows the protocol and writes packets by hand. */
class FStranger
{
public:
	/** Asks the server for a connection. `wait` gives the server time to answer. */
	FStranger(TUniquePtr<INetTransport> transport, const FNetAddress& server, TFunctionRef<void()> wait);

	/** False if the server did not answer. */
	bool HasLine() const { return Session != 0; }
	/** Sends a packet with a valid header that confirms none of the server's packets. */
	void Send(uint32 number, uint32 back, TFunctionRef<void(FBitWriter&)> writeContent);
	/** Adds a part of the ordered stream to a packet. */
	static void AddPart(FBitWriter& packet, uint64 position, TConstArrayView<uint8> bytes);
	static void AddPart(FBitWriter& packet, uint64 position, uint32 numBytes, uint8 value);
	/** Sends the version, as a client does first. */
	void Greet(FString version);
	/** Sends the player's name and account. With `olderService`, the account is one of an older online service of that name. */
	void Login(const FString& options, const FString& account, const FString& olderService = FString());
	/** Reports that the map is loaded, and joins the game. */
	void Join();
	void Leave();
	/** Sends an empty packet. */
	void KeepAlive();
	/** Returns the size of the longest answer since the last call. */
	int32 TakeAnswers();

private:
	/** Sends a message after all earlier ones. */
	void Say(const FBitWriter& message);

	const FNetAddress Server;
	const TUniquePtr<INetTransport> Transport;
	uint32 Session = 0;
	TArray<uint8> Introduction;
	uint32 LastNumber = 0;
	uint64 NumSaid = 0;
};
