#include "FactoryTick/QPVertexAnimationNotifySubsystem.h"

#include "Engine/World.h"
#include "FactoryTick/QPAnimatedMachineMesh.h"
#include "GameFramework/PlayerController.h"

void UVertexAnimationNotifySubsystem::Tick(float deltaTime)
{
	const APlayerController* const player = GetWorld()->GetFirstPlayerController();
	if (!player || !player->IsLocalController() || !player->GetPawnOrSpectator())
	{
		return;
	}
	FVector eyes;
	FRotator rotation;
	player->GetPlayerViewPoint(eyes, rotation);
	// Uses a copy, because an effect may remove a machine, and so change mRelevantProxies.
	const TArray<TObjectPtr<UQPAnimatedMachineMesh>> meshes = mRelevantProxies;
	for (UQPAnimatedMachineMesh* const mesh : meshes)
	{
		if (IsValid(mesh) && mesh->IsRegistered())
		{
			mesh->UpdateEffectTimeline(deltaTime, float(FVector::Dist(eyes, mesh->GetComponentLocation())));
		}
	}
}
