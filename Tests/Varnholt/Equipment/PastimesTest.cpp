#include "AkComponent.h"
#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "EngineUtils.h"
#include "Environment/QPDecorationActor.h"
#include "Equipment/QPBoomBoxRemoteCallObject.h"
#include "Equipment/QPEquipmentBoomBox.h"
#include "Equipment/QPTapeData.h"
#include "EquippedPlayers.h"
#include "Items/QPDecorationDescriptor.h"
#include "Progression/QPUnlockSubsystem.h"
#include "ScreenKeys.h"
#include "Settings/QPFactorySettings.h"

using Pastimes = FEquippedPlayersTest;

TEST_F(Pastimes, MusicBoxPlaysTheSameSongForAllPlayers)
{
	const TSubclassOf<UQPTapeData> tape = LoadSample<UQPTapeData>(TEXT("Equipment/Tape_Camp"));
	const TSubclassOf<UQPTapeData> unknown = LoadSample<UQPTapeData>(TEXT("Progression/Tape_Workshop"));
	AQPUnlockSubsystem::Get(Bench.Server.GetWorld())->UnlockTape(tape);
	AQPEquipmentBoomBox* const equipment = Wear<AQPEquipmentBoomBox>(TEXT("Equipment/Desc_MusicBox"));
	ASSERT_TRUE(equipment);
	AQPBoomBoxPlayer* const box = equipment->GetBoomBoxPlayer();
	ASSERT_TRUE(PlayUntil([&] { return Bench.FindCopy(*Ann, box) && Bench.FindCopy(*Ben, box); }));
	AQPBoomBoxPlayer* const own = Bench.FindCopy(*Ann, box);
	SetBadLine();
	auto* const ask = Own->GetQPPlayerController()->GetRemoteCallObjectOfClass<UQPBoomBoxRemoteCallObject>();
	ask->Server_BeginChangeTapeSequence(own, unknown);
	own->BeginPlaySequence(Own);
	Play(1);
	EXPECT_FALSE(box->IsPlaybackEnabled()) << "nobody has earned that tape";
	ask->Server_BeginChangeTapeSequence(own, tape);
	own->BeginPlaySequence(Own);
	ASSERT_TRUE(PlayUntil([&] { return own->IsPlaybackEnabled(); }));
	Play(3);

	// A player who joins later hears the song from its current position. The second song is empty and therefore skipped.
	FNetMachine& cid = Join(TEXT("Cid"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(cid, box) && Bench.FindCopy(cid, box)->IsPlaybackEnabled(); }));
	for (const AQPBoomBoxPlayer* const copy : {own, Bench.FindCopy(*Ben, box), Bench.FindCopy(cid, box)})
	{
		EXPECT_EQ(copy->GetCurrentSongIndex(), 0);
		EXPECT_TRUE(PlayUntil([&] { return FMath::IsNearlyEqual(copy->GetSongOffset(), box->GetSongOffset(), 0.5f); }));
	}
	ask->Server_SetRepeatMode(own, EBoomBoxRepeatMode::RepeatSong);
	const float heard = box->GetSongOffset();
	ASSERT_TRUE(PlayUntil([&] { return box->GetSongOffset() < heard; }, 30));
	EXPECT_EQ(box->GetCurrentSongIndex(), 0);
	ask->Server_SetRepeatMode(own, EBoomBoxRepeatMode::RepeatTape);
	while (box->GetCurrentSongIndex() == 0)
	{
		Bench.Step(32);
	}
	EXPECT_EQ(box->GetCurrentSongIndex(), 2);
	while (box->GetCurrentSongIndex() == 2)
	{
		Bench.Step(1, 0.5f);
	}
	EXPECT_TRUE(box->IsPlaybackEnabled()) << "the tape begins again";

	// The music goes on when the box is put down and picked up. Ben stands at its new place, and must not carry it.
	FindOnServer(TEXT("Ben"))->GetPawn()->SetActorLocation(OnServer->GetActorLocation() + FVector(120, 0, 0));
	Own->GetController()->SetControlRotation(FRotator(-45, 0, 0));
	Play(0.5f);
	FTransform place;
	ASSERT_TRUE(own->GetCharacterLookAtTransform(place));
	own->PutDown(place);
	ASSERT_TRUE(PlayUntil([&] { return own->GetMode() == EBoomBoxMode::Static; }));
	// Ann picks the box up again and puts it down at once.
	Own->PickUpBoomBox(own);
	ASSERT_TRUE(PlayUntil([&] { return own->GetMode() == EBoomBoxMode::EquippedVisible; }));
	own->PutDown(place);
	ASSERT_TRUE(PlayUntil([&] { return own->GetMode() == EBoomBoxMode::Static; }));
	Play(0.5f);
	EXPECT_TRUE(box->IsPlaybackEnabled() && box->IsPlaybackEffectivelyAllowed());
	EXPECT_FALSE(OnServer->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
	EXPECT_TRUE(PlayUntil([&] { return FVector::Dist(own->GetActorLocation(), box->GetActorLocation()) < 1; }));
	const float offset = box->GetSongOffset();
	const FVector top = box->GetActorLocation() + FVector(0, 0, 15);
	Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Equipment/BP_ClayFigure")), top, FRotator::ZeroRotator);
	Own->PickUpBoomBox(own);
	ASSERT_TRUE(PlayUntil([&] { return own->GetMode() == EBoomBoxMode::EquippedVisible; }));
	EXPECT_LT((*TActorIterator<AQPDecorationActor>(Bench.Server))->GetActorLocation().Z, 1) << "the figure that stood on it";
	EXPECT_EQ(Cast<AQPEquipmentBoomBox>(OnServer->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS))->GetBoomBoxPlayer(), box);
	// Ben tries to pick up the box at the same moment.
	AQPCharacterPlayer* const ben = FindOnServer(TEXT("Ben"))->GetPawn<AQPCharacterPlayer>();
	ben->PickUpBoomBox(box);
	EXPECT_FALSE(ben->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
	EXPECT_TRUE(box->IsPlaybackEnabled());
	EXPECT_GE(box->GetSongOffset(), offset);
	int32 numBoxes = 0;
	for (const AQPBoomBoxPlayer* const one : TActorRange<AQPBoomBoxPlayer>(Ann->GetWorld()))
	{
		numBoxes += one != nullptr;
	}
	EXPECT_EQ(numBoxes, 1);

	// The music pauses after Ann has left, because nobody else could stop it.
	Bench.RemoveClient(*Ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	EXPECT_FALSE(box->IsPlaybackEffectivelyAllowed());
	Join(TEXT("Ann"));
	EXPECT_TRUE(box->IsPlaybackEnabled() && box->IsPlaybackEffectivelyAllowed());

	// Ben has a figure in his hand, so the box goes into his pockets. It keeps its tape there.
	box->PutDown(place);
	ASSERT_EQ(box->GetMode(), EBoomBoxMode::Static);
	UQPInventoryComponentEquipment* const hands = ben->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	hands->Resize(1);
	hands->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_ClayFigure"))));
	ben->GetInventory()->Empty();
	ben->PickUpBoomBox(box);
	EXPECT_TRUE(ben->GetInventory()->GetStackFromIndex(0).Item.HasState());
	EXPECT_FALSE(IsValid(box)) << "otherwise, there would be two boxes";
}

TEST_F(Pastimes, MusicBoxIsTakenOutWithEffectsForAllPlayers)
{
	FCallRecorder effects;
	TSubclassOf<AQPBoomBoxPlayer>& type = const_cast<UQPFactorySettings*>(UQPFactorySettings::Get())->mBoomBoxPlayerClass;
	const TSubclassOf<AQPBoomBoxPlayer> before = type;
	type = FContentClassBuilder(TEXT("/Game/Test/BP_LoudBox"), TEXT("/Game/Equipment/BP_MusicBoxPlayer.BP_MusicBoxPlayer_C"))
			   .AddFunction(TEXT("PlayEquipEffects"), effects.Record(), nullptr)
			   .AddFunction(TEXT("PlayStingerEffects"), effects.Record(), nullptr)
			   .Load();
	Wear(TEXT("Equipment/Desc_MusicBox"));
	Play(1);
	type = before;
	EXPECT_EQ(effects.Calls.Num(), 3) << "on the server, for Ann, who does it for the first time, and for Ben";
}

TEST_F(Pastimes, MusicBoxObeysItsKeysAndWindow)
{
	AQPUnlockSubsystem::Get(Bench.Server.GetWorld())->UnlockTape(LoadSample<UQPTapeData>(TEXT("Equipment/Tape_Camp")));
	AQPBoomBoxPlayer* const box = Wear<AQPEquipmentBoomBox>(TEXT("Equipment/Desc_MusicBox"))->GetBoomBoxPlayer();
	ASSERT_TRUE(PlayUntil([&] { return Bench.FindCopy(*Ann, box) && Bench.FindCopy(*Ben, box); }));
	const AQPBoomBoxPlayer* const heard = Bench.FindCopy(*Ben, box);
	Play(0.5f);
	FTestScreen& keys = Ann->GetScreen();
	keys.Tap(EKeys::R);
	PressOnScreen(Bench, *Ann, TEXT("Play Songs of the Camp"));
	EXPECT_TRUE(PlayUntil([&] { return heard->IsPlaybackEnabled(); }));
	PressOnScreen(Bench, *Ann, TEXT("Next song"));
	EXPECT_TRUE(PlayUntil([&] { return heard->GetCurrentSongIndex() == 2; })) << "the second one is empty";
	PressOnScreen(Bench, *Ann, TEXT("Previous song"));
	EXPECT_TRUE(PlayUntil([&] { return heard->GetCurrentSongIndex() == 0; }));
	const float volume = heard->GetVolume();
	PressOnScreen(Bench, *Ann, TEXT("Quieter"));
	const UAkComponent* const speaker = heard->FindComponentByClass<UAkComponent>();
	EXPECT_TRUE(PlayUntil([&] { return heard->GetVolume() < volume; }));
	EXPECT_EQ(FAkAudioDevice::Get()->GetParameter(TEXT("RTPC_BoomBoxVolume"), speaker), heard->GetVolume());
	EXPECT_TRUE(speaker->GetComponentLocation().Equals(heard->GetActorLocation(), 1));
	keys.Tap(EKeys::Escape);
	constexpr float LongFrame = 0.5f;
	Bench.Step(2 * 4, LongFrame);

	keys.Tap(EKeys::LeftMouseButton);
	EXPECT_TRUE(speaker->HasActiveEvents());
	EXPECT_TRUE(PlayUntil([&] { return !speaker->HasActiveEvents(); }));
	const float offset = box->GetSongOffset();
	EXPECT_GT(offset, 3);
	Bench.Step(2 * 25, LongFrame);
	keys.Tap(EKeys::LeftMouseButton);
	EXPECT_TRUE(PlayUntil([&] { return speaker->HasActiveEvents(); }));
	EXPECT_EQ(heard->GetCurrentSongIndex(), 0);
	EXPECT_NEAR(heard->GetSongOffset(), offset, 2) << "the song goes on where it has stopped";

	// On a bad connection, a quarter of the messages with the sound are lost.
	bool isHeard = false;
	for (int32 press = 0; press < 10 && !isHeard; ++press)
	{
		keys.Tap(EKeys::Y);
		isHeard = PlayUntil([&] { return HasBenHeard(TEXT("Sound_Bass")); }, 1);
	}
	EXPECT_TRUE(isHeard);

	// Without repetition, the music ends with the tape. Its songs are 20 and 30 seconds long.
	box->SetRepeatMode(EBoomBoxRepeatMode::NoRepeat);
	Bench.Step(2 * 25, LongFrame);
	EXPECT_TRUE(box->IsPlaybackEnabled());
	EXPECT_EQ(box->GetCurrentSongIndex(), 2);
	Bench.Step(2 * 28, LongFrame);
	EXPECT_FALSE(box->IsPlaybackEnabled());

	// The volume is saved in the item.
	const float quieter = box->GetVolume();
	UQPInventoryComponent* const hands = OnServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	const FInventoryStack stack = hands->GetStackFromIndex(0);
	hands->Empty();
	EXPECT_FALSE(IsValid(box)) << "otherwise, its music would go on";
	hands->AddStack(stack);
	const AQPBoomBoxPlayer* const again =
		Cast<AQPEquipmentBoomBox>(OnServer->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS))->GetBoomBoxPlayer();
	EXPECT_EQ(again->GetVolume(), quieter);

	// The music goes along with a player who has something else in the hands.
	keys.Tap(EKeys::F);
	ASSERT_TRUE(PlayUntil([&] { return again->GetMode() == EBoomBoxMode::EquippedHidden; }));
	OnServer->SetActorLocation(OnServer->GetActorLocation() + FVector(500, 0, 0));
	EXPECT_LT(FVector::Dist(again->GetActorLocation(), OnServer->GetActorLocation()), 200);
}

