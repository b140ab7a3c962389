#include "GunPreview.h"

#include "BeltPreviews.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "HallPieces.h"
#include "Holograms/QPHologram.h"
#include "MachinePreviews.h"
#include "PipePreviews.h"
#include "PreviewClicks.h"
#include "PreviewNeighbors.h"
#include "RailwayPreviews.h"

FString TellOfPreview(const AQPBuildGun& gun, const AQPHologram& preview, bool isHalfDone)
{
	const AQPCharacterPlayer* const body = gun.GetInstigatorCharacter();
	return TellPower(preview) + TellPartner(preview.GetBuildClass()) +
		   (preview.IsHologramLocked() ? TEXT("; locked in place until you unlock it") : TEXT("")) + TellSize(body, preview) +
		   TellSides(body, preview) + TellHeightOfFloor(preview) + TellRise(body, preview) + TellNeighbors(preview, isHalfDone) +
		   TellShutDock(preview) + TellOfRailway(body, preview) + TellUselessPipe(preview) + TellLoosePipe(preview) +
		   TellPlaceToTake(gun, preview) + TellCoveredResource(preview) + TellWhereLiftRuns(body, preview, isHalfDone) +
		   TellStart(body, preview) + TellNextClick(preview, isHalfDone);
}
