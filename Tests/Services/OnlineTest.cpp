#include "Async/TaskGraphInterfaces.h"
#include "GameFramework/OnlineReplStructs.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/CoreGlobals.h"
#include "Online/CoreOnline.h"
#include "OnlineSubsystem.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "SocketSubsystem.h"

#include <gtest/gtest.h>

using namespace UE::Online;

static TArray<uint8> MakeBytes(int32 count, uint8 first)
{
	TArray<uint8> bytes;
	bytes.Add(first);
	for (int32 index = 1; index < count; ++index)
	{
		bytes.Add(uint8(index));
	}
	return bytes;
}

TEST(Accounts, IdsHaveAFixedByteFormat)
{
	FOnlineIdRegistryRegistry& registry = FOnlineIdRegistryRegistry::Get();
	struct
	{
		EOnlineServices Services;
		TArray<uint8> Bytes;
		const TCHAR* Text;
	} const valid[] = {
		{EOnlineServices::Steam, {0x15, 0xCD, 0x5B, 0x07, 0, 0, 0, 0}, TEXT("123456789")},
		{EOnlineServices::Epic, MakeBytes(17, 1), TEXT("0102030405060708090a0b0c0d0e0f10")},
		{EOnlineServices::Epic, MakeBytes(33, 3), TEXT("0102030405060708090a0b0c0d0e0f10|1112131415161718191a1b1c1d1e1f20")},
		{EOnlineServices::Null, {'A', 'n', 'n'}, TEXT("Ann")},
	};
	for (const auto& account : valid)
	{
		const FAccountId id = registry.ToAccountId(account.Services, account.Bytes);
		ASSERT_TRUE(id.IsValid());
		EXPECT_EQ(registry.ToReplicationData(id), account.Bytes);
		EXPECT_EQ(registry.ToString(id), account.Text);
		EXPECT_TRUE(registry.ToAccountId(account.Services, TArray<uint8>(account.Bytes)) == id);
	}
	EXPECT_FALSE(registry.ToAccountId(EOnlineServices::Xbox, valid[0].Bytes) ==
				 registry.ToAccountId(EOnlineServices::Steam, valid[0].Bytes));
	EXPECT_FALSE(registry.ToAccountId(EOnlineServices::Steam, MakeBytes(7, 1)).IsValid());
	EXPECT_FALSE(registry.ToAccountId(EOnlineServices::Epic, MakeBytes(33, 1)).IsValid());
	EXPECT_FALSE(registry.ToAccountId(EOnlineServices::Null, {}).IsValid());
	EXPECT_TRUE(registry.ToReplicationData(FAccountId()).IsEmpty());
}

TEST(Accounts, UseTheLoginNameFromTheCommandLine)
{
	const FString before = FCommandLine::Get();
	FCommandLine::Set(TEXT("FlatGround -Login=Ann -log"));
	const IOnlineSubsystem& service = *IOnlineSubsystem::Get();
	EXPECT_EQ(service.GetNickname(FPlatformUserId::CreateFromInternalId(0)), TEXT("Ann"));
	const FAccountId ann = service.GetAccountId(FPlatformUserId::CreateFromInternalId(0));
	EXPECT_FALSE(service.GetAccountId(FPlatformUserId::CreateFromInternalId(1)) == ann);

	// Without a login name, the account belongs to the user of this computer. Users with the same name on other computers have other
	// accounts.
	FCommandLine::Set(TEXT("FlatGround -log"));
	const auto getUserOf = [&](const TCHAR* machine)
	{
		TGuardValue<FString> loginId(FProcessFacts::Get().LoginSecret, machine);
		return service.GetAccountId(FPlatformUserId::CreateFromInternalId(0));
	};
	EXPECT_TRUE(getUserOf(TEXT("Desk")) == getUserOf(TEXT("Desk")));
	EXPECT_FALSE(getUserOf(TEXT("Desk")) == getUserOf(TEXT("Laptop")));
	FCommandLine::Set(before);

	// Sends no id, an account, and an id from before there were accounts. Each replaces any other value at the receiver.
	const FUniqueNetIdRepl ids[] = {
		FUniqueNetIdRepl(), FUniqueNetIdRepl(ann), FUniqueNetIdRepl(FName(TEXT("STEAM")), MakeBytes(8, 1))};
	for (const FUniqueNetIdRepl& sent : ids)
	{
		for (FUniqueNetIdRepl received : ids)
		{
			TArray<uint8> bytes;
			FMemoryWriter writer(bytes);
			bool isDone = false;
			FUniqueNetIdRepl copy = sent;
			copy.NetSerialize(writer, nullptr, isDone);
			FMemoryReader reader(bytes);
			received.NetSerialize(reader, nullptr, isDone);
			EXPECT_TRUE(isDone);
			EXPECT_TRUE(received == sent);
			EXPECT_EQ(reader.Tell(), bytes.Num());
		}
	}
	EXPECT_TRUE(ids[1].GetV2() == ann);
	EXPECT_FALSE(ids[2].GetV2().IsValid());
}

TEST(HostNames, AreResolvedOnAnotherThread)
{
	ISocketSubsystem& sockets = *ISocketSubsystem::Get(TEXT("WINDOWS"));
	FAddressInfoResult found;
	bool wasGameThread = true;
	const auto find = [&](const TCHAR* name)
	{
		found = FAddressInfoResult();
		sockets.GetAddressInfoAsync(
			[&](FAddressInfoResult result)
			{
				found = result;
				wasGameThread = IsInGameThread();
			},
			name);
		WaitForBackgroundTasks();
		return found.Results;
	};
	EXPECT_TRUE(find(TEXT("127.0.0.1")).Contains(TEXT("127.0.0.1")));
	EXPECT_FALSE(wasGameThread);

	sockets.SetHosts(
		[](const FString& name) { return name == TEXT("friend") ? TArray<FString>{TEXT("10.0.0.9")} : TArray<FString>(); });
	EXPECT_EQ(find(TEXT("friend")), TArray<FString>{TEXT("10.0.0.9")});
	EXPECT_TRUE(find(TEXT("nobody")).IsEmpty());
	EXPECT_EQ(found.QueryHostName, TEXT("nobody"));
	sockets.SetHosts(nullptr);
}
