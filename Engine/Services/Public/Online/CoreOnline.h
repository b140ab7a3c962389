#pragma once

#include "CoreMinimal.h"
#include "HAL/PlatformUserId.h"

/** Names of the services that accounts belong to. The numbers are stored and sent. */
namespace UE::Online
{
	enum class EOnlineServices : uint8
	{
		/** This machine's own, by the name that was given at start. */
		Null = 0,
		Epic = 1,
		Xbox = 2,
		PSN = 3,
		Nintendo = 4,
		Steam = 6,
		Google = 7,
		GooglePlay = 8,
		Apple = 9,
		AppleGameKit = 10,
		Samsung = 11,
		Oculus = 12,
		Tencent = 13,
		None = 253,
		Platform = 254,
		Default = 255
	};

	/** How far an account's login got. */
	enum class ELoginStatus : uint8
	{
		NotLoggedIn = 0,
		UsingLocalProfile = 1,
		LoggedInReducedFunctionality = 2,
		LoggedIn = 3
	};

	/** A person's account at one service. What is stored or sent are the bytes that the registry gives for it. */
	class FAccountId
	{
	public:
		FAccountId() = default;

		bool IsValid() const { return !Bytes.IsEmpty(); }
		EOnlineServices GetOnlineServicesType() const { return Services; }
		bool operator==(const FAccountId& other) const = default;
		friend ENGINE_API uint32 GetTypeHash(const FAccountId& id);

	private:
		friend class FOnlineIdRegistryRegistry;
		FAccountId(EOnlineServices services, const TArray<uint8>& bytes) : Services(services), Bytes(bytes) {}

		EOnlineServices Services = EOnlineServices::Null;
		TArray<uint8> Bytes;
	};

	/** Turns accounts into bytes and back. Remembers none of them, for strangers can name as many as they like. Any thread. */
	class ENGINE_API FOnlineIdRegistryRegistry
	{
	public:
		static FOnlineIdRegistryRegistry& Get();

		/** Invalid for bytes that no account of the service can have. */
		FAccountId ToAccountId(EOnlineServices services, const TArray<uint8>& replicationData);
		TArray<uint8> ToReplicationData(const FAccountId& id) const;
		/** The account as its service writes it. Not for logs. */
		FString ToString(const FAccountId& id) const;

	private:
		FOnlineIdRegistryRegistry() = default;
	};
}
