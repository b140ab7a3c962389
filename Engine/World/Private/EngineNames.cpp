#include "Engine/EngineBaseTypes.h"
#include "EngineLogs.h"

DEFINE_LOG_CATEGORY(LogEngine);
DEFINE_LOG_CATEGORY(LogWorld);
DEFINE_LOG_CATEGORY(LogLevel);
DEFINE_LOG_CATEGORY(LogActor);
DEFINE_LOG_CATEGORY(LogSpawn);
DEFINE_LOG_CATEGORY(LogStreaming);
DEFINE_LOG_CATEGORY(LogLoad);
DEFINE_LOG_CATEGORY(LogDataTable);
DEFINE_LOG_CATEGORY(LogGameplayTags);

namespace
{
	template <int32 Count>
	const TCHAR* Pick(const TCHAR* const (&names)[Count], int32 index)
	{
		return index >= 0 && index < Count ? names[index] : TEXT("Unknown");
	}
}

const TCHAR* ToString(ENetMode mode)
{
	static const TCHAR* const names[] = {
		TEXT("NM_Standalone"), TEXT("NM_DedicatedServer"), TEXT("NM_ListenServer"), TEXT("NM_Client")};
	return Pick(names, mode);
}

const TCHAR* ENetworkFailure::ToString(Type failure)
{
	static const TCHAR* const names[] = {TEXT("NetDriverAlreadyExists"), TEXT("NetDriverCreateFailure"),
		TEXT("NetDriverListenFailure"), TEXT("ConnectionLost"), TEXT("ConnectionTimeout"), TEXT("FailureReceived"),
		TEXT("OutdatedClient"), TEXT("OutdatedServer"), TEXT("PendingConnectionFailure"), TEXT("NetGuidMismatch"),
		TEXT("NetChecksumMismatch")};
	return Pick(names, failure);
}

const TCHAR* ETravelFailure::ToString(Type failure)
{
	static const TCHAR* const names[] = {TEXT("NoLevel"), TEXT("LoadMapFailure"), TEXT("InvalidURL"), TEXT("PackageMissing"),
		TEXT("PackageVersion"), TEXT("NoDownload"), TEXT("TravelFailure"), TEXT("CheatCommands"),
		TEXT("PendingNetGameCreateFailure"), TEXT("CloudSaveFailure"), TEXT("ServerTravelFailure"), TEXT("ClientTravelFailure")};
	return Pick(names, failure);
}
