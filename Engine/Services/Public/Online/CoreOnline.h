#pragma once

#include "CoreMinimal.h"
#include "HAL/PlatformUserId.h"

/** Services to which accounts belong. The numbers are saved and sent. */
namespace UE::Online
{
	enum class EOnlineServices : uint8
	{
		/** Local service that needs no connection. It uses the name that was given at start. */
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

	/** Login state of an account. */
	enum class ELoginStatus : uint8
	{
		NotLoggedIn = 0,
		UsingLocalProfile = 1,
		LoggedInReducedFunctionality = 2,
		LoggedIn = 3
	};

	/** Account of a person at one service. To save or send it, use the bytes that the registry returns for it. */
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

	/** Converts accounts to bytes and back. Stores no accounts, because clients could fill the memory with them. For any thread. */
	class ENGINE_API FOnlineIdRegistryRegistry
	{
	public:
		static FOnlineIdRegistryRegistry& Get();

		/** Returns an invalid id if no account of the service can have these bytes. */
		FAccountId ToAccountId(EOnlineServices services, const TArray<uint8>& replicationData);
		TArray<uint8> ToReplicationData(const FAccountId& id) const;
		/** Returns the account in the format of its service. Must not be written to logs. */
		FString ToString(const FAccountId& id) const;

	private:
		FOnlineIdRegistryRegistry() = default;
	};
}
