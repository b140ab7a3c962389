#include "Interface/QPPlayerNameTagWidget.h"

#include "Character/QPCharacterPlayer.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPHUD.h"

void UQPPlayerNameTagWidget::NativeConstruct()
{
	Super::NativeConstruct();
	if (AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>())
	{
		body->UpdatePlayerNameWidget();
	}
	const APlayerController* const player = GetOwningPlayer();
	mCachedLocalHUD = player ? player->GetHUD<AQPHUD>() : nullptr;
	if (mCachedLocalHUD)
	{
		mCachedLocalHUD->mOnHiddenHUDModeChanged.AddUniqueDynamic(this, &UQPPlayerNameTagWidget::OnHiddenHUDModeChanged);
		OnHiddenHUDModeChanged(mCachedLocalHUD->GetHiddenHUDMode());
	}
}

void UQPPlayerNameTagWidget::OnHiddenHUDModeChanged(bool hideHUD)
{
	SetVisibility(hideHUD ? ESlateVisibility::Hidden : ESlateVisibility::Visible);
}

void UQPPlayerNameTagWidget::UpdatePlayerData(const FString& name, const FLinearColor& color, bool isOnline, bool isCheckmarked)
{
	mPlayerName = name;
	mPlayerColor = color;
	mIsPlayerOnline = isOnline;
	mIsPlayerCheckmarked = isCheckmarked;
	OnPlayerDataUpdated();
}
