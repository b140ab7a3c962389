#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectPtr.h"
#include "QPEngineCommon.generated.h"

class FOutputDevice;
class IEngineLoop;
class UEngine;
class UQPAtmosphereUpdater;
class UWorld;

/** What every engine class of the game does beside its own work, for the whole process and independent of worlds. */
USTRUCT()
struct VARNHOLT_API FQPEngineCommon
{
	GENERATED_BODY()

	void Init(UEngine* engine, IEngineLoop* engineLoop);
	void Tick(float deltaSeconds);
	/** True when the command was one of those here. */
	bool Exec(UWorld* world, const TCHAR* command, FOutputDevice& output);

	UQPAtmosphereUpdater* GetAtmosphereUpdater() const { return AtmosphereUpdater; }

private:
	/** Lists the textures that are no plain pictures, the largest first. */
	static void HandleHiddenTextureStatsCommand(const TCHAR* command, FOutputDevice& output);

	UPROPERTY()
	TObjectPtr<UEngine> Engine;
	UPROPERTY()
	TObjectPtr<UQPAtmosphereUpdater> AtmosphereUpdater;
};
