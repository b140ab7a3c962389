#pragma once

#include "CoreMinimal.h"
#include "HAL/PlatformUserId.h"
#include "UObject/Object.h"
#include "Player.generated.h"

class APlayerController;
class FOutputDevice;

/** Who plays: a person at this machine, or a connection to another one. */
UCLASS(Abstract, Config = Engine, Transient)
class ENGINE_API UPlayer : public UObject
{
	GENERATED_BODY()

public:
	/** Hands the player over to another controller; the old one stays behind without a player. */
	virtual void SwitchController(APlayerController* controller);
	/** A console line. Controller, body and HUD hear it first, then the engine; rules and cheats on the server alone. */
	virtual bool Exec(UWorld* world, const TCHAR* command, FOutputDevice& output);
	/** Runs a console line and returns what it said. */
	FString ConsoleCommand(const FString& command, bool writeToLog = true);
	APlayerController* GetPlayerController(const UWorld* world) const;

	UPROPERTY(Transient)
	TObjectPtr<APlayerController> PlayerController;
	/** Bytes a second. Plain numbers that callers read back. */
	UPROPERTY()
	int32 CurrentNetSpeed = 0;
	UPROPERTY(GlobalConfig)
	int32 ConfiguredInternetSpeed = 0;
	UPROPERTY(GlobalConfig)
	int32 ConfiguredLanSpeed = 0;
};
