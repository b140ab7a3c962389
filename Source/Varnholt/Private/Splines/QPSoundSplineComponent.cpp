#include "Splines/QPSoundSplineComponent.h"

#include "Components/SplineComponent.h"
#include "GameFramework/Actor.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"

UQPSoundSplineComponent::UQPSoundSplineComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryComponentTick.bCanEverTick = false;
	Mobility = EComponentMobility::Static;
}

void UQPSoundSplineComponent::Activate(bool reset)
{
	Super::Activate(reset);
	const USplineComponent* const spline = Cast<USplineComponent>(GetAttachParent());
	const float length = spline ? spline->GetSplineLength() : 0;
	const int32 steps = spline ? UQPSplineMeshGenerationLibrary::GetNumPieces(length, mEmitterInterval) : 0;
	if (steps == 0)
	{
		return;
	}
	TArray<FVector> places;
	for (int32 index = 0; index <= steps; ++index)
	{
		places.Add(spline->GetLocationAtDistanceAlongSpline(length * float(index) / float(steps), ESplineCoordinateSpace::World));
	}
	SetMultiplePositions(places, EAkMultiPositionType::MultiDirections);
}

void UQPSoundSplineComponent::SetAutoActivate(bool autoActivate)
{
	Super::SetAutoActivate(autoActivate);
	if (GetOwner() && GetOwner()->IsRunningUserConstructionScript() && IsActive())
	{
		SetActive(autoActivate);
	}
}

void UQPSoundSplineComponent::SetEmitterInterval(float interval)
{
	if (IsActive())
	{
		UE_LOG(LogTemp, Warning, TEXT("Trying to change emitter interval on a already active component %s::%s, not supported"),
			*GetFullNameSafe(GetOwner()), *GetName());
		return;
	}
	mEmitterInterval = interval;
}
