// Whom radiation reaches, and how much of it.

#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPRadiationInterface.h"
#include "Environment/QPRadioactivitySubsystem.h"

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
	// Spread over a sphere: 1 / (4 * PI).
	constexpr float Spread = 0.07957747f;
	return FMath::Exp(-(distance * falloff)) * float(amount) * (Spread / (distance * distance) * decay);
}

void AQPRadioactivitySubsystem::ExposeActors(float dt)
{
	constexpr float MetresPerUnit = 0.01f;
	// Right on top of a source the formula has no answer.
	const float leastDistance = FMath::Max(mMinDistanceToSource, 0.01f);

	mAffectedActors.Reset();
	mAffectedActorIntensities.Reset();
	for (AActor* const actor : mPotentiallyAffectedActors)
	{
		if (IsValid(actor) && IQPRadiationInterface::Execute_CanReceiveRadiation(actor))
		{
			mAffectedActors.Add(actor);
		}
	}
	for (AActor* const actor : mAffectedActors)
	{
		const FVector place = actor->GetActorLocation();
		float intensity = 0.f;
		FVector direction = FVector::ZeroVector;
		for (const auto& [owner, source] : mSources)
		{
			for (const FRadioactiveEmitter& emitter : source.Emitters)
			{
				const FVector way = emitter.WorldLocation - place;
				const float distance = FMath::Max(float(way.Size()) * MetresPerUnit, leastDistance);
				const float received =
					FMath::Max(calculateIntensity(emitter.Amount, emitter.Decay, distance, mRadiationFalloffByDistance), 0.f);
				intensity += received;
				direction += way * double(received);
			}
		}
		mAffectedActorIntensities.Add(intensity);
		if (intensity > mMinRadiationThreshold)
		{
			const float amount = FMath::IsNearlyZero(mMaxIntensity) ? 1.f : FMath::Clamp(intensity / mMaxIntensity, 0.f, 1.f);
			IQPRadiationInterface::Execute_ReceiveRadiation(actor, amount, dt, direction, mRadiationDamageType);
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
	for (const auto& [owner, source] : mSources)
	{
		emitters += source.Emitters.Num();
		sources.Add({float(source.Emitters.Num()), FString::Printf(TEXT("%i @ %s"), source.Emitters.Num(), *GetNameSafe(owner))});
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
	lines.DrawString(FString::Printf(TEXT("Radioactive Sources: %i"), mSources.Num()), 8.f);
	lines.ShiftYDrawPosition(Gap);
	lines.DrawString(FString::Printf(TEXT("Radioactive Emitters: %d"), emitters), 8.f);
	lines.ShiftYDrawPosition(Gap);
	drawSorted(sources);
	lines.DrawString(TEXT("Exposure Levels:"), 8.f);
	lines.ShiftYDrawPosition(Gap);
	drawSorted(exposures);
}
