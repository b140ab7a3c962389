#include "Components/SceneComponent.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "EngineUtils.h"
#include "GameFramework/GameStateBase.h"
#include "NetBench.h"
#include "PlayGraph.h"
#include "Rooted.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

// How actors of the server appear on clients

namespace
{
	using FEvents = TArray<FString>;

	constexpr const char* Maps = R"({
		"Island": {
			"type": "Map",
			"actors": {
				"Rock": { "class": "/Script/NetTests.PlayActor" },
				"Tree": { "class": "/Script/NetTests.PlayActor" },
				"Guest": { "class": "/Script/NetTests.PlayActor", "bNetLoadOnClient": false },
				"Sleeper": { "class": "/Script/NetTests.PlayActor", "NetDormancy": "DORM_Initial" }
			},
			"levels": { "/NetTests/Cave": {} }
		},
		"Cave": {
			"type": "Map",
			"actors": { "Bat": { "class": "/Script/NetTests.PlayActor" }, "Bones": { "class": "/Script/NetTests.PlayActor" } }
		}
	})";

	struct FMaps
	{
		FMaps() { Content.Write(TEXT("Maps.json"), Maps); }
		const FContentFolder Content{TEXT("/NetTests/")};
	};

	class ReplicatedActors : public testing::Test
	{
	protected:
		APlayActor* Spawn(int32 value = 0)
		{
			APlayActor* const actor = Bench.Server->SpawnActor<APlayActor>();
			actor->Value = value;
			return actor;
		}
		/** Returns the members of a server object that have changed without a mark. */
		TArray<FName> FindUnmarked(const UObject& object) const
		{
			TArray<FName> unmarked;
			Bench.Server->GetNetDriver()->FindUnmarkedChanges(
				[&](const UObject& changed, const FProperty& member)
				{
					if (&changed == &object)
					{
						unmarked.Add(member.GetFName());
					}
				});
			return unmarked;
		}
		/** Returns the events of a client's copy since the last call. */
		static FEvents TakeEvents(APlayActor* actor) { return Exchange(actor->Events, FEvents()); }
		static APlayActor* FindNamed(UWorld* world, const TCHAR* name)
		{
			for (APlayActor* const actor : TActorRange<APlayActor>(world))
			{
				if (actor->GetName() == name)
				{
					return actor;
				}
			}
			return nullptr;
		}

		const FMaps Content;
		FNetBench Bench{{.Map = TEXT("/NetTests/Island"), .Graph = UPlayGraph::StaticClass()}};
		FNetMachine& Client = Bench.AddClient();
	};
}

TEST_F(ReplicatedActors, ArriveWithTheirSubobjectsBeforeBeginPlay)
{
	APlayActor* const actor = Spawn(1);
	UPlayPart* const part = actor->AddPart();
	UPlayPart* const inner = actor->AddPart(part);
	part->Value = 2;
	inner->Value = 3;
	inner->Friend = part;
	actor->Part = inner;
	actor->Target = actor;
	Bench.Settle(1);

	APlayActor* const copy = Bench.FindCopy(Client, actor);
	ASSERT_TRUE(copy);
	// Keeps the copy, because the test reads its events after it was destroyed.
	const TRooted<APlayActor> held(copy);
	EXPECT_EQ(TakeEvents(copy), FEvents({TEXT("Part 2"), TEXT("Part 3"), TEXT("Value 1"), TEXT("Target"), TEXT("BeginPlay 1")}));
	EXPECT_EQ(copy->GetLocalRole(), ROLE_SimulatedProxy);
	EXPECT_EQ(copy->Part->GetOuter(), Bench.FindCopy(Client, part));
	EXPECT_EQ(copy->Part->Friend, Bench.FindCopy(Client, part));

	// A removed object still exists while the others are notified.
	actor->RemoveReplicatedSubObject(inner);
	actor->Part = nullptr;
	actor->Value = 5;
	const TWeakObjectPtr<UPlayPart> innerCopy = copy->Part.Get();
	Bench.Settle(1);
	EXPECT_EQ(TakeEvents(copy), FEvents({TEXT("Value 5")}));
	EXPECT_FALSE(innerCopy.IsValid());
	EXPECT_FALSE(copy->Part);

	EXPECT_FALSE(copy->Destroy());
	actor->Destroy();
	Bench.Settle(1);
	EXPECT_EQ(TakeEvents(copy), FEvents({TEXT("EndPlay")}));
	EXPECT_FALSE(IsValid(copy));
}

