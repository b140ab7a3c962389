// What players do by themselves.

#include "AkComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Player/QPPlayerController.h"

namespace
{
	// There is no picture that could fade first.
	const FScriptBodyRegistration Respawn(TEXT("Player.RespawnAtOnce"),
		MakeScriptBody([](AQPPlayerController* player, bool isJoining) { player->Server_Respawn(); }));
	const FScriptBodyRegistration Wind(TEXT("Player.GetWind"),
		MakeScriptBody([](const AQPPlayerController* player) { return player->FindComponentByClass<UAkComponent>(); }));
}
