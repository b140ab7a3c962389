#pragma once

#include "Net/NetTransport.h"
#include "Serialization/BitWriter.h"
#include "Templates/Function.h"

/** Somebody who knows how a client speaks, and writes its packets by hand. */
class FStranger
{
public:
	/** Asks the server for a line. `wait` gives it time to answer. */
	FStranger(TUniquePtr<INetTransport> transport, const FNetAddress& server, TFunctionRef<void()> wait);

	/** False if the server did not answer. */
	bool HasLine() const { return Session != 0; }
	/** With a sound header; the answer to none. */
	void Send(uint32 number, uint32 back, TFunctionRef<void(FBitWriter&)> writeContent);
	/** A part of the ordered stream. */
	static void AddPart(FBitWriter& packet, uint64 position, TConstArrayView<uint8> bytes);
	static void AddPart(FBitWriter& packet, uint64 position, uint32 numBytes, uint8 value);
	/** Says which version it has, as a client does first. */
	void Greet(FString version);
	/** Says who comes, as a client does. The account may be one of an older service, which goes by its name. */
	void Login(const FString& options, const FString& account, const FString& olderService = FString());
	/** Says that the map is there, and takes a place in the game. */
	void Join();
	void Leave();
	/** A packet that holds nothing. */
	void KeepAlive();
	/** The longest answer since the last time. */
	int32 TakeAnswers();

private:
	/** Behind everything said before. */
	void Say(const FBitWriter& message);

	const FNetAddress Server;
	const TUniquePtr<INetTransport> Transport;
	uint32 Session = 0;
	TArray<uint8> Introduction;
	uint32 LastNumber = 0;
	uint64 NumSaid = 0;
};
