#include "Components/SceneComponent.h"
#include "Content/ContentClassBuilder.h"
#include "LifeActors.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class SceneComponents : public testing::Test
	{
	protected:
		USceneComponent* Make(const TCHAR* name, USceneComponent* parent = nullptr)
		{
			USceneComponent* const component = NewObject<USceneComponent>(Actor, name);
			component->SetupAttachment(parent);
			component->RegisterComponent();
			return component;
		}

		FTestWorld World;
		AActor* const Actor = World.Spawn<AActor>();
	};

	void ExpectNear(const FTransform& actual, const FVector& location, const FRotator& rotation, const FVector& scale)
	{
		EXPECT_TRUE(actual.Equals(FTransform(rotation, location, scale), 1e-6)) << actual.ToString();
	}
}

TEST_F(SceneComponents, FollowTheirParents)
{
	USceneComponent* const root = Make(TEXT("Root"));
	Actor->SetRootComponent(root);
	USceneComponent* const arm = Make(TEXT("Arm"), root);
	USceneComponent* const hand = Make(TEXT("Hand"), arm);
	arm->SetRelativeLocation(FVector(100, 0, 0));
	hand->SetRelativeLocation(FVector(10, 0, 0));
	Actor->SetActorTransform(FTransform(FRotator(0, 90, 0), FVector(0, 0, 50), FVector(2)));
	ExpectNear(hand->GetComponentTransform(), FVector(0, 220, 50), FRotator(0, 90, 0), FVector(2));

	// Each call changes one value, and the others stay.
	hand->SetWorldLocation(FVector(0, 240, 50));
	ExpectNear(hand->GetRelativeTransform(), FVector(20, 0, 0), FRotator::ZeroRotator, FVector(1));
	hand->SetWorldRotation(FRotator(0, 45, 0));
	ExpectNear(hand->GetComponentTransform(), FVector(0, 240, 50), FRotator(0, 45, 0), FVector(2));
	hand->SetWorldScale3D(FVector(1));
	ExpectNear(hand->GetRelativeTransform(), FVector(20, 0, 0), FRotator(0, -45, 0), FVector(0.5));
	hand->AddWorldOffset(FVector(0, 0, 7));
	EXPECT_NEAR(hand->GetComponentLocation().Z, 57, 1e-9);

	hand->SetAbsolute(false, true, true);
	hand->SetRelativeTransform(FTransform(FRotator(0, 10, 0), FVector::ZeroVector, FVector(3)));
	ExpectNear(hand->GetComponentTransform(), arm->GetComponentLocation(), FRotator(0, 10, 0), FVector(3));
}

TEST_F(SceneComponents, FollowAttachmentAndDetachmentRules)
{
	USceneComponent* const crane = Make(TEXT("Crane"));
	crane->SetWorldTransform(FTransform(FRotator(0, 90, 0), FVector(1000, 0, 0), FVector(2)));
	USceneComponent* const load = Make(TEXT("Load"));
	const FTransform before(FRotator(0, 30, 0), FVector(5, 6, 7), FVector(1));
	load->SetWorldTransform(before);

	EXPECT_TRUE(load->AttachToComponent(crane, FAttachmentTransformRules::KeepWorldTransform));
	EXPECT_TRUE(load->GetComponentTransform().Equals(before, 1e-6));
	EXPECT_FALSE(crane->AttachToComponent(load, FAttachmentTransformRules::KeepWorldTransform)) << "no rings";
	load->DetachFromComponent(FDetachmentTransformRules::KeepWorldTransform);
	EXPECT_TRUE(load->GetRelativeTransform().Equals(before, 1e-6));

	load->AttachToComponent(crane, FAttachmentTransformRules::KeepRelativeTransform);
	ExpectNear(load->GetComponentTransform(), FVector(988, 10, 14), FRotator(0, 120, 0), FVector(2));
	load->AttachToComponent(crane, FAttachmentTransformRules::SnapToTargetNotIncludingScale);
	ExpectNear(load->GetComponentTransform(), FVector(1000, 0, 0), FRotator(0, 90, 0), FVector(2));
	load->DetachFromComponent(FDetachmentTransformRules::KeepRelativeTransform);
	ExpectNear(load->GetComponentTransform(), FVector::ZeroVector, FRotator::ZeroRotator, FVector(1));

	// Children keep the order in which they were attached. They stay in place when their parent is destroyed.
	USceneComponent* const first = Make(TEXT("First"), crane);
	USceneComponent* const second = Make(TEXT("Second"), crane);
	load->AttachToComponent(crane, FAttachmentTransformRules::KeepWorldTransform);
	first->DestroyComponent();
	EXPECT_EQ(crane->GetAttachChildren(), (TArray<TObjectPtr<USceneComponent>>{second, load}));
	crane->DestroyComponent();
	EXPECT_EQ(second->GetAttachParent(), nullptr);
	EXPECT_EQ(second->GetComponentLocation(), FVector(1000, 0, 0));
}

