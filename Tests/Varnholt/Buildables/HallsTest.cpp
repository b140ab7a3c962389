#include "Decor/QPBuildableDoor.h"
#include "Decor/QPBuildableJumppad.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "JoinedPlayers.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann walks toward what stands before her. */
	class Halls : public FJoinedPlayersTest
	{
	protected:
		template <typename T>
		T* Place(const TCHAR* name)
		{
			const FTransform place(GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(500, 0, 0));
			T* const building = Bench.Server->SpawnActorDeferred<T>(
				LoadClass<T>(nullptr, *FString::Printf(TEXT("/Game/Building/%s.%s_C"), name, name)), place);
			if (AQPBuildableJumppad* const pad = Cast<AQPBuildableJumppad>(building))
			{
				pad->SetLaunchAngle(60);
				*pad->GetClass()->FindPropertyByName(TEXT("mCurrentPowerLevel"))->ContainerPtrToValuePtr<float>(pad) = 30;
			}
			building->FinishSpawning(place);
			Bench.Step(60);
			return building;
		}
		void Walk(int32 frames)
		{
			GetController(Ann)->SetControlRotation(FRotator::ZeroRotator);
			Ann.GetScreen().Press(EKeys::W);
			Bench.Step(frames);
			Ann.GetScreen().Release(EKeys::W);
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
	};
}

TEST_F(Halls, DoorsOpenForPeopleUntilSomebodyLocksThem)
{
	AQPBuildableDoor* const door = Place<AQPBuildableDoor>(TEXT("Build_LockedDoor"));
	const FVector start = GetBody(Ann)->GetActorLocation();
	Walk(300);
	EXPECT_GT(GetBody(Ann)->GetActorLocation().X, start.X + 1000);
	EXPECT_TRUE(Bench.StepUntil([&] { return door->GetDoorState() == EDoorState::DS_Closed; }));

	IQPUseableInterface::Execute_OnUse(door, FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>(), FUseState());
	EXPECT_EQ(door->GetCurrentDoorConfiguration(), EDoorConfiguration::DC_Closed);
	FindOnServer(TEXT("Ann"))->GetPawn()->SetActorLocation(start);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetActorLocation().Equals(start, 100); }));
	Walk(300);
	EXPECT_LT(GetBody(Ann)->GetActorLocation().X, start.X + 500);
}

TEST_F(Halls, SpringPadsThrowPeopleWhereTheyShow)
{
	const AQPBuildableJumppad* const pad = Place<AQPBuildableJumppad>(TEXT("Build_SpringPad"));
	const FVector end = pad->GetTrajectoryData().EndLocation;
	EXPECT_GT(FVector::Dist2D(end, pad->GetActorLocation()), 1000);
	EXPECT_EQ(pad->GetNumAvailableCharges(), 1);
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			Walk(1);
			return GetBody(Ann)->GetActorLocation().Z > 400;
		}));
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->GetCharacterMovement()->IsFalling(); }));
	EXPECT_LT(FVector::Dist2D(GetBody(Ann)->GetActorLocation(), end), 200);
	EXPECT_EQ(pad->GetNumAvailableCharges(), 0);
}
