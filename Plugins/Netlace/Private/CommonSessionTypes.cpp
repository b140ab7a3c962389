#include "CommonSessionTypes.h"

#include "LocalUserInfo.h"
#include "SessionDefinition.h"

TMulticastDelegate<void(ULocalUserInfo*, TMap<FString, FString>&)> FSessionDelegates::OnJustAboutToTravel;

const FNativeGameplayTag FCommonUserTags::OnlineError(
	TEXT("Netlace"), TEXT("Netlace"), TEXT("Online.Error"), TEXT("Something went wrong online."));
const FNativeGameplayTag FCommonUserTags::FindSessionFailure(TEXT("Netlace"), TEXT("Netlace"),
	TEXT("Online.Error.FindSessionFailure"), TEXT("A session was not found, or lets nobody in."));

bool FCommonSessionCreationSettings::operator==(const FCommonSessionCreationSettings& other) const
{
	return MapAssetPath == other.MapAssetPath && Options.OrderIndependentCompareEqual(other.Options) &&
		   CustomSettings == other.CustomSettings && UserInfo == other.UserInfo && SessionDefinition == other.SessionDefinition &&
		   ProfileName == other.ProfileName && MaxPlayers == other.MaxPlayers;
}

bool USessionDefinition::GetProfile(FName name, FSessionSettingsProfile& outProfile) const
{
	const FSessionSettingsProfile* const profile =
		Profiles.FindByPredicate([name](const FSessionSettingsProfile& candidate) { return candidate.Name == name; });
	if (profile)
	{
		outProfile = *profile;
	}
	return profile != nullptr;
}