TEST_F(ReplicatedActors, ResolveReferencesWhenTheTargetArrives)
{
	APlayActor* const actor = Spawn();
	APlayActor* const target = Spawn();
	target->bAlwaysRelevant = false;
	target->SetActorLocation(FVector(1e6, 0, 0));
	actor->Target = target;
	Bench.Settle(2);
	APlayActor* const copy = Bench.FindCopy(Client, actor);
	EXPECT_EQ(TakeEvents(copy), FEvents({TEXT("BeginPlay 0")}));

	target->SetActorLocation(FVector::ZeroVector);
	Bench.Settle(2);
	EXPECT_EQ(TakeEvents(copy), FEvents({TEXT("Target")}));
	// Far away again, the target is removed from the client after a while.
	target->SetActorLocation(FVector(1e6, 0, 0));
	Bench.Settle(32 * 6);
	EXPECT_EQ(TakeEvents(copy), FEvents());
	EXPECT_FALSE(copy->Target);
	target->SetActorLocation(FVector::ZeroVector);
	Bench.Settle(2);
	EXPECT_EQ(TakeEvents(copy), FEvents({TEXT("Target")}));
}

TEST_F(ReplicatedActors, StayBehindWhenTornOff)
{
	APlayActor* const actor = Spawn(1);
	APlayActor* const neverSeen = Spawn();
	neverSeen->TearOff();
	Bench.Settle(1);
	EXPECT_FALSE(Bench.FindCopy(Client, neverSeen));
	APlayActor* const copy = Bench.FindCopy(Client, actor);
	TakeEvents(copy);
	actor->TearOff();
	actor->Value = 2;
	Bench.Settle(1);
	actor->Destroy();
	Bench.Settle(1);
	EXPECT_EQ(TakeEvents(copy), FEvents({TEXT("Value 2"), TEXT("TornOff")}));
	EXPECT_TRUE(copy->HasAuthority());
	EXPECT_TRUE(copy->Destroy());

	// An actor that is destroyed in the same frame takes its copies with it.
	APlayActor* const brief = Spawn();
	Bench.Settle(1);
	const TWeakObjectPtr<APlayActor> briefCopy = Bench.FindCopy(Client, brief);
	EXPECT_TRUE(briefCopy.IsValid());
	brief->TearOff();
	brief->Destroy();
	Bench.Settle(1);
	EXPECT_FALSE(briefCopy.IsValid());

	// The game itself always belongs to the server.
	Bench.Server->GetGameState()->TearOff();
	Bench.Settle(1);
	EXPECT_FALSE(Client->GetGameState()->HasAuthority());
}

TEST_F(ReplicatedActors, GetComponentsThatAreAddedInPlay)
{
	APlayActor* const actor = Spawn();
	Bench.Settle(1);
	USceneComponent* const arm = NewObject<USceneComponent>(actor);
	USceneComponent* const hand = NewObject<USceneComponent>(arm);
	for (USceneComponent* component : {arm, hand})
	{
		component->SetIsReplicated(true);
		component->SetRelativeLocation(FVector(10, 0, 0));
		component->SetupAttachment(component == arm ? actor->GetRootComponent() : arm);
		component->RegisterComponent();
	}
	hand->SetVisibility(false);
	actor->SetActorLocation(FVector(100, 0, 0));
	Bench.Settle(1);
	const APlayActor* const copy = Bench.FindCopy(Client, actor);
	const TWeakObjectPtr<USceneComponent> handCopy = Bench.FindCopy(Client, hand);
	ASSERT_TRUE(handCopy.IsValid());
	EXPECT_TRUE(handCopy->IsRegistered());
	EXPECT_FALSE(handCopy->IsVisible());
	EXPECT_EQ(handCopy->GetAttachParent(), Bench.FindCopy(Client, arm));
	EXPECT_EQ(handCopy->GetComponentLocation(), copy->GetActorLocation() + FVector(20, 0, 0));

	arm->SetIsReplicated(false);
	hand->DestroyComponent();
	Bench.Settle(1);
	EXPECT_TRUE(IsValid(Bench.FindCopy(Client, arm)));
	EXPECT_FALSE(handCopy.IsValid());
}

TEST_F(ReplicatedActors, ReplicateTheirAttachment)
{
	APlayActor* const carrier = Spawn();
	APlayActor* const carried = Spawn();
	carrier->SetReplicateMovement(true);
	carried->SetActorLocation(FVector(50, 0, 0));
	carried->AttachToActor(carrier, FAttachmentTransformRules::KeepWorldTransform);
	carrier->SetActorLocation(FVector(500, 0, 0));
	Bench.Settle(1);
	const APlayActor* const copy = Bench.FindCopy(Client, carried);
	EXPECT_EQ(copy->GetAttachParentActor(), Bench.FindCopy(Client, carrier));
	EXPECT_EQ(copy->GetActorLocation(), FVector(550, 0, 0));
	carried->DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
	Bench.Settle(1);
	EXPECT_FALSE(copy->GetAttachParentActor());
}

