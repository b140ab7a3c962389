#include "SceneView.h"

#include "Camera/CameraTypes.h"
#include "Camera/PlayerCameraManager.h"
#include "Engine/GameViewportClient.h"
#include "Engine/LocalPlayer.h"
#include "GameFramework/PlayerController.h"

bool FConvexVolume::IntersectSphere(const FVector& origin, double radius) const
{
	return !Planes.ContainsByPredicate([&](const FPlane& plane) { return plane.PlaneDot(origin) > radius; });
}

FSceneView::FSceneView(const FMinimalViewInfo& view, const FIntPoint& size, bool maintainsVerticalFOV)
	: ViewLocation(view.Location)
{
	const double known = FMath::Tan(FMath::DegreesToRadians(FMath::Clamp(double(view.FOV), 1., 170.) / 2));
	const double aspect = double(FMath::Max(size.X, 1)) / FMath::Max(size.Y, 1);
	const double right = maintainsVerticalFOV ? known * aspect : known;
	const double up = maintainsVerticalFOV ? known : known / aspect;
	const FQuat rotation = view.Rotation.Quaternion();
	for (const FVector& normal :
		{FVector(-right, 1, 0), FVector(-right, -1, 0), FVector(-up, 0, 1), FVector(-up, 0, -1), FVector(-1, 0, 0)})
	{
		ViewFrustum.Planes.Emplace(view.Location, rotation.RotateVector(normal.GetSafeNormal()));
	}
}

bool ULocalPlayer::CalcSceneView(FSceneView& outView) const
{
	if (!ViewportClient || !PlayerController || !PlayerController->PlayerCameraManager)
	{
		return false;
	}
	outView = FSceneView(PlayerController->PlayerCameraManager->GetCameraCacheView(), ViewportClient->Viewport.Size,
		AspectRatioAxisConstraint == AspectRatio_MaintainYFOV);
	return true;
}

void APlayerController::GetViewportSize(int32& outX, int32& outY) const
{
	const ULocalPlayer* const player = GetLocalPlayer();
	const FIntPoint size = player && player->ViewportClient ? player->ViewportClient->Viewport.Size : FIntPoint(0, 0);
	outX = size.X;
	outY = size.Y;
}
