#include "Equipment/QPBoomBoxPlayer.h"

#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Equipment/QPBoomBoxRemoteCallObject.h"
#include "Equipment/QPEquipmentBoomBox.h"
#include "Equipment/QPTapeData.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/PuttingDown.h"
#include "Items/QPItemDescriptor.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Settings/QPFactorySettings.h"
#include "TimerManager.h"

AQPBoomBoxPlayer::AQPBoomBoxPlayer()
{
	bReplicates = true;
	SetReplicateMovement(true);
	mMesh = CreateDefaultSubobject<USkeletalMeshComponent>(TEXT("Mesh"));
	SetRootComponent(mMesh);
	mAudio = CreateDefaultSubobject<UAkComponent>(TEXT("Audio"));
	mAudio->SetupAttachment(mMesh);
}

void AQPBoomBoxPlayer::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBoomBoxPlayer, mMode);
	DOREPLIFETIME(AQPBoomBoxPlayer, mOwningCharacter);
	DOREPLIFETIME(AQPBoomBoxPlayer, mPlaybackState);
	DOREPLIFETIME(AQPBoomBoxPlayer, mCurrentTape);
	DOREPLIFETIME(AQPBoomBoxPlayer, mCurrentSongIndex);
	DOREPLIFETIME(AQPBoomBoxPlayer, mVolume);
	DOREPLIFETIME(AQPBoomBoxPlayer, mRepeatMode);
	DOREPLIFETIME(AQPBoomBoxPlayer, mSongOffset);
	DOREPLIFETIME(AQPBoomBoxPlayer, mSongOffsetTime);
}

void AQPBoomBoxPlayer::BeginPlay()
{
	Super::BeginPlay();
	OnRep_Mode();
	if (HasAuthority())
	{
		// A saved song continues now, at the position mSongOffset.
		mSongOffsetTime = GetServerTime();
		OnPlaybackChanged();
	}
}

// Saving. While a player carries the box, it is saved only if the equipment that represents it (mEquipmentActor) is saved.

bool AQPBoomBoxPlayer::ShouldSave_Implementation() const
{
	return mMode == EBoomBoxMode::Static || (IsValid(mEquipmentActor.Get()) && Execute_ShouldSave(mEquipmentActor));
}

void AQPBoomBoxPlayer::PreSaveGame_Implementation(int32, int32)
{
	mSongOffset = GetSongOffset();
	mSongOffsetTime = GetServerTime();
}

FQPDynamicStruct AQPBoomBoxPlayer::SaveToItemState() const
{
	return UQPBlueprintFunctionLibrary::MakeDynamicStruct(
		FQPBoomBoxItemState{mCurrentTape, mCurrentSongIndex, int32(GetSongOffset() * 1000.f), mVolume, mRepeatMode});
}

void AQPBoomBoxPlayer::LoadFromItemState(const FQPDynamicStruct& itemState)
{
	FQPBoomBoxItemState state;
	if (!UQPBlueprintFunctionLibrary::BreakDynamicStruct(itemState, state))
	{
		return;
	}
	mCurrentTape = state.CurrentTape;
	mRepeatMode = state.RepeatMode;
	mVolume = FMath::Clamp(state.Volume, 0.f, 1.f);
	StartSong(state.CurrentSongIndex, FMath::Max(state.SongOffsetMS, 0) / 1000.f);
}

void AQPBoomBoxPlayer::SetOwningCharacter(AQPCharacterPlayer* character)
{
	mOwningCharacter = character;
	SetOwner(character);
}

void AQPBoomBoxPlayer::SetMode(EBoomBoxMode mode)
{
	mMode = mode;
	OnRep_Mode();
}

void AQPBoomBoxPlayer::OnRep_Mode()
{
	SetActorHiddenInGame(mMode != EBoomBoxMode::EquippedVisible && mMode != EBoomBoxMode::Static);
	SetActorEnableCollision(mMode == EBoomBoxMode::Static);
	if (mMode != EBoomBoxMode::Static)
	{
		return;
	}
	if (HasAuthority())
	{
		AQPItemPickup_Spawnable::LetFallFromVehicle(this);
	}
	else
	{
		// Applies the last received location again. The server sends none if the box is put down where it was before.
		PostNetReceiveLocationAndRotation();
	}
}

bool AQPBoomBoxPlayer::GetCharacterLookAtTransform(FTransform& inout_transform) const
{
	if (!IsValid(mOwningCharacter.Get()))
	{
		return false;
	}
	FVector eyes;
	FRotator view;
	mOwningCharacter->GetActorEyesViewPoint(eyes, view);
	FHitResult hit;
	if (!TraceForPutDown(*GetWorld(), hit, eyes, eyes + view.Vector() * mOwningCharacter->GetUseDistance(), ECC_Visibility,
			FCollisionQueryParams(TEXT("PutDown"), false, this)))
	{
		return false;
	}
	constexpr double Flat = 0.7;
	inout_transform = FTransform(FRotator(0, view.Yaw + 180, 0), hit.ImpactPoint);
	return hit.ImpactNormal.Z >= Flat;
}

