#include "Misc/App.h"

#include "Misc/CoreGlobals.h"
#include "Misc/EngineBuildSettings.h"
#include "Misc/EngineVersion.h"
#include "Misc/NetworkVersion.h"

FProcessFacts& FProcessFacts::Get()
{
	static FProcessFacts facts;
	return facts;
}

const TCHAR* FApp::GetProjectName()
{
	return GInternalProjectName;
}

const TCHAR* FApp::GetBuildVersion()
{
	return *FProcessFacts::Get().BuildVersion;
}

const FString& FApp::GetBranchName()
{
	return FProcessFacts::Get().BranchName;
}

FString FApp::GetGraphicsRHI()
{
	return FProcessFacts::Get().GraphicsInterface;
}

bool FApp::IsEngineInstalled()
{
	return FProcessFacts::Get().IsEngineInstalled;
}

bool FApp::CanEverRender()
{
	const FProcessFacts& facts = FProcessFacts::Get();
	return facts.CanRender && !facts.IsDedicatedServer && (!facts.IsCommandlet || facts.AllowCommandletRendering);
}

bool FEngineBuildSettings::IsInternalBuild()
{
	return FProcessFacts::Get().IsInternalBuild;
}

bool FEngineBuildSettings::IsSourceDistribution()
{
	return FProcessFacts::Get().IsSourceDistribution;
}

const FEngineVersion& FEngineVersion::Current()
{
	static const FEngineVersion version;
	return version;
}

uint32 FEngineVersion::GetChangelist() const
{
	return FProcessFacts::Get().Changelist;
}

static FString& ProjectNetworkVersion()
{
	static FString version;
	return version;
}

void FNetworkVersion::SetProjectVersion(const TCHAR* version)
{
	ProjectNetworkVersion() = version;
}

FString FNetworkVersion::GetProjectVersion()
{
	return ProjectNetworkVersion();
}
