#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "GameViewportClient.generated.h"

class UGameInstance;
class UWorld;

/** The window of a game, or what stands for it without a screen. Null on a dedicated server. */
UCLASS(Within = Engine, Transient, Config = Engine)
class ENGINE_API UGameViewportClient : public UObject
{
	GENERATED_BODY()

public:
	/** Once a frame, after the worlds. */
	virtual void Tick(float deltaTime) {}
	UWorld* GetWorld() const override;

	UPROPERTY()
	TObjectPtr<UWorld> World;
	UPROPERTY()
	TObjectPtr<UGameInstance> GameInstance;
};
