#include "Async/AsyncWork.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Texture2D.h"
#include "HAL/IConsoleManager.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPMapFunctionLibrary.h"
#include "Map/QPMapManager.h"
#include "Map/QPMinimapCaptureActor.h"
#include "Player/QPPlayerController.h"

// Fog of war. Some actors reveal the map around them: players wherever they go, some buildings at their location.

static TAutoConsoleVariable<bool> EnableASync(TEXT("Map.EnableASyncFOWCalculations"), false,
	TEXT("Controls if the fog of war calculations is done in an async task or not"));
static TAutoConsoleVariable<bool> ForceSingleThreaded(TEXT("Map.ForceSingleThreadedFOWCalculations"), false,
	TEXT("Controls if fog of war pixel by pixel calculations are done in a parallellFor or not"));

static EParallelForFlags GetFogOfWarFlags()
{
	return ForceSingleThreaded.GetValueOnGameThread() ? EParallelForFlags::ForceSingleThread : EParallelForFlags::None;
}

/** Reveals the map on a worker thread. Works on a copy, because the map may change meanwhile. */
class FQPFogOfWarTask : public FNonAbandonableTask
{
public:
	FQPFogOfWarTask(const FQPFogOfWar& fogOfWar, TArray<FQPFogOfWarCircle> circles, EParallelForFlags flags)
		: FogOfWar(fogOfWar), Circles(MoveTemp(circles)), Flags(flags)
	{
	}
	void DoWork()
	{
		for (const FQPFogOfWarCircle& circle : Circles)
		{
			FogOfWar.Reveal(circle, Flags);
		}
	}

	FQPFogOfWar FogOfWar;

private:
	TArray<FQPFogOfWarCircle> Circles;
	EParallelForFlags Flags;
};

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
	if (!capture)
	{
		return;
	}
	const FVector2D size = capture->mWorldMax - capture->mWorldMin;
	const FQPFogOfWarCircle circle = {
		(FVector2D(location) - capture->mWorldMin) / size, FVector2D(radius, radius) / size, hasGradient};
	mNewCircles.Add(circle);
	SetActorTickEnabled(true);
}

void AQPMapManager::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (mFogOfWarTask && !mFogOfWarTask->IsDone())
	{
		return;
	}
	TakeFogOfWar();
	if (mNewCircles.IsEmpty())
	{
		SetActorTickEnabled(false);
		return;
	}
	if (!EnableASync.GetValueOnGameThread())
	{
		// Reveals only some of the new circles in each frame, but more of them if many are waiting.
		constexpr int32 Usual = 4;
		constexpr int32 FramesForMany = 8;
		RevealNewCircles(FMath::Max(Usual, mNewCircles.Num() / FramesForMany));
		return;
	}
	mFogOfWarTask = MakeShared<FAsyncTask<FQPFogOfWarTask>>(mFogOfWar, MoveTemp(mNewCircles), GetFogOfWarFlags());
	mNewCircles.Empty();
	mFogOfWarTask->StartBackgroundTask();
}

void AQPMapManager::TakeFogOfWar()
{
	if (mFogOfWarTask)
	{
		mFogOfWarTask->EnsureCompletion();
		const TArray<uint8>& pixels = mFogOfWarTask->GetTask().FogOfWar.GetPixels();
		if (mFogOfWar.AddPiece(pixels, pixels.Num() - 1))
		{
			UpdateFogOfWarTexture();
		}
		mFogOfWarTask.Reset();
	}
}

void AQPMapManager::FinishFogOfWar()
{
	TakeFogOfWar();
	RevealNewCircles(mNewCircles.Num());
}

void AQPMapManager::RevealNewCircles(int32 most)
{
	const int32 count = FMath::Min(most, mNewCircles.Num());
	bool hasChanged = false;
	for (int32 index = 0; index < count; ++index)
	{
		hasChanged |= mFogOfWar.Reveal(mNewCircles[index], GetFogOfWarFlags());
	}
	mNewCircles.RemoveAt(0, count);
	if (hasChanged)
	{
		UpdateFogOfWarTexture();
	}
}

void AQPMapManager::EndPlay(const EEndPlayReason::Type reason)
{
	FinishFogOfWar();
	Super::EndPlay(reason);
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
		// The const_cast is safe, because the function only reads the pixels.
		mFogOfWarTexture->UpdateTextureRegions(0, 1, &whole, FQPFogOfWar::Resolution, 1, const_cast<uint8*>(pixels.GetData()));
	}
}

// Sending the fog of war to players who join

void AQPMapManager::RequestFogOfWarData(AQPPlayerController* player)
{
	FinishFogOfWar();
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
