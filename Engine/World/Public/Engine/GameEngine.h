#pragma once

#include "Engine/Engine.h"
#include "GameEngine.generated.h"

/** Engine class of the game program. Creates the game instance, starts it and runs its frames. */
UCLASS(Config = Engine, Transient)
class ENGINE_API UGameEngine : public UEngine
{
	GENERATED_BODY()

public:
	explicit UGameEngine(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Creates an engine of the configured class. The caller has to set GEngine and then call Init. */
	static UEngine* Create();

	void Init(IEngineLoop* engineLoop) override;
	/** Loads the first map. */
	void Start() override;
	void PreExit() override;
	/** Ticks all worlds, then updates the UI and frees unused objects. */
	void Tick(float deltaSeconds, bool idleMode) override;

	UPROPERTY(Transient)
	TObjectPtr<UGameInstance> GameInstance;
};
