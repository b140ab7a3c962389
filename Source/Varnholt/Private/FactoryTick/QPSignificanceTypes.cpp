#include "Components/SplineComponent.h"
#include "Environment/QPAmbientSoundSpline.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "FactoryTick/QPSignificanceManager.h"
#include "GameFramework/Volume.h"
#include "Machines/QPBuildableFactory.h"
#include "Particles/ParticleSystem.h"
#include "Particles/ParticleSystemComponent.h"
#include "Railways/QPTrain.h"

// Functions that measure how significant an object is, from 0 to 1, and functions that react to changes. The former run on workers and must
// not modify anything.

namespace
{
	using FManaged = USignificanceManager::FManagedObjectInfo;

	/** Minimum value at which an object counts as significant. */
	constexpr float Threshold = 0.01f;
	/**
	 * Limits for the distance, as fractions of the object's range. The significance is 1 minus this fraction. An object at Farthest is not
	 * significant.
	 */
	constexpr double Nearest = 0.01;
	constexpr double Farthest = 0.99;
	constexpr float RangeOfOthers = 10000.f;

	float GetRange(UObject* object)
	{
		IQPSignificanceInterface* const significant = Cast<IQPSignificanceInterface>(object);
		return significant ? significant->GetSignificanceRange() : RangeOfOthers;
	}

	FVector GetLocation(const UObject* object)
	{
		const USceneComponent* const component = Cast<USceneComponent>(object);
		const AActor* const actor = Cast<AActor>(object);
		return component ? component->GetComponentLocation() : actor ? actor->GetActorLocation() : FVector::ZeroVector;
	}

	// Functions that measure significance

	float GenericTickSignificance(FManaged* managed, const FTransform& viewpoint)
	{
		constexpr double Reach = 10000.;
		const double distanceSquared = FVector::DistSquared(GetLocation(managed->GetObject()), viewpoint.GetLocation());
		return float(1. - FMath::Min(distanceSquared / FMath::Square(Reach), 1.));
	}

	/** Returns higher values for larger distances, unlike the other significance functions. */
	float ParticleTickSignificance(FManaged* managed, const FTransform& viewpoint)
	{
		constexpr double ReachSquared = 3.2e9;
		const double distanceSquared = FVector::DistSquared(GetLocation(managed->GetObject()), viewpoint.GetLocation());
		return float(FMath::Min(distanceSquared / ReachSquared, 1.));
	}

	float FactorySignificance(FManaged* managed, const FTransform& viewpoint)
	{
		AQPBuildableFactory* const factory = Cast<AQPBuildableFactory>(managed->GetObject());
		if (!factory)
		{
			return 0.f;
		}
		const FBox& bounds = factory->GetCachedBounds();
		const double distance = FVector::Dist(bounds.GetCenter(), viewpoint.GetLocation()) - bounds.GetExtent().Size();
		return float(1. - FMath::Clamp(distance / GetRange(factory), Nearest, 1.));
	}

	/** Calculates the significance from the distance to the viewpoint. If `Range` is 0, uses the object's own range. */
	template <int32 Range>
	float DistanceSignificance(FManaged* managed, const FTransform& viewpoint)
	{
		FVector location = GetLocation(managed->GetObject());
		FVector extent = FVector::OneVector;
		if (const AActor* const actor = Cast<AActor>(managed->GetObject()))
		{
			actor->GetActorBounds(false, location, extent);
		}
		const float distance = float(FVector::Dist(location, viewpoint.GetLocation()) - extent.Size());
		const float range = Range > 0 ? float(Range) : GetRange(managed->GetObject());
		return 1.f - FMath::Clamp(distance / range, float(Nearest), float(Farthest));
	}

	float AudioVolumeSignificance(FManaged* managed, const FTransform& viewpoint)
	{
		const AVolume* const volume = Cast<AVolume>(managed->GetObject());
		if (!volume)
		{
			return 0.f;
		}
		const FBox bounds = volume->GetComponentsBoundingBox(true);
		if (bounds.IsInside(viewpoint.GetLocation()))
		{
			return float(1. - Nearest);
		}
		const double distanceSquared = bounds.ComputeSquaredDistanceToPoint(viewpoint.GetLocation());
		return float(1. - FMath::Clamp(distanceSquared / FMath::Square(GetRange(managed->GetObject())), Nearest, 1.));
	}

