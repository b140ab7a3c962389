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
 * What a player must be and send before the server runs a `Server` function that their machine calls.
 *
 * That machine may run anything, so every call that it sends passes this one door before its body runs. What does not pass is refused:
 * nothing happens, the log says why, and the player stays in the game. What the server calls by itself passes none. Each function has
 * one line beside its body; one without is always refused:
 *
 *	QP_SERVER_CALL(AQPCharacterPlayer, Server_PickUpItem);
 *
 * Such a bare line is the strictest. The player's body lives; numbers are finite, enums have a value that exists, texts and lists are
 * short; objects are the player's own or nobody's, and these are in reach of the hand; and only so many calls come in a second. Words
 * behind it allow more, and each needs a reason: `QP_SERVER_CALL(AQPPlayerState, Server_SetPrivateTodoList).EvenDead().MaxText(4000);`
 * References may be null: bodies check that, and what only they know.
 */
class VARNHOLT_API FServerCall
{
public:
	/**
	 * Also from players without a living body: for what concerns the person, for what ends something, and for what their machine
	 * shows already or waits for. Such calls are on their way when somebody dies, and nobody tells that machine of a refusal.
	 */
	FServerCall& EvenDead();
	/** Objects may be other players, or theirs. */
	FServerCall& OnAnyPlayer();
	/** Objects may be anywhere. */
	FServerCall& FromAfar();
	/** Objects may be as far away as the build gun reaches, from wherever the player was since it took up its present state. */
	FServerCall& WithBuildGun();
	/** Places among the arguments have to be so near to the player's body. Without this word they may be anywhere. */
	FServerCall& PlacesWithin(double distance);
	/** Only for admins of the server. */
	FServerCall& ForAdmins();
	/** Characters in each text. */
	FServerCall& MaxText(int32 length);
	/** Entries in all lists together. */
	FServerCall& MaxEntries(int32 count);
	/**
	 * After a silence, as many as in four seconds may come at once. Fewer for what costs others something, more for what follows the
	 * frames. Players read it when something was refused for that.
	 */
	FServerCall& PerSecond(float count);

	/** Null for a function without a line. */
	static const FServerCall* Find(const UFunction* function);
	/** Whether a call runs that this player's machine has sent. */
	static bool Admit(AQPPlayerControllerBase& sender, const UFunction& function, const void* parameters);
	/** Use QP_SERVER_CALL. */
	static FServerCall& Declare(UClass* (*type)(), const TCHAR* function);

private:
	/** Checks one call's arguments. */
	class FInspector;

	FServerCall(UClass* (*type)(), const TCHAR* function) : Type(type), Function(function) {}

	UClass* (*const Type)();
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

/** What the server remembers of one player's calls. */
struct FServerCallLedger
{
	/** How many more calls may come now, as of that time. */
	struct FAllowance
	{
		float Count = 0.f;
		double Time = 0.;
	};
	TMap<const FServerCall*, FAllowance> Allowances;
	int64 NumRefused = 0;
	/** How many of them the log has told of, and when it may tell of more. */
	int64 NumTold = 0;
	double NextTold = 0.;
	/** When the player may read again that it was too often. */
	double NextNotice = 0.;
};

/** What a call needs: see FServerCall. Stands beside the function's body, and may be followed by words. */
#define QP_SERVER_CALL(Class, Function)                                                                                          \
	[[maybe_unused]] static const FServerCall& Class##_##Function = FServerCall::Declare(&Class::StaticClass, TEXT(#Function))
