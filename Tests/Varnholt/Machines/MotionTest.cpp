#include "AkAudioDevice.h"
#include "ContentBench.h"
#include "FactoryTick/QPColoredVTXAnimMesh.h"
#include "GameFramework/GameModeBase.h"
#include "Machines/QPProductionStatus.h"
#include "Particles/ParticleSystemComponent.h"
#include "RecordedSounds.h"
#include "TestMotions.h"
#include "TestPlayer.h"
#include "TestScreen.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

using EState = EVTXAnimProductionStatus;

UTestMotion::UTestMotion()
{
	Notify = CreateDefaultSubobject<UTestNotify>(TEXT("Notify"));
	const auto add = [this](EState state, float length)
	{
		FVTXAnimationStateEntry entry;
		entry.AnimationLength = length;
		entry.mNotifiesCDO.Add(Notify);
		mAnimationStateData.FindOrAdd(state).mStateEntries.Add(entry);
	};
	add(EState::IS_WINDINGUP, 2);
	add(EState::IS_PRODUCING, 1);
	add(EState::IS_WINDINGDOWN, 1);
	TimePrimitiveDataBindID = 0;
	TimeSpeedPrimitiveDataBindID = 1;
}

TEST(VertexAnimations, FollowTheirMachine)
{
	FTestScreen screen;
	FTestWorld world({.GameMode = AGameModeBase::StaticClass()});
	FTestPlayer player(world);
	AMovingMachine* const machine = world.Spawn<AMovingMachine>();
	UTestMotion* const motion = machine->Motion;
	EXPECT_GT(motion->WorldPositionOffsetDisableDistance, motion->GetSignificanceRange()) << "whoever hears it sees it move, too";
	IQPSignificanceInterface::Execute_GainedSignificance(motion);
	const auto run = [&](float seconds) { world.Step(1.f / 64, FMath::RoundToInt(seconds * 64)); };
	const auto tell = [&](EProductionStatus status) { machine->mOnProductionStatusChanged.Broadcast(status); };
	tell(EProductionStatus::IS_STANDBY);
	run(1.1f);
	EXPECT_EQ(EState::IS_IDLE, motion->GetState());

	tell(EProductionStatus::IS_PRODUCING);
	run(1);
	tell(EProductionStatus::IS_PRODUCING_WITH_CRYSTAL);
	EXPECT_EQ(EState::IS_WINDINGUP, motion->GetState());
	run(1.1f);
	EXPECT_EQ(EState::IS_PRODUCING, motion->GetState());
	const int32 before = UTestNotify::NumPlayed;
	run(5);
	EXPECT_EQ(before + 5, UTestNotify::NumPlayed) << "once in each loop";

	// The new speed applies from the next loop on.
	run(0.4f);
	const float position = motion->GetPosition();
	machine->mOnCurrentPotentialChangedNative.Broadcast(2.f);
	run(0.125f);
	EXPECT_NEAR(position + 0.125f, motion->GetPosition(), 0.02f);
	run(1.f - motion->GetPosition() + 0.02f);
	const float now = motion->GetPosition();
	run(0.25f);
	EXPECT_NEAR(now + 0.5f, motion->GetPosition(), 0.02f);

	tell(EProductionStatus::IS_ERROR);
	EXPECT_EQ(EState::IS_WINDINGDOWN, motion->GetState());
	run(0.6f);
	EXPECT_EQ(EState::IS_IDLE, motion->GetState());
	const int32 after = UTestNotify::NumPlayed;
	run(3);
	EXPECT_EQ(after, UTestNotify::NumPlayed);

	// Nobody has seen the machine for a while, so it changes to the running state at once.
	motion->SetCullDistance(1000);
	player.LookFrom(FVector(5000, 0, 0), FRotator::ZeroRotator);
	run(11);
	tell(EProductionStatus::IS_PRODUCING);
	EXPECT_EQ(EState::IS_PRODUCING, motion->GetState());
}

TEST(VertexAnimations, PassStatusAndSpeedToMaterials)
{
	FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Machines.json"), R"({
		"Build_Pump": { "parent": "MovingMachine", "components": {
			"Wheel": { "class": "QPColoredVTXAnimMesh", "SequenceLengths": [2], "mProductionStateID": 1, "mCurrentPotentialID": 2 } } }
	})");
	FTestWorld world;
	UClass* const type = LoadClass<AActor>(nullptr, TEXT("/Test/Build_Pump.Build_Pump_C"));
	AMovingMachine* const machine = CastChecked<AMovingMachine>(world->SpawnActor(type));
	const auto tell = [&](EProductionStatus status, float seconds)
	{
		machine->mOnProductionStatusChanged.Broadcast(status);
		world.Step(1.f / 64, FMath::RoundToInt(seconds * 64));
	};
	UQPColoredVTXAnimMesh* const wheel = machine->FindComponentByClass<UQPColoredVTXAnimMesh>();
	const auto read = [&](int32 index) { return wheel->GetCustomPrimitiveData().Data[index]; };

	tell(EProductionStatus::IS_PRODUCING, 0.5f);
	EXPECT_EQ(0, read(1));
	tell(EProductionStatus::IS_ERROR, 3);
	EXPECT_EQ(3, read(1)) << "stopped";
	EXPECT_NEAR(0.5f, read(0), 0.02f) << "where it was";
	tell(EProductionStatus::IS_PRODUCING_WITH_CRYSTAL, 0.25f);
	EXPECT_NEAR(0.75f, wheel->GetPosition(), 0.02f) << "and goes on there";
	machine->mOnCurrentPotentialChangedNative.Broadcast(0.5f);
	EXPECT_EQ(0.5f, read(2));
}