	float AmbientSoundSplineSignificance(FManaged* managed, const FTransform& viewpoint)
	{
		AQPAmbientSoundSpline* const sound = Cast<AQPAmbientSoundSpline>(managed->GetObject());
		if (!sound)
		{
			return 0.f;
		}
		const FVector nearest = sound->GetSplineComponent()->FindLocationClosestToWorldLocation(
			viewpoint.GetLocation(), ESplineCoordinateSpace::World);
		const double distanceSquared = FVector::DistSquared(nearest, viewpoint.GetLocation());
		return float(1. - FMath::Clamp(distanceSquared / FMath::Square(sound->GetSignificanceRange()), Nearest, 1.));
	}

	/** Calculates the significance from the distance between the viewpoint and the train's vehicles. */
	float TrainSignificance(FManaged* managed, const FTransform& viewpoint)
	{
		AQPTrain* const train = CastChecked<AQPTrain>(managed->GetObject());
		const double distance =
			FVector::Dist(train->GetSignificanceLocation(), viewpoint.GetLocation()) - train->GetSignificanceRadius();
		return float(1. - FMath::Clamp(distance / train->GetSignificanceRange(), Nearest, 1.));
	}

	// Functions that react to a changed significance

	/** Tick intervals in seconds by significance, from near to far. */
	constexpr struct
	{
		float From;
		float Interval;
	} TickBands[] = {{0.85f, 0.f}, {0.65f, 0.03f}, {0.45f, 0.1f}, {0.25f, 0.3f}, {0.05f, 0.5f}, {0.f, 0.5f}};

	/** Returns the index in TickBands for a significance. `before` is the previous significance, or -1. */
	int32 FindTickBand(float significance, float before)
	{
		for (int32 index = 0; index < int32(UE_ARRAY_COUNT(TickBands)); ++index)
		{
			const float from = TickBands[index].From;
			if (significance > from || (significance == from && (index > 1 || before < from)))
			{
				return index;
			}
		}
		return INDEX_NONE;
	}

	void UpdateTickRate(UObject* object, float before, float now)
	{
		const int32 band = FindTickBand(now, before);
		if (band == FindTickBand(before, INDEX_NONE))
		{
			return;
		}
		UQPSignificanceManager::SetObjectTickRate(object, TickBands[band].Interval);
	}

	/** Calls GainedSignificance or LostSignificance when the significance crosses the threshold, and after the first measurement. */
	void GainSignificanceOnDistancePostSignificance(FManaged* managed, float before, float now, bool isFinal)
	{
		if (isFinal)
		{
			return;
		}
		if (now > Threshold && before <= Threshold)
		{
			IQPSignificanceInterface::Execute_GainedSignificance(managed->GetObject());
		}
		else if ((now < Threshold && before >= Threshold) || before == -1.f)
		{
			IQPSignificanceInterface::Execute_LostSignificance(managed->GetObject());
		}
	}

	void GenericTickPostSignificance(FManaged* managed, float before, float now, bool isFinal)
	{
		if (!isFinal)
		{
			UpdateTickRate(managed->GetObject(), before, now);
		}
	}

	/** The farther away a particle system is, the more important it has to be to stay active. */
	void ParticleTickPostSignificance(FManaged* managed, float before, float now, bool isFinal)
	{
		using enum EParticleSignificanceLevel;
		UParticleSystemComponent* const particles = Cast<UParticleSystemComponent>(managed->GetObject());
		if (IsValid(particles))
		{
			particles->SetRequiredSignificance(now >= 0.9f ? Critical : now >= 0.6f ? High : now >= 0.3f ? Medium : Low);
		}
	}

	/** Reports gained and lost significance, and stops the ticks of distant machines. */
	void FactoryPostSignificance(FManaged* managed, float before, float now, bool isFinal)
	{
		constexpr float TickThreshold = 0.1f;
		if (isFinal)
		{
			return;
		}
		GainSignificanceOnDistancePostSignificance(managed, before, now, false);
		const bool ticks = now >= TickThreshold;
		if (before == -1.f || ticks != (before >= TickThreshold))
		{
			UQPSignificanceManager::SetObjectTicks(managed->GetObject(), ticks);
		}
		UpdateTickRate(managed->GetObject(), before, now);
	}

	constexpr FGainSignificanceData GainDistances[] = {{EQPSignificanceType::LowGainSignificance, 8000},
		{EQPSignificanceType::MidGainSignificance, 16000}, {EQPSignificanceType::HighGainSignificance, 24000},
		{EQPSignificanceType::CustomGainSignificance, 24000}};
}

