#include "Online/Server/DedicatedServerUtilities.h"

#include "HAL/IConsoleManager.h"
#include "JsonObjectConverter.h"
#include "Misc/HexNumber.h"
#include "UObject/Property.h"

using UE::Online::EOnlineServices;
using UE::Online::FAccountId;
using UE::Online::FOnlineIdRegistryRegistry;

FString DedicatedServerUtilities::ConvertPropertyNameForServerAPI(const FProperty* property)
{
	FString name = property->GetAuthoredName();
	if (property->IsA<FBoolProperty>())
	{
		name.RemoveFromStart(TEXT("b"));
	}
	for (const TCHAR* const beginning : {TEXT("Out"), TEXT("In"), TEXT("out_")})
	{
		name.RemoveFromStart(beginning);
	}
	return FJsonObjectConverter::StandardizeCase(name);
}

static const TCHAR* const InvalidAccount = TEXT("INVALID");

FString DedicatedServerUtilities::AccountIdToString(const FAccountId& accountId)
{
	if (!accountId.IsValid())
	{
		return InvalidAccount;
	}
	TArray<uint8> bytes{uint8(accountId.GetOnlineServicesType())};
	bytes.Append(FOnlineIdRegistryRegistry::Get().ToReplicationData(accountId));
	return BytesToHex(bytes.GetData(), bytes.Num());
}

bool DedicatedServerUtilities::StringToAccountId(const FString& text, FAccountId& out_accountId)
{
	if (text == InvalidAccount)
	{
		out_accountId = FAccountId();
		return true;
	}
	TArray<uint8> bytes = HexToBytes(text);
	if (bytes.IsEmpty() || bytes.Num() * 2 != text.Len())
	{
		return false;
	}
	const EOnlineServices service = EOnlineServices(bytes[0]);
	bytes.RemoveAt(0);
	out_accountId = FOnlineIdRegistryRegistry::Get().ToAccountId(service, bytes);
	return out_accountId.IsValid();
}

void DedicatedServerUtilities::GetServerQueryProtocolMagic(uint32& out_magic, int32& out_numBits)
{
	const IConsoleVariable* const prefix = IConsoleManager::Get().FindConsoleVariable(TEXT("net.DS.QueryMagicHeader"));
	const FString digits = prefix ? prefix->GetString() : FString();
	constexpr int32 MagicBits = 32;
	out_magic = 0;
	out_numBits = digits.Len();
	for (int32 bit = 0; bit < FMath::Min(digits.Len(), MagicBits); ++bit)
	{
		out_magic |= uint32(digits[digits.Len() - 1 - bit] == TEXT('1')) << bit;
	}
}
