#include "BuildGun/QPBuildGun.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/NetConnection.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "JoinedPlayers.h"

namespace
{
	/** Players who join in the middle of a game. */
	class Latecomers : public FJoinedPlayersTest
	{
	protected:
		AQPCharacterPlayer* GetServerBody(const TCHAR* name) const { return FindOnServer(name)->GetPawn<AQPCharacterPlayer>(); }
	};
}

TEST_F(Latecomers, SeeTheCurrentStateOfAllPlayers)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	Join(TEXT("Ben"));
	Join(TEXT("Cleo"));
	AQPCharacterPlayer* const builder = GetServerBody(TEXT("Ann"));
	AQPCharacterPlayer* const dead = GetServerBody(TEXT("Ben"));
	AQPCharacterPlayer* const left = GetServerBody(TEXT("Cleo"));

	// Ann flies and builds, Ben is dead, and Cleo has left.
	FPlayerCustomizationData look = GetState(ann)->GetPlayerCustomizationData();
	look.PrimaryColor = FLinearColor::Blue;
	GetState(ann)->SetPlayerCustomizationData(look);
	FindOnServer(TEXT("Ann"))->SetFlightMode(true);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->IsFlyingToggleable(); }));
	builder->TeleportTo(builder->GetActorLocation() + FVector(0, 0, 1000), FRotator::ZeroRotator);
	Bench.Step(4);
	GetBody(ann)->Cheat_ToggleFly();
	GetBody(ann)->ToggleFlashlight();
	GetBody(ann)->ToggleBuildGun();
	dead->GetHealthComponent()->Kill();
	left->GetController()->UnPossess();
	ASSERT_TRUE(Bench.StepUntil([&] { return builder->IsBuildGunEquipped(); }));
	ASSERT_TRUE(Bench.StepUntil([&] { return builder->GetCharacterMovement()->IsFlying(); }));

	const FNetMachine& dan = Join(TEXT("Dan"));
	ASSERT_TRUE(
		Bench.StepUntil([&] { return Bench.FindCopy(dan, builder) && Bench.FindCopy(dan, dead) && Bench.FindCopy(dan, left); }));
	const AQPCharacterPlayer* const seen = Bench.FindCopy(dan, builder);
	EXPECT_TRUE(Bench.StepUntil([&] { return !seen->GetActiveEquipments().IsEmpty(); }));
	Bench.Settle(32);
	EXPECT_TRUE(seen->GetCharacterMovement()->IsFlying());
	EXPECT_TRUE(seen->IsFlashlightOn());
	EXPECT_EQ(seen->GetCachedPlayerCustomizationData().PrimaryColor, FLinearColor::Blue);
	const AQPEquipment* const gun = seen->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
	ASSERT_TRUE(gun);
	EXPECT_EQ(gun, Bench.FindCopy(dan, builder->GetBuildGun()));
	EXPECT_EQ(gun->GetPlayerCharacter(), seen);
	EXPECT_FALSE(gun->IsHidden());

	const AQPCharacterPlayer* const seenDead = Bench.FindCopy(dan, dead);
	EXPECT_FALSE(seenDead->IsAliveAndWell());
	EXPECT_TRUE(seenDead->IsRagdolled());
	EXPECT_TRUE(seenDead->IsPlayerOnline());
	EXPECT_FALSE(Bench.FindCopy(dan, left)->IsPlayerOnline());
	EXPECT_EQ(Bench.FindCopy(dan, left)->GetActorRepresentationText().ToString(), TEXT("Cleo"));

	GetBody(ann)->ToggleBuildGun();
	EXPECT_TRUE(Bench.StepUntil([&] { return !gun->IsEquipped() && !seen->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS); }));
}
