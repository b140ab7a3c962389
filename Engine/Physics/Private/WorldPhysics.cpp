#include "Engine/World.h"
#include "GameFramework/DefaultPhysicsVolume.h"
#include "GameFramework/WorldSettings.h"
#include "Misc/App.h"
#include "PhysicsEngine/PhysScene.h"

void UWorld::CreatePhysicsScene()
{
	if (!PhysicsScene)
	{
		PhysicsScene = new FPhysScene();
	}
}

void UWorld::DestroyPhysicsScene()
{
	delete PhysicsScene;
	PhysicsScene = nullptr;
}

void UWorld::StepPhysics(float deltaSeconds)
{
	PhysicsScene->AnswerPending();
	PhysicsScene->OnPhysScenePreTick.Broadcast(PhysicsScene, deltaSeconds);
	// Limits the computing time to half the last frame's length. Otherwise, each long frame could cause an even longer one.
	constexpr double largestShare = 0.5;
	PhysicsScene->Simulate(deltaSeconds, GetGravityZ(),
		FProcessFacts::Get().RunsInRealTime ? largestShare * DeltaRealTimeSeconds : TNumericLimits<double>::Max());
}

APhysicsVolume* UWorld::GetDefaultPhysicsVolume() const
{
	if (!DefaultPhysicsVolume)
	{
		FActorSpawnParameters parameters;
		parameters.ObjectFlags |= RF_Transient;
		DefaultPhysicsVolume = const_cast<UWorld*>(this)->SpawnActor<ADefaultPhysicsVolume>(parameters);
	}
	return DefaultPhysicsVolume;
}
