#include "Async/ParallelFor.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Curves/CurveFloat.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPBuildableHologram.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Settings/QPFactorySettings.h"
#include "Settings/QPGameUserSettings.h"

// Guidelines: lines between a preview and the nearby buildings that it lines up with

namespace
{
	/** Data about a belt or pipe connection that the search for guidelines needs */
	struct FGuidelineEnd
	{
		explicit FGuidelineEnd(UQPFactoryConnectionComponent& connection)
			: Component(&connection)
			, Forward(connection.GetForwardVector().GetSafeNormal2D())
			, IsNeutral(connection.GetDirection() >= EFactoryConnectionDirection::FCD_ANY)
			, Type(connection.GetDirection() == EFactoryConnectionDirection::FCD_INPUT    ? EGuideLineConnectionType::GLCT_Input
				   : connection.GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT ? EGuideLineConnectionType::GLCT_Output
																						  : EGuideLineConnectionType::GLCT_Any)
		{
		}
		explicit FGuidelineEnd(UQPPipeConnectionComponent& connection)
			: Component(&connection)
			, Forward(connection.GetForwardVector().GetSafeNormal2D())
			, IsNeutral(connection.GetPipeConnectionType() == EPipeConnectionType::PCT_ANY ||
						connection.GetPipeConnectionType() == EPipeConnectionType::PCT_SNAP_ONLY)
			, Type(connection.GetPipeConnectionType() == EPipeConnectionType::PCT_CONSUMER ? EGuideLineConnectionType::GLCT_Input
				   : connection.GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER
					   ? EGuideLineConnectionType::GLCT_Output
					   : EGuideLineConnectionType::GLCT_Any)
		{
		}

		USceneComponent* Component;
		/** Horizontal direction of the connection */
		FVector Forward;
		/** True if items or fluid may flow either way. */
		bool IsNeutral;
		EGuideLineConnectionType Type;
	};

	template <typename T>
	TArray<FGuidelineEnd> DescribeEnds(const TArray<T*>& connections)
	{
		TArray<FGuidelineEnd> ends;
		for (T* const connection : connections)
		{
			ends.Emplace(*connection);
		}
		return ends;
	}

	/** Data about the preview that the search for guidelines needs. Gathered once per search. */
	struct FGuidelineSearch
	{
		const AQPBuildableHologram* Hologram;
		/** Location for which guidelines are searched. The preview may still be at another location. */
		FVector Location;
		TArray<FGuidelineEnd> BeltEnds;
		TArray<FGuidelineEnd> PipeEnds;
		float LateralTolerance;
		float MinFacing;
		const FRichCurve* ToleranceByDistance;

		float GetTolerance(double distance) const
		{
			return ToleranceByDistance ? ToleranceByDistance->Eval(float(distance), LateralTolerance) : LateralTolerance;
		}

		/** @param toOther   vector from `own` to `other`, calculated for a preview at FGuidelineSearch::Location */
		bool AreAligned(const FGuidelineEnd& own, const FGuidelineEnd& other, const FVector& toOther) const
		{
			const float facing = float(-(own.Forward | other.Forward));
			const bool isEither = own.IsNeutral || other.IsNeutral;
			return (isEither ? FMath::Abs(facing) : facing) >= MinFacing && (own.IsNeutral || (own.Forward | toOther) >= 0) &&
				   FMath::Abs(own.Component->GetRightVector() | toOther) <= GetTolerance(toOther.Size());
		}

		/** Returns true if no building between the two locations blocks belts and pipes. */
		bool IsClearPath(const FVector& start, const FVector& end, const AActor* ignored) const
		{
			// Checks all buildings on the path. The first one may let belts and pipes pass, while one behind it blocks them.
			TArray<FHitResult> hits;
			Hologram->GetWorld()->LineTraceMultiByChannel(hits, start, end, BuildGunChannel,
				FCollisionQueryParams::DefaultQueryParam, FCollisionResponseParams(ECR_Overlap));
			return !hits.ContainsByPredicate(
				[this, ignored](const FHitResult& hit)
				{
					const AQPBuildable* const buildable = Cast<AQPBuildable>(FindActorOf(hit));
					return buildable && buildable != ignored && (!ignored || buildable->GetBlueprintProxy() != ignored) &&
						   buildable->ShouldBlockGuidelinePathForHologram(Hologram);
				});
		}

