#include "Cheats/QPCheatManager.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPPlanet.h"
#include "Environment/QPSkySphere.h"
#include "Environment/QPWeatherReaction.h"
#include "Environment/QPWorldEventSubsystem.h"
#include "VarnholtLog.h"

void UQPCheatManager::ForceSetWeatherType(TSubclassOf<AQPWeatherReaction> Reaction)
{
	for (AQPSkySphere* const sky : TActorRange<AQPSkySphere>(GetWorld()))
	{
		const int32 state = sky->GetWeatherStates().IndexOfByPredicate(
			[&](const FWeatherChanceEntry& entry) { return entry.mWeatherBehaviour == Reaction; });
		if (state != INDEX_NONE)
		{
			sky->SetWeatherState(state);
			return;
		}
	}
}

void UQPCheatManager::LockWeather(bool bState)
{
	for (AQPSkySphere* const sky : TActorRange<AQPSkySphere>(GetWorld()))
	{
		sky->SetIsWeatherLocked(bState);
	}
}

void UQPCheatManager::Server_SetPlanetMovementEnabled_Implementation(bool enabled)
{
	for (AQPPlanet* const planet : TActorRange<AQPPlanet>(GetWorld()))
	{
		planet->EnableMovement(enabled);
	}
}

void UQPCheatManager::Server_SetPlanetPosition_Implementation(float value)
{
	for (AQPPlanet* const planet : TActorRange<AQPPlanet>(GetWorld()))
	{
		planet->SetPosition(FMath::Clamp(value, 0.f, 1.f));
	}
}

void UQPCheatManager::Server_SetPlanetPositionDeg_Implementation(int32 value)
{
	Server_SetPlanetPosition_Implementation(float(FMath::Clamp(value / 360., 0., 1.)));
}

void UQPCheatManager::Server_SetPlanetSpeedMultiplier_Implementation(float multiplier)
{
	for (AQPPlanet* const planet : TActorRange<AQPPlanet>(GetWorld()))
	{
		if (FMath::IsFinite(multiplier))
		{
			planet->SetMovementMultiplier(multiplier);
		}
	}
}

void UQPCheatManager::Server_TriggerRandomWorldEvent_Implementation()
{
	AQPWorldEventSubsystem* const events = AQPWorldEventSubsystem::Get(GetWorld());
	if (!events || !events->TriggerRandomWorldEvent(false))
	{
		UE_LOG(LogCheatManager, Warning, TEXT("TriggerRandomWorldEvent: there is none in this world that could begin."));
	}
}