void AQPBoomBoxPlayer::PutDownNow(const FTransform& transform)
{
	AQPEquipmentBoomBox* const equipment = Cast<AQPEquipmentBoomBox>(mEquipmentActor.Get());
	UQPInventoryComponentEquipment* const hands =
		mOwningCharacter ? mOwningCharacter->GetEquipmentSlot(EEquipmentSlot::ES_ARMS) : nullptr;
	const int32 index = equipment && hands ? hands->FindSlotForSlottedInEquipment(equipment) : INDEX_NONE;
	if (index == INDEX_NONE)
	{
		return;
	}
	equipment->ReleaseBoomBoxPlayer();
	hands->RemoveFromIndex(index, 1);
	mEquipmentActor = nullptr;
	SetOwningCharacter(nullptr);
	DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
	SetActorTransform(FTransform(transform.GetRotation(), transform.GetLocation()));
	SetMode(EBoomBoxMode::Static);
	SetPlaybackAllowedByEquipStatus(true);
}

void AQPBoomBoxPlayer::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector&, UPrimitiveComponent*, FUseState& out_useState)
{
	const FInventoryStack item(1, UQPFactorySettings::Get()->mBoomBoxEquipmentDesc);
	const bool hasRoom = byCharacter->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->FindEmptyIndex() != INDEX_NONE ||
						 byCharacter->GetInventory()->HasEnoughSpaceForStack(item);
	out_useState.SetUseState(hasRoom ? UQPUseState_Valid::StaticClass() : UQPUseState_FullInventory::StaticClass());
}

FText AQPBoomBoxPlayer::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	const FText name = UQPItemDescriptor::GetItemName(UQPFactorySettings::Get()->mBoomBoxEquipmentDesc);
	return state.State == UQPUseState_FullInventory::StaticClass()
			   ? FText::Format(FText::FromStringTable(TEXT("Messages_UI"), TEXT("Warnings/NoSpaceForItems/Pattern")), name, 1)
			   : FText::Format(FText::FromStringTable(TEXT("General_UI"), TEXT("Shared/Item/LookAtDescription/PickUp/Pattern")),
					 byCharacter->GetUseKeyName(), name, 1);
}

void AQPBoomBoxPlayer::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	if (HasAuthority())
	{
		byCharacter->PickUpBoomBox(this);
	}
}

// Remote calls to the server

static UQPBoomBoxRemoteCallObject* FindCalls(const AQPCharacterPlayer* character)
{
	const AQPPlayerController* const controller = character ? character->GetQPPlayerController() : nullptr;
	return controller ? controller->GetRemoteCallObjectOfClass<UQPBoomBoxRemoteCallObject>() : nullptr;
}

void AQPBoomBoxPlayer::BeginPlaySequence(AQPCharacterPlayer* character)
{
	if (UQPBoomBoxRemoteCallObject* const calls = FindCalls(character))
	{
		calls->Server_BeginPlaySequence(this);
	}
}

void AQPBoomBoxPlayer::BeginStopSequence(AQPCharacterPlayer* character)
{
	if (UQPBoomBoxRemoteCallObject* const calls = FindCalls(character))
	{
		calls->Server_BeginStopSequence(this);
	}
}

void AQPBoomBoxPlayer::BeginTurboBassSequence(AQPCharacterPlayer* character)
{
	if (UQPBoomBoxRemoteCallObject* const calls = FindCalls(character))
	{
		calls->Server_BeginTurboBassSequence(this);
	}
}

void AQPBoomBoxPlayer::PutDown(const FTransform& transform)
{
	if (UQPBoomBoxRemoteCallObject* const calls = FindCalls(mOwningCharacter))
	{
		calls->Server_PutBoomBoxDown(this, transform);
	}
}

// Music (server)

double AQPBoomBoxPlayer::GetServerTime() const
{
	const AQPGameState* const gameState = AQPGameState::Find(this);
	return gameState ? gameState->GetServerWorldTimeSeconds() : 0;
}

float AQPBoomBoxPlayer::GetSongOffset() const
{
	return mSongOffset + (IsHeard() ? FMath::Max(float(GetServerTime() - mSongOffsetTime), 0.f) : 0.f);
}

UAkAudioEvent* AQPBoomBoxPlayer::GetSong(int32 index) const
{
	const TArray<UAkAudioEvent*> songs = mCurrentTape ? UQPTapeData::GetSongs(mCurrentTape) : TArray<UAkAudioEvent*>();
	return songs.IsValidIndex(index) ? songs[index] : nullptr;
}

