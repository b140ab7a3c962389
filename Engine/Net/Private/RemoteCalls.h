#pragma once

#include "CoreTypes.h"

class AActor;
class FNetBitReader;
class FNetBitWriter;
class UFunction;
class UNetConnection;
class UObject;

/** Calls as messages: which object, which function, its parameters. Where a call belongs is in ActorCalls.cpp. */
namespace UE::Net
{
	/** False if a parameter could not be written: then the call must not go out. */
	bool WriteCall(FNetBitWriter& out, UObject* target, const UFunction* function, void* parameters);
	/**
	 * Runs a call that has arrived. One that is not allowed to the sender, or whose target is not here, does nothing. False if it
	 * makes no sense.
	 */
	bool ReceiveCall(FNetBitReader& in, UNetConnection& from);

	/** The actor that an object belongs to: itself, or the nearest one above. */
	AActor* GetActorOf(UObject* object);
}