UQPSignificanceManager::UQPSignificanceManager()
{
	constexpr int32 ExpectedObjects = 100;
	const auto add = [this](EQPSignificanceType type, EPostSignificanceType when, float (*measure)(FManaged*, const FTransform&),
						 void (*tell)(FManaged*, float, float, bool)) {
		SignificanceTypes.Add({GetTagFromTagEnum(type), when, measure, tell, ExpectedObjects});
	};
	using enum EQPSignificanceType;
	using enum EPostSignificanceType;
	const auto tellGain = &GainSignificanceOnDistancePostSignificance;
	add(GenericTick, Concurrent, &GenericTickSignificance, &GenericTickPostSignificance);
	add(EQPSignificanceType::ParticleTickSignificance, Concurrent, &::ParticleTickSignificance, &ParticleTickPostSignificance);
	add(Factory, Sequential, &FactorySignificance, &FactoryPostSignificance);
	add(LowGainSignificance, Sequential, &DistanceSignificance<GainDistances[0].Distance>, tellGain);
	add(MidGainSignificance, Sequential, &DistanceSignificance<GainDistances[1].Distance>, tellGain);
	add(HighGainSignificance, Sequential, &DistanceSignificance<GainDistances[2].Distance>, tellGain);
	add(CustomGainSignificance, Sequential, &DistanceSignificance<0>, tellGain);
	add(AudioVolume, Sequential, &AudioVolumeSignificance, tellGain);
	add(AmbientSoundSpline, Sequential, &AmbientSoundSplineSignificance, tellGain);
	add(EQPSignificanceType::TrainSignificance, Sequential, &::TrainSignificance, tellGain);
}

void UQPSignificanceManager::SetObjectTickRate(UObject* object, float interval)
{
	if (UActorComponent* const component = Cast<UActorComponent>(object))
	{
		component->SetComponentTickInterval(interval);
	}
	else if (AActor* const actor = Cast<AActor>(object))
	{
		actor->SetActorTickInterval(interval);
		for (UActorComponent* const part : actor->GetComponents())
		{
			part->SetComponentTickInterval(interval);
		}
	}
}

void UQPSignificanceManager::SetObjectTicks(UObject* object, bool ticks)
{
	AActor* const actor = Cast<AActor>(object);
	if (UActorComponent* const component = Cast<UActorComponent>(object))
	{
		component->SetComponentTickEnabled(ticks);
	}
	else if (actor && actor->IsActorTickEnabled() != ticks)
	{
		actor->SetActorTickEnabled(ticks);
		for (UActorComponent* const part : actor->GetComponents())
		{
			if (part->PrimaryComponentTick.bCanEverTick)
			{
				part->SetComponentTickEnabled(ticks);
			}
		}
	}
}

void UQPSignificanceManager::SetObjectLOD(const FManagedObjectInfo* managed, int32 level)
{
	if (IQPSignificanceInterface* const significant = Cast<IQPSignificanceInterface>(managed->GetObject()))
	{
		significant->UpdateMeshLodLevels(level);
	}
}

FName UQPSignificanceManager::GetTagFromTagEnum(EQPSignificanceType type)
{
	static const FName Tags[] = {TEXT("CreatureTag"), TEXT("AudioVolume"), TEXT("GenericTick"), TEXT("ConveyorBelt"),
		TEXT("Factory"), TEXT("LowGainSignificance"), TEXT("MidGainSignificance"), TEXT("HighGainSignificance"),
		TEXT("AmbientSoundSpline"), TEXT("CustomGainSignificance"), TEXT("ParticleTickSignificance"), TEXT("TrainSignificance"),
		TEXT("PipelineSignificance")};
	static_assert(UE_ARRAY_COUNT(Tags) == uint8(EQPSignificanceType::MAX));
	return type < EQPSignificanceType::MAX ? Tags[uint8(type)] : FName();
}

FGainSignificanceData UQPSignificanceManager::GetClosestGainSignificanceData(UObject* object, float range)
{
	IQPSignificanceInterface* const significant = Cast<IQPSignificanceInterface>(object);
	const bool hasRange = significant && significant->GetSignificanceRange() > 0.f;
	const FGainSignificanceData* closest = &GainDistances[0];
	for (const FGainSignificanceData& data : GainDistances)
	{
		if (hasRange && data.SignificanceType == EQPSignificanceType::CustomGainSignificance)
		{
			return data;
		}
		if (FMath::Abs(float(data.Distance) - range) < FMath::Abs(float(closest->Distance) - range))
		{
			closest = &data;
		}
	}
	return *closest;
}
