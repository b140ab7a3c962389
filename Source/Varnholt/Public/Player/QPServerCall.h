#pragma once

#include "Containers/Map.h"
#include "CoreMinimal.h"

class AActor;
class AQPPlayerControllerBase;
class FProperty;
class UClass;
class UFunction;
class UObject;
class UStruct;

/**
 * Conditions that a player and the arguments must meet before the server runs a `Server` function for that player's computer.
 *
 * A client may be manipulated, so every call that it sends is checked before its body runs. If a check fails, the call is refused: nothing
 * happens, the log gives the reason, and the player stays in the game. Calls by the server itself are not checked.
 *
 * The usual conditions are strict. The player's character is alive. Numbers are finite, enum values exist, texts and arrays are short.
 * Objects belong to the player, or to nobody and are in reach. The number of calls per second is limited. A function with other conditions
 * declares them beside its body, and each option needs a reason:
 *
 *	QP_SERVER_CALL(AQPPlayerState, Server_SetPrivateTodoList).EvenDead().MaxText(4000);
 *
 * References may be null. The function bodies have to check for null, and for everything that depends on their own purpose.
 */
class VARNHOLT_API FServerCall
{
public:
	/**
	 * Allows calls of players who are dead or have no character. For calls that do not need the character, or only stop its actions.
	 *
	 * Also for calls whose result the client already shows or waits for, because clients are not notified of refused calls.
	 */
	FServerCall& EvenDead();
	/** Allows the call to refer to other players and to objects that belong to them. */
	FServerCall& OnAnyPlayer();
	/** Allows the call to refer to objects at any distance from the player. */
	FServerCall& FromAfar();
	/** Allows the call to refer to objects in reach of the build gun, now or a short time ago. */
	FServerCall& WithBuildGun();
	/** Maximum distance of locations in the arguments from the player's character, in cm. Without this option, there is no limit. */
	FServerCall& PlacesWithin(double distance);
	FServerCall& ForAdmins();
	/** Sets the largest number of characters in each text. */
	FServerCall& MaxText(int32 length);
	/** Sets the largest number of entries in all arrays and maps together. */
	FServerCall& MaxEntries(int32 count);
	/**
	 * Sets how many calls per second are allowed. After a pause, four times as many can arrive at once. Use a low number for expensive
	 * calls, and a high one for calls in each frame. Players are notified if there were too many.
	 */
	FServerCall& PerSecond(float count);

	/** Checks a call that a player's computer has sent. Returns true if the function may run. */
	static bool Admit(AQPPlayerControllerBase& sender, const UFunction& function, const void* parameters);
	/** Use QP_SERVER_CALL or QP_SERVER_CALLS instead. */
	static FServerCall& Declare(UClass* (*type)(), const TCHAR* function);

private:
	/** Checks one call's arguments. */
	class FInspector;

	FServerCall(UClass* (*type)(), const TCHAR* function) : Type(type), Function(function) {}
	/** Returns the conditions of the function, else those of its class or the nearest base class, else the usual ones. */
	static const FServerCall& Find(const UFunction& function);

	UClass* (*const Type)();
	/** Null if the conditions are those of the whole class. */
	const TCHAR* const Function;
	bool mAllowsDead = false;
	bool mAllowsAnyPlayer = false;
	bool mAllowsAfar = false;
	bool mAllowsBuildGun = false;
	bool mNeedsAdmin = false;
	double mMaxDistance = 0.;
	int32 mMaxText = 256;
	int32 mMaxEntries = 100;
	float mPerSecond = 30.f;
};

/** Server: record of one player's calls. */
struct FServerCallLedger
{
	/** Number of calls that the player could still make at `Time`. */
	struct FAllowance
	{
		float Count = 0.f;
		double Time = 0.;
	};
	TMap<const UFunction*, FAllowance> Allowances;
	int64 NumRefused = 0;
	/** Number of refused calls that the log has reported. */
	int64 NumTold = 0;
	/** Earliest time at which the next refused call is logged. */
	double NextTold = 0.;
	/** Earliest time at which the player is notified again that there were too many calls. */
	double NextNotice = 0.;
};

/** Declares conditions for a server call that differ from the usual ones (see FServerCall). Append options like `.EvenDead()`. */
#define QP_SERVER_CALL(Class, Function)                                                                                          \
	[[maybe_unused]] static const FServerCall& Class##_##Function = FServerCall::Declare(&Class::StaticClass, TEXT(#Function))

/**
 * Declares the conditions for all server calls of a class and its derived classes. If a function has a QP_SERVER_CALL of its own, only that
 * one counts.
 */
#define QP_SERVER_CALLS(Class)                                                                                                   \
	[[maybe_unused]] static const FServerCall& Class##_Calls = FServerCall::Declare(&Class::StaticClass, nullptr)
