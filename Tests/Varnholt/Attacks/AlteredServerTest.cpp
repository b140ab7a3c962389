#include "AlteredClient.h"
#include "AttackedServer.h"
#include "Buildables/QPBuildable.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Containers/StringConv.h"
#include "Engine/NetDriver.h"
#include "Framework/QPGameState.h"
#include "HAL/PlatformTime.h"
#include "Holograms/QPHologram.h"
#include "Mangle.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Player/QPEmote.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "UObject/ObjectIterator.h"
#include "UObject/Property.h"

namespace
{
	/** Damages some replicated values while the server writes them. The server itself continues with the right values. */
	class FDamagedValues
	{
	public:
		FDamagedValues(UNetDriver& driver, FAlteredClient& mallory) : Interference(*driver.Interference), Mallory(mallory)
		{
			Interference.MaySendActor = [this](const UNetConnection&, const AActor& actor)
			{
				constexpr int32 ActorsPerDamage = 10;
				Restore();
				Random.RandHelper(ActorsPerDamage) == 0 ? Damage(const_cast<AActor&>(actor)) : void();
				return true;
			};
			Interference.SendMessage = [this](const FNetBitWriter& message, TFunctionRef<void(const FNetBitWriter&)> send)
			{
				Restore();
				send(message);
			};
		}
		~FDamagedValues()
		{
			Restore();
			Interference.MaySendActor = nullptr;
			Interference.SendMessage = nullptr;
		}
		/** Has to be called after each frame of the server. */
		void Restore()
		{
			if (UObject* const object = Exchange(Damaged, nullptr))
			{
				void* const value = Member->ContainerPtrToValuePtr<void>(object);
				Member->DestroyValue(value);
				FMemory::Memcpy(value, Original.GetData(), Original.Num());
				MARK_PROPERTY_DIRTY(object, Member);
			}
		}

	private:
		void Damage(AActor& actor)
		{
			TArray<UObject*> parts = {&actor};
			actor.ForEachComponent<UActorComponent>(
				false, [&](UActorComponent* component) { component->GetIsReplicated() ? void(parts.Add(component)) : void(); });
			UObject* const object = parts[Random.RandHelper(parts.Num())];
			const TArray<FRepRecord>& members = object->GetClass()->ClassReps;
			if (members.IsEmpty())
			{
				return;
			}
			Member = members[Random.RandHelper(members.Num())].Property;
			const FStructProperty* const structure = CastField<FStructProperty>(Member);
			const bool isDelta = structure && (structure->Struct->StructFlags & STRUCT_NetDeltaSerializeNative);
			// Without references, because many functions expect that parts of an actor exist.
			if (isDelta || Member->ArrayDim > 1 || Member->IsA<FObjectPropertyBase>())
			{
				return;
			}
			Damaged = object;
			void* const value = Member->ContainerPtrToValuePtr<void>(object);
			Original = TArray<uint8>(static_cast<const uint8*>(value), Member->ElementSize);
			Member->InitializeValue(value);
			Member->CopySingleValue(value, Original.GetData());
			Mallory.Damage(*Member, value);
			MARK_PROPERTY_DIRTY(object, Member);
		}

		FNetInterference& Interference;
		FAlteredClient& Mallory;
		FRandomStream Random{GetMangleSeed()};
		/** Object with a damaged member at the moment. Null most of the time. */
		UObject* Damaged = nullptr;
		const FProperty* Member = nullptr;
		TArray<uint8> Original;
	};
}

/** Returns the values of all classes and assets, which the player's own games use after a visit. */
static TMap<FString, FString> DescribeContent()
{
	TMap<FString, FString> values;
	for (TObjectIterator<UObject> object; object; ++object)
	{
		const FString path = object->GetPathName();
		if (object->IsA<UWorld>() || object->GetTypedOuter<UWorld>() ||
			!(path.StartsWith(TEXT("/Script/")) || path.StartsWith(TEXT("/Game/"))))
		{
			continue;
		}
		for (const FProperty* const property : TFieldIterator<FProperty>(object->GetClass()))
		{
			property->ExportTextItem(values.FindOrAdd(path + TEXT(" ") + property->GetName()),
				property->ContainerPtrToValuePtr<void>(*object), nullptr, nullptr, 0);
		}
	}
	return values;
}

/** Ann visits a server that was altered, and then plays alone. */
TEST_F(Attacks, ByTheServerOnItsGuests)
{
	constexpr int32 FramesPerVisit = 10 * Second;
	constexpr int32 CallsPerFrame = 10;
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
	TMap<FString, FString> before;
	const double end = FPlatformTime::Seconds() + GetSeconds();
	for (int32 visit = 0; visit == 0 || FPlatformTime::Seconds() < end; ++visit)
	{
		FNetMachine& ann = Join(TEXT("Ann"));
		before = before.IsEmpty() ? DescribeContent() : before;
		{
			FAlteredClient mallory(Bench.Server, GetMangleSeed() + visit);
			mallory.DamageCalls();
			FDamagedValues values(*Bench.Server->GetNetDriver(), mallory);
			FRandomPlayer player(ann, GetMangleSeed() + visit);
			for (int32 frame = 0; frame < FramesPerVisit && ann->IsNetMode(NM_Client) && FPlatformTime::Seconds() < end; ++frame)
			{
				player.Tick();
				mallory.Send(CallsPerFrame);
				Bench.Step();
				values.Restore();
			}
		}
		ann.Browse(TEXT("Camp"));
		ASSERT_TRUE(Bench.StepUntil([&] { return ann->IsNetMode(NM_Standalone) && GetBody(ann); })) << "Ann cannot play alone";
		for (const auto& [name, value] : DescribeContent())
		{
			const FString* const known = before.Find(name);
			EXPECT_TRUE(!known || *known == value) << TCHAR_TO_UTF8(*name) << " has changed";
		}
		Bench.RemoveClient(ann);
	}
}

