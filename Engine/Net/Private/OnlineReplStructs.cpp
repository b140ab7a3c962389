#include "GameFramework/OnlineReplStructs.h"

#include "Containers/StringConv.h"
#include "Misc/Crc.h"
#include "Misc/HexNumber.h"
#include "Online/CoreOnline.h"
#include "Serialization/Archive.h"

using namespace UE::Online;

FUniqueNetIdRepl::FUniqueNetIdRepl(const FAccountId& account)
	: Service(uint8(account.GetOnlineServicesType()))
	, ReplicationData(FOnlineIdRegistryRegistry::Get().ToReplicationData(account))
{
}

FAccountId FUniqueNetIdRepl::GetV2() const
{
	return IsV2() ? FOnlineIdRegistryRegistry::Get().ToAccountId(EOnlineServices(Service), ReplicationData) : FAccountId();
}

FString FUniqueNetIdRepl::ToString() const
{
	if (IsV1())
	{
		return FString(FUTF8ToTCHAR(reinterpret_cast<const ANSICHAR*>(ReplicationData.GetData()), ReplicationData.Num()).Get());
	}
	const FAccountId account = GetV2();
	return account.IsValid() ? FOnlineIdRegistryRegistry::Get().ToString(account)
							 : BytesToHexLower(ReplicationData.GetData(), ReplicationData.Num());
}

uint32 GetTypeHash(const FUniqueNetIdRepl& id)
{
	return FCrc::MemCrc32(id.ReplicationData.GetData(), id.ReplicationData.Num(), HashCombine(GetTypeHash(id.Type), id.Service));
}

bool FUniqueNetIdRepl::NetSerialize(FArchive& archive, UPackageMap*, bool& outSuccess)
{
	if (archive.IsLoading())
	{
		*this = FUniqueNetIdRepl();
	}
	uint8 isOlder = !Type.IsNone();
	uint8 length = uint8(FMath::Min(ReplicationData.Num(), 255));
	archive << length;
	if (length > 0)
	{
		archive << isOlder;
		if (isOlder)
		{
			archive << Type;
		}
		else
		{
			archive << Service;
		}
		ReplicationData.SetNumUninitialized(length);
		archive.Serialize(ReplicationData.GetData(), length);
	}
	if (archive.IsLoading() && archive.IsError())
	{
		*this = FUniqueNetIdRepl();
	}
	outSuccess = !archive.IsError();
	return true;
}