		template <typename T>
		void FindConnectionGuidelines(const AActor& actor, const TArray<FGuidelineEnd>& ownEnds, EGuideLineType type,
			TArray<FQPHologramGuidelineData>& out_guidelines) const
		{
			if (ownEnds.IsEmpty())
			{
				return;
			}
			actor.ForEachComponent<T>(false,
				[&](T* connection)
				{
					if (connection->IsConnected())
					{
						return;
					}
					const FGuidelineEnd other(*connection);
					const FVector forward = connection->GetForwardVector();
					for (const FGuidelineEnd& own : ownEnds)
					{
						const FVector offset = own.Component->GetComponentLocation() - Hologram->GetActorLocation();
						const FVector toOther = connection->GetComponentLocation() - Location - forward * (forward | offset);
						if (AreAligned(own, other, toOther) &&
							IsClearPath(own.Component->GetComponentLocation(), connection->GetConnectorLocation(), &actor))
						{
							out_guidelines.Add({connection, own.Component, connection->GetComponentTransform(), offset, type,
								other.Type, own.Type});
						}
					}
				});
		}

		void FindGuidelines(AActor& actor, TArray<FQPHologramGuidelineData>& out_guidelines) const
		{
			constexpr double MostHeightDifference = 800.;
			const FVector toLocation = Location - actor.GetActorLocation();
			if (FMath::Abs(toLocation.Z) >= MostHeightDifference)
			{
				return;
			}
			const int32 before = out_guidelines.Num();
			FindConnectionGuidelines<UQPFactoryConnectionComponent>(
				actor, BeltEnds, EGuideLineType::GLT_ConveyorBelt, out_guidelines);
			FindConnectionGuidelines<UQPPipeConnectionComponent>(actor, PipeEnds, EGuideLineType::GLT_Pipe, out_guidelines);
			const AQPBuildable* const buildable = Cast<AQPBuildable>(&actor);
			if (out_guidelines.Num() != before || (buildable && !buildable->ShouldShowCenterGuidelinesForHologram(Hologram)))
			{
				return;
			}
			const FVector aboveGround(0, 0, 50);
			const FTransform& place = actor.GetActorTransform();
			const double aside = FMath::Min(
				FMath::Abs(place.GetUnitAxis(EAxis::X) | toLocation), FMath::Abs(place.GetUnitAxis(EAxis::Y) | toLocation));
			if (aside <= GetTolerance(toLocation.Size()) &&
				IsClearPath(Location + aboveGround, place.GetLocation() + aboveGround, &actor))
			{
				out_guidelines.Add({&actor, const_cast<AQPBuildableHologram*>(Hologram), place});
			}
		}
	};
}

bool AQPBuildableHologram::ShouldActorBeConsideredForGuidelines(const AActor* actor) const
{
	if (!IsValid(actor) || actor == mSnappedBuilding || actor->IsA<AQPHologram>())
	{
		return false;
	}
	const AQPBuildable* const buildable = Cast<AQPBuildable>(actor);
	return !buildable || buildable->GetBlueprintDesigner() == mBlueprintDesigner;
}

TArray<UQPFactoryConnectionComponent*> AQPBuildableHologram::GetRelevantFactoryConnectionsForGuidelines() const
{
	return GetCachedFactoryConnectionComponents();
}

TArray<UQPPipeConnectionComponent*> AQPBuildableHologram::GetRelevantPipeConnectionsForGuidelines() const
{
	return GetCachedPipeConnectionComponents();
}

TArray<AActor*> AQPBuildableHologram::FindActorsForGuidelines(float reach) const
{
	if (IsValid(mBlueprintDesigner.Get()))
	{
		// The buildable subsystem does not contain the buildings in blueprint designers.
		return TArray<AActor*>(mBlueprintDesigner->GetBuildables());
	}
	TArray<AQPBuildable*> buildables;
	if (const AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld()))
	{
		subsystem->GetNearestBuildables(buildables, GetActorLocation(), reach);
	}
	return TArray<AActor*>(buildables);
}

