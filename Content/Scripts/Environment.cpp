// Weather, water and plants.

#include "Components/SplineComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "Environment/QPEnvironmentSettings.h"
#include "Environment/QPRiver.h"
#include "Environment/QPSporeFlower.h"
#include "Environment/QPWeatherReaction.h"
#include "Equipment/QPDotComponent.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Resources/QPResourceDeposit.h"

namespace
{
	/** Sets the amount of rain for materials, from 0 to 1. */
	void SetRain(const AActor& actor, float share)
	{
		const UMaterialParameterCollection* const parameters = UQPEnvironmentSettings::GetWeatherParameters();
		// Null while the world is being destroyed.
		if (UMaterialParameterCollectionInstance* const here = actor.GetWorld()->GetParameterCollectionInstance(parameters))
		{
			here->SetScalarParameterValue(TEXT("Rain"), share);
		}
	}
	const FScriptBodyRegistration Come(
		TEXT("Rain.Come"), MakeScriptBody([](AQPWeatherReaction* self, float, float percentage) { SetRain(*self, percentage); }));
	const FScriptBodyRegistration Go(TEXT("Rain.Go"),
		MakeScriptBody([](AQPWeatherReaction* self, float, float percentage) { SetRain(*self, 1 - percentage); }));
	const FScriptBodyRegistration Finish(
		TEXT("Rain.Finish"), MakeScriptBody([](AQPWeatherReaction* self, bool isOver) { SetRain(*self, isOver ? 0.f : 1.f); }));

	/** Sets the course of the river, which flows down to the lake and ends in it. */
	void FindCourse(AQPRiver* self)
	{
		USplineComponent& course = *self->GetRiverSpline();
		course.SetSplinePoints({FVector(0, 0, 0), FVector(-2000, 100, 0), FVector(-4500, 0, 0)}, ESplineCoordinateSpace::Local);
		// Y is the width in meters, and Z the strength of the current in percent. X has no effect.
		course.SetScaleAtSplinePoint(0, FVector(1, 8, 100), false);
		course.SetScaleAtSplinePoint(1, FVector(1, 8, 100), false);
		course.SetScaleAtSplinePoint(2, FVector(1, 12, 20));
	}
	const FScriptBodyRegistration Course(TEXT("Brook.FindCourse"), MakeScriptBody(&FindCourse));

	const FScriptBodyRegistration Wither(TEXT("SporeFlower.Wither"),
		MakeScriptBody([](AQPSporeFlower* self) { self->FindComponentByClass<UQPDotComponent>()->Deactivate(); }));

	/** Hides a deposit that is used up. */
	void TakeAway(AQPResourceDeposit* self, TSubclassOf<UQPResourceDescriptor>)
	{
		self->SetActorHiddenInGame(true);
		self->SetActorEnableCollision(false);
	}
	const FScriptBodyRegistration Vanish(TEXT("Deposit.Vanish"), MakeScriptBody(&TakeAway));
}
