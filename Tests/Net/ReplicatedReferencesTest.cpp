#include "Components/SceneComponent.h"
#include "ContentBench.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "Line.h"
#include "Rooted.h"
#include "SentTypes.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(ReplicatedReferences, ResolveWhenTheirTargetsArrive)
{
	FLine line;
	USentValues* const source = NewObject<USentValues>();
	USentObject* const target = NewObject<USentObject>();
	source->Objects[0] = target;
	source->Parts.SetNum(2);
	source->Parts[1].Targets = {target, source};
	source->Interface = target;
	USentValues* const copy = line.Open(source);
	line.Step();
	EXPECT_TRUE(!copy->Objects[0] && !copy->Interface);
	EXPECT_EQ(copy->Parts[1].Targets, (TArray<TObjectPtr<UObject>>{nullptr, copy}));

	const auto expectWhole = [&](USentObject* targetCopy)
	{
		EXPECT_EQ(copy->Objects[0], targetCopy);
		EXPECT_EQ(copy->Interface.GetObject(), targetCopy);
		EXPECT_EQ(copy->Parts[1].Targets, (TArray<TObjectPtr<UObject>>{targetCopy, copy}));
		// One notify for each member, even if it contains several references.
		EXPECT_EQ(copy->Events, (TArray<FString>{TEXT("object from None"), TEXT("parts")}));
	};
	for (int32 visit = 0; visit < 2; ++visit)
	{
		copy->Events.Reset();
		USentObject* const targetCopy = line.Open(target);
		line.Step();
		expectWhole(targetCopy);
		line.Close(target);
		EXPECT_TRUE(!copy->Objects[0] && !copy->Interface && !copy->Parts[1].Targets[0]);
	}

	// The server clears the reference. The notify runs although the target was removed first, and the reference does not return.
	source->Objects[0] = nullptr;
	source->Parts.SetNum(1);
	source->Parts[0].Target = target;
	copy->Events.Reset();
	line.Step();
	EXPECT_EQ(copy->Events, (TArray<FString>{TEXT("object from None"), TEXT("parts")}));
	USentObject* const targetCopy = line.Open(target);
	line.Step();
	EXPECT_TRUE(!copy->Objects[0] && copy->Parts.Num() == 1 && copy->Parts[0].Target == targetCopy);
}

TEST(ReplicatedReferences, ResolveComponentsByName)
{
	FTestWorld server, client;
	FLine line;
	line.ServerCache->SetWorld(server);
	line.ClientCache->SetWorld(client);
	const auto addPart = [](AActor* actor, const TCHAR* name)
	{
		USceneComponent* const part = NewObject<USceneComponent>(actor, USceneComponent::StaticClass(), name);
		part->SetNetAddressable();
		return part;
	};
	AActor* const actor = server.Spawn<AActor>();
	AActor* const local = server.Spawn<AActor>();
	actor->SetReplicates(true);
	USentValues* const source = NewObject<USentValues>();
	source->Weak = addPart(actor, TEXT("Door"));
	source->Part.Targets = {addPart(local, TEXT("Door")), local, addPart(actor, TEXT("Late"))};
	USentValues* const copy = line.Open(source);
	line.Step();
	EXPECT_FALSE(copy->Weak.IsValid());

	AActor* const actorCopy = client.Spawn<AActor>();
	USceneComponent* const door = addPart(actorCopy, TEXT("Door"));
	line.Add(actor, actorCopy);
	line.Step();
	EXPECT_EQ(copy->Weak, door);

	// A target that is created later is found, too. A target that exists only on the server stays null.
	USceneComponent* const late = addPart(actorCopy, TEXT("Late"));
	line.ClientCache->HealReferences();
	EXPECT_EQ(copy->Part.Targets, (TArray<TObjectPtr<UObject>>{nullptr, nullptr, late}));
	line.Close(actor);
	EXPECT_TRUE(!copy->Weak.IsValid() && !copy->Part.Targets[2]);
}