/** Returns the number of components and meshes of an actor. */
static int32 CountParts(AActor& actor)
{
	AQPBuildable* const building = Cast<AQPBuildable>(&actor);
	int32 count = building ? building->GetActorLightweightInstanceData_Implementation().Num() : 0;
	actor.ForEachComponent<UActorComponent>(false,
		[&](UActorComponent* component)
		{
			const UInstancedStaticMeshComponent* const meshes = Cast<UInstancedStaticMeshComponent>(component);
			count += 1 + (meshes ? meshes->GetInstanceCount() : 0);
		});
	return count;
}

TEST_F(Attacks, ByTheServerWithHugeBuildings)
{
	constexpr int32 MostParts = 200;
	// 20 km long
	static const TCHAR* const line = TEXT("((Location=(X=0),LeaveTangent=(X=100)),(Location=(X=2000000),ArriveTangent=(X=100)))");
	static const struct
	{
		const TCHAR* Recipe;
		const TCHAR* Member;
		const TCHAR* Value;
	} buildings[] = {{TEXT("Conveyors/Recipe_BuildSlowBelt"), TEXT("mSplineData"), line},
		{TEXT("Pipes/Recipe_BuildPipe"), TEXT("mSplineData"), line},
		{TEXT("Railways/Recipe_BuildTrack"), TEXT("mSplineData"), line},
		{TEXT("Railways/Recipe_BuildTrackBridge"), TEXT("mSplineData"), line},
		{TEXT("Building/Recipe_Road"), TEXT("mSplineData"), line},
		{TEXT("Conveyors/Recipe_BuildSlowLift"), TEXT("mTopTransform"), TEXT("(Translation=(Z=2000000))")},
		{TEXT("Building/Recipe_HallFloor"), TEXT("mDesiredZoop"), TEXT("(X=5000)")},
		{TEXT("Building/Recipe_Pillar"), TEXT("mCurrentZoop"), TEXT("5000")},
		{TEXT("Building/Recipe_Ladder"), TEXT("mTargetSegmentHeight"), TEXT("5000")},
		{TEXT("Building/Recipe_Ladder"), TEXT("mNumSegments"), TEXT("5000")},
		{TEXT("Building/Recipe_Ladder"), TEXT("mNumSegments"), TEXT("-1")},
		{TEXT("Building/Recipe_LiftHole"), TEXT("mSnappedBuildingThickness"), TEXT("2000000")}};
	const auto set = [](AActor* actor, const TCHAR* name, const TCHAR* value)
	{
		const FProperty* const member = actor->GetClass()->FindPropertyByName(name);
		member ? void(member->ImportText(value, member->ContainerPtrToValuePtr<void>(actor), nullptr, 0)) : void();
	};
	const FNetMachine& ann = Join(TEXT("Ann"));
	for (const auto& [recipe, name, value] : buildings)
	{
		AQPHologram* const preview = AQPHologram::SpawnHologramFromRecipe(
			LoadSample<UQPRecipe>(recipe), FindOnServer(TEXT("Ann"))->GetPawn(), FVector(0, 0, 1000), nullptr);
		FActorSpawnParameters parameters;
		parameters.CustomPreSpawnInitalization = [&](AActor* made)
		{ set(made, TEXT("mSplineData"), TEXT("((LeaveTangent=(X=100)),(Location=(X=100),ArriveTangent=(X=100)))")); };
		AActor* const building = Bench.Server->SpawnActor<AActor>(preview->GetBuildClass().Get(), parameters);
		// The building on the server itself keeps its ordinary meshes.
		set(preview, name, value);
		set(building, name, value);
		Bench.Settle();
		for (AActor* const actor : {static_cast<AActor*>(preview), building})
		{
			AActor* const copy = Bench.FindCopy(ann, actor);
			ASSERT_TRUE(copy) << TCHAR_TO_UTF8(*actor->GetName());
			EXPECT_LT(CountParts(*copy), MostParts) << TCHAR_TO_UTF8(*actor->GetName());
			actor->Destroy();
		}
	}
}

TEST_F(Attacks, ByTheServerWithAbstractEmotes)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	Join(TEXT("Bob"));
	AQPCharacterPlayer* const bob = FindOnServer(TEXT("Bob"))->GetPawn<AQPCharacterPlayer>();
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, bob); }));
	struct
	{
		TSubclassOf<UQPEmote> Emote = LoadSample<UQPEmote>(TEXT("Players/Emote"));
		int32 Seed = 0;
	} arguments;
	ASSERT_TRUE(arguments.Emote && arguments.Emote->HasAnyClassFlags(CLASS_Abstract));
	Bench.Server->GetNetDriver()->ProcessRemoteFunction(
		bob, bob->FindFunction(TEXT("Multicast_PlayEmote")), &arguments, nullptr, nullptr, nullptr);
	Bench.Settle();
	EXPECT_TRUE(ann->IsNetMode(NM_Client));
}
