#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectPtr.h"
#include "QPEngineCommon.generated.h"

class FOutputDevice;
class IEngineLoop;
class UEngine;
class UQPAtmosphereUpdater;
class UWorld;

/** Common part of the game's engine classes. Does work that is needed once per process and does not depend on a world. */
USTRUCT()
struct VARNHOLT_API FQPEngineCommon
{
	GENERATED_BODY()

	void Init(UEngine* engine, IEngineLoop* engineLoop);
	void Tick(float deltaSeconds);
	/** Returns true if it has handled the command. */
	bool Exec(UWorld* world, const TCHAR* command, FOutputDevice& output);

	UQPAtmosphereUpdater* GetAtmosphereUpdater() const { return AtmosphereUpdater; }

private:
	/** Lists all textures that are not ordinary 2D textures, largest first. */
	static void HandleHiddenTextureStatsCommand(const TCHAR* command, FOutputDevice& output);

	UPROPERTY()
	TObjectPtr<UEngine> Engine;
	UPROPERTY()
	TObjectPtr<UQPAtmosphereUpdater> AtmosphereUpdater;
};
