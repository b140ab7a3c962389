#include "Interface/QPPlayerNameTagWidget.h"

void UQPPlayerNameTagWidget::UpdatePlayerData(const FString& name, const FLinearColor& color, bool isOnline, bool isCheckmarked)
{
	mPlayerName = name;
	mPlayerColor = color;
	mIsPlayerOnline = isOnline;
	mIsPlayerCheckmarked = isCheckmarked;
	OnPlayerDataUpdated();
}
