#include "Cheats/QPProfileSpline.h"

AQPProfileSpline::AQPProfileSpline()
{
	PrimaryActorTick.bCanEverTick = true;
}

void AQPProfileSpline::Tick(float deltaSeconds)
{
	constexpr float Hitch = 0.045f;
	Super::Tick(deltaSeconds);
	if (deltaSeconds > Hitch)
	{
		UE_LOG(LogTemp, Warning, TEXT("@@Hitch %f, Spline duration: %f, Location: %s"), deltaSeconds, GetCurrentDuration(),
			*GetCurrentView().ToString());
	}
}
