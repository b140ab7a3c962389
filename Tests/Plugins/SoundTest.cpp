#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "AkGameplayStatics.h"
#include "AkRtpc.h"
#include "Rooted.h"
#include "SoundListener.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	struct FSoundTest : testing::Test
	{
		FTestWorld World;
		const TRooted<USoundListener> Listener;
		AActor* Machine = World.Spawn<AActor>();

		FSoundTest()
		{
			USceneComponent* const root = NewObject<USceneComponent>(Machine);
			Machine->SetRootComponent(root);
			root->RegisterComponent();
			FAkAudioDevice::Get()->ClearRecords();
		}
		~FSoundTest() override { FAkAudioDevice::SetPresent({}); }

		UAkAudioEvent* MakeEvent(float duration, bool endless = false) const
		{
			UAkAudioEvent* const event = NewObject<UAkAudioEvent>(World);
			event->MaximumDuration = duration;
			event->bEndless = endless;
			return event;
		}
		uint32 Post(UAkComponent* component, UAkAudioEvent* event)
		{
			return component->PostAkEvent(event, int32(EAkCallbackType::EndOfEvent), Listener->GetCallback());
		}
	};
}

TEST_F(FSoundTest, EverySoundEndsOnceAndInTime)
{
	UAkComponent* const horn = UAkGameplayStatics::GetAkComponent(Machine->GetRootComponent());
	EXPECT_EQ(Post(horn, nullptr), 0u);
	const uint32 message = Post(horn, MakeEvent(2));
	const uint32 engine = Post(horn, MakeEvent(0, true));
	const uint32 stopped = Post(horn, MakeEvent(5));
	ASSERT_TRUE(message != 0 && engine != 0 && message != engine);

	FAkAudioDevice::Get()->StopPlayingID(stopped);
	FAkAudioDevice::Get()->StopPlayingID(stopped);
	EXPECT_TRUE(Listener->Ended.IsEmpty()) << "never inside a call";
	World.Step(0.5f, 3);
	EXPECT_EQ(Listener->Ended, TArray<uint32>{stopped});
	World.Step(0.5f, 3);
	EXPECT_EQ(Listener->Ended, (TArray<uint32>{stopped, message}));
	World.Step(10, 3);
	EXPECT_TRUE(horn->HasActiveEvents()) << "the engine runs until it is stopped";

	UAkAudioEvent* const off = MakeEvent(0);
	UAkAudioEvent* const loop = MakeEvent(0, true);
	off->Stops = {loop};
	const uint32 looping = Post(horn, loop);
	const uint32 last = Post(horn, off);
	horn->Stop();
	EXPECT_FALSE(horn->HasActiveEvents());
	World.Step();
	EXPECT_EQ(Listener->Ended, (TArray<uint32>{stopped, message, looping, engine, last}));
}

TEST_F(FSoundTest, SoundsCanBeSeekedAndCallbacksCanceled)
{
	UAkComponent* const radio = UAkGameplayStatics::GetAkComponent(Machine->GetRootComponent());
	UAkAudioEvent* const song = MakeEvent(100);
	const uint32 id = Post(radio, song);
	radio->SeekOnEvent(song, 98, false, id);
	World.Step(1.5f);
	EXPECT_TRUE(radio->HasActiveEvents());
	World.Step(1);
	EXPECT_FALSE(radio->HasActiveEvents());
	FAkAudioDevice::Get()->CancelCallbacks(Listener, TEXT("OnEnd"));
	World.Step(1);
	EXPECT_TRUE(Listener->Ended.IsEmpty()) << "cancelled after the end, before the news";
}

TEST_F(FSoundTest, TemporaryComponentsAreDestroyedAfterTheirSound)
{
	UAkComponent* const bang =
		UAkGameplayStatics::SpawnAkComponentAtLocation(World, MakeEvent(1), FVector(5, 0, 0), FRotator(), true, FString(), true);
	const TWeakObjectPtr<UAkComponent> weak = bang;
	bool isNew = false;
	UAkComponent* const first = UAkGameplayStatics::GetAkComponent(
		Machine->GetRootComponent(), NAME_None, FVector(1, 2, 3), EAttachLocation::KeepRelativeOffset, &isNew);
	EXPECT_TRUE(isNew);
	first->SetWorldLocation(FVector(7, 7, 7));
	EXPECT_EQ(UAkGameplayStatics::GetAkComponent(
				  Machine->GetRootComponent(), NAME_None, FVector(1, 2, 3), EAttachLocation::KeepRelativeOffset, &isNew),
		first);
	EXPECT_FALSE(isNew);

	UAkAudioEvent* const explosion = MakeEvent(3);
	const auto post = [&](bool stops)
	{
		return UAkGameplayStatics::PostAkEvent(
			explosion, Machine, int32(EAkCallbackType::EndOfEvent), Listener->GetCallback(), stops);
	};
	const uint32 ends = post(true);
	const uint32 goesOn = post(false);
	Machine->Destroy();
	World.Step(1);
	EXPECT_EQ(Listener->Ended, TArray<uint32>{ends});
	World.Step(1, 3);
	EXPECT_EQ(Listener->Ended, (TArray<uint32>{ends, goesOn}));
	EXPECT_FALSE(weak.IsValid()) << "destroyed itself after its sound";

	// No component is created that would wait for the end of a sound forever.
	EXPECT_FALSE(UAkGameplayStatics::PostEventAtLocation(nullptr, FVector(), FRotator(), World));
	FAkAudioDevice::SetPresent(false);
	EXPECT_FALSE(UAkGameplayStatics::PostEventAtLocation(explosion, FVector(), FRotator(), World));
}

TEST_F(FSoundTest, StoresParametersAndSwitches)
{
	UAkComponent* const pump = UAkGameplayStatics::GetAkComponent(Machine->GetRootComponent());
	UAkRtpc* const load = NewObject<UAkRtpc>(World, TEXT("Load"));
	pump->SetRTPCValue(load, 0.5f, 0, FString());
	UAkGameplayStatics::SetRTPCValue(nullptr, 0.75f, 0, Machine, TEXT("Load"));
	UAkGameplayStatics::SetGlobalRTPCValue(nullptr, 3, 0, TEXT("Volume"));
	Machine->SetActorLocation(FVector(100, 0, 0));
	pump->SetSwitch(nullptr, TEXT("Surface"), TEXT("Metal"));
	Post(pump, MakeEvent(1));

	const FAkAudioDevice& device = *FAkAudioDevice::Get();
	EXPECT_EQ(device.GetParameter(TEXT("Load"), pump).Get(0), 0.75f);
	EXPECT_EQ(device.GetParameter(TEXT("Volume")).Get(0), 3.f);
	EXPECT_FALSE(device.GetParameter(TEXT("Load")).IsSet());
	const TArray<FAkRecord> records = device.GetRecords();
	ASSERT_EQ(records.Num(), 5);
	EXPECT_EQ(records[3].State, TEXT("Metal"));
	EXPECT_EQ(records[4].Location, FVector(100, 0, 0));
}
