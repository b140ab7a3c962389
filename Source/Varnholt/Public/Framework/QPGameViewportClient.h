#pragma once

#include "Engine/GameViewportClient.h"
#include "QPGameViewportClient.generated.h"

/**
 * Viewport of the game. Updates the significance manager with the position of the player. If no widget has the focus and the player presses
 * a navigation key, gives the focus to the first widget that accepts it.
 */
UCLASS()
class VARNHOLT_API UQPGameViewportClient : public UGameViewportClient
{
	GENERATED_BODY()
public:
	void Tick(float deltaTime) override;
	bool InputKey(const FInputKeyEventArgs& event) override;
	/** Releases all keys in the game, because without the focus, the viewport is not notified when the player releases them. */
	void LostFocus(FViewport* viewport) override;
	bool HandleToggleFullscreenCommand() override;
};
