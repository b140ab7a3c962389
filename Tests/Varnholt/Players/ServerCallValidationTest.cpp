#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Containers/StringConv.h"
#include "DoorCalls.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPGameMode.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Net/Replication.h"
#include "Online/QPChatManager.h"
#include "Player/QPServerCall.h"

#include <limits>

// Tests FServerCall alone. The functions below do not check anything again.

void UDoorCalls::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UDoorCalls, mForceNetField_UDoorCalls);
}

QP_SERVER_CALL(UDoorCalls, Server_TouchAnyPlayer).OnAnyPlayer().FromAfar();
QP_SERVER_CALL(UDoorCalls, Server_TouchFromAfar).FromAfar();
QP_SERVER_CALL(UDoorCalls, Server_SendMuch).MaxText(1000).MaxEntries(200);
QP_SERVER_CALL(UDoorCalls, Server_Point).PlacesWithin(500);
QP_SERVER_CALL(UDoorCalls, Server_Haunt).EvenDead();
QP_SERVER_CALL(UDoorCalls, Server_Rule).ForAdmins();
QP_SERVER_CALL(UDoorCalls, Server_Hurry).PerSecond(1);

void UDoorCalls::Server_Touch_Implementation(UObject*)
{
	++NumRun;
}
void UDoorCalls::Server_TouchAnyPlayer_Implementation(UObject*)
{
	++NumRun;
}
void UDoorCalls::Server_TouchFromAfar_Implementation(UObject*)
{
	++NumRun;
}
void UDoorCalls::Server_TouchAll_Implementation(const TSet<UObject*>&)
{
	++NumRun;
}
void UDoorCalls::Server_Send_Implementation(float, EDoorChoice, const FString&, const TArray<int32>&)
{
	++NumRun;
}
void UDoorCalls::Server_SendMuch_Implementation(const FString&, const TArray<int32>&)
{
	++NumRun;
}
void UDoorCalls::Server_SendPath_Implementation(FSoftObjectPath)
{
	++NumRun;
}
void UDoorCalls::Server_Point_Implementation(FVector)
{
	++NumRun;
}
void UDoorCalls::Server_Turn_Implementation(FQuat)
{
	++NumRun;
}
void UDoorCalls::Server_Haunt_Implementation()
{
	++NumRun;
}
void UDoorCalls::Server_Rule_Implementation()
{
	++NumRun;
}
void UDoorCalls::Server_Hurry_Implementation()
{
	++NumRun;
}

namespace
{
	class ServerCallValidation : public FJoinedPlayersTest
	{
	protected:
		ServerCallValidation() : FJoinedPlayersTest(TEXT("Camp")) {}
	};
}

