#pragma once

#include "Engine/Engine.h"
#include "GameEngine.generated.h"

/** The engine of a program that plays one game: it makes the game instance, starts it and drives its frames. */
UCLASS(Config = Engine, Transient)
class ENGINE_API UGameEngine : public UEngine
{
	GENERATED_BODY()

public:
	explicit UGameEngine(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** One of the class that the configuration names, for good. Whoever makes it sets GEngine, then initialises it. */
	static UEngine* Create();

	void Init(IEngineLoop* engineLoop) override;
	/** The first map. */
	void Start() override;
	void PreExit() override;
	/** A whole frame: it is counted, each game plays it, then comes what is done once for all of them. */
	void Tick(float deltaSeconds, bool idleMode) override;

	UPROPERTY(Transient)
	TObjectPtr<UGameInstance> GameInstance;
};