TEST(ReplicatedReferences, ResolveMapActorsByNameInStreamedLevels)
{
	const FContentFolder content(TEXT("/Sent/"));
	content.Write(TEXT("Maps.json"), R"({
		"Ground": { "type": "Map", "levels": { "/Sent/Cave": {} }, "actors": { "Gate": { "class": "/Script/Engine.Actor" } } },
		"Cave": { "type": "Map", "actors": { "Bat": { "class": "/Script/Engine.Actor" } } }
	})");
	FTestWorld server({.Map = TEXT("/Sent/Ground")}), client({.Map = TEXT("/Sent/Ground")});
	const auto showCave = [](FTestWorld& world, bool show)
	{
		world->GetStreamingLevels()[0]->SetShouldBeVisible(show);
		world.Step();
	};
	const auto findActor = [](FTestWorld& world, int32 level, const TCHAR* name)
	{ return FindObject<AActor>(world->GetLevel(level), name); };
	showCave(server, true);

	FLine line;
	line.ServerCache->SetWorld(server);
	line.ClientCache->SetWorld(client);
	const TRooted<USentValues> source;
	source->Part.Targets = {findActor(server, 0, TEXT("Gate")), findActor(server, 1, TEXT("Bat")), server->PersistentLevel};
	const TRooted<USentValues> copy(line.Open<USentValues>(source));
	line.Step();
	UObject* const gate = findActor(client, 0, TEXT("Gate"));
	ASSERT_NE(gate, nullptr);
	EXPECT_EQ(copy->Part.Targets, (TArray<TObjectPtr<UObject>>{gate, nullptr, client->PersistentLevel}));

	for (int32 visit = 0; visit < 2; ++visit)
	{
		showCave(client, true);
		line.ClientCache->HealReferences();
		UObject* const bat = findActor(client, 1, TEXT("Bat"));
		ASSERT_NE(bat, nullptr);
		EXPECT_EQ(copy->Part.Targets[1], bat);
		showCave(client, false);
		EXPECT_EQ(copy->Part.Targets[1], nullptr);
	}
}

/** Returns the object that the server or client with this map finds for a name that the other side sends. */
static UObject* Ask(UPackageMapClient* map, FNetName name)
{
	FNetBitWriter out;
	uint64 nameFollows = 1;
	out.SerializeIntPacked64(nameFollows);
	out << name;
	FNetBitReader in(map, out.GetData(), out.GetNumBits());
	UObject* found = nullptr;
	in << found;
	EXPECT_TRUE(in.AtEnd() && !in.IsError());
	return found;
}

TEST(ReplicatedReferences, ResolveLoadedAssetsByPath)
{
	const FContentFolder content(TEXT("/Sent/"));
	content.Write(TEXT("BP_Thing.json"), R"({ "BP_Thing": { "parent": "SentObject" } })");
	FLine line;
	const FString path = TEXT("/Sent/BP_Thing.BP_Thing_C");

	// A client names an asset that the server has not loaded. The server does not load it.
	const auto ask = [&] { return Ask(line.ServerMap, {{}, false, {}, path}); };
	EXPECT_EQ(ask(), nullptr);
	EXPECT_EQ(FindObject<UClass>(nullptr, *path), nullptr);

	UClass* const type = LoadClass<USentObject>(nullptr, *path);
	ASSERT_NE(type, nullptr);
	EXPECT_EQ(ask(), type);

	// The name is sent only once. Until it has arrived, messages that use its number have to wait for it.
	USentValues* const source = NewObject<USentValues>();
	USentValues* const copy = line.Open(source);
	source->Class = type;
	const FLine::FMessage first = line.Write();
	EXPECT_TRUE(first.NumNameBits > 0 && first.NamesUsed.bNeedsOrder);
	source->Part.Target = type;
	const FLine::FMessage second = line.Write();
	EXPECT_TRUE(second.NumNameBits == 0 && second.NamesUsed.bNeedsOrder);
	line.Arrived(first);
	source->Weak = type;
	const FLine::FMessage third = line.Write();
	EXPECT_FALSE(third.NamesUsed.bNeedsOrder);
	for (const FLine::FMessage* const message : {&first, &second, &third})
	{
		ASSERT_TRUE(line.Read(*message));
	}
	EXPECT_TRUE(copy->Class == type && copy->Part.Target == type && copy->Weak == type);

	// An object of the wrong class is read as null.
	FNetBitWriter out(line.ServerMap);
	UObject* sent = type;
	out << sent;
	FNetBitReader in(line.ClientMap, out.GetData(), out.GetNumBits());
	UObject* read = nullptr;
	line.ClientMap->SerializeObject(in, USentObject::StaticClass(), read);
	EXPECT_EQ(read, nullptr);
	EXPECT_TRUE(in.AtEnd() && !in.IsError());
}

