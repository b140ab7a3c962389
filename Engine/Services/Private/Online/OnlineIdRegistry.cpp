#include "HAL/CriticalSection.h"
#include "Misc/Crc.h"
#include "Misc/HexNumber.h"
#include "Misc/ScopeLock.h"
#include "Online/CoreOnline.h"
#include "Containers/StringConv.h"

namespace UE::Online
{
	const TCHAR* LexToString(EOnlineServices services)
	{
		switch (services)
		{
		case EOnlineServices::Null:
			return TEXT("Null");
		case EOnlineServices::Epic:
			return TEXT("Epic");
		case EOnlineServices::Xbox:
			return TEXT("Xbox");
		case EOnlineServices::PSN:
			return TEXT("PSN");
		case EOnlineServices::Nintendo:
			return TEXT("Nintendo");
		case EOnlineServices::Steam:
			return TEXT("Steam");
		case EOnlineServices::Google:
			return TEXT("Google");
		case EOnlineServices::GooglePlay:
			return TEXT("GooglePlay");
		case EOnlineServices::Apple:
			return TEXT("Apple");
		case EOnlineServices::AppleGameKit:
			return TEXT("AppleGameKit");
		case EOnlineServices::Samsung:
			return TEXT("Samsung");
		case EOnlineServices::Oculus:
			return TEXT("Oculus");
		case EOnlineServices::Tencent:
			return TEXT("Tencent");
		default:
			return TEXT("None");
		}
	}

	FString ToLogString(const FAccountId& id)
	{
		return id.IsValid() ? FString::Printf(TEXT("%s:%u"), LexToString(id.GetOnlineServicesType()), id.GetHandle())
							: FString(TEXT("no account"));
	}

	namespace
	{
		struct FAccountKey
		{
			EOnlineServices Services;
			TArray<uint8> Bytes;

			bool operator==(const FAccountKey&) const = default;
			friend uint32 GetTypeHash(const FAccountKey& key)
			{
				return FCrc::MemCrc32(key.Bytes.GetData(), key.Bytes.Num(), uint32(key.Services));
			}
		};

		/** Accounts of this run; the handle of each is its place, from 1. Never forgets, since ids are held anywhere. */
		struct FAccounts
		{
			FCriticalSection Section;
			TArray<FAccountKey> ByHandle;
			TMap<FAccountKey, uint32> Handles;
		};

		FAccounts& GetAccounts()
		{
			static FAccounts accounts;
			return accounts;
		}

		constexpr int32 EpicHalf = 16;

		/** What comes in may have been sent by anybody. */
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

		FAccountKey FindAccount(const FAccountId& id)
		{
			FAccounts& accounts = GetAccounts();
			const FScopeLock lock(&accounts.Section);
			const int32 index = int32(id.GetHandle()) - 1;
			return accounts.ByHandle.IsValidIndex(index) ? accounts.ByHandle[index] : FAccountKey();
		}
	}

	FOnlineIdRegistryRegistry& FOnlineIdRegistryRegistry::Get()
	{
		static FOnlineIdRegistryRegistry registry;
		return registry;
	}

	FAccountId FOnlineIdRegistryRegistry::ToAccountId(EOnlineServices services, const TArray<uint8>& replicationData)
	{
		if (!CanBeAccount(services, replicationData))
		{
			return FAccountId();
		}
		FAccountKey key{services, replicationData};
		FAccounts& accounts = GetAccounts();
		const FScopeLock lock(&accounts.Section);
		uint32& handle = accounts.Handles.FindOrAdd(key);
		if (handle == 0)
		{
			accounts.ByHandle.Add(MoveTemp(key));
			handle = uint32(accounts.ByHandle.Num());
		}
		return FAccountId(services, handle);
	}

	TArray<uint8> FOnlineIdRegistryRegistry::ToReplicationData(const FAccountId& id) const
	{
		return FindAccount(id).Bytes;
	}

	FString FOnlineIdRegistryRegistry::ToString(const FAccountId& id) const
	{
		const TArray<uint8> bytes = FindAccount(id).Bytes;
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
