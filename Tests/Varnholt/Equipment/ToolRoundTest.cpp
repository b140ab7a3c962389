#include "Equipment/QPHealthComponent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "JoinedPlayers.h"
#include "SampleRound.h"

namespace
{
	class ToolRound : public FJoinedPlayersTest
	{
	protected:
		ToolRound() : FJoinedPlayersTest(TEXT("Camp")) {}
	};
}

TEST_F(ToolRound, PlayersCraftAndUseToolsDespiteLag)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	Bench.Network.SetConditions({.Delay = 0.15f, .Jitter = 0.02f, .Loss = 0.05f});
	const TUniquePtr<FSampleRound> round = FSampleRound::Make(TEXT("PlayToolRound"), GetController(ann));
	constexpr float Frame = 1.f / 32;
	double longestJump = 0;
	int32 stepOfJump = 0;
	while (!round->IsOver())
	{
		const AQPCharacterPlayer* const body = GetBody(ann);
		const FVector place = body ? body->GetActorLocation() : FVector::ZeroVector;
		const double speed = body ? body->GetVelocity().Size() : 0;
		Bench.Step();
		if (body && GetBody(ann) == body)
		{
			const double way = FVector::Dist(place, body->GetActorLocation());
			const double jump = way - FMath::Max(speed, body->GetVelocity().Size()) * Frame;
			stepOfJump = jump > longestJump ? round->GetNumStepsDone() : stepOfJump;
			longestJump = FMath::Max(longestJump, jump);
		}
		ann.Do([&] { round->Tick(Frame); });
	}
	EXPECT_EQ(round->GetFailure(), TEXT(""));
	EXPECT_LT(longestJump, 50) << "in step " << stepOfJump;
	Bench.Step(64);
	const AQPCharacterPlayer* const own = GetBody(ann);
	const AQPCharacterPlayer* const there = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	EXPECT_EQ(own->GetInventory()->GetNumItems(nullptr), there->GetInventory()->GetNumItems(nullptr));
	EXPECT_EQ(own->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->GetNumItems(nullptr),
		there->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->GetNumItems(nullptr));
	EXPECT_EQ(own->GetHealthComponent()->GetCurrentHealth(), there->GetHealthComponent()->GetCurrentHealth());
}
