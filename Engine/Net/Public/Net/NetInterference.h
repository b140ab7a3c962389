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
	/** Until UNetConnection::ReleaseCalls: later calls overtake it. */
	Held
};

/** How a test meddles with what one machine says. No driver has this in play. */
struct FNetInterference
{
	TFunction<ENetCallFate(const UNetConnection& to, const UObject& target, const UFunction& function)> DecideCall;
	/** False keeps updates of an actor back. */
	TFunction<bool(const UNetConnection& to, const AActor& actor)> MaySendActor;
};
