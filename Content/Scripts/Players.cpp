// Respawning, wind sounds and mining by hand.

#include "AkComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Equipment/QPResourceMiner.h"
#include "Interface/QPHUD.h"
#include "Player/QPPlayerController.h"
#include "Resources/QPResourceNode.h"
#include "TimerManager.h"

namespace
{
	const FScriptBodyRegistration Respawn(TEXT("Player.RespawnAtOnce"), MakeScriptBody(
																			[](AQPPlayerController* player, bool isJoining)
																			{
																				if (AQPHUD* const hud = player->GetHUD<AQPHUD>())
																				{
																					hud->ShowRespawnUI();
																				}
																				player->Server_Respawn();
																			}));
	const FScriptBodyRegistration Wind(TEXT("Player.GetWind"),
		MakeScriptBody([](const AQPPlayerController* player) { return player->FindComponentByClass<UAkComponent>(); }));

	// Duration of one swing of the pick. Each swing completes one mining cycle.
	constexpr float SwingSeconds = 3.f;
	const FScriptBodyRegistration StartSwinging(
		TEXT("Pick.StartSwinging"), MakeScriptBody(
										[](AQPResourceMiner* pick)
										{
											FTimerHandle swing;
											pick->GetWorldTimerManager().SetTimer(
												swing, pick, &AQPResourceMiner::LocalCompleteMiningCycle, SwingSeconds, true);
										}));
	const FScriptBodyRegistration StopSwinging(TEXT("Pick.StopSwinging"),
		MakeScriptBody(
			[](AQPResourceMiner* pick, AQPResourceNode* node) { pick->GetWorldTimerManager().ClearAllTimersForObject(pick); }));
}
