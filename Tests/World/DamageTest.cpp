#include "Components/BoxComponent.h"
#include "DamageClasses.h"
#include "Engine/DamageEvents.h"
#include "Kismet/GameplayStatics.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(Damage, CallsEventsForPointAndAnyDamage)
{
	FTestWorld world;
	AVictim* const victim = world.Spawn<AVictim>();
	FHitResult hit(victim, nullptr, FVector(10, 0, 0), FVector(1, 0, 0));
	hit.BoneName = TEXT("Head");

	EXPECT_EQ(UGameplayStatics::ApplyDamage(victim, 3.f, nullptr, nullptr, nullptr), 3.f);
	EXPECT_EQ(victim->TakeHeard(), TEXT("Any 3"));
	EXPECT_EQ(victim->LastType, GetDefault<UDamageType>()) << "Without a type, the plain one";

	UGameplayStatics::ApplyPointDamage(victim, 5.f, FVector(-1, 0, 0), hit, nullptr, nullptr, UFireDamage::StaticClass());
	EXPECT_EQ(victim->TakeHeard(), TEXT("Head 5, Any 5"));
	EXPECT_EQ(victim->LastType, GetDefault<UFireDamage>());

	// No event for a damage of zero, or for an actor that cannot be damaged.
	EXPECT_EQ(victim->TakeDamage(0.f, FDamageEvent(), nullptr, nullptr), 0.f);
	victim->SetCanBeDamaged(false);
	EXPECT_EQ(victim->TakeDamage(9.f, FDamageEvent(), nullptr, nullptr), 0.f);
	EXPECT_EQ(victim->TakeHeard(), FString());
}

TEST(Damage, FadesFromItsOriginAndStopsAtWalls)
{
	FTestWorld world;
	AVictim* const causer = world.Spawn<AVictim>(FVector(0, 0, 50));
	AVictim* const close = world.Spawn<AVictim>(FVector(100, 0, 0));
	AVictim* const half = world.Spawn<AVictim>(FVector(0, 635, 0)); // its surface is at 600
	AVictim* const behindWall = world.Spawn<AVictim>(FVector(0, -600, 0));
	AVictim* const far = world.Spawn<AVictim>(FVector(-1100, 0, 0));
	AVictim* const friendly = world.Spawn<AVictim>(FVector(-200, 0, 0));

	AActor* const wall = world.Spawn<AActor>();
	UBoxComponent* const box = NewObject<UBoxComponent>(wall);
	box->SetBoxExtent(FVector(200, 10, 200));
	box->SetCollisionProfileName(TEXT("BlockAll"));
	box->SetRelativeLocation(FVector(0, -300, 0));
	box->RegisterComponent();

	// Full damage up to 200 from the center, and none from 1000 on.
	EXPECT_TRUE(UGameplayStatics::ApplyRadialDamageWithFalloff(
		world, 100.f, 20.f, FVector::ZeroVector, 200.f, 1000.f, 1.f, UFireDamage::StaticClass(), {friendly}, causer));
	EXPECT_EQ(close->TakeHeard(), TEXT("Radial 100, Any 100"));
	EXPECT_EQ(half->TakeHeard(), TEXT("Radial 60, Any 60"));
	for (AVictim* spared : {causer, behindWall, far, friendly})
	{
		EXPECT_EQ(spared->TakeHeard(), FString());
	}
}