TEST(ReplicatedReferences, NeverLeadToTemplatesOfActors)
{
	const FContentFolder content(TEXT("/Sent/"));
	content.Write(TEXT("BP_Box.json"),
		R"({ "BP_Box": { "parent": "/Script/Engine.Actor", "components": { "Lid": { "class": "/Script/Engine.SceneComponent" } } } })");
	const FLine line;
	UClass* const type = LoadClass<AActor>(nullptr, TEXT("/Sent/BP_Box.BP_Box_C"));
	ASSERT_NE(type, nullptr);
	const FString lid = TEXT("Lid_GEN_VARIABLE");
	ASSERT_NE(StaticFindObject(nullptr, type, *lid), nullptr);
	EXPECT_EQ(Ask(line.ServerMap, {{}, false, {}, type->GetDefaultObject()->GetPathName()}), nullptr);
	EXPECT_EQ(Ask(line.ServerMap, {line.ServerCache->GetOrAssign(type), false, {}, lid}), nullptr);
	// Servers can refer to templates that are not actors.
	EXPECT_EQ(Ask(line.ClientMap, {{}, false, {}, type->GetDefaultObject()->GetPathName()}), nullptr);
	UObject* const other = GetMutableDefault<USentObject>();
	EXPECT_EQ(Ask(line.ClientMap, {{}, false, {}, other->GetPathName()}), other);
}

TEST(ReplicatedReferences, OfClientsNeverLeadToDestroyedActorsOrHiddenLevels)
{
	const FContentFolder content(TEXT("/Sent/"));
	content.Write(TEXT("Maps.json"), R"({
		"Ground": { "type": "Map", "levels": { "/Sent/Cave": {} }, "actors": { "Gate": { "class": "/Script/Engine.Actor" } } },
		"Cave": { "type": "Map", "actors": { "Bat": { "class": "/Script/Engine.Actor" } } }
	})");
	FTestWorld server({.Map = TEXT("/Sent/Ground")});
	ULevelStreaming* const cave = server->GetStreamingLevels()[0];
	cave->SetShouldBeVisible(true);
	server.Step();
	const FLine line;
	line.ServerCache->SetWorld(server);
	AActor* const gate = FindObject<AActor>(server->PersistentLevel, TEXT("Gate"));
	AActor* const bat = FindObject<AActor>(server->GetLevel(1), TEXT("Bat"));
	USentObject* const lock = NewObject<USentObject>(gate);
	const FNetworkGUID lockId = line.ServerCache->GetOrAssign(lock), batId = line.ServerCache->GetOrAssign(bat);
	const auto askFor = [&](FNetworkGUID id)
	{
		FNetBitWriter out(line.ClientMap);
		out << id;
		FNetBitReader in(line.ServerMap, out.GetData(), out.GetNumBits());
		UObject* found = nullptr;
		in << found;
		return found;
	};
	const FNetName gateName = {{}, true, {}, TEXT("Gate")};
	EXPECT_EQ(Ask(line.ServerMap, gateName), gate);
	EXPECT_EQ(askFor(lockId), lock);
	EXPECT_EQ(askFor(batId), bat);

	// All three objects still exist until the next garbage collection, or until the level is unloaded.
	gate->Destroy();
	cave->SetShouldBeLoaded(true);
	cave->SetShouldBeVisible(false);
	server.Step();
	EXPECT_TRUE(IsValid(lock) && IsValid(bat));
	EXPECT_EQ(Ask(line.ServerMap, gateName), nullptr);
	EXPECT_EQ(askFor(lockId), nullptr);
	EXPECT_EQ(askFor(batId), nullptr);
}
