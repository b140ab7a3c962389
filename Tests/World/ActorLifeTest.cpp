#include "FatalError.h"
#include "LifeActors.h"
#include "Rooted.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class ActorLife : public testing::Test
	{
	protected:
		ActorLife() { GetEvents().Empty(); }
		~ActorLife() override { GetEvents().Empty(); }

		static FActorSpawnParameters Named(const TCHAR* name)
		{
			FActorSpawnParameters parameters;
			parameters.Name = name;
			return parameters;
		}

		/** Returns the events since the last call, one per line. */
		static FString TakeEvents() { return FString::Join(Exchange(GetEvents(), TArray<FString>()), TEXT("\n")); }

		FTestWorld World;
	};
}

TEST_F(ActorLife, SpawningAndDestroyingCallEventsInOrder)
{
	ALifeActor* const actor = World.Spawn<ALifeActor>(FVector(1, 2, 3), Named(TEXT("A")));
	EXPECT_EQ(TakeEvents(), TEXT("Part.OnRegister\n"
								 "A.PostActorCreated\n"
								 "A.OnConstruction\n"
								 "A.PreInitializeComponents\n"
								 "Part.InitializeComponent\n"
								 "A.PostInitializeComponents\n"
								 "Part.BeginPlay\n"
								 "A.BeginPlay"));
	EXPECT_EQ(actor->GetActorLocation(), FVector(1, 2, 3));
	EXPECT_TRUE(actor->HasActorBegunPlay());

	actor->OnDestroyed.AddDynamic(actor, &ALifeActor::HandleDestroyed);
	EXPECT_TRUE(actor->Destroy());
	EXPECT_FALSE(actor->Destroy());
	EXPECT_EQ(TakeEvents(), TEXT("A.Destroyed\n"
								 "A.EndPlay(Destroyed)\n"
								 "Part.EndPlay\n"
								 "A.OnDestroyed\n"
								 "Part.OnUnregister\n"
								 "Part.OnComponentDestroyed"));
	EXPECT_FALSE(IsValid(actor));
}

TEST_F(ActorLife, SupportsDeferredSpawningAndBeginPlay)
{
	const FTransform place(FRotator(0, 90, 0), FVector(100, 0, 0), FVector(2));
	ALifeActor* const actor = World.SpawnDeferred<ALifeActor>(place);
	EXPECT_TRUE(actor->GetActorTransform().Equals(place)) << "the actor is where it was spawned before it is finished";
	EXPECT_FALSE(actor->IsActorInitialized());

	actor->bDeferBeginPlay = true;
	actor->FinishSpawning(FTransform::Identity, true);
	EXPECT_TRUE(actor->GetActorTransform().Equals(place)) << "a default transform moves nothing";
	EXPECT_TRUE(actor->IsActorInitialized());
	World.Step();
	EXPECT_FALSE(actor->HasActorBegunPlay());
	EXPECT_EQ(actor->NumTicks, 0);

	TakeEvents();
	actor->DeferredBeginPlay();
	actor->DeferredBeginPlay();
	EXPECT_EQ(TakeEvents(), TEXT("Part.BeginPlay\n") + actor->GetName() + TEXT(".BeginPlay"));

	ALifeActor* const moved = World.SpawnDeferred<ALifeActor>(place);
	moved->GetRootComponent()->SetMobility(EComponentMobility::Static);
	moved->FinishSpawning(FTransform(FVector(7, 8, 9)));
	EXPECT_EQ(moved->GetActorLocation(), FVector(7, 8, 9)) << "a static root goes along as long as the spawn is not finished";
}

TEST_F(ActorLife, SpawnScaleMultipliesOrOverridesTheRootScale)
{
	struct
	{
		ESpawnActorScaleMethod Method;
		FVector Expected;
	} const cases[] = {
		{ESpawnActorScaleMethod::MultiplyWithRoot, FVector(6)}, {ESpawnActorScaleMethod::OverrideRootScale, FVector(3)}};
	for (const auto& one : cases)
	{
		FActorSpawnParameters parameters;
		parameters.TransformScaleMethod = one.Method;
		const FTransform place(FQuat::Identity, FVector::ZeroVector, FVector(3));
		EXPECT_EQ(World->SpawnActor<AScaledActor>(AScaledActor::StaticClass(), place, parameters)->GetActorScale(), one.Expected);
	}
}

TEST_F(ActorLife, BeginPlayMaySpawnAndDestroyActors)
{
	ALifeActor* const first = World.SpawnDeferred<ALifeActor>();
	ALifeActor* second = nullptr;
	first->WhenBegun = [&]
	{
		second = World.Spawn<ALifeActor>();
		EXPECT_TRUE(second->HasActorBegunPlay()) << "begins at once, inside the other's begin play";
		first->Destroy();
	};
	first->FinishSpawning(FTransform::Identity);
	EXPECT_FALSE(IsValid(first));
	EXPECT_TRUE(IsValid(second));

	second->WhenEnded = [&] { EXPECT_FALSE(second->Destroy()) << "it is being destroyed already"; };
	second->Destroy();

	const TRooted<ALifeActor> third(World.SpawnDeferred<ALifeActor>());
	third->BeforeBegun = [&] { third->Destroy(); };
	third->FinishSpawning(FTransform::Identity);
	World.Step();
	EXPECT_EQ(third->NumTicks, 0) << "it never began";
}

