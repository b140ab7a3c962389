#include "Camera/PlayerCameraManager.h"
#include "Engine/LatentActionManager.h"
#include "Engine/Level.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/WorldSettings.h"
#include "SceneInterface.h"
#include "Tickable.h"
#include "TickSchedule.h"
#include "TimerManager.h"

bool UWorld::IsPaused() const
{
	if (AuthorityGameMode)
	{
		return AuthorityGameMode->IsPaused();
	}
	const AWorldSettings* const settings = GetWorldSettings();
	return settings && settings->GetPauserPlayerState();
}

void UWorld::AdvanceTime(float deltaSeconds)
{
	const AWorldSettings* const settings = GetWorldSettings();
	DeltaRealTimeSeconds = deltaSeconds;
	RealTimeSeconds += deltaSeconds;
	DeltaTimeSeconds = settings ? settings->FixupDeltaSeconds(deltaSeconds) : deltaSeconds;
	UnpausedTimeSeconds += DeltaTimeSeconds;
	if (!IsPaused())
	{
		TimeSeconds += DeltaTimeSeconds;
		AudioTimeSeconds += deltaSeconds;
	}
}

void UWorld::Tick(ELevelTick tickType, float deltaSeconds)
{
	TGuardValue<bool> inTick(bInTick, true);
	FWorldDelegates::OnWorldTickStart.Broadcast(this, tickType, deltaSeconds);
	if (NetDriver)
	{
		NetDriver->TickDispatch(deltaSeconds);
	}
	AdvanceTime(deltaSeconds);
	const bool paused = IsPaused();
	const float delta = DeltaTimeSeconds;
	if (!paused)
	{
		TimerManager->Advance(delta);
	}
	UpdateLevelStreaming();

	// Runs one tick group after the other. TG_DuringPhysics updates only the factory.
	FWorldDelegates::OnWorldPreActorTick.Broadcast(this, tickType, delta);
	TickSchedule->BeginFrame(delta, paused ? LEVELTICK_PauseTick : tickType);
	TickSchedule->RunGroup(TG_PrePhysics);
	TickSchedule->RunGroup(TG_StartPhysics);
	TickSchedule->RunGroup(TG_DuringPhysics);
	if (!paused)
	{
		StepPhysics(delta);
	}
	TickSchedule->RunGroup(TG_EndPhysics);
	TickSchedule->RunGroup(TG_PostPhysics);
	if (!paused)
	{
		LatentActionManager->ProcessLatentActions(delta);
		TimerManager->Tick();
	}
	FTickableGameObject::TickObjects(this, delta, paused);
	TickSchedule->RunGroup(TG_PostUpdateWork);
	TickSchedule->RunGroup(TG_LastDemotable);
	FWorldDelegates::OnWorldPostActorTick.Broadcast(this, tickType, delta);

	for (auto controller = GetPlayerControllerIterator(); controller; ++controller)
	{
		if (APlayerCameraManager* const camera = (*controller)->PlayerCameraManager)
		{
			camera->UpdateCamera(delta);
		}
	}
	Scene->EndFrame();
	if (NetDriver)
	{
		NetDriver->TickFlush(deltaSeconds);
	}
	for (ULevel* level : Levels)
	{
		level->CompactActors();
	}
}
