#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Misc/Optional.h"
#include "Templates/Pair.h"

/**
 * Facts about this process: how it was started, how it was built and on which computer it runs.
 *
 * The host sets these values before the engine starts. Tests may change them at any time. Other code should read them through FApp,
 * FPlatformMisc and similar classes, if these have a function for the value.
 */
struct ENGINE_API FProcessFacts
{
	bool IsDedicatedServer = false;
	bool IsCommandlet = false;
	bool AllowCommandletRendering = false;
	/** True if the game time follows real time. Code may then skip work to keep frames short. */
	bool RunsInRealTime = false;

	/** False if this process cannot render anything, as on every dedicated server. Can be true even without a window. */
	bool CanRender = true;

	/** Version of the game. Server and client can only play together if they have the same version. */
	FString BuildVersion = TEXT("dev");
	/** Online store in which this build is sold. Empty if there is none. */
	FString CustomConfig;
	/** Number of the version control change from which this build was made. 0 outside version control. */
	uint32 Changelist = 0;
	bool IsInternalBuild = false;
	bool IsSourceControlBuild = false;
	bool IsSourceDistribution = true;
	bool IsEngineInstalled = false;

	FString PlatformName = TEXT("Linux");
	FString ProcessorBrand = TEXT("x86-64");
	FString GraphicsBrand = TEXT("None");
	FString GraphicsInterface = TEXT("Null");
	int64 DedicatedVideoMemory = 0;
	/** Free disk space in bytes. If not set, the real free space of each disk is used. */
	TOptional<uint64> FreeDiskSpace;
	/** Widths and heights that are available for fullscreen mode. */
	TArray<TPair<int32, int32>> FullscreenResolutions;
	/** MAC address as twelve hexadecimal digits. */
	FString MacAddress = TEXT("000000000000");
	/** If empty, the name that the system reports is used. */
	FString ComputerName;
	/** Result of FPlatformMisc::GetLoginSecret. Empty until that function is first called. */
	FString LoginSecret;

	static FProcessFacts& Get();
};

/** Facts about the running program. */
class ENGINE_API FApp
{
public:
	static const TCHAR* GetProjectName();
	static const TCHAR* GetBuildVersion();
	/** Returns the name of the graphics interface that is used. */
	static FString GetGraphicsRHI();
	static bool IsEngineInstalled();
	static bool CanEverRender();
};
