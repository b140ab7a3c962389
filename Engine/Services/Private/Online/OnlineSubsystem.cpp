#include "OnlineSubsystem.h"

#include "Containers/StringConv.h"
#include "HAL/PlatformProcess.h"
#include "Interfaces/OnlineExternalUIInterface.h"
#include "Misc/CommandLine.h"
#include "Misc/Parse.h"

bool IOnlineSubsystem::bIsAbsent = false;

IOnlineSubsystem* IOnlineSubsystem::Get()
{
	static IOnlineSubsystem service;
	return bIsAbsent ? nullptr : &service;
}

FString IOnlineSubsystem::GetNickname(FPlatformUserId user) const
{
	FString name;
	if (!FParse::Value(FCommandLine::Get(), TEXT("-Login="), name) || name.IsEmpty())
	{
		name = FPlatformProcess::UserName();
	}
	return user.GetInternalId() > 0 ? FString::Printf(TEXT("%s-%d"), *name, user.GetInternalId() + 1) : name;
}

UE::Online::FAccountId IOnlineSubsystem::GetAccountId(FPlatformUserId user) const
{
	const FTCHARToUTF8 name(*GetNickname(user));
	return UE::Online::FOnlineIdRegistryRegistry::Get().ToAccountId(
		UE::Online::EOnlineServices::Null, TArray<uint8>(reinterpret_cast<const uint8*>(name.Get()), name.Length()));
}

IOnlineExternalUI* IOnlineSubsystem::GetExternalUIInterface() const
{
	static IOnlineExternalUI windows;
	return &windows;
}

bool IOnlineExternalUI::ShowWebURL(const FString& url, const FShowWebUrlParams&, const FOnShowWebUrlClosedDelegate&)
{
	constexpr int32 numKept = 64;
	if (ShownURLs.Num() == numKept)
	{
		ShownURLs.RemoveAt(0);
	}
	ShownURLs.Add(url);
	return true;
}
