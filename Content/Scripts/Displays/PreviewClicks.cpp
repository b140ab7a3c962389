// Part of the build gun's state text: what the next click does with the preview

#include "PreviewClicks.h"

#include "Character/QPCharacterPlayer.h"
#include "Directions.h"
#include "HallPieces.h"
#include "Holograms/Logistics/QPConveyorLiftHologram.h"
#include "Holograms/Logistics/QPPipelineSupportHologram.h"
#include "Holograms/Logistics/QPPoleHologram.h"
#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "Holograms/Logistics/QPWireHologram.h"
#include "Holograms/QPFloodlightHologram.h"
#include "Holograms/Structures/QPJumpPadLauncherHologram.h"
#include "Holograms/Structures/QPStandaloneSignHologram.h"
#include "ThingNames.h"

namespace
{
	/** Returns the build step. Corrects it for roads and bridges, which report the first step even after the first click (isHalfDone). */
	ESplineHologramBuildStep GetBuildStep(const AQPSplineHologram& line, bool isHalfDone)
	{
		const ESplineHologramBuildStep step = line.GetCurrentBuildStep();
		return isHalfDone && step == ESplineHologramBuildStep::SHBS_FindStart
				   ? ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding
				   : step;
	}

	/** Returns true if the first click only sets the place, and the next one the length, height or angle. */
	bool IsPlacedFirst(const AQPHologram& preview)
	{
		const auto isAdjustable = [](const AQPHologram* part)
		{
			const AQPPoleHologram* const pole = Cast<AQPPoleHologram>(part);
			return pole && pole->CanAdjustHeight() && !pole->IsDisabled();
		};
		return NeedsTwoClicks(preview) || isAdjustable(&preview) ||
			   (preview.IsA<AQPConveyorLiftHologram>() && !preview.IsUpgrade()) || preview.IsA<AQPFloodlightHologram>() ||
			   preview.IsA<AQPJumpPadLauncherHologram>() || preview.IsA<AQPPipelineSupportHologram>() ||
			   (preview.IsA<AQPStandaloneSignHologram>() && preview.GetHologramChildren().ContainsByPredicate(isAdjustable));
	}

	/** Returns true for a pole or socket that will be built into a wire. Both halves of the wire are parts of its preview. */
	bool IsBuiltIntoWire(const AQPHologram& preview)
	{
		return preview.GetHologramChildren().ContainsByPredicate(
			[](const AQPHologram* part) { return IsValid(part) && part->IsA<AQPWireHologram>() && !part->IsDisabled(); });
	}
}

FString TellStart(const AQPCharacterPlayer* body, const AQPHologram& preview)
{
	const AQPSupportedSplineHologram* const line = Cast<AQPSupportedSplineHologram>(&preview);
	const bool isFree = line && line->GetCurrentBuildStep() == ESplineHologramBuildStep::SHBS_FindStart &&
						!line->IsConnectionSnapped(false) && !line->GetUpgradedActor();
	return isFree && body ? TEXT("; starts ") + TellSide(*body, line->GetSplineData()[0].LeaveTangent.GetSafeNormal()) +
								TEXT("; ") + GetTurningKey(body) + TEXT(" rotates it")
						  : FString();
}

FString TellNextClick(const AQPHologram& preview, bool isHalfDone)
{
	const FString key = GetKeyName(preview.GetConstructionInstigator(), TEXT("BuildGun_PrimaryFire"));
	const FString click = TEXT("; ") + key;
	if (const AQPSplineHologram* const line = Cast<AQPSplineHologram>(&preview); line && !line->IsUpgrade())
	{
		switch (GetBuildStep(*line, isHalfDone))
		{
		case ESplineHologramBuildStep::SHBS_FindStart:
			return click + TEXT(" sets its start");
		case ESplineHologramBuildStep::SHBS_AdjustStartingPole:
			return click + TEXT(" sets the height of its start");
		case ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding:
		{
			const AQPSupportedSplineHologram* const supported = Cast<AQPSupportedSplineHologram>(line);
			const bool endsAtNewPole = supported && !supported->GetSnappedConnection(1) &&
									   preview.GetHologramChildren().ContainsByPredicate([](const AQPHologram* child)
										   { return child->IsA<AQPPoleHologram>() && !child->IsDisabled(); });
			return click + TEXT(" sets its end") + (endsAtNewPole ? TEXT(", and another click the height there") : TEXT(""));
		}
		case ESplineHologramBuildStep::SHBS_AdjustPole:
			return click + (preview.CanConstruct() ? TEXT(" sets the height of its end") : TEXT(" lets you choose another end"));
		}
	}
	if (preview.IsA<AQPWireHologram>())
	{
		return preview.IsUpgrade() || !preview.CanTakeNextBuildStep() ? FString()
			   : isHalfDone                                           ? click + TEXT(" sets its other end")
																	  : click + TEXT(" sets its start");
	}
	if (IsBuiltIntoWire(preview))
	{
		return click +
			   (isHalfDone ? TEXT(" builds it here") : TEXT(" selects the wire, and another click at its place builds it"));
	}
	return isHalfDone               ? TEXT("; its place is set") + TellReach(preview) + TEXT("; ") + key + TEXT(" builds it")
		   : IsPlacedFirst(preview) ? click + TEXT(" sets its place, and another click builds it")
									: FString();
}

bool IsStretched(const AQPHologram& preview, bool isHalfDone)
{
	const AQPWireHologram* const wire = Cast<AQPWireHologram>(&preview);
	const AQPSplineHologram* const line = Cast<AQPSplineHologram>(&preview);
	return preview.IsUpgrade() ||
		   (wire      ? wire->GetLength() > 0.f
			   : line ? GetBuildStep(*line, isHalfDone) >= ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding
					  : isHalfDone);
}