void AQPBoomBoxPlayer::StartSong(int32 index, float offset)
{
	mCurrentSongIndex = GetSong(index) ? index : INDEX_NONE;
	mSongOffset = mCurrentSongIndex == INDEX_NONE ? 0.f : offset;
	mSongOffsetTime = GetServerTime();
	OnPlaybackChanged();
}

void AQPBoomBoxPlayer::SetPlaybackState(EBoomBoxPlaybackStateBitfield state)
{
	if (state != mPlaybackState)
	{
		mSongOffset = GetSongOffset();
		mSongOffsetTime = GetServerTime();
		mPlaybackState = state;
		OnPlaybackChanged();
	}
}

void AQPBoomBoxPlayer::SetPlaybackAllowedByEquipStatus(bool allowed)
{
	const auto bit = EBoomBoxPlaybackStateBitfield::PlaybackAllowedByEquipStatus;
	SetPlaybackState(allowed ? mPlaybackState | bit : mPlaybackState & ~bit);
}

void AQPBoomBoxPlayer::PlayNow()
{
	if (mCurrentSongIndex == INDEX_NONE)
	{
		SkipNow(1);
	}
	if (mCurrentSongIndex != INDEX_NONE)
	{
		SetPlaybackState(mPlaybackState | EBoomBoxPlaybackStateBitfield::PlaybackEnabled);
	}
}

void AQPBoomBoxPlayer::StopNow()
{
	SetPlaybackState(mPlaybackState & ~EBoomBoxPlaybackStateBitfield::PlaybackEnabled);
}

void AQPBoomBoxPlayer::SkipNow(int32 step)
{
	const int32 numSongs = mCurrentTape ? UQPTapeData::GetSongs(mCurrentTape).Num() : 0;
	int32 index = mCurrentSongIndex == INDEX_NONE && step < 0 ? 0 : mCurrentSongIndex;
	// Skips empty entries of the tape.
	for (int32 count = 0; count < numSongs; ++count)
	{
		index = (index + step + numSongs) % numSongs;
		if (GetSong(index))
		{
			StartSong(index, 0.f);
			return;
		}
	}
}

void AQPBoomBoxPlayer::LoadTapeNow(TSubclassOf<UQPTapeData> tape)
{
	mCurrentTape = tape;
	StartSong(INDEX_NONE, 0.f);
	SkipNow(1);
	if (mCurrentSongIndex == INDEX_NONE)
	{
		StopNow();
	}
}

void AQPBoomBoxPlayer::SetVolume(float volume)
{
	mVolume = FMath::Clamp(volume, 0.f, 1.f);
	OnRep_Volume();
}

void AQPBoomBoxPlayer::OnSongEnded()
{
	const int32 before = mCurrentSongIndex;
	if (mRepeatMode == EBoomBoxRepeatMode::RepeatSong)
	{
		StartSong(before, 0.f);
		return;
	}
	SkipNow(1);
	if (mRepeatMode == EBoomBoxRepeatMode::NoRepeat && mCurrentSongIndex <= before)
	{
		StopNow();
	}
}

void AQPBoomBoxPlayer::OnPlaybackChanged()
{
	GetWorldTimerManager().ClearTimer(mSongTimer);
	const UAkAudioEvent* const song = GetSong(mCurrentSongIndex);
	if (HasActorBegunPlay() && song && IsHeard())
	{
		constexpr float Shortest = 0.1f;
		GetWorldTimerManager().SetTimer(mSongTimer, this, &AQPBoomBoxPlayer::OnSongEnded,
			FMath::Max(song->MaximumDuration - GetSongOffset(), Shortest), false);
	}
	OnRep_Playback();
	if (mEquipmentActor)
	{
		mEquipmentActor->FlushItemState();
	}
}

// Playback on the server and all clients

void AQPBoomBoxPlayer::OnRep_Volume()
{
	mAudio->SetRTPCValue(nullptr, mVolume, 0, TEXT("RTPC_BoomBoxVolume"));
}

void AQPBoomBoxPlayer::OnRep_Playback()
{
	if (FAkAudioDevice* const device = mPlayingId ? FAkAudioDevice::Get() : nullptr)
	{
		device->StopPlayingID(mPlayingId);
	}
	UAkAudioEvent* const song = IsHeard() ? GetSong(mCurrentSongIndex) : nullptr;
	mPlayingId = song ? mAudio->PostAkEvent(song) : 0;
	if (mPlayingId)
	{
		mAudio->SeekOnEvent(song, GetSongOffset(), false, mPlayingId);
	}
}

void AQPBoomBoxPlayer::Multicast_FireTurboBass_Implementation()
{
	if (mTurboBassSound)
	{
		mAudio->PostAkEvent(mTurboBassSound);
	}
}
