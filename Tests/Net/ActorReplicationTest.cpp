#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "EngineUtils.h"
#include "NetBench.h"
#include "PlayGraph.h"

#include <gtest/gtest.h>
#include <random>

using FEvents = TArray<FString>;

namespace
{
	/** Describes the replicated state of all actors. Objects of a client are named after their originals. */
	FString Describe(const FNetBench& bench, const FNetMachine* client)
	{
		const auto find = [&]<typename T>(T* original) { return client ? bench.FindCopy(*client, original) : original; };
		FString text;
		int32 count = 0;
		for (APlayActor* const original : TActorRange<APlayActor>(bench.Server))
		{
			APlayActor* const actor = find(original);
			if (!actor)
			{
				text += original->GetName() + TEXT(" is missing\n");
				continue;
			}
			++count;
			text += FString::Printf(
				TEXT("%s %d %d %s"), *original->GetName(), actor->Value, actor->Sum, *actor->GetActorLocation().ToString());
			for (const int32 number : actor->Numbers)
			{
				text += FString::Printf(TEXT(" %d"), number);
			}
			text += actor->Target == find(original->Target.Get()) ? TEXT(" sound") : TEXT(" wrong target");
			text += actor->Part == find(original->Part.Get()) ? TEXT(" sound") : TEXT(" wrong part");
			if (actor->Part)
			{
				text += FString::Printf(TEXT(" %d %d"), actor->Part->Value, actor->Part->Color);
			}
			text += '\n';
		}
		for (TActorIterator<APlayActor> actor(client ? *client : bench.Server); actor; ++actor)
		{
			--count;
		}
		return count == 0 ? text : text + TEXT("There are others.");
	}
}

TEST(ActorReplication, ClientsMatchTheServerDespiteLagAndLoss)
{
	for (uint32 seed = 1; seed <= 4; ++seed)
	{
		SCOPED_TRACE(seed);
		FNetBench bench({.Graph = UPlayGraph::StaticClass()});
		bench.Network.SetConditions({.Delay = 0.05f, .Jitter = 0.1f, .Loss = 0.2f});
		bench.AddClient();
		bench.AddClient();
		std::mt19937 dice(seed);
		const auto roll = [&](int32 sides) { return int32(dice() % uint32(sides)); };
		TArray<APlayActor*> actors;
		for (int32 frame = 0; frame < 400; ++frame)
		{
			for (int32 deed = roll(6); deed > 0; --deed)
			{
				APlayActor* const actor = actors.IsEmpty() ? nullptr : actors[roll(actors.Num())];
				switch (actor ? roll(12) : 0)
				{
				case 0:
					actors.Add(bench.Server->SpawnActor<APlayActor>(FVector(roll(100), 0, 0), FRotator::ZeroRotator));
					actors.Last()->Value = frame;
					actors.Last()->SetReplicateMovement(true);
					break;
				case 1:
					actors.Remove(actor);
					actor->Destroy();
					break;
				case 2:
					actor->Target = actors[roll(actors.Num())];
					break;
				case 3:
					actor->Numbers.SetNum(roll(400));
					break;
				case 4:
					actor->Part = actor->AddPart(actor->Part);
					actor->Part->Value = frame;
					break;
				case 5:
					if (actor->Part)
					{
						actor->RemoveReplicatedSubObject(actor->Part);
						actor->Part = nullptr;
					}
					break;
				case 6:
					actor->SetNetDormancy(roll(2) ? DORM_DormantAll : DORM_Awake);
					break;
				case 7:
					actor->SetActorLocation(FVector(frame, 1, 2));
					break;
				case 8:
					if (actor->Part)
					{
						actor->Part->Paint(frame);
					}
					break;
				case 9:
					if (!actor->Numbers.IsEmpty())
					{
						actor->Numbers[roll(actor->Numbers.Num())] = frame;
					}
					break;
				default:
					actor->AddToAll(1);
					actor->Value = frame;
				}
				actor ? actor->ForceNetUpdate() : void();
			}
			if (frame == 150)
			{
				bench.StartClient();
			}
			bench.Step();
		}
		bench.Step(320);
		const FString expected = Describe(bench, nullptr);
		for (const TUniquePtr<FNetMachine>& client : bench.Clients)
		{
			ASSERT_TRUE(client->GetController());
			EXPECT_EQ(Describe(bench, client.Get()), expected);
		}
	}
}
