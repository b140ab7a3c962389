#pragma once

#include "Engine/GameEngine.h"
#include "Framework/QPEngineCommon.h"
#include "QPGameEngine.generated.h"

/** Engine class of the game, set in the engine configuration. */
UCLASS(Config = Engine, Transient)
class VARNHOLT_API UQPGameEngine : public UGameEngine
{
	GENERATED_BODY()
public:
	void Init(IEngineLoop* engineLoop) override;
	void Tick(float deltaSeconds, bool idleMode) override;
	/** Saves the world before the command `quit` ends the program. If this fails, the program continues until `quit` is typed again. */
	bool Exec(UWorld* world, const TCHAR* command, FOutputDevice& output) override;
	/** Saves the current world and stops its sounds and background work. Then loads the next world. */
	bool LoadMap(FWorldContext& context, FURL url, UPendingNetGame* pending, FString& error) override;

	/** True if conveyor belts render their items themselves. Otherwise, AQPConveyorItemSubsystem renders the items of all belts. */
	static bool IsUsingLegacyConveyorRenderer() { return IsLegacyConveyorRenderer; }
	/**
	 * Selects the legacy renderer if isChosen is true, or if the command line contains -UseLegacyConveyorBelts. Otherwise selects the new
	 * renderer.
	 */
	static void SetUsingLegacyConveyorRenderer(bool isChosen);

private:
	UPROPERTY()
	FQPEngineCommon mEngineCommonImp;

	static bool IsLegacyConveyorRenderer;
};
