#pragma once

#include "CoreMinimal.h"
#include "Math/IntPoint.h"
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

	/** In pixels. There is no window whose size it could follow: whoever wants another one sets it. */
	FIntPoint ViewportSize = FIntPoint(1920, 1080);
	UPROPERTY()
	TObjectPtr<UWorld> World;
	UPROPERTY()
	TObjectPtr<UGameInstance> GameInstance;
};
