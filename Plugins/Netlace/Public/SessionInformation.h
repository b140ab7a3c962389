#pragma once

#include "GameplayTagContainer.h"
#include "Misc/Guid.h"
#include "Online/CoreOnline.h"
#include "Online/SchemaTypes.h"
#include "UObject/Object.h"
#include "SessionInformation.generated.h"

class APlayerController;
class APlayerState;
class UPackageMap;

/** ID with which other people can find a session. */
struct FOnlineSessionId
{
	FGuid Guid;

	bool IsValid() const { return Guid.IsValid(); }
	bool operator==(const FOnlineSessionId& other) const = default;
};

/** A public setting that a host gives a session: a tag and a value. */
USTRUCT()
struct NETLACE_API FCustomOnlineSessionSetting
{
	GENERATED_BODY()

	FCustomOnlineSessionSetting() = default;
	FCustomOnlineSessionSetting(const FGameplayTag& key, UE::Online::FSchemaVariant value) : Key(key), Value(MoveTemp(value)) {}
	bool operator==(const FCustomOnlineSessionSetting& other) const = default;
	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	UPROPERTY()
	FGameplayTag Key;
	UE::Online::FSchemaVariant Value;
};

template <>
struct TStructOpsTypeTraits<FCustomOnlineSessionSetting> : TStructOpsTypeTraitsBase2<FCustomOnlineSessionSetting>
{
	enum
	{
		WithIdenticalViaEquality = true,
		WithNetSerializer = true,
	};
};

/** An online session, as its members and their friends see it. Only exists in memory. */
UCLASS()
class NETLACE_API USessionInformation : public UObject
{
	GENERATED_BODY()

public:
	using FOnAttributes = TMulticastDelegate<void(const TArray<FGameplayTag>&)>;

	USessionInformation();

	const FOnlineSessionId& GetSessionId() const { return SessionId; }
	/** Only for guests, who receive the ID from the host. */
	void SetSessionId(const FOnlineSessionId& id) { SessionId = id; }
	/** Empty while nobody can join. */
	const FString& GetHostAddress() const { return HostAddress; }
	void SetHostAddress(const FString& address) { HostAddress = address; }

	/** Adds or changes settings. Listeners are only notified of new settings and changed values. */
	void UpdateCustomSettings(APlayerController* caller, const TArray<FCustomOnlineSessionSetting>& settings);
	void RemoveCustomSettings(const TArray<FGameplayTag>& keys);
	/** Returns null if the host has not set this setting. The pointer is valid until the next change of the settings. */
	const FCustomOnlineSessionSetting* GetCustomSetting(const FGameplayTag& key) const;
	const TArray<FCustomOnlineSessionSetting>& GetCustomSettings() const { return CustomSettings; }
	FOnAttributes& OnAttributesAdded() { return AttributesAdded; }
	FOnAttributes& OnAttributesRemoved() { return AttributesRemoved; }
	FOnAttributes& OnAttributesUpdated() { return AttributesUpdated; }

	/** Has no effect if the player is a member already, or has no account. */
	void AddSessionMember(const APlayerState* player);
	void RemoveSessionMember(const APlayerState* player);

	void ApplyProfile(FName name) { ProfileName = name; }
	void ApplyAllowNewMembers(bool allow) { bAllowsNewMembers = allow; }
	bool AllowsNewMembers() const { return bAllowsNewMembers; }

private:
	FOnlineSessionId SessionId;
	FString HostAddress;
	UPROPERTY()
	TArray<FCustomOnlineSessionSetting> CustomSettings;
	TArray<UE::Online::FAccountId> Members;
	FOnAttributes AttributesAdded;
	FOnAttributes AttributesRemoved;
	FOnAttributes AttributesUpdated;
	FName ProfileName;
	bool bAllowsNewMembers = true;
};
