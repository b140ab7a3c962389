#include "SampleLockerWindow.h"

#include "Customization/QPPlayerCustomizationDesc.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPUnlockSubsystem.h"

void USampleLockerWindow::Helmet()
{
	AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	AQPPlayerState* const state = player->GetPlayerState<AQPPlayerState>();
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(player);
	if (!state || !unlocks)
	{
		return;
	}
	TArray<TSubclassOf<UQPPlayerHelmetCustomizationDesc>> owned = Helmets;
	for (const TSubclassOf<UQPPlayerCustomizationDesc>& find : unlocks->GetAllCustomizationsAvailable())
	{
		const TSubclassOf<UQPPlayerHelmetCustomizationDesc> helmet = find.Get();
		if (helmet && unlocks->IsCustomizationUnlockedForPlayer(helmet.Get(), player))
		{
			owned.Add(helmet);
		}
	}
	if (owned.IsEmpty())
	{
		return;
	}
	FPlayerCustomizationData look = state->GetPlayerCustomizationData();
	look.HelmetCustomizationDesc = owned[(owned.Find(look.HelmetCustomizationDesc) + 1) % owned.Num()];
	state->SetPlayerCustomizationData(look);
}
