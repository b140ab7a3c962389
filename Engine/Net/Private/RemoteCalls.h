#pragma once

#include "CoreTypes.h"

class AActor;
class FNetBitReader;
class FNetBitWriter;
class UFunction;
class UNetConnection;
class UObject;

/** Remote calls as messages: target object, function and arguments. ActorCalls.cpp decides where a call runs. */
namespace UE::Net
{
	/** Returns false if an argument could not be written. The call must not be sent then. */
	bool WriteCall(FNetBitWriter& out, UObject* target, const UFunction* function, void* parameters);
	/** Runs a received remote call. Returns false if the message is invalid. */
	bool ReceiveCall(FNetBitReader& in, UNetConnection& from);

	/** Returns the object itself if it is an actor, otherwise the nearest actor among its outers. */
	AActor* GetActorOf(UObject* object);
}
