#include "Engine/Engine.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/PendingNetGame.h"
#include "GameFramework/CheatManager.h"
#include "GameFramework/WorldSettings.h"
#include "NetBench.h"
#include "NetLine.h"
#include "PlayActors.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

#include <limits>

// What altered servers cannot do to the computers of their guests

namespace
{
	class AlteredServers : public testing::Test
	{
	protected:
		AlteredServers()
		{
			for (USceneComponent*& part : Parts)
			{
				part = NewObject<USceneComponent>(Actor);
				part->SetIsReplicated(true);
				part->SetupAttachment(part == Hand ? Arm : Actor->GetRootComponent());
				part->RegisterComponent();
			}
			Bench.Settle(1);
		}

		USceneComponent* GetCopy(USceneComponent* part) const { return Bench.FindCopy(Guest, part); }

		/**
		 * Lets the guest read an update that changes one member of the hand. `write` writes the new value. Returns false if the guest would
		 * leave the server.
		 */
		bool ChangeHand(const TCHAR* name, TFunctionRef<void(FNetBitWriter& values)> write)
		{
			const TArray<FRepRecord>& members = USceneComponent::StaticClass()->ClassReps;
			uint32 member = 1 + uint32(members.IndexOfByPredicate(
									[name](const FRepRecord& record) { return record.Property->GetName() == name; }));
			uint32 end = 0;
			FNetBitWriter update = Bench.GetConnection(Guest)->GetLine().Begin(ENetMessage::Actor);
			FNetBitWriter values(update.PackageMap);
			values.SerializeInt(member, uint32(members.Num()) + 1);
			write(values);
			values.SerializeInt(end, uint32(members.Num()) + 1);
			UObject* actor = Actor;
			UObject* hand = Hand;
			uint64 header = uint64(values.GetNumBits()) << 1;
			update << actor;
			for (const bool bit : {false, false, false, true})
			{
				update.WriteBit(bit);
			}
			update << hand;
			update.SerializeIntPacked64(header);
			values.AppendTo(update);
			update.WriteBit(false);
			return Guest->GetNetDriver()->ServerConnection->GetLine().Read(update.GetData(), update.GetNumBits());
		}

		FNetBench Bench;
		const FNetMachine& Guest = Bench.AddClient();
		APlayActor* const Actor = Bench.Server->SpawnActor<APlayActor>();
		USceneComponent* Parts[3] = {};
		USceneComponent*& Arm = Parts[0];
		USceneComponent*& Leg = Parts[1];
		USceneComponent*& Hand = Parts[2];
	};
}

TEST_F(AlteredServers, CannotLeaveComponentsInTwoPlaces)
{
	USceneComponent* const hand = GetCopy(Hand);
	USceneComponent* const arm = GetCopy(Arm);
	ASSERT_EQ(hand->GetAttachParent(), arm);
	UObject* parent = Hand;
	EXPECT_TRUE(ChangeHand(TEXT("AttachParent"), [&](FNetBitWriter& values) { values << parent; }));
	EXPECT_EQ(hand->GetAttachParent(), arm) << "no component can hang on itself";

	// Something invalid follows the new parent. The arm would otherwise use the memory of the destroyed hand.
	parent = Leg;
	const auto writeTooMuch = [&](FNetBitWriter& values)
	{
		values << parent;
		values.WriteBit(true);
	};
	EXPECT_FALSE(ChangeHand(TEXT("AttachParent"), writeTooMuch));
	EXPECT_EQ(hand->GetAttachParent(), GetCopy(Leg));
	hand->DestroyComponent();
	EXPECT_TRUE(arm->GetAttachChildren().IsEmpty());
}

TEST_F(AlteredServers, CannotSendInfiniteNumbers)
{
	FVector nowhere(std::numeric_limits<double>::infinity(), 1e300, 5.);
	EXPECT_TRUE(ChangeHand(TEXT("RelativeLocation"), [&](FNetBitWriter& values) { values << nowhere; }));
	EXPECT_EQ(GetCopy(Hand)->GetRelativeLocation(), FVector(0, 0, 5));
}

TEST_F(AlteredServers, CannotSpeedUpTimeWithoutLimit)
{
	const double start = Guest->GetTimeSeconds();
	Bench.Server->GetWorldSettings()->TimeDilation = 1e5f;
	Bench.Settle();
	EXPECT_GT(Guest->GetTimeSeconds(), start + 1.);
	EXPECT_LT(Guest->GetTimeSeconds(), start + 1000.);
}

TEST_F(AlteredServers, CannotSendEndlessNames)
{
	FString name = FString(TEXT("Left")).RightPad(10000) + TEXT("Hand");
	EXPECT_FALSE(ChangeHand(TEXT("AttachSocketName"), [&](FNetBitWriter& values) { values << name; }));
}

TEST_F(AlteredServers, CannotSendActorsBeforeTheMapIsLoaded)
{
	const FNetMachine& newcomer = Bench.StartClient();
	const TObjectPtr<UPendingNetGame>& pending = newcomer.GetGameInstance().GetWorldContext()->PendingNetGame;
	ASSERT_TRUE(Bench.StepUntil([&] { return pending && pending->NetDriver->ServerConnection; }));
	FNetLine& line = pending->NetDriver->ServerConnection->GetLine();
	FNetBitWriter message = line.Begin(ENetMessage::Actor);
	FNetworkGUID guid, type;
	guid.ObjectId = 1000;
	message << guid;
	message.WriteBit(false);
	message.WriteBit(true);
	message << type;
	message.WriteBit(false);
	EXPECT_FALSE(line.Read(message.GetData(), message.GetNumBits()));
}

TEST_F(AlteredServers, CannotCreateImpossibleObjects)
{
	FNetLine& line = Bench.GetConnection(Guest)->GetLine();
	UObject* actor = Actor;
	// The first class is abstract. Objects of the second class exist only in player controllers.
	for (UObject* type : TArray<UObject*>{UActorComponent::StaticClass(), UCheatManager::StaticClass()})
	{
		FNetBitWriter message = line.Begin(ENetMessage::Actor);
		FNetworkGUID guid;
		guid.ObjectId = 1000;
		uint32 numGone = 0;
		message << actor;
		for (const bool bit : {false, false, true, true})
		{
			message.WriteBit(bit);
		}
		message << guid << type << actor;
		message.WriteBit(false);
		message.SerializeIntPacked(numGone);
		message.WriteBit(false);
		line.Send(message);
	}
	Bench.Settle();
	EXPECT_TRUE(Guest->IsNetMode(NM_Client));
	EXPECT_EQ(Bench.FindCopy(Guest, Actor)->GetComponents().Num(), Actor->GetComponents().Num());
}

TEST_F(AlteredServers, CannotLetGuestsOpenConnectionsAgainAndAgain)
{
	const TObjectPtr<UPendingNetGame>& pending = Guest.GetGameInstance().GetWorldContext()->PendingNetGame;
	const UPendingNetGame* first = nullptr;
	for (int32 time = 0; time < 2; ++time)
	{
		Guest.GetController()->ClientTravelInternal_Implementation(TEXT("/NetBench/Field"), TRAVEL_Relative, false);
		// Without a frame of the server, which does not answer.
		const_cast<FNetMachine&>(Guest).Step(1.f / FNetBench::Second);
		ASSERT_TRUE(pending);
		first = first ? first : pending.Get();
	}
	EXPECT_EQ(pending, first);
}
