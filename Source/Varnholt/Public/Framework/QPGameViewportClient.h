#pragma once

#include "Engine/GameViewportClient.h"
#include "QPGameViewportClient.generated.h"

/**
 * Viewport of the game. Updates the significance manager with the position of the player, and lets navigation keys focus the first widget.
 */
UCLASS()
class VARNHOLT_API UQPGameViewportClient : public UGameViewportClient
{
	GENERATED_BODY()
public:
	void Tick(float deltaTime) override;
	bool InputKey(const FInputKeyEventArgs& event) override;
	/** Releases all keys, because the viewport would not notice when they are released. */
	void LostFocus(FViewport* viewport) override;
	bool HandleToggleFullscreenCommand() override;
};
