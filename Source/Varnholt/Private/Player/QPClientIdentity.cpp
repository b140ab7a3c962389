#include "Player/QPClientIdentity.h"

#include "GameFramework/OnlineReplStructs.h"
#include "Kismet/GameplayStatics.h"
#include "Misc/HexNumber.h"
#include "Misc/LoginKey.h"
#include "Serialization/ArchiveValues.h"
#include "Serialization/MemoryReader.h"

using UE::Online::EOnlineServices;
using UE::Online::FAccountId;
using UE::Online::FOnlineIdRegistryRegistry;

bool FClientIdentityInfo::Serialize(FArchive& archive)
{
	archive << *this;
	return true;
}

FArchive& operator<<(FArchive& archive, FClientIdentityInfo& identity)
{
	archive << identity.OfflineId;
	int32 count = identity.AccountIds.Num();
	archive << count;
	if (archive.IsSaving())
	{
		for (const auto& [service, account] : identity.AccountIds)
		{
			uint8 type = uint8(service);
			TArray<uint8> bytes = FOnlineIdRegistryRegistry::Get().ToReplicationData(account);
			archive << type << bytes;
		}
		return archive;
	}

	identity.AccountIds.Empty();
	if (count < 0 || (archive.BytesLeft() != INDEX_NONE && count > archive.BytesLeft()))
	{
		archive.SetError();
	}
	for (; count > 0 && !archive.IsError(); --count)
	{
		uint8 type = 0;
		TArray<uint8> bytes;
		archive << type << bytes;
		const FAccountId account = FOnlineIdRegistryRegistry::Get().ToAccountId(EOnlineServices(type), bytes);
		if (!archive.IsError() && account.IsValid())
		{
			identity.AccountIds.Add(EOnlineServices(type), account);
		}
	}
	return archive;
}

FClientIdentityInfo FQPClientIdentityHelpers::Read(const FString& options, const FUniqueNetIdRepl& login)
{
	FClientIdentityInfo identity;
	const TArray<uint8> bytes = HexToBytes(UGameplayStatics::ParseOption(options, TEXT("ClientIdentity")));
	if (!bytes.IsEmpty())
	{
		FMemoryReader reader(bytes, true);
		reader << identity;
	}
	if (UGameplayStatics::HasOption(options, TEXT("LoginId")))
	{
		// The server has added this option for a remote player, who may have claimed somebody else's OfflineId.
		identity.OfflineId = UGameplayStatics::ParseOption(options, TEXT("LoginId"));
	}
	if (login.IsV2())
	{
		identity.AccountIds.Add(login.GetV2().GetOnlineServicesType(), login.GetV2());
	}
	return identity;
}

bool FQPClientIdentityHelpers::Renew(FClientIdentityInfo& known, const FClientIdentityInfo& who, const FString& formerLogin)
{
	const bool isTheirs = FLoginKey::IsVouchedFor(known.OfflineId, who.OfflineId, formerLogin);
	known.OfflineId = isTheirs ? who.OfflineId : known.OfflineId;
	return isTheirs;
}

bool FQPClientIdentityHelpers::IsSamePlayer(const FClientIdentityInfo& a, const FClientIdentityInfo& b)
{
	return !a.OfflineId.IsEmpty() && a.OfflineId.Equals(b.OfflineId, ESearchCase::IgnoreCase) && CalcMatchScore(a, b) > 0.f;
}

float FQPClientIdentityHelpers::CalcMatchScore(const FClientIdentityInfo& a, const FClientIdentityInfo& b)
{
	const bool isSameComputer = a.OfflineId.Equals(b.OfflineId, ESearchCase::IgnoreCase);
	if (a.AccountIds.IsEmpty() && b.AccountIds.IsEmpty())
	{
		return isSameComputer ? 1.f : 0.f;
	}
	int32 numSame = 0;
	int32 numOther = 0;
	for (const auto& [service, account] : a.AccountIds)
	{
		if (const FAccountId* const other = b.AccountIds.Find(service))
		{
			++(*other == account ? numSame : numOther);
		}
	}
	if (numSame + numOther == 0)
	{
		return isSameComputer ? 0.99f : 0.f;
	}
	return numOther == 0 ? 1.f : float(numSame) / float(a.AccountIds.Num());
}

FClientIdentityInfo FQPClientIdentityHelpers::Subtract(const FClientIdentityInfo& a, const FClientIdentityInfo& b)
{
	FClientIdentityInfo rest;
	rest.OfflineId = a.OfflineId.Equals(b.OfflineId, ESearchCase::IgnoreCase) ? FString() : a.OfflineId;
	for (const auto& [service, account] : a.AccountIds)
	{
		const FAccountId* const other = b.AccountIds.Find(service);
		if (other && *other != account)
		{
			rest.AccountIds.Add(service, account);
		}
	}
	return rest;
}

FClientIdentityInfo FQPClientIdentityHelpers::Merge(const FClientIdentityInfo& a, const FClientIdentityInfo& b)
{
	FClientIdentityInfo both = b;
	both.OfflineId = a.OfflineId.IsEmpty() ? b.OfflineId : a.OfflineId;
	both.AccountIds.Append(a.AccountIds);
	return both;
}
