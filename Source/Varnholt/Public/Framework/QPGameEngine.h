#pragma once

#include "Engine/GameEngine.h"
#include "Framework/QPEngineCommon.h"
#include "QPGameEngine.generated.h"

/** The engine class of the game, named by the engine's configuration. */
UCLASS(Config = Engine, Transient)
class VARNHOLT_API UQPGameEngine : public UGameEngine
{
	GENERATED_BODY()
public:
	void Init(IEngineLoop* engineLoop) override;
	void Tick(float deltaSeconds, bool idleMode) override;
	bool Exec(UWorld* world, const TCHAR* command, FOutputDevice& output) override;
	/** Saves the old world first. Nothing of it is heard or worked on any more when it goes. */
	bool LoadMap(FWorldContext& context, FURL url, UPendingNetGame* pending, FString& error) override;

	/** Whether belts show their items by themselves. */
	static bool IsUsingLegacyConveyorRenderer() { return IsLegacyConveyorRenderer; }
	/** As the player has chosen. The command line has the last word. */
	static void SetUsingLegacyConveyorRenderer(bool isChosen);

private:
	UPROPERTY()
	FQPEngineCommon mEngineCommonImp;

	static bool IsLegacyConveyorRenderer;
};