TEST_F(SceneComponents, StayWhenTheyAreStatic)
{
	USceneComponent* const wall = NewObject<USceneComponent>(Actor);
	wall->SetMobility(EComponentMobility::Static);
	wall->SetWorldLocation(FVector(1, 0, 0));
	wall->RegisterComponent();
	wall->SetWorldLocation(FVector(2, 0, 0));
	wall->SetRelativeScale3D(FVector(5));
	ExpectNear(wall->GetComponentTransform(), FVector(1, 0, 0), FRotator::ZeroRotator, FVector(1));

	wall->UnregisterComponent();
	wall->SetWorldLocation(FVector(3, 0, 0));
	wall->RegisterComponent();
	EXPECT_EQ(wall->GetComponentLocation(), FVector(3, 0, 0));
	wall->Mobility = EComponentMobility::Movable;
	wall->SetWorldLocation(FVector(4, 0, 0));
	wall->Mobility = EComponentMobility::Static;
	EXPECT_EQ(wall->GetComponentLocation(), FVector(4, 0, 0));

	// Moving the parent also moves a static child.
	USceneComponent* const train = Make(TEXT("Train"));
	wall->AttachToComponent(train, FAttachmentTransformRules::KeepWorldTransform);
	train->SetWorldLocation(FVector(100, 0, 0));
	EXPECT_EQ(wall->GetComponentLocation(), FVector(104, 0, 0));
}

TEST_F(SceneComponents, ActorsWithoutRootKeepTheirOwnLocation)
{
	EXPECT_EQ(Actor->GetRootComponent(), nullptr);
	EXPECT_TRUE(Actor->GetActorTransform().Equals(FTransform::Identity));
	Actor->SetActorLocation(FVector(1, 2, 3));
	EXPECT_EQ(Actor->GetActorLocation(), FVector(1, 2, 3)) << "the actor keeps it itself";
	AActor* const other = World.Spawn<ALifeActor>(FVector(5, 0, 0));
	other->AttachToActor(Actor, FAttachmentTransformRules::SnapToTargetIncludingScale);
	EXPECT_EQ(other->GetActorLocation(), FVector(5, 0, 0)) << "nothing to hang on";
}

TEST_F(SceneComponents, AreCreatedFromContentClasses)
{
	UClass* const base =
		FContentClassBuilder(TEXT("/Game/Test/BP_Pole"), AActor::StaticClass())
			.Component<USceneComponent>(TEXT("Pole"), [](USceneComponent&) {})
			.Component<USceneComponent>(TEXT("Lamp"), [](auto& lamp) { lamp.SetRelativeLocation(FVector(0, 0, 100)); })
			.Load();
	UClass* const taller =
		FContentClassBuilder(TEXT("/Game/Test/BP_TallPole"), base)
			.Component<USceneComponent>(TEXT("Lamp"), [](auto& lamp) { lamp.SetRelativeLocation(FVector(0, 0, 300)); })
			.Component<ULifeComponent>(
				TEXT("Shade"), [](ULifeComponent& shade) { shade.ComponentTags.Add(TEXT("Soft")); }, TEXT("Lamp"))
			.Load();
	const FVector place(10, 20, 30);
	AActor* const pole = World->SpawnActor<AActor>(taller, FTransform(place));
	TArray<USceneComponent*> parts;
	pole->GetComponents(parts);
	ASSERT_EQ(parts.Num(), 3);
	EXPECT_EQ(parts[0], pole->GetRootComponent());
	EXPECT_EQ(parts[0]->GetFName(), TEXT("Pole"));
	EXPECT_EQ(parts[1]->GetComponentLocation(), place + FVector(0, 0, 300));
	EXPECT_EQ(parts[2]->GetAttachParent(), parts[1]);
	EXPECT_EQ(parts[2], pole->GetComponentsByTag(USceneComponent::StaticClass(), TEXT("Soft"))[0]);
	for (const USceneComponent* const part : parts)
	{
		EXPECT_TRUE(part->IsRegistered() && part->HasBegunPlay()) << part->GetName();
	}
	EXPECT_EQ(World->SpawnActor<AActor>(base, FTransform::Identity)->FindComponentByClass<ULifeComponent>(), nullptr);
	UnloadContent(TEXT("/Game/Test/BP_TallPole"));
	UnloadContent(TEXT("/Game/Test/BP_Pole"));
}
