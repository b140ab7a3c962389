#include "SampleScreen.h"

#include "Components/Image.h"
#include "Engine/Texture2D.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPHUD.h"

AQPHUD* USampleScreen::GetHUD() const
{
	const APlayerController* const player = GetOwningPlayer();
	return player ? player->GetHUD<AQPHUD>() : nullptr;
}

void USampleScreen::FollowHUD()
{
	if (AQPHUD* const hud = GetHUD())
	{
		hud->mOnCrosshairUpdated.AddUniqueDynamic(this, &USampleScreen::ShowCrosshair);
		hud->mOnSelvoModeChanged.AddUniqueDynamic(this, &USampleScreen::ShowOrHide);
		hud->mOnPartialSelvoModeChanged.AddUniqueDynamic(this, &USampleScreen::ShowOrHide);
		hud->mOnHiddenHUDModeChanged.AddUniqueDynamic(this, &USampleScreen::ShowOrHide);
		hud->mOnHUDVisibilityChanged.AddUniqueDynamic(this, &USampleScreen::ShowOrHide);
		ShowOrHide(true);
	}
}

void USampleScreen::ShowOrHide(bool)
{
	const AQPHUD* const hud = GetHUD();
	const bool isHidden =
		hud && (hud->GetSelvoMode() || hud->GetPartialSelvoMode() || hud->GetHiddenHUDMode() || !hud->GetHUDVisibility());
	if (UWidget* const display = GetWidgetFromName(TEXT("Display")))
	{
		display->SetVisibility(isHidden ? ESlateVisibility::Hidden : ESlateVisibility::SelfHitTestInvisible);
	}
}

void USampleScreen::ShowCrosshair(bool isVisible, UTexture2D* texture, FLinearColor color)
{
	if (UImage* const crosshair = Cast<UImage>(GetWidgetFromName(TEXT("Crosshair"))))
	{
		FSlateBrush brush = crosshair->GetBrush();
		brush.SetResourceObject(texture);
		brush.TintColor = FSlateColor(color);
		crosshair->SetBrush(brush);
		crosshair->SetVisibility(isVisible ? ESlateVisibility::HitTestInvisible : ESlateVisibility::Hidden);
	}
}
