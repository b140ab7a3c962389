#include "SessionInformation.h"

#include "GameFramework/OnlineReplStructs.h"
#include "GameFramework/PlayerState.h"
#include "Serialization/Archive.h"

bool FCustomOnlineSessionSetting::NetSerialize(FArchive& archive, UPackageMap*, bool& outSuccess)
{
	FName key = Key.GetTagName();
	uint8 kind = Value.IsType<FString>() ? 0 : Value.IsType<int64>() ? 1 : 2;
	FString text = Value.GetString();
	int64 number = Value.IsType<bool>() ? Value.GetBoolean() : Value.GetInt64();
	archive << key << kind;
	if (kind == 0)
	{
		archive << text;
	}
	else
	{
		archive << number;
	}
	if (archive.IsLoading())
	{
		Key = FGameplayTag::RequestGameplayTag(key, false);
		Value = kind == 0   ? UE::Online::FSchemaVariant(MoveTemp(text))
				: kind == 1 ? UE::Online::FSchemaVariant(number)
							: UE::Online::FSchemaVariant(number != 0);
	}
	outSuccess = !archive.IsError();
	return true;
}

USessionInformation::USessionInformation()
{
	SessionId.Guid = FGuid::NewGuid();
}

void USessionInformation::UpdateCustomSettings(APlayerController*, const TArray<FCustomOnlineSessionSetting>& settings)
{
	TArray<FGameplayTag> added;
	TArray<FGameplayTag> updated;
	for (const FCustomOnlineSessionSetting& setting : settings)
	{
		FCustomOnlineSessionSetting* const known = CustomSettings.FindByPredicate(
			[&setting](const FCustomOnlineSessionSetting& candidate) { return candidate.Key == setting.Key; });
		if (!known)
		{
			CustomSettings.Add(setting);
			added.Add(setting.Key);
		}
		else if (!(known->Value == setting.Value))
		{
			known->Value = setting.Value;
			updated.Add(setting.Key);
		}
	}
	if (!added.IsEmpty())
	{
		AttributesAdded.Broadcast(added);
	}
	if (!updated.IsEmpty())
	{
		AttributesUpdated.Broadcast(updated);
	}
}

void USessionInformation::RemoveCustomSettings(const TArray<FGameplayTag>& keys)
{
	if (CustomSettings.RemoveAll([&keys](const FCustomOnlineSessionSetting& setting) { return keys.Contains(setting.Key); }) > 0)
	{
		AttributesRemoved.Broadcast(keys);
	}
}

const FCustomOnlineSessionSetting* USessionInformation::GetCustomSetting(const FGameplayTag& key) const
{
	return CustomSettings.FindByPredicate([&key](const FCustomOnlineSessionSetting& setting) { return setting.Key == key; });
}

void USessionInformation::AddSessionMember(const APlayerState* player)
{
	if (player && player->GetUniqueId().IsV2())
	{
		Members.AddUnique(player->GetUniqueId().GetV2());
	}
}

void USessionInformation::RemoveSessionMember(const APlayerState* player)
{
	if (player)
	{
		Members.Remove(player->GetUniqueId().GetV2());
	}
}