TEST_F(ServerCallValidation, RejectsInvalidCallsFromClients)
{
	ASSERT_TRUE(Bench.Server->GetAuthGameMode<AQPGameMode>()->RegisterRemoteCallObjectClass(UDoorCalls::StaticClass()));
	Join(TEXT("Ann"));
	const FNetMachine& mallory = Join(TEXT("Mallory"));
	AQPCharacterPlayer* const annsBody = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Mallory"))->GetPawn<AQPCharacterPlayer>();
	UDoorCalls* const atServer =
		CastChecked<AQPPlayerController>(body->GetController())->GetRemoteCallObjectOfClass<UDoorCalls>();
	ASSERT_TRUE(atServer);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(mallory, atServer) != nullptr; }));
	UDoorCalls* const calls = Bench.FindCopy(mallory, atServer);
	AQPBuildable* building = nullptr;
	for (TActorIterator<AQPBuildable> it(Bench.Server); it && !building; ++it)
	{
		building = Bench.FindCopy(mallory, *it) ? *it : nullptr;
	}
	ASSERT_TRUE(building);

	const auto expect = [&](const char* what, int32 count, TFunctionRef<void()> call)
	{
		const int32 before = atServer->NumRun;
		call();
		Bench.Settle(4);
		EXPECT_EQ(atServer->NumRun - before, count) << what;
	};
	const auto copy = [&](UObject* object)
	{
		UObject* const found = Bench.FindCopy(mallory, object);
		EXPECT_TRUE(found) << "Null would pass: " << TCHAR_TO_UTF8(*GetNameSafe(object));
		return found;
	};
	const auto place = [&](const FVector& location)
	{
		body->SetActorLocation(location);
		annsBody->SetActorLocation(location + FVector(150, 0, 0));
		Bench.Settle(16);
	};

	UObject* const thing = copy(building);
	place(building->GetComponentsBoundingBox().GetCenter() + FVector(0, 0, 100));
	expect("a thing at hand", 1, [&] { calls->Server_Touch(thing); });
	expect("things in a set, which nobody checks", 0, [&] { calls->Server_TouchAll({thing}); });
	for (UObject* const theirs : {static_cast<UObject*>(annsBody), static_cast<UObject*>(annsBody->GetInventory()),
			 static_cast<UObject*>(annsBody->GetBuildGun())})
	{
		UObject* const known = copy(theirs);
		expect("another player's", 0, [&] { calls->Server_TouchFromAfar(known); });
		expect("another player's, allowed", 1, [&] { calls->Server_TouchAnyPlayer(known); });
	}
	place(FVector(30000, 40000, 100));
	expect("a thing 500 m away", 0, [&] { calls->Server_Touch(thing); });
	expect("a thing 500 m away, allowed", 1, [&] { calls->Server_TouchFromAfar(thing); });
	expect("one's own", 1, [&] { calls->Server_Touch(copy(body->GetInventory())); });
	expect("a place at hand", 1, [&] { calls->Server_Point(body->GetActorLocation()); });
	expect("a place far away", 0, [&] { calls->Server_Point(FVector::ZeroVector); });

	expect("a rotation", 1, [&] { calls->Server_Turn(FQuat::Identity); });
	expect("a rotation that cannot be normalized", 0, [&] { calls->Server_Turn(FQuat(1e300, 0, 0, 1e300)); });

	const FString longText = FString(TEXT("x")).RightPad(300);
	TArray<int32> longList;
	longList.SetNumZeroed(150);
	const struct
	{
		const char* What;
		int32 Count;
		float Number = 1.f;
		EDoorChoice Choice = EDoorChoice::Last;
		FString Text = TEXT("Spring");
		TArray<int32> List = {1};
	} messages[] = {
		{.What = "sound", .Count = 1},
		{.What = "no number", .Count = 0, .Number = std::numeric_limits<float>::quiet_NaN()},
		{.What = "endless", .Count = 0, .Number = std::numeric_limits<float>::infinity()},
		{.What = "no such choice", .Count = 0, .Choice = EDoorChoice(2)},
		{.What = "a long text", .Count = 0, .Text = longText},
		{.What = "a long list", .Count = 0, .List = longList},
	};
	for (const auto& message : messages)
	{
		expect(
			message.What, message.Count, [&] { calls->Server_Send(message.Number, message.Choice, message.Text, message.List); });
	}
	expect("long, allowed", 1, [&] { calls->Server_SendMuch(longText, longList); });

	const FSoftObjectPath path(building->GetClass());
	expect("a path", 1, [&] { calls->Server_SendPath(path); });
	expect("a path as long as a book", 0,
		[&] {
			calls->Server_SendPath(
				FSoftObjectPath(path.ToString() + TEXT(":") + FString(TEXT("x")).RightPad(100000) + TEXT("x")));
		});

	expect("no admin", 0, [&] { calls->Server_Rule(); });
	FindOnServer(TEXT("Mallory"))->SetIsServerAdmin(true);
	expect("an admin", 1, [&] { calls->Server_Rule(); });
	expect("too often", 4,
		[&]
		{
			for (int32 count = 0; count < 10; ++count)
			{
				calls->Server_Hurry();
			}
		});
	TArray<FChatMessageStruct> heard;
	AQPChatManager::Get(mallory)->GetReceivedChatMessages(heard);
	EXPECT_TRUE(heard.ContainsByPredicate(
		[](const FChatMessageStruct& message) { return message.MessageString.Contains(TEXT("too many things at once")); }));

	body->GetHealthComponent()->Kill();
	expect("dead", 0, [&] { calls->Server_Touch(nullptr); });
	expect("dead, allowed", 1, [&] { calls->Server_Haunt(); });
	expect("the server's own doing", 1, [&] { atServer->Server_Touch(annsBody); });
}