TEST_F(ReplicatedActors, SendNoChangesWhileDormant)
{
	struct FCase
	{
		const TCHAR* Name;
		void (*Wake)(APlayActor*);
		bool Wakes;
	};
	const FCase cases[] = {
		{TEXT("Nothing"), [](APlayActor*) {}, false},
		{TEXT("FlushNetDormancy"), [](APlayActor* actor) { actor->FlushNetDormancy(); }, true},
		{TEXT("ForceNetUpdate"), [](APlayActor* actor) { actor->ForceNetUpdate(); }, true},
		{TEXT("SetNetDormancy"), [](APlayActor* actor) { actor->SetNetDormancy(DORM_Awake); }, true},
	};
	for (const FCase& test : cases)
	{
		SCOPED_TRACE(FString(test.Name));
		APlayActor* const actor = Spawn(1);
		UPlayPart* const part = actor->AddPart();
		actor->Part = part;
		actor->SetNetDormancy(DORM_DormantAll);
		Bench.Settle(4);
		APlayActor* const copy = Bench.FindCopy(Client, actor);
		ASSERT_TRUE(copy);
		// Most code wakes an actor before it changes it.
		test.Wake(actor);
		actor->Value = 2;
		part->Value = 3;
		Bench.Settle(4);
		EXPECT_EQ(copy->Value, test.Wakes ? 2 : 1);
		EXPECT_EQ(Bench.FindCopy(Client, part)->Value, test.Wakes ? 3 : 0);
		// The tests of the game fail if they find such a change.
		EXPECT_EQ(FindUnmarked(*actor), test.Wakes ? TArray<FName>() : TArray<FName>({TEXT("Value")}));
		EXPECT_EQ(FindUnmarked(*part), test.Wakes ? TArray<FName>() : TArray<FName>({TEXT("Value")}));
		// Calls also reach dormant actors. A client that joins later gets the current state.
		actor->AddToAll(7);
		FNetMachine& late = Bench.AddClient();
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(late, actor) != nullptr; }));
		EXPECT_EQ(copy->Sum, 7);
		EXPECT_EQ(Bench.FindCopy(late, actor)->Sum, 7);
		EXPECT_EQ(Bench.FindCopy(late, actor)->Value, 2);
		Bench.RemoveClient(late);
	}
}

TEST_F(ReplicatedActors, KeepLastSentObjectsAliveForComparison)
{
	APlayActor* const actor = Spawn();
	actor->Label.Shown = NewObject<UPlayPart>();
	actor->Label.Shown->Value = 1;
	Bench.Settle(4);
	const TWeakObjectPtr<UPlayPart> before = actor->Label.Shown;
	actor->Label.Shown = NewObject<UPlayPart>();
	actor->Label.Shown->Value = 2;
	CollectGarbage();
	EXPECT_TRUE(before.IsValid());
	Bench.Settle(4);
	EXPECT_EQ(Bench.FindCopy(Client, actor)->Label.Show(), 2);
	CollectGarbage();
	EXPECT_FALSE(before.IsValid());
}

TEST(ManyActors, AreReadInOrderOverSeveralFrames)
{
	FNetBench bench;
	const FNetMachine& client = bench.AddClient();
	TArray<APlayActor*> actors;
	for (int32 index = 0; index < 3000; ++index)
	{
		actors.Add(bench.Server->SpawnActor<APlayActor>());
	}
	const auto has = [&](APlayActor* actor) { return bench.FindCopy(client, actor) != nullptr; };
	EXPECT_TRUE(bench.StepUntil([&] { return has(actors.Last()); }));
	APlayActor** const found = actors.FindByPredicate([&](APlayActor* actor) { return !has(actor); });
	ASSERT_TRUE(found);
	APlayActor* const late = *found;
	// Changes and calls wait until the actor has arrived.
	late->Value = 2;
	late->AddToAll(7);
	ASSERT_TRUE(bench.StepUntil([&] { return has(late); }));
	bench.Settle(2);
	EXPECT_EQ(bench.FindCopy(client, late)->Value, 2);
	EXPECT_EQ(bench.FindCopy(client, late)->Sum, 7);
}