void AQPBuildableHologram::GatherNearbyGuidelines(const FVector& location, TArray<FQPHologramGuidelineData>& out_guidelines,
	float lateralTolerance, float angleThreshold, const FRuntimeFloatCurve* distanceCurve) const
{
	constexpr double LeastReach = 2000.;
	const TArray<AActor*> nearby = FindActorsForGuidelines(float(GetReach(LeastReach).GetExtent().GetMax()));
	const FGuidelineSearch search{this, location, DescribeEnds(GetRelevantFactoryConnectionsForGuidelines()),
		DescribeEnds(GetRelevantPipeConnectionsForGuidelines()), lateralTolerance,
		FMath::Cos(FMath::DegreesToRadians(angleThreshold)), distanceCurve ? distanceCurve->GetRichCurveConst() : nullptr};

	// Each slice has its own results, so that their order does not depend on the timing of the threads.
	constexpr int32 SliceCount = 8;
	const int32 sliceSize = (nearby.Num() + SliceCount - 1) / SliceCount;
	TArray<FQPHologramGuidelineData> found[SliceCount];
	ParallelFor(TEXT("FindGuidelines"), SliceCount, 1,
		[&](int32 slice)
		{
			const int32 end = FMath::Min((slice + 1) * sliceSize, nearby.Num());
			for (int32 index = slice * sliceSize; index < end; ++index)
			{
				if (ShouldActorBeConsideredForGuidelines(nearby[index]))
				{
					search.FindGuidelines(*nearby[index], found[slice]);
				}
			}
		});
	for (const TArray<FQPHologramGuidelineData>& guidelines : found)
	{
		out_guidelines.Append(guidelines);
	}
}

// Snapping

/** Returns the location at which the preview is aligned with the nearer axis (X or Y) of mGuidelineTransform. */
static FVector MoveOntoGuideline(const FQPHologramGuidelineData& guideline, const FVector& location)
{
	FVector local = guideline.mGuidelineTransform.InverseTransformPosition(location);
	(FMath::Abs(local.Y) < FMath::Abs(local.X) ? local.Y : local.X) = 0;
	const FVector right = guideline.mGuidelineTransform.GetUnitAxis(EAxis::Y);
	const FVector aside = right * (right | guideline.mOwnConnectionOffset);
	return guideline.mGuidelineTransform.TransformPosition(local) - FVector(aside.X, aside.Y, 0);
}

FQPHologramGuidelineSnapResult AQPBuildableHologram::SnapLocationToGuidelines(const FVector& location) const
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	TArray<FQPHologramGuidelineData> guidelines;
	GatherNearbyGuidelines(location, guidelines, 0.f, settings->mGuidelineConnectionAngleThreshold,
		&settings->mGuidelineSnappingDistanceThresholdCurve);
	FQPHologramGuidelineSnapResult result;
	float best = 0.f;
	for (const FQPHologramGuidelineData& guideline : guidelines)
	{
		const FVector snapped = MoveOntoGuideline(guideline, location);
		const float score = float(FVector::DistSquared(location, guideline.mGuidelineTransform.GetLocation())) +
							float(FVector::DistSquared(location, snapped));
		if (!result.mDidSnap || score < best)
		{
			best = score;
			result.mGuideline = guideline;
			result.mSnappedLocation = snapped;
			result.mDidSnap = true;
		}
	}
	return result;
}

void AQPBuildableHologram::SnapHologramToGuidelines()
{
	mGuidelineSnapResult = SnapLocationToGuidelines(GetActorLocation());
	if (!mGuidelineSnapResult.mDidSnap)
	{
		return;
	}
	FVector location = mGuidelineSnapResult.mSnappedLocation;
	FRotator rotation = SnapYawToDirection(mGuidelineSnapResult.mGuideline.mGuidelineTransform.GetUnitAxis(EAxis::X));
	if (mSnappedBuilding)
	{
		SnapToFloor(mSnappedBuilding, location, rotation);
	}
	else
	{
		location.Z -= GetHologramHoverHeight();
	}
	AdjustForGround(location, rotation);
	SetActorLocationAndRotation(location, rotation);
}

// Drawing

