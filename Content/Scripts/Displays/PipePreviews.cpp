// Part of the build gun's state text: whether fluids can flow, and where pumps find water

#include "PipePreviews.h"

#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Directions.h"
#include "EngineUtils.h"
#include "Environment/QPWaterVolume.h"
#include "Holograms/Logistics/QPPipeAttachmentHologram.h"
#include "Holograms/Logistics/QPPipelineHologram.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "SampleSight.h"
#include "ThingNames.h"
#include "Troubles.h"

FString TellUselessPipe(const AQPHologram& preview)
{
	const AQPPipelineHologram* const pipe = Cast<AQPPipelineHologram>(&preview);
	for (const int32 end : {0, 1})
	{
		const auto* const outlet = pipe ? Cast<UQPPipeConnectionComponent>(pipe->GetSnappedConnection(end)) : nullptr;
		if (outlet && outlet->GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER && MakesNoFluid(*outlet->GetOwner()))
		{
			return FString::Printf(TEXT("; nothing will flow: %s makes no fluid, and does not pass on what it receives"),
				*GetThingName(*outlet->GetOwner()));
		}
	}
	const auto getType = [pipe](int32 end)
	{
		const auto* const connection = pipe ? Cast<UQPPipeConnectionComponent>(pipe->GetSnappedConnection(end)) : nullptr;
		return connection ? connection->GetPipeConnectionType() : EPipeConnectionType::PCT_ANY;
	};
	const EPipeConnectionType type = getType(0);
	return type != getType(1)                          ? TEXT("")
		   : type == EPipeConnectionType::PCT_PRODUCER ? TEXT("; nothing can flow between two outlets: look at an inlet")
		   : type == EPipeConnectionType::PCT_CONSUMER ? TEXT("; nothing can flow between two inlets: look at an outlet")
													   : TEXT("");
}

FString TellLoosePipe(const AQPHologram& preview)
{
	const AQPBuildableHologram* const building = Cast<AQPBuildableHologram>(&preview);
	const AQPPipeAttachmentHologram* const joint = Cast<AQPPipeAttachmentHologram>(&preview);
	const UQPPipeConnectionComponentBase* const joined = joint ? joint->GetSnappedConnection() : nullptr;
	if (!building || preview.IsA<AQPSplineHologram>() || preview.GetUpgradedActor())
	{
		return FString();
	}
	for (const UQPPipeConnectionComponent* const end : building->GetCachedPipeConnectionComponents())
	{
		const UQPPipeConnectionComponentBase* const loose = FindLoosePipe(*end);
		if (loose && loose != joined)
		{
			return FString::Printf(TEXT("; touches %s%s but will not connect to it: build this first, then rebuild that pipe"),
				joined ? TEXT("another ") : TEXT(""), *DescribeEnd(*loose));
		}
	}
	return FString();
}

FString TellTurnToWater(const AQPHologram& pump)
{
	constexpr double Deep = 200;
	// From afar, whole degrees would miss the lake.
	constexpr double Precision = 0.1;
	const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(pump.GetConstructionInstigator());
	const AQPBuildGun* const gun = body ? body->GetBuildGun() : nullptr;
	if (!gun)
	{
		return FString();
	}
	FVector eyes;
	FRotator view;
	body->GetActorEyesViewPoint(eyes, view);
	double nearest = gun->GetDefaultBuildGunRange();
	FString turn;
	for (const AQPWaterVolume* const water : TActorRange<AQPWaterVolume>(pump.GetWorld()))
	{
		const FBox box = GetThingBox(*water);
		const FVector middle(box.GetCenter().X, box.GetCenter().Y, box.Max.Z);
		const double distance = FVector::Dist(middle, body->GetActorLocation());
		if (distance >= nearest || !water->CanPlaceResourceExtractor())
		{
			continue;
		}
		// Brooks are shallow. Another pump stands only in deep water.
		FHitResult ground;
		const bool isShallow =
			pump.GetWorld()->LineTraceSingleByChannel(ground, middle, middle - FVector(0, 0, Deep), ECC_Pawn) &&
			ground.GetActor() != water && !Cast<AQPBuildable>(ground.GetActor());
		// Water does not block the aim, but another pump or a building in front of the lake does.
		const FVector way = middle - eyes;
		if (!isShallow && !gun->TraceFrom(*body, eyes, way.GetSafeNormal(), way.Size(), false).bBlockingHit)
		{
			nearest = distance;
			turn = TEXT(" with ") + TellTurnTo(*body, middle, Precision);
		}
	}
	return turn;
}
