#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Misc/Optional.h"
#include "Templates/Pair.h"

/**
 * What is known of this process: what it was started as, how it was built and what it runs on.
 *
 * The host sets what differs from here before the engine starts, tests whenever they like. Everybody else reads it, through
 * FApp, FPlatformMisc and their kin where those offer it.
 */
struct ENGINE_API FProcessFacts
{
	bool IsDedicatedServer = false;
	bool IsCommandlet = false;
	bool AllowCommandletRendering = false;

	/** Off: there is no picture at all, as on every dedicated server. Apart from whether there is a window. */
	bool CanRender = true;

	/** The text that two programs must share to play together. */
	FString BuildVersion = TEXT("dev");
	/** The store this build is made for; empty for none. */
	FString CustomConfig;
	/** The number of the change it was made from; 0 outside version control. */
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
	/** Unset stands for what each disk has. */
	TOptional<uint64> FreeDiskSpace;
	/** Widths and heights in which a picture can fill the screen. */
	TArray<TPair<int32, int32>> FullscreenResolutions;
	/** Twelve hexadecimal digits. */
	FString MacAddress = TEXT("000000000000");
	/** Empty stands for the one that the system has. */
	FString ComputerName;
	/** Of this machine and its user, for nobody else to know. Empty until somebody asks FPlatformMisc for it. */
	FString LoginId;

	static FProcessFacts& Get();
};

/** What program this is. */
class ENGINE_API FApp
{
public:
	static const TCHAR* GetProjectName();
	static const TCHAR* GetBuildVersion();
	/** The name of the graphics interface in use. */
	static FString GetGraphicsRHI();
	static bool IsEngineInstalled();
	/** Whether anything could be drawn in this process. */
	static bool CanEverRender();
};
