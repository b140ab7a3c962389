#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Texture2D.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPMapFunctionLibrary.h"
#include "Map/QPMapManager.h"
#include "Map/QPMinimapCaptureActor.h"
#include "Player/QPPlayerController.h"

// What players have seen of the map. Whoever is marked on it may uncover what lies around: players wherever they go, some buildings where
// they stand.

void AQPMapManager::WatchRepresentations()
{
	AQPActorRepresentationManager* const marks = AQPActorRepresentationManager::Get(this);
	if (!marks)
	{
		return;
	}
	marks->mOnActorRepresentationAdded.AddUniqueDynamic(this, &AQPMapManager::OnRepresentationChanged);
	marks->mOnActorRepresentationUpdated.AddUniqueDynamic(this, &AQPMapManager::OnRepresentationChanged);
	marks->mOnActorRepresentationRemoved.AddUniqueDynamic(this, &AQPMapManager::OnRepresentationRemoved);
	TArray<UQPActorRepresentation*> known;
	marks->GetAllActorRepresentations(known);
	for (UQPActorRepresentation* const mark : known)
	{
		OnRepresentationChanged(mark);
	}
}

void AQPMapManager::OnRepresentationRemoved(UQPActorRepresentation* representation)
{
	ClearHighlightsOf(FMapMarker::InvalidID, representation);
}

void AQPMapManager::OnRepresentationChanged(UQPActorRepresentation* representation)
{
	FollowHighlighted(*representation);
	const EFogOfWarRevealType type = representation->GetFogOfWarRevealType();
	if (type != EFogOfWarRevealType::FOWRT_None)
	{
		DrawCircle(representation->GetActorLocation(), representation->GetFogOfWarRevealRadius(),
			type != EFogOfWarRevealType::FOWRT_StaticNoGradient);
	}
}

void AQPMapManager::DrawCircle(const FVector& location, float radius, bool hasGradient)
{
	const AQPMinimapCaptureActor* const capture = UQPMapFunctionLibrary::GetMinimapCaptureActor(this);
	if (capture && mFogOfWar.Reveal((FVector2D(location) - capture->mWorldMin) / (capture->mWorldMax - capture->mWorldMin),
					   FVector2D(radius, radius) / (capture->mWorldMax - capture->mWorldMin), hasGradient))
	{
		UpdateFogOfWarTexture();
	}
}

UTexture2D* AQPMapManager::GetFogOfWarTexture()
{
	if (!mFogOfWarTexture)
	{
		mFogOfWarTexture = UTexture2D::CreateTransient(FQPFogOfWar::Resolution, FQPFogOfWar::Resolution, PF_G8);
		UpdateFogOfWarTexture();
	}
	return mFogOfWarTexture;
}

void AQPMapManager::UpdateFogOfWarTexture()
{
	const TArray<uint8>& pixels = mFogOfWar.GetPixels();
	if (mFogOfWarTexture && !pixels.IsEmpty())
	{
		const FUpdateTextureRegion2D whole = {0, 0, 0, 0, FQPFogOfWar::Resolution, FQPFogOfWar::Resolution};
		// It only reads them.
		mFogOfWarTexture->UpdateTextureRegions(0, 1, &whole, FQPFogOfWar::Resolution, 1, const_cast<uint8*>(pixels.GetData()));
	}
}

// For those who join.

void AQPMapManager::RequestFogOfWarData(AQPPlayerController* player) const
{
	mFogOfWar.ForEachPiece(
		[player](const TArray<uint8>& pixels, int32 finalIndex) { player->Client_TransferFogOfWarData(pixels, finalIndex); });
}

void AQPMapManager::SyncFogOfWarChanges(const TArray<uint8>& fogOfWarRawData, int32 finalIndex)
{
	if (mFogOfWar.AddPiece(fogOfWarRawData, finalIndex))
	{
		UpdateFogOfWarTexture();
	}
}

void AQPMapManager::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.SetDrawColor(FColor::White);
	if (info.IsDisplayOn(TEXT("MapMarkers")))
	{
		for (const FMapMarker& marker : mMapMarkers)
		{
			lines.DrawString(
				FString::Printf(TEXT("Marker %d: %s (%s)"), marker.MarkerID, *marker.Name, *marker.Location.ToCompactString()));
		}
	}
	if (info.IsDisplayOn(TEXT("FogOfWar")))
	{
		const TArray<uint8>& pixels = mFogOfWar.GetPixels();
		const int32 numKnown = pixels.FilterByPredicate([](uint8 pixel) { return pixel > 0; }).Num();
		lines.DrawString(FString::Printf(TEXT("Map known: %.1f %%"), 100. * numKnown / FMath::Max(pixels.Num(), 1)));
	}
}
