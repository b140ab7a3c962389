#pragma once

#include "Containers/ArrayView.h"
#include "Templates/Function.h"

class AActor;
class FNetBitWriter;
class UFunction;
class UNetConnection;
class UObject;

enum class ENetCallFate : uint8
{
	Sent,
	Lost,
	/** Held back until UNetConnection::ReleaseCalls is called. Calls that are made later may arrive earlier. */
	Held
};

/** Lets a test drop, delay or change messages that a server or client sends. Not set in normal play. */
struct FNetInterference
{
	/** Returns the parameters to send instead of these. They only have to exist until the next call. */
	TFunction<void*(UObject& target, UFunction& function, void* parameters)> ChangeCall;
	TFunction<ENetCallFate(const UNetConnection& to, const UObject& target, const UFunction& function)> DecideCall;
	/** Sends a message. Can also change it, send it several times or later, or not at all. */
	TFunction<void(const FNetBitWriter& message, TFunctionRef<void(const FNetBitWriter&)> send)> SendMessage;
	/** Sends a packet, which is not encrypted yet. Can do the same as SendMessage. */
	TFunction<void(TConstArrayView<uint8> packet, TFunctionRef<void(TConstArrayView<uint8>)> send)> SendPacket;
	/** Returns false to hold back the updates of an actor. */
	TFunction<bool(const UNetConnection& to, const AActor& actor)> MaySendActor;
};
