#pragma once

#include "Interface/QPGameUI.h"
#include "SampleScreen.generated.h"

class AQPHUD;

/**
 * The root of all screens. What tells players of the world and of themselves hides when they want to see the picture alone; windows
 * stay.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleScreen : public UQPGameUI
{
	GENERATED_BODY()
public:
	/** From then on it shows and hides what the HUD of its player says. */
	void FollowHUD();

private:
	AQPHUD* GetHUD() const;
	UFUNCTION()
	void ShowOrHide(bool hideHUD);
	UFUNCTION()
	void ShowCrosshair(bool isVisible, UTexture2D* texture, FLinearColor color);
};