void AQPBuildableHologram::CreateGuidelineMeshes()
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	UStaticMesh* const guideLineMesh = settings->mBuildGuideMesh;
	check(guideLineMesh);
	// Not attached, because the transforms of its instances are in world space.
	mInstancedGuidelineMeshComponent = NewObject<UInstancedStaticMeshComponent>(this, TEXT("GuidelineMeshes"));
	mInstancedGuidelineMeshComponent->SetStaticMesh(guideLineMesh);
	for (int32 slot = 0; slot < mInstancedGuidelineMeshComponent->GetNumMaterials(); ++slot)
	{
		mInstancedGuidelineMeshComponent->SetMaterial(slot, settings->mBuildGuideMaterial);
	}
	mInstancedGuidelineMeshComponent->SetMobility(EComponentMobility::Movable);
	mInstancedGuidelineMeshComponent->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	mInstancedGuidelineMeshComponent->SetCastShadow(false);
	mInstancedGuidelineMeshComponent->SetNumCustomDataFloats(GuidelineFloats);
	mInstancedGuidelineMeshComponent->SetRenderCustomDepth(true);
	mInstancedGuidelineMeshComponent->SetCustomDepthStencilValue(1);
	mInstancedGuidelineMeshComponent->SetCustomDepthStencilWriteMask(ERendererStencilMask::ERSM_255);
	mInstancedGuidelineMeshComponent->RegisterComponent();
}

static FColor GetGuidelineColor(EGuideLineConnectionType type)
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	const UQPGameUserSettings* const userSettings = UQPGameUserSettings::GetQPGameUserSettings();
	switch (type)
	{
	case EGuideLineConnectionType::GLCT_Input:
		return settings->mGuidelineColorInput;
	case EGuideLineConnectionType::GLCT_Output:
		return settings->mGuidelineColorOutput;
	default:
		const FVector color = userSettings ? userSettings->GetHologramBuildColor() * 128. : FVector::ZeroVector;
		return FColor(uint8(color.X), uint8(color.Y), uint8(color.Z));
	}
}

void AQPBuildableHologram::UpdateGuidelineVisuals(const TArray<FQPHologramGuidelineData>& guidelines)
{
	// Each connection of the preview shows only its nearest guideline.
	TMap<const UObject*, const FQPHologramGuidelineData*> nearest;
	const auto getDistance = [this](const FQPHologramGuidelineData& guideline)
	{
		return float(FVector::DistSquared(
			GetActorLocation() + guideline.mOwnConnectionOffset, guideline.mGuidelineTransform.GetLocation()));
	};
	for (const FQPHologramGuidelineData& guideline : guidelines)
	{
		const FQPHologramGuidelineData*& shown = nearest.FindOrAdd(guideline.mGuidelineEndObject);
		if (!shown || getDistance(guideline) < getDistance(*shown))
		{
			shown = &guideline;
		}
	}
	mInstancedGuidelineMeshComponent->ClearInstances();
	for (const auto& [end, guideline] : nearest)
	{
		AddGuidelineMesh(*guideline);
	}
	mInstancedGuidelineMeshComponent->SetVisibility(!guidelines.IsEmpty(), true);
}

void AQPBuildableHologram::AddGuidelineMesh(const FQPHologramGuidelineData& guideline)
{
	constexpr double MeshSize = 100.;
	const FVector start = guideline.mGuidelineTransform.GetLocation();
	const FVector toOwn = GetActorLocation() + guideline.mOwnConnectionOffset - start;
	const FVector forward = guideline.mGuidelineTransform.GetUnitAxis(EAxis::X);
	const bool runsForward = FMath::Abs(forward | toOwn.GetSafeNormal2D()) > 0.707;
	const FVector axis = runsForward ? forward : guideline.mGuidelineTransform.GetUnitAxis(EAxis::Y);
	const FVector line = axis * (axis.X * toOwn.X + axis.Y * toOwn.Y);
	const int32 index = mInstancedGuidelineMeshComponent->AddInstance(FTransform(line.GetSafeNormal().Rotation(),
		start + line / 2, FVector(line.Size() / MeshSize, UQPFactorySettings::Get()->mBuildGuideWidth / MeshSize, 1)));

	const FColor startColor = GetGuidelineColor(guideline.mStartConnectionType);
	const FColor endColor = GetGuidelineColor(guideline.mEndConnectionType);
	const bool flowsFromStart = guideline.mStartConnectionType == EGuideLineConnectionType::GLCT_Output ||
								(guideline.mStartConnectionType != EGuideLineConnectionType::GLCT_Input &&
									guideline.mEndConnectionType == EGuideLineConnectionType::GLCT_Input);
	const float data[GuidelineFloats] = {float(startColor.R), float(startColor.G), float(startColor.B), float(endColor.R),
		float(endColor.G), float(endColor.B), flowsFromStart ? 1.f : 0.f};
	mInstancedGuidelineMeshComponent->SetCustomData(index, data);
}