TEST_F(ActorLife, ComponentsEndPlayBeforeTheyAreUnregistered)
{
	ALifeActor* const actor = World.Spawn<ALifeActor>(FVector::ZeroVector, Named(TEXT("A")));
	actor->WhenEnded = [&] { actor->Destroy(); };
	TakeEvents();
	World.End(EEndPlayReason::LevelTransition);
	const FString events = TakeEvents();
	EXPECT_TRUE(events.StartsWith(TEXT("A.EndPlay(LevelTransition)\n"
									   "A.Destroyed\n"
									   "Part.EndPlay\n"
									   "Part.OnUnregister\n"
									   "Part.OnComponentDestroyed")))
		<< events;
}

TEST_F(ActorLife, ActorIsDestroyedAfterItsLifeSpan)
{
	const TRooted<ALifeActor> actor(World.Spawn<ALifeActor>());
	actor->SetLifeSpan(1.f);
	World.Step(0.25f, 3);
	EXPECT_NEAR(actor->GetLifeSpan(), 0.25f, 1e-5);
	actor->SetLifeSpan(0.5f);
	World.Step(0.25f);
	EXPECT_TRUE(IsValid(actor));
	actor->SetLifeSpan(0.f);
	World.Step(0.25f, 8);
	EXPECT_TRUE(IsValid(actor));
	actor->SetLifeSpan(0.001f);
	World.Step();
	EXPECT_FALSE(IsValid(actor));
}

TEST_F(ActorLife, ActorNamesMustBeUnique)
{
	using EMode = FActorSpawnParameters::ESpawnActorNameMode;
	FActorSpawnParameters parameters = Named(TEXT("BuildableSubsystem"));
	AActor* const first = World.Spawn<ALifeActor>(FVector::ZeroVector, parameters);
	EXPECT_FATAL(World.Spawn<ALifeActor>(FVector::ZeroVector, parameters), "BuildableSubsystem");
	parameters.NameMode = EMode::Requested;
	EXPECT_NE(World.Spawn<ALifeActor>(FVector::ZeroVector, parameters)->GetFName(), first->GetFName());
	first->Destroy();
	parameters.NameMode = EMode::Required_Fatal;
	EXPECT_EQ(World.Spawn<ALifeActor>(FVector::ZeroVector, parameters)->GetName(), TEXT("BuildableSubsystem"))
		<< "the name of a dead actor is free";
}

TEST_F(ActorLife, CallsSpawnHandlersOncePerActor)
{
	TArray<AActor*> told;
	const FDelegateHandle handle =
		World->AddOnActorSpawnedHandler(UWorld::FOnActorSpawnedDelegate::CreateLambda([&](AActor* actor) { told.Add(actor); }));
	AActor* const plain = World.Spawn<ALifeActor>();
	ALifeActor* const deferred = World.SpawnDeferred<ALifeActor>();
	deferred->FinishSpawning(FTransform::Identity);
	World->RemoveOnActorSpawnedHandler(handle);
	World.Spawn<ALifeActor>();
	EXPECT_EQ(told, (TArray<AActor*>{plain, deferred}));
}

TEST_F(ActorLife, SpawningInvalidClassesReturnsNull)
{
	EXPECT_EQ(World->SpawnActor(nullptr), nullptr);
	EXPECT_EQ(World->SpawnActor(ULifeComponent::StaticClass()), nullptr);
	EXPECT_EQ(World->SpawnActor(AInfo::StaticClass()), nullptr) << "an abstract class";
}

TEST_F(ActorLife, KeepsComponentsInOrderOfCreation)
{
	ALifeActor* const actor = World.Spawn<ALifeActor>();
	TArray<UActorComponent*> expected{actor->GetRootComponent()};
	for (const TCHAR* const name : {TEXT("Connection0"), TEXT("Connection1"), TEXT("Connection2"), TEXT("Connection3")})
	{
		// A component inside another component also belongs to the actor.
		expected.Add(NewObject<ULifeComponent>(expected.Last(), name));
	}
	expected[2]->DestroyComponent();
	expected.RemoveAt(2);
	TArray<ULifeComponent*, TInlineAllocator<8>> found;
	actor->GetComponents(found);
	EXPECT_EQ(TArray<UActorComponent*>(found), expected)
		<< "unregistered ones count, destroyed ones do not, the rest stays in order";

	actor->Destroy();
	EXPECT_FALSE(IsValid(expected.Last()));
}

TEST_F(ActorLife, ComponentsAddedInPlayCallBeginPlayOnce)
{
	ALifeActor* const actor = World.Spawn<ALifeActor>();
	TakeEvents();
	ULifeComponent* const late = NewObject<ULifeComponent>(actor, TEXT("Late"));
	late->SetupAttachment(actor->GetRootComponent());
	late->RegisterComponent();
	EXPECT_EQ(TakeEvents(), TEXT("Late.OnRegister\nLate.InitializeComponent\nLate.BeginPlay"));
	late->UnregisterComponent();
	late->RegisterComponent();
	EXPECT_EQ(TakeEvents(), TEXT("Late.OnUnregister\nLate.OnRegister")) << "registering again begins nothing anew";

	int32 ticks = 0;
	late->WhenTicked = [&]
	{
		++ticks;
		late->DestroyComponent();
	};
	actor->SetActorTickEnabled(false);
	World.Step(0.1f, 2);
	EXPECT_EQ(ticks, 1) << "ticks while its actor does not, and may end itself there";
}
