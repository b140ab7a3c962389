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
	// Effects may do anything, also take a machine away.
	const TArray<TObjectPtr<UQPAnimatedMachineMesh>> meshes = mRelevantProxies;
	for (UQPAnimatedMachineMesh* const mesh : meshes)
	{
		if (!IsValid(mesh) || !mesh->IsRegistered())
		{
			continue;
		}
		const float length = mesh->mSequenceLength;
		const float played = mesh->GetNow() - mesh->mAnimationStartTime;
		if (mesh->mIsPlaying && length > 0 &&
			FMath::FloorToInt(played * mesh->mAnimationSpeed / length) >
				FMath::FloorToInt((played - deltaTime) * mesh->mAnimationSpeed / length) &&
			played > deltaTime)
		{
			mesh->OnLoopEnded();
		}
		const float distance = float(FVector::Dist(eyes, mesh->GetComponentLocation()));
		mesh->mTimeSinceLastTick += deltaTime;
		const float interval = mesh->GetEffectInterval(FMath::Clamp(distance / mesh->mSignificanceRange, 0.01f, 1.f));
		// Machines that the player has come near to at once should not all be looked at in the same frames.
		if (mesh->mTimeSinceLastTick >= interval * FMath::FRandRange(0.5f, 1.5f))
		{
			mesh->UpdateEffectTimeline(Exchange(mesh->mTimeSinceLastTick, 0.f), distance);
		}
	}
}
