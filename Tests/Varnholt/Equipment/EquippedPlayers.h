#pragma once

#include "Equipment/QPEquipment.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "MovingPlayers.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "RecordedSounds.h"
#include "SampleContent.h"

/** Ann uses equipment over a connection as bad as players may have. */
class FEquippedPlayersTest : public FMovingPlayersTest
{
protected:
	using FMovingPlayersTest::FMovingPlayersTest;
	void SetUp() override
	{
		FMovingPlayersTest::SetUp();
		FAkAudioDevice::Get()->ClearRecords();
		AQPPlayerController* const controller = OnServer->GetQPPlayerController();
		controller->SetRespawnInvulnerabilityTime(0);
		ASSERT_TRUE(Bench.StepUntil([&] { return !controller->IsProtectedFromDamage(); }));
	}

	void SetBadLine() { Bench.Network.SetConditions({.Delay = 0.15f, .Jitter = 0.02f, .Loss = 0.05f}); }

	/** Runs frames and records how far Ann's view has jumped. */
	void Play(float seconds, const FVector& direction = FVector::ZeroVector)
	{
		for (float time = 0; time < seconds; time += Frame)
		{
			const FVector place = Own->GetActorLocation();
			const double speed = Own->GetVelocity().Size();
			Own->AddMovementInput(direction);
			Bench.Step(1, Frame);
			const double way = FVector::Dist(place, Own->GetActorLocation());
			LongestJump = FMath::Max(LongestJump, way - FMath::Max(speed, Own->GetVelocity().Size()) * Frame);
		}
	}
	bool PlayUntil(TFunctionRef<bool()> condition, float atMost = 10.f)
	{
		for (float time = 0; time < atMost && !condition(); time += Frame)
		{
			Play(Frame);
		}
		return condition();
	}

	/** Puts the item into the right equipment slot, and waits until Ann's client has the equipment. */
	template <typename T = AQPEquipment>
	T* Wear(const TCHAR* item)
	{
		const TSubclassOf<UQPItemDescriptor> type = LoadSample<UQPItemDescriptor>(item);
		const EEquipmentSlot place = AQPEquipment::GetEquipmentSlot(UQPEquipmentDescriptor::GetEquipmentClass(type.Get()));
		OnServer->GetEquipmentSlot(place)->AddStack(FInventoryStack(1, type));
		AQPEquipment* const equipment = OnServer->GetEquipmentInSlot(place);
		EXPECT_TRUE(PlayUntil(
			[&]
			{
				const AQPEquipment* const own = Own->GetEquipmentInSlot(place);
				return own && own == Bench.FindCopy(*Ann, equipment) && own->IsEquipped();
			}));
		return Cast<T>(equipment);
	}
	int32 Count(const AQPCharacterPlayer* body, const TCHAR* item) const
	{
		return body->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(item));
	}
	void Give(const TCHAR* item, int32 amount)
	{
		OnServer->GetInventory()->AddStack(FInventoryStack(amount, LoadSample<UQPItemDescriptor>(item)));
		ASSERT_TRUE(PlayUntil([&] { return Count(Own, item) == Count(OnServer, item); }));
	}
	void Press(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent event = EDefaultEquipmentActionEvent::Pressed)
	{
		Own->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS)->TriggerDefaultEquipmentActionEvent(action, event);
	}
	/** Returns true if Ben's client has played this sound. */
	bool HasBenHeard(const TCHAR* sound) const { return IsHeardIn(*Ben, sound); }
	void ExpectAgreement()
	{
		EXPECT_TRUE(PlayUntil([&] { return Own->GetVelocity().IsZero() && Own->GetCharacterMovement()->IsWalking(); }, 30));
		Play(0.5f);
		EXPECT_LT(Gap(), 3);
		EXPECT_LT(LongestJump, 50);
	}

	double LongestJump = 0;
};

/** Builds a low pole at each place, and a wire from the first to the second pole of each pair. */
inline TArray<AQPBuildableWire*> BuildWires(
	UWorld& server, std::initializer_list<FVector> places, std::initializer_list<TPair<int32, int32>> pairs)
{
	TArray<UQPCircuitConnectionComponent*> poles;
	for (const FVector& place : places)
	{
		poles.Add(server.SpawnActor<AActor>(LoadSample<AActor>(TEXT("Power/Build_LowPole")), place, FRotator::ZeroRotator)
					  ->FindComponentByClass<UQPCircuitConnectionComponent>());
	}
	TArray<AQPBuildableWire*> wires;
	for (const auto& [from, to] : pairs)
	{
		wires.Add(server.SpawnActor<AQPBuildableWire>(LoadSample<AActor>(TEXT("Power/Build_PowerLine"))));
		EXPECT_TRUE(wires.Last()->Connect(poles[from], poles[to]));
	}
	return wires;
}