TEST(SleepingActors, EXACT_NearestAreSentFirstToJoiningClients)
{
	FNetBench bench({.Graph = UPlayGraph::StaticClass()});
	bench.Network.SetConditions({.Delay = 0.05f});
	UPlayGraph* const graph = Cast<UPlayGraph>(bench.Server->GetNetDriver()->GetReplicationGraph());
	FClassReplicationInfo far;
	far.SetCullDistance(1e6f);
	graph->GlobalActorReplicationInfoMap.SetClassInfo(APlayActor::StaticClass(), far);
	graph->Grid->CellSize = 1e6f;
	TArray<AActor*> actors;
	for (int32 index = 0; index < 3000; ++index)
	{
		actors.Add(bench.Server->SpawnActor<APlayActor>(FVector(0, 100 * (3000 - index), 0), FRotator::ZeroRotator));
		actors.Last()->SetNetDormancy(DORM_DormantAll);
	}
	for (const char* const who : {"the first player", "a late one"})
	{
		const FNetMachine& client = bench.AddClient();
		const auto has = [&](AActor* actor) { return bench.FindCopy(client, actor) != nullptr; };
		EXPECT_TRUE(bench.StepUntil([&] { return has(actors.Last()); })) << who;
		EXPECT_FALSE(has(actors[0])) << who;
		EXPECT_TRUE(bench.StepUntil([&] { return !actors.ContainsByPredicate([&](AActor* actor) { return !has(actor); }); }))
			<< who;
	}
}

TEST_F(ReplicatedActors, PlacedInMapsAreMatchedByName)
{
	UWorld* const server = Bench.Server;
	const auto change = [server](const TCHAR* name, int32 value)
	{
		APlayActor* const actor = FindNamed(server, name);
		actor->Value = value;
		actor->ForceNetUpdate();
	};
	// Clients do not load this actor from the map. They get it like a spawned one.
	APlayActor* const guestOfMap = FindNamed(server, TEXT("Guest"));
	ASSERT_TRUE(guestOfMap);
	EXPECT_FALSE(FindNamed(Client, TEXT("Guest")));
	EXPECT_TRUE(Bench.FindCopy(Client, guestOfMap));
	// An initially dormant actor of the map is not replicated until its first flush.
	FindNamed(server, TEXT("Sleeper"))->Value = 1;
	change(TEXT("Rock"), 2);
	Bench.Settle(2);
	EXPECT_EQ(FindNamed(Client, TEXT("Sleeper"))->Value, 0);
	EXPECT_EQ(FindNamed(Client, TEXT("Rock"))->Value, 2);
	EXPECT_EQ(FindNamed(Client, TEXT("Rock"))->GetLocalRole(), ROLE_SimulatedProxy);
	change(TEXT("Sleeper"), 3);
	FindNamed(server, TEXT("Tree"))->Destroy();
	Bench.Settle(2);
	EXPECT_EQ(FindNamed(Client, TEXT("Sleeper"))->Value, 3);
	EXPECT_FALSE(FindNamed(Client, TEXT("Tree")));

	// The client loads the cave later than the server, which has changed it meanwhile.
	const auto show = [](UWorld* world, bool visible)
	{
		ULevelStreaming* const cave = world->GetStreamingLevels()[0];
		cave->SetShouldBeLoaded(visible);
		cave->SetShouldBeVisible(visible);
	};
	show(server, true);
	Bench.Settle(2);
	change(TEXT("Bat"), 4);
	FindNamed(server, TEXT("Bones"))->Destroy();
	APlayActor* const guest = server->SpawnActor<APlayActor>({.OverrideLevel = FindNamed(server, TEXT("Bat"))->GetLevel()});
	Bench.Settle(2);
	EXPECT_FALSE(Bench.FindCopy(Client, guest));
	for (int32 visit = 0; visit < 2; ++visit)
	{
		show(Client, true);
		Bench.Settle(4);
		ASSERT_TRUE(FindNamed(Client, TEXT("Bat")));
		EXPECT_EQ(FindNamed(Client, TEXT("Bat"))->Value, 4);
		EXPECT_FALSE(FindNamed(Client, TEXT("Bones")));
		EXPECT_TRUE(Bench.FindCopy(Client, guest));
		show(Client, false);
		Bench.Settle(4);
		EXPECT_FALSE(Bench.FindCopy(Client, guest));
	}
	// For a client that joins now, the destroyed actors are removed as well.
	FNetMachine& late = Bench.AddClient();
	Bench.Settle(2);
	EXPECT_FALSE(FindNamed(late, TEXT("Tree")));
	EXPECT_EQ(FindNamed(late, TEXT("Rock"))->Value, 2);
}
