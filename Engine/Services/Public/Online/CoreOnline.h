#pragma once

#include "CoreMinimal.h"
#include "HAL/PlatformUserId.h"

/** Online services. The numbers must not be changed, because they are stored in saved games and sent over the network. */
namespace UE::Online
{
	enum class EOnlineServices : uint8
	{
		/**
		 * Service without a network connection. It identifies players by the name on the command line or by the name of the computer's
		 * user.
		 */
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

	enum class ELoginStatus : uint8
	{
		NotLoggedIn = 0,
		UsingLocalProfile = 1,
		LoggedInReducedFunctionality = 2,
		LoggedIn = 3
	};

	/** Account of a player at an online service. FOnlineIdRegistryRegistry converts it to bytes for saves and the network. */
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

	/** Converts accounts to bytes and back. Can be called on any thread. */
	class ENGINE_API FOnlineIdRegistryRegistry
	{
	public:
		static FOnlineIdRegistryRegistry& Get();

		/** Converts bytes to an account. Returns an invalid id if the bytes cannot belong to an account of this service. */
		FAccountId ToAccountId(EOnlineServices services, const TArray<uint8>& replicationData);
		TArray<uint8> ToReplicationData(const FAccountId& id) const;
		/** Returns the account in the format of its service. This is personal data and must not be logged. */
		FString ToString(const FAccountId& id) const;

	private:
		FOnlineIdRegistryRegistry() = default;
	};
}
