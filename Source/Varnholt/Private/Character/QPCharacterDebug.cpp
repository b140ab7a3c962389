#include "Buildables/QPBuildable.h"
#include "Character/QPCharacterPlayer.h"
#include "DrawDebugHelpers.h"
#include "Engine/Engine.h"
#include "Engine/LocalPlayer.h"
#include "EngineUtils.h"
#include "HAL/IConsoleManager.h"
#include "Player/QPPlayerController.h"
#include "SceneView.h"

static TAutoConsoleVariable<int32> DisplayBuildableRange(
	TEXT("buildable.DisplayBuildableRange"), 3000, TEXT("Sets the range for DisplayBuildableNames, default value is 3000"));

void AQPCharacterPlayer::DebugBuildablesInFrustum() const
{
	const AQPPlayerController* const controller = GetQPPlayerController();
	const ULocalPlayer* const player = controller ? controller->GetLocalPlayer() : nullptr;
	FSceneView view;
	int32 count = 0;
	if (player && player->CalcSceneView(view))
	{
		const double range = DisplayBuildableRange.GetValueOnGameThread();
		for (AQPBuildable* const building : TActorRange<AQPBuildable>(GetWorld()))
		{
			const FBox room = building->GetComponentsBoundingBox();
			if (FVector::DistSquared(building->GetActorLocation(), GetActorLocation()) < FMath::Square(range) &&
				view.ViewFrustum.IntersectSphere(room.GetCenter(), room.GetExtent().Size()))
			{
				++count;
				DrawDebugString(GetWorld(), room.GetCenter(), building->GetName(), nullptr, FColor::White, 0.f);
			}
		}
	}
	constexpr float OneFrame = -1.f;
	GEngine->AddOnScreenDebugMessage(-1, OneFrame, FColor::Blue, FString::FromInt(count));
}
