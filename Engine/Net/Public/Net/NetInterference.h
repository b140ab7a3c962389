#pragma once

#include "Templates/Function.h"

class AActor;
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
	/** Returns false to hold back the updates of an actor. */
	TFunction<bool(const UNetConnection& to, const AActor& actor)> MaySendActor;
};