TEST_F(Pastimes, EachKeyPressPlacesOneFigure)
{
	Wear(TEXT("Items/Desc_ClayFigure"));
	OnServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)
		->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_ClayFigure"))));
	// Far from the center of the map
	OnServer->SetActorLocation(FVector(-30000, 0, 98));
	FindOnServer(TEXT("Ben"))->GetPawn()->SetActorLocation(OnServer->GetActorLocation() + FVector(120, 0, 0));
	SetBadLine();
	Own->GetController()->SetControlRotation(FRotator(-45, 0, 0));
	ASSERT_TRUE(PlayUntil([&] { return Gap() < 10; }));
	Play(0.5f);
	Press(EDefaultEquipmentAction::PrimaryFire);
	Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
	Play(1);
	Bench.Settle(0);
	TArray<AQPDecorationActor*> figures;
	for (AQPDecorationActor* const figure : TActorRange<AQPDecorationActor>(Ben->GetWorld()))
	{
		figures.Add(figure);
	}
	ASSERT_EQ(figures.Num(), 1);
	EXPECT_EQ(figures[0]->GetDecorationDescriptor(), LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_ClayFigure")));
	EXPECT_LT(figures[0]->GetActorLocation().Z, 5) << "Ben does not carry it, either";
}

TEST_F(Pastimes, FiguresFallWhenTheItemBelowIsTaken)
{
	TArray<AActor*> taken;
	for (const TCHAR* const type : {TEXT("BP_ClayFigure"), TEXT("BP_HandDrill")})
	{
		const FVector place(2000, 1000 * taken.Num(), 0);
		AActor* const below = taken.Add_GetRef(
			Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Equipment"), type), place, FRotator::ZeroRotator));
		const FVector top(place.X, place.Y, below->GetComponentsBoundingBox().Max.Z);
		Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Equipment/BP_ClayFigure")), top, FRotator::ZeroRotator);
		EXPECT_GT(top.Z, 10) << FString(type);
	}
	Play(0.5f);
	for (AActor* const thing : taken)
	{
		thing->Destroy();
	}
	Play(0.5f);
	int32 numFigures = 0;
	for (const AQPDecorationActor* const figure : TActorRange<AQPDecorationActor>(Bench.Server.GetWorld()))
	{
		EXPECT_LT(figure->GetActorLocation().Z, 1) << figure->GetActorLocation();
		++numFigures;
	}
	EXPECT_EQ(numFigures, 2);
}
