#pragma once

#include "Engine/GameViewportClient.h"
#include "QPGameViewportClient.generated.h"

/** The game's window. It tells the world's objects how near players are, and lets keys find the first menu. */
UCLASS()
class VARNHOLT_API UQPGameViewportClient : public UGameViewportClient
{
	GENERATED_BODY()
public:
	void Tick(float deltaTime) override;
	bool InputKey(const FInputKeyEventArgs& event) override;
	/** Keys that are held now would never be let go. */
	void LostFocus(FViewport* viewport) override;
	bool HandleToggleFullscreenCommand() override;
};
