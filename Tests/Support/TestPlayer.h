#pragma once

#include "GameFramework/OnlineReplStructs.h"
#include "GameFramework/PlayerController.h"

class ULocalPlayer;

/**
 * A player without a person. Logs in when constructed, and out at the end of the scope:
 *
 *	FTestPlayer ann(world, {.Options = TEXT("?Name=Ann")});
 *	ann.LookFrom({0, 0, 170}, {0, 90, 0});
 *	ann->Use();
 *
 * With `Remote`, the server treats the player as one on another computer. There is no connection, so client calls run in place.
 */
class FTestPlayer
{
public:
	struct FOptions
	{
		/** URL options: "?Key=Value?Key" */
		FString Options;
		FUniqueNetIdRepl Id;
		bool Remote = false;
	};

	explicit FTestPlayer(UWorld* world);
	FTestPlayer(UWorld* world, const FOptions& options);
	~FTestPlayer();
	FTestPlayer(const FTestPlayer&) = delete;
	FTestPlayer& operator=(const FTestPlayer&) = delete;

	/** Null when the login was refused, and after the logout. */
	APlayerController* Get() const { return Controller.Get(); }
	APlayerController* operator->() const { return Controller.Get(); }
	template <typename T>
	T* GetController() const
	{
		return Cast<T>(Controller.Get());
	}
	/** Reason why the login was refused. */
	const FString& GetError() const { return Error; }

	void LogOut();
	/** Fixes the view until the player gets another body or view target. */
	void LookFrom(const FVector& location, const FRotator& rotation);

private:
	TWeakObjectPtr<APlayerController> Controller;
	TWeakObjectPtr<ULocalPlayer> LocalPlayer;
	FString Error;
};

/** Returns an id like those of this computer's online service. */
FUniqueNetIdRepl MakeTestId(const TCHAR* name);
