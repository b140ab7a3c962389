#include "Engine/World.h"
#include "GameFramework/DefaultPhysicsVolume.h"
#include "GameFramework/WorldSettings.h"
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
	PhysicsScene->Simulate(deltaSeconds, GetGravityZ());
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
