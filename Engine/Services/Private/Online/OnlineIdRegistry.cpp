#include "Containers/StringConv.h"
#include "Misc/Crc.h"
#include "Misc/HexNumber.h"
#include "Online/CoreOnline.h"

namespace UE::Online
{
	uint32 GetTypeHash(const FAccountId& id)
	{
		return FCrc::MemCrc32(id.Bytes.GetData(), id.Bytes.Num(), uint32(id.Services));
	}

	namespace
	{
		constexpr int32 EpicHalf = 16;

		/** Returns true if the bytes have a valid length and format for an account. They may come from other computers. */
		bool CanBeAccount(EOnlineServices services, const TArray<uint8>& bytes)
		{
			switch (services)
			{
			case EOnlineServices::Steam:
				return bytes.Num() == sizeof(uint64);
			case EOnlineServices::Epic:
				return bytes.Num() > 1 &&
					   ((bytes[0] == 1 && bytes.Num() == 1 + EpicHalf) || (bytes[0] == 3 && bytes.Num() == 1 + 2 * EpicHalf));
			case EOnlineServices::None:
			case EOnlineServices::Platform:
			case EOnlineServices::Default:
				return false;
			default:
				return bytes.Num() > 0 && bytes.Num() <= 255;
			}
		}
	}

	FOnlineIdRegistryRegistry& FOnlineIdRegistryRegistry::Get()
	{
		static FOnlineIdRegistryRegistry registry;
		return registry;
	}

	FAccountId FOnlineIdRegistryRegistry::ToAccountId(EOnlineServices services, const TArray<uint8>& replicationData)
	{
		return CanBeAccount(services, replicationData) ? FAccountId(services, replicationData) : FAccountId();
	}

	TArray<uint8> FOnlineIdRegistryRegistry::ToReplicationData(const FAccountId& id) const
	{
		return id.Bytes;
	}

	FString FOnlineIdRegistryRegistry::ToString(const FAccountId& id) const
	{
		const TArray<uint8>& bytes = id.Bytes;
		if (bytes.IsEmpty())
		{
			return FString();
		}
		switch (id.GetOnlineServicesType())
		{
		case EOnlineServices::Null:
			return FUTF8ToTCHAR(reinterpret_cast<const ANSICHAR*>(bytes.GetData()), bytes.Num()).Get();
		case EOnlineServices::Steam:
		{
			uint64 number;
			FMemory::Memcpy(&number, bytes.GetData(), sizeof(number));
			return FString::Printf(TEXT("%llu"), number);
		}
		case EOnlineServices::Epic:
		{
			const FString first = BytesToHexLower(&bytes[1], EpicHalf);
			return bytes[0] == 1 ? first : first + TEXT("|") + BytesToHexLower(&bytes[1 + EpicHalf], EpicHalf);
		}
		default:
			return BytesToHexLower(bytes.GetData(), bytes.Num());
		}
	}
}
