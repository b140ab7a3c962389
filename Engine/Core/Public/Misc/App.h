#pragma once

#include "Containers/String.h"

/**
 * Facts of this build and of the machine it runs on, in one place: the host sets what differs from the defaults before the
 * engine starts, tests whenever they like. Read them through FApp, FEngineBuildSettings and FPlatformMisc where those offer them.
 */
struct ENGINE_API FBuildFacts
{
	FString BuildVersion = TEXT("dev");
	FString BranchName;
	/** The store this build is made for: "EGS", "Steam" or another. */
	FString CustomConfig;
	uint32 Changelist = 0;
	bool IsInternalBuild = false;
	bool IsSourceControlBuild = false;
	bool IsSourceDistribution = true;
	bool IsEngineInstalled = false;

	FString PlatformName = TEXT("Linux");
	FString GraphicsInterface = TEXT("Null");
	FString GraphicsBrand;
	FString ProcessorBrand;
	int64 DedicatedVideoMemory = 0;
	FString LoginId;
	FString MacAddress = TEXT("000000000000");

	static FBuildFacts& Get();
};

/** What program this is. */
class ENGINE_API FApp
{
public:
	static const TCHAR* GetProjectName();
	/** The text that two programs must share to play together. */
	static const TCHAR* GetBuildVersion();
	static FString GetBranchName();
	static FString GetGraphicsRHI();
	static bool IsEngineInstalled();
	/** Whether the program runs without anybody who could answer a question. */
	static bool IsUnattended();
};
