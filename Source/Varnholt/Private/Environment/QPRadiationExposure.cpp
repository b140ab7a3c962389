// Actors that radiation reaches, and the intensity of their exposure

#include "Async/ParallelFor.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPRadiationInterface.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "QPRadiationField.h"

void AQPRadioactivitySubsystem::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	GetWorld()->AddOnActorSpawnedHandler(
		UWorld::FOnActorSpawnedDelegate::CreateUObject(this, &AQPRadioactivitySubsystem::OnActorSpawned));
	for (FActorIterator actor(GetWorld()); actor; ++actor)
	{
		OnActorSpawned(*actor);
	}
}

void AQPRadioactivitySubsystem::OnActorSpawned(AActor* spawnedActor)
{
	if (spawnedActor->GetClass()->ImplementsInterface(UQPRadiationInterface::StaticClass()))
	{
		spawnedActor->OnDestroyed.AddUniqueDynamic(this, &AQPRadioactivitySubsystem::OnActorDestroyed);
		mPotentiallyAffectedActors.Add(spawnedActor);
	}
}

void AQPRadioactivitySubsystem::OnActorDestroyed(AActor* destroyedActor)
{
	mPotentiallyAffectedActors.RemoveSwap(destroyedActor);
}

float AQPRadioactivitySubsystem::calculateIntensity(int32 amount, float decay, float distance, float falloff)
{
	// 1 / (4 * PI), because radiation spreads over a sphere.
	constexpr float Spread = 0.07957747f;
	return FMath::Exp(-(distance * falloff)) * float(amount) * (Spread / (distance * distance) * decay);
}

void AQPRadioactivitySubsystem::ExposeActors(float dt)
{
	mAffectedActors.Reset();
	mAffectedActorIntensities.Reset();
	for (AActor* const actor : mPotentiallyAffectedActors)
	{
		if (IsValid(actor) && IQPRadiationInterface::Execute_CanReceiveRadiation(actor))
		{
			mAffectedActors.Add(actor);
		}
	}
	const FQPRadiationField::FLaws laws{
		// The formula is not defined for a distance of 0.
		.LeastDistance = FMath::Max(mMinDistanceToSource, 0.01f),
		.Falloff = FMath::Max(mRadiationFalloffByDistance, 0.f),
		// Far below the threshold, so that the distant sources that are skipped make no difference.
		.Negligible = mMinRadiationThreshold * 0.0005f,
	};
	TArray<FQPRadiationField::FExposure> exposures;
	exposures.SetNum(mAffectedActors.Num());
	ParallelFor(TEXT("Radiation"), exposures.Num(), 1,
		[&](int32 index) { exposures[index] = mField->Measure(mAffectedActors[index]->GetActorLocation(), laws); });
	for (const FQPRadiationField::FExposure& exposure : exposures)
	{
		mAffectedActorIntensities.Add(exposure.Intensity);
	}
	// Works on a copy, because an actor that dies may remove others from the list.
	const TArray<AActor*> actors(mAffectedActors);
	for (int32 index = 0; index < actors.Num(); ++index)
	{
		const float intensity = exposures[index].Intensity;
		if (intensity > mMinRadiationThreshold && IsValid(actors[index]))
		{
			const float amount = FMath::IsNearlyZero(mMaxIntensity) ? 1.f : FMath::Clamp(intensity / mMaxIntensity, 0.f, 1.f);
			IQPRadiationInterface::Execute_ReceiveRadiation(
				actors[index], amount, dt, exposures[index].Direction, mRadiationDamageType);
		}
	}
}

void AQPRadioactivitySubsystem::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	if (!info.IsDisplayOn(TEXT("Radiation")))
	{
		return;
	}
	constexpr float Gap = 10.f;
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.SetFont(UEngine::GetSmallFont());
	lines.SetDrawColor(FColor::White);

	TArray<TPair<float, FString>> sources;
	int32 emitters = 0;
	for (const FSources* const list : {&mSources, &mMovingSources})
	{
		for (const auto& [owner, source] : *list)
		{
			emitters += source.Emitters.Num();
			sources.Add(
				{float(source.Emitters.Num()), FString::Printf(TEXT("%i @ %s"), source.Emitters.Num(), *GetNameSafe(owner))});
		}
	}
	TArray<TPair<float, FString>> exposures;
	for (int32 index = 0; index < mAffectedActors.Num(); ++index)
	{
		const float intensity = mAffectedActorIntensities[index];
		if (intensity > mMinRadiationThreshold)
		{
			exposures.Add({intensity, FString::Printf(TEXT("%0.5f @ %s"), intensity, *GetNameSafe(mAffectedActors[index]))});
		}
	}
	const auto drawSorted = [&lines](TArray<TPair<float, FString>>& entries)
	{
		entries.Sort([](const TPair<float, FString>& a, const TPair<float, FString>& b) { return a.Key > b.Key; });
		for (const TPair<float, FString>& entry : entries)
		{
			lines.DrawString(entry.Value, 16.f);
		}
	};

	lines.DrawString(GetName());
	lines.ShiftYDrawPosition(Gap);
	lines.DrawString(FString::Printf(TEXT("Radioactive Sources: %i"), sources.Num()), 8.f);
	lines.ShiftYDrawPosition(Gap);
	lines.DrawString(FString::Printf(TEXT("Radioactive Emitters: %d"), emitters), 8.f);
	lines.ShiftYDrawPosition(Gap);
	drawSorted(sources);
	lines.DrawString(TEXT("Exposure Levels:"), 8.f);
	lines.ShiftYDrawPosition(Gap);
	drawSorted(exposures);
}
