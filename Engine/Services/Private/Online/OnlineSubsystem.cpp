#include "OnlineSubsystem.h"

#include "Containers/StringConv.h"
#include "HAL/PlatformMisc.h"
#include "HAL/PlatformProcess.h"
#include "Interfaces/OnlineExternalUIInterface.h"
#include "Misc/CommandLine.h"
#include "Misc/Parse.h"
#include "Misc/SecureHash.h"

bool IOnlineSubsystem::bIsAbsent = false;

IOnlineSubsystem* IOnlineSubsystem::Get()
{
	static IOnlineSubsystem service;
	return bIsAbsent ? nullptr : &service;
}

/** Returns the player's name from the command line ("-Login=NAME"). Empty if there is none. */
static FString GetGivenName()
{
	FString name;
	FParse::Value(FCommandLine::Get(), TEXT("-Login="), name);
	return name;
}

FString IOnlineSubsystem::GetNickname(FPlatformUserId user) const
{
	const FString given = GetGivenName();
	const FString name = given.IsEmpty() ? FString(FPlatformProcess::UserName()) : given;
	return user.GetInternalId() > 0 ? FString::Printf(TEXT("%s-%d"), *name, user.GetInternalId() + 1) : name;
}

UE::Online::FAccountId IOnlineSubsystem::GetAccountId(FPlatformUserId user) const
{
	FString person = GetNickname(user);
	if (GetGivenName().IsEmpty())
	{
		// Adds this computer's login id, because users of different computers may share a name. Hashed, because all players see accounts. Uses
		// the former id, because saves contain the accounts.
		person += TEXT("@") + FMD5::HashAnsiString(*FPlatformMisc::GetFormerLoginId());
	}
	const FTCHARToUTF8 name(*person);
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
