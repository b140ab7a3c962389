#pragma once

#include "Interface/QPGameUI.h"
#include "SampleScreen.generated.h"

class AQPHUD;

/** Root widget of all screens during a game. Follows the HUD's settings: if the HUD is hidden, only windows stay visible. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleScreen : public UQPGameUI
{
	GENERATED_BODY()
public:
	/** Starts to follow the visibility and the crosshair of the player's HUD. */
	void FollowHUD();

private:
	AQPHUD* GetHUD() const;
	UFUNCTION()
	void ShowOrHide(bool hideHUD);
	UFUNCTION()
	void ShowCrosshair(bool isVisible, UTexture2D* texture, FLinearColor color);
};
