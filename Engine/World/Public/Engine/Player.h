#pragma once

#include "CoreMinimal.h"
#include "HAL/PlatformUserId.h"
#include "UObject/Object.h"
#include "Player.generated.h"

class APlayerController;
class FOutputDevice;

/** A player: a person at this computer, or a connection from another computer. */
UCLASS(Abstract, Config = Engine, Transient)
class ENGINE_API UPlayer : public UObject
{
	GENERATED_BODY()

public:
	/** Moves the player to another controller. The old controller has no player afterwards. */
	virtual void SwitchController(APlayerController* controller);
	/** Runs a console command. Tries controller, pawn, HUD, game mode, cheat manager, game state and engine, in this order. */
	virtual bool Exec(UWorld* world, const TCHAR* command, FOutputDevice& output);
	/** Runs a console command and returns its output. */
	FString ConsoleCommand(const FString& command, bool writeToLog = true);
	APlayerController* GetPlayerController(const UWorld* world) const;

	UPROPERTY(Transient)
	TObjectPtr<APlayerController> PlayerController;
	/** Requested network speeds, in bytes per second. They are only stored and do not limit the traffic. */
	UPROPERTY()
	int32 CurrentNetSpeed = 0;
	UPROPERTY(GlobalConfig)
	int32 ConfiguredInternetSpeed = 0;
	UPROPERTY(GlobalConfig)
	int32 ConfiguredLanSpeed = 0;
};