TEST(VertexAnimations, TimelineSoundsAndParticlesPlayOnlyNearPlayers)
{
	FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Machines.json"), R"({
		"Clack": { "type": "AkAudioEvent" },
		"Hiss": { "type": "AkAudioEvent" },
		"Bang": { "type": "AkAudioEvent" },
		"Smoke": { "type": "ParticleSystem" },
		"Build_Press": { "parent": "MovingMachine", "components": {
			"Hammer": { "class": "QPColoredVTXAnimMesh", "SequenceLengths": [2, 1], "bHasStartupAnimation": true, "mDefaultStartupAnimDuration": 1,
				"mAnimationTimelineDataCDO": [
				{ "class": "QPAnimationTimeLineObject", "mTimelineData": [
					{ "class": "QPAnimationTimeLineSFXEntry", "AudioEvent": "Hiss", "NotifyTriggerTime": 0 },
					{ "class": "QPAnimationTimeLineSFXEntry", "AudioEvent": "Clack", "NotifyTriggerTime": 0.5 },
					{ "class": "QPAnimationTimeLineAnimatedVFXEntry", "PSSystem": "Smoke", "NotifyTriggerTime": 0.5, "EndTime": 1.5,
						"FloatCurvesX": { "Keys": [[0, 0], [2, 200]] }, "RotationCurvesRoll": { "Keys": [[0, 30]] } }
				] },
				{ "class": "QPAnimationTimeLineObject", "mTimelineData": [
					{ "class": "QPAnimationTimeLineAnimatedVFXEntry", "objectName": "Puff", "PSSystem": "Smoke", "NotifyTriggerTime": 0.5, "EndTime": 1 },
					{ "class": "QPAnimationTimeLineSFXEntry", "AudioEvent": "Bang", "NotifyTriggerTime": 0.99 }
				] }
			] } } }
	})");
	FTestScreen screen;
	FTestWorld world({.GameMode = AGameModeBase::StaticClass()});
	FTestPlayer player(world);
	UClass* const type = LoadClass<AActor>(nullptr, TEXT("/Test/Build_Press.Build_Press_C"));
	AMovingMachine* const machine = CastChecked<AMovingMachine>(world->SpawnActor(type));
	IQPSignificanceInterface::Execute_GainedSignificance(machine->FindComponentByClass<UQPColoredVTXAnimMesh>());
	FAkAudioDevice::Get()->ClearRecords();
	machine->mOnProductionStatusChanged.Broadcast(EProductionStatus::IS_PRODUCING);
	world.Step(1.f / 64, 64);
	EXPECT_EQ(1, CountSounds(TEXT("Clack")));
	EXPECT_EQ(1, CountSounds(TEXT("Hiss"))) << "the first moment counts";
	const auto* const smoke = machine->FindComponentByClass<UParticleSystemComponent>();
	ASSERT_TRUE(smoke);
	EXPECT_NEAR(100, smoke->GetComponentLocation().X, 10) << "it goes along";
	EXPECT_NEAR(30, smoke->GetComponentRotation().Pitch, 0.1);
	world.Step(1.f / 64, 64);
	EXPECT_FALSE(machine->FindComponentByClass<UParticleSystemComponent>());
	// The frames do not have to meet the ends of the loops.
	world.Step(1.f / 60, 83 * 60);
	EXPECT_EQ(43, CountSounds(TEXT("Clack"))) << "once in each loop";
	EXPECT_EQ(43, CountSounds(TEXT("Hiss")));

	machine->mOnProductionStatusChanged.Broadcast(EProductionStatus::IS_STANDBY);
	machine->mOnProductionStatusChanged.Broadcast(EProductionStatus::IS_PRODUCING);
	world.Step(1.f / 64, 60);
	ASSERT_TRUE(machine->FindComponentByClass<UParticleSystemComponent>());
	world.Step(1.f / 64, 16);
	EXPECT_FALSE(machine->FindComponentByClass<UParticleSystemComponent>()) << "it ends with its sequence";
	EXPECT_EQ(1, CountSounds(TEXT("Bang"))) << "up to its last moment";
}

TEST(VertexAnimations, RepeatShortSoundsOnlyInTheNextLoop)
{
	FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Machines.json"), R"({
		"Clack": { "type": "AkAudioEvent" },
		"Build_Press": { "parent": "MovingMachine", "components": { "Motion": { "mAnimationStateData": {
			"IS_PRODUCING": { "mStateEntries": [{ "AnimationLength": 2, "mNotifiesCDO": [
				{ "class": "QPAnimatedSFXNotify", "AKEvent": "Clack", "NotifyTriggerTime": 0.5, "EndTime": 1.5 }] }] } } } } }
	})");
	FTestScreen screen;
	FTestWorld world({.GameMode = AGameModeBase::StaticClass()});
	FTestPlayer player(world);
	AMovingMachine* const machine =
		CastChecked<AMovingMachine>(world->SpawnActor(LoadClass<AActor>(nullptr, TEXT("/Test/Build_Press.Build_Press_C"))));
	IQPSignificanceInterface::Execute_GainedSignificance(machine->Motion);
	FAkAudioDevice::Get()->ClearRecords();
	machine->mOnProductionStatusChanged.Broadcast(EProductionStatus::IS_PRODUCING);
	world.Step(1.f / 64, 64 * 3);
	EXPECT_EQ(2, CountSounds(TEXT("Clack")));

	machine->mOnProductionStatusChanged.Broadcast(EProductionStatus::IS_STANDBY);
	machine->mOnProductionStatusChanged.Broadcast(EProductionStatus::IS_PRODUCING);
	world.Step(1.f / 64, 16);
	EXPECT_EQ(3, CountSounds(TEXT("Clack"))) << "the machine continues in the middle of the sound";
}
