#include "Decor/QPBuildableRamp.h"

#include "Components/SceneComponent.h"

AQPBuildableRamp::AQPBuildableRamp(const FObjectInitializer& initializer) : Super(initializer)
{
	mOcclusionShape = EQPRainOcclusionShape::ROCS_Ramp;
}

float AQPBuildableRamp::CalculateRampAngle() const
{
	return FMath::RadiansToDegrees(FMath::Asin(FMath::Clamp(mElevation / mDepth, -1.f, 1.f)));
}

void AQPBuildableRamp::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	constexpr int32 DoubleRampsStandInTheirMiddle = 27;
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	if (mIsDoubleRamp && saveVersion < DoubleRampsStandInTheirMiddle)
	{
		RootComponent->UnregisterComponent();
		RootComponent->SetMobility(EComponentMobility::Movable);
		SetActorLocation(GetActorLocation() + FVector(0, 0, mHeight));
		RootComponent->SetMobility(EComponentMobility::Static);
		RootComponent->RegisterComponent();
	}
}
