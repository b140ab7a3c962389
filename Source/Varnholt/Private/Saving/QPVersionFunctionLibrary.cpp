#include "Saving/QPVersionFunctionLibrary.h"

#include "Containers/Map.h"
#include "Containers/String.h"
#include "Misc/CoreGlobals.h"
#include "Misc/EngineVersion.h"

EGameVersion UQPVersionFunctionLibrary::GetGameVersion()
{
	// Build names that launchers use.
	static const TMap<FString, EGameVersion> versions = {{TEXT("main"), EGameVersion::GV_Main},
		{TEXT("vrem"), EGameVersion::GV_Main}, {TEXT("vremea"), EGameVersion::GV_Main},
		{TEXT("experimental"), EGameVersion::GV_Experimental}, {TEXT("vremtest"), EGameVersion::GV_Experimental},
		{TEXT("staging"), EGameVersion::GV_Experimental}, {TEXT("vremstage"), EGameVersion::GV_Experimental},
		{TEXT("vremnightly"), EGameVersion::GV_Experimental}, {TEXT("nightly"), EGameVersion::GV_Experimental}};
	const EGameVersion* const version = versions.Find(GLauncherArtifact);
	return version ? *version : EGameVersion::GV_Other;
}

FString UQPVersionFunctionLibrary::GetVersionString()
{
	return FString::Printf(TEXT("CL#%i"), int32(FEngineVersion::Current().GetChangelist()));
}
