#include "Engine/World.h"
#include "HAL/IConsoleManager.h"
#include "Kismet/KismetSystemLibrary.h"
#include "Misc/App.h"
#include "Misc/Parse.h"
#include "MoviePlayer.h"
#include "RenderingThread.h"
#include "RHI.h"
#include "SceneUtils.h"
#include "VisualRecords.h"

void FlushRenderingCommands()
{
	VisualRecords::Add({EVisualRecord::RenderFlush});
}

void RHIGetTextureMemoryStats(FTextureMemoryStats& outStats)
{
	const int64 memory = FProcessFacts::Get().DedicatedVideoMemory;
	outStats.DedicatedVideoMemory = memory > 0 ? memory : -1;
}

bool IsRHIDeviceAMD()
{
	return FProcessFacts::Get().GraphicsBrand.Contains(TEXT("AMD"));
}

const TCHAR* GetShortAntiAliasingName(EAntiAliasingMethod method)
{
	static constexpr const TCHAR* Names[] = {TEXT("None"), TEXT("FXAA"), TEXT("TAA"), TEXT("MSAA"), TEXT("TSR")};
	return method >= 0 && method < AAM_MAX ? Names[method] : TEXT("Invalid");
}

bool UKismetSystemLibrary::GetSupportedFullscreenResolutions(TArray<FIntPoint>& outResolutions)
{
	outResolutions.Reset();
	for (const TPair<int32, int32>& size : FProcessFacts::Get().FullscreenResolutions)
	{
		outResolutions.Emplace(size.Key, size.Value);
	}
	return !outResolutions.IsEmpty();
}

void IGameMoviePlayer::SetupLoadingScreen(const FLoadingScreenAttributes& attributes)
{
	Attributes = attributes;
}

bool IGameMoviePlayer::PlayMovie()
{
	bIsPlaying = Attributes.IsValid();
	if (bIsPlaying)
	{
		VisualRecords::Add({EVisualRecord::LoadingScreen});
	}
	return bIsPlaying;
}

IGameMoviePlayer* GetMoviePlayer()
{
	static IGameMoviePlayer player;
	return FProcessFacts::Get().IsDedicatedServer ? nullptr : &player;
}

// Console variables for graphics. They have no effect, because this engine draws nothing.

namespace
{
	const TAutoConsoleVariable<int32> Settings[] = {
		{TEXT("r.MotionBlurQuality"), 4, TEXT("Quality of motion blur, from 0 (off) to 4 (best)"), ECVF_Scalability},
		{TEXT("r.VolumetricCloud"), 1, TEXT("0: no clouds with depth"), ECVF_Scalability},
		{TEXT("r.DistanceFieldShadowing"), 1, TEXT("0: no shadows from distance fields"), ECVF_Scalability},
		{TEXT("r.Lumen.DiffuseIndirect.Allow"), 1, TEXT("0: no indirect light"), ECVF_Scalability},
		{TEXT("foliage.DitheredLOD"), 1, TEXT("0: foliage changes its level of detail at once"), ECVF_Scalability},
	};

	void TakePicture(const TArray<FString>& arguments, UWorld* world)
	{
		FVisualRecord record{EVisualRecord::Screenshot};
		record.World = world;
		record.Text = FString::Join(arguments, TEXT(" "));
		VisualRecords::Add(MoveTemp(record));
	}

	const FAutoConsoleCommand Shot(TEXT("Shot"), TEXT("Takes a screenshot: Shot filename=\"NAME\""),
		FConsoleCommandWithWorldAndArgsDelegate::CreateStatic(&TakePicture));
	const FAutoConsoleCommand HighResShot(TEXT("HighResShot"),
		TEXT("Takes a screenshot with a higher resolution, here twice the screen: HighResShot 2 filename=\"NAME\""),
		FConsoleCommandWithWorldAndArgsDelegate::CreateStatic(&TakePicture));
}
