#pragma once

#include "Common/QPClearanceInterface.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPUseableInterface.h"
#include "Engine/TimerHandle.h"
#include "GameFramework/Actor.h"
#include "Templates/SubclassOf.h"
#include "QPBoomBoxPlayer.generated.h"

class AQPCharacterPlayer;
class AQPEquipment;
class UAkAudioEvent;
class UAkComponent;
class UQPTapeData;
class USkeletalMeshComponent;
struct FQPDynamicStruct;

UENUM(BlueprintType)
enum class EBoomBoxMode : uint8
{
	Undefined,
	EquippedVisible,
	/** Carried by a player who holds something else. */
	EquippedHidden,
	/** Put down in the world. */
	Static
};

UENUM(BlueprintType)
enum class EBoomBoxRepeatMode : uint8
{
	NoRepeat,
	RepeatTape,
	RepeatSong
};

/** Conditions for playback. The music is heard if all of them are set. */
UENUM(BlueprintType)
enum class EBoomBoxPlaybackStateBitfield : uint8
{
	None = 0,
	PlaybackEnabled = 1,
	PlaybackAllowedByEquipStatus = 2
};
ENUM_CLASS_FLAGS(EBoomBoxPlaybackStateBitfield)

/** State of a boom box that is saved in its inventory item. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPBoomBoxItemState
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, SaveGame)
	TSubclassOf<UQPTapeData> CurrentTape;
	UPROPERTY(EditAnywhere, SaveGame)
	int32 CurrentSongIndex = INDEX_NONE;
	UPROPERTY(EditAnywhere, SaveGame)
	int32 SongOffsetMS = 0;
	UPROPERTY(EditAnywhere, SaveGame)
	float Volume = 1.f;
	UPROPERTY(EditAnywhere, SaveGame)
	EBoomBoxRepeatMode RepeatMode = EBoomBoxRepeatMode::RepeatTape;
};

/**
 * A boom box, carried by a player or put down in the world.
 *
 * The server selects the song and stores its start time, so that all players hear the same part. Players send requests through
 * UQPBoomBoxRemoteCallObject.
 */
UCLASS()
class VARNHOLT_API AQPBoomBoxPlayer : public AActor,
									  public IQPSaveInterface,
									  public IQPUseableInterface,
									  public IQPClearanceInterface
{
	GENERATED_BODY()
public:
	AQPBoomBoxPlayer();
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool NeedTransform_Implementation() override { return true; }
	bool ShouldSave_Implementation() const override;
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	bool IsUseable_Implementation() const override { return mMode == EBoomBoxMode::Static; }
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override
	{
		if (mMode == EBoomBoxMode::Static)
		{
			out_data.Add(FQPClearanceData::MakeForLooseThing(20, 40));
		}
	}
	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	/** Picks up the boom box. */
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;

	// Called by the equipment that holds the box. Server only, except for SetEquipmentActor

	void SetOwningCharacter(AQPCharacterPlayer* character);
	void SetEquipmentActor(AQPEquipment* equipment) { mEquipmentActor = equipment; }
	void SetMode(EBoomBoxMode mode);
	void SetPlaybackAllowedByEquipStatus(bool allowed);
	EBoomBoxPlaybackStateBitfield GetPlaybackState() const { return mPlaybackState; }
	void SetPlaybackState(EBoomBoxPlaybackStateBitfield state);
	FQPDynamicStruct SaveToItemState() const;
	void LoadFromItemState(const FQPDynamicStruct& itemState);

	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetOwningCharacter() const { return mOwningCharacter; }
	UFUNCTION(BlueprintPure)
	EBoomBoxMode GetMode() const { return mMode; }
	USkeletalMeshComponent* GetMesh() const { return mMesh; }

	// Music

	UFUNCTION(BlueprintPure)
	bool IsPlaybackEnabled() const { return EnumHasAnyFlags(mPlaybackState, EBoomBoxPlaybackStateBitfield::PlaybackEnabled); }
	bool IsPlaybackEffectivelyAllowed() const
	{
		return EnumHasAnyFlags(mPlaybackState, EBoomBoxPlaybackStateBitfield::PlaybackAllowedByEquipStatus);
	}
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPTapeData> GetCurrentTape() const { return mCurrentTape; }
	UFUNCTION(BlueprintPure)
	int32 GetCurrentSongIndex() const { return mCurrentSongIndex; }
	/** Returns the position in the current song, in seconds. */
	UFUNCTION(BlueprintPure)
	float GetSongOffset() const;
	UFUNCTION(BlueprintPure)
	EBoomBoxRepeatMode GetRepeatMode() const { return mRepeatMode; }
	UFUNCTION(BlueprintPure)
	float GetVolume() const { return mVolume; }

	// Player actions. Called on the player's computer, which asks the server

	UFUNCTION(BlueprintCallable)
	void BeginPlaySequence(AQPCharacterPlayer* character);
	UFUNCTION(BlueprintCallable)
	void BeginStopSequence(AQPCharacterPlayer* character);
	UFUNCTION(BlueprintCallable)
	void BeginTurboBassSequence(AQPCharacterPlayer* character);
	/** Finds flat ground within the player's reach and view for putting down the boom box. Returns false if there is none. */
	bool GetCharacterLookAtTransform(FTransform& inout_transform) const;
	void PutDown(const FTransform& transform);

	// Player actions, executed on the server

	void PlayNow();
	void StopNow();
	/** Skips a number of songs. Negative values go backwards. */
	void SkipNow(int32 step);
	void LoadTapeNow(TSubclassOf<UQPTapeData> tape);
	void PutDownNow(const FTransform& transform);
	void SetRepeatMode(EBoomBoxRepeatMode mode) { mRepeatMode = mode; }
	void SetVolume(float volume);
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_FireTurboBass();

	UFUNCTION(BlueprintImplementableEvent)
	void PlayEquipEffects(AQPCharacterPlayer* character);
	/** Effects for the first time that the player equips a boom box. */
	UFUNCTION(BlueprintImplementableEvent)
	void PlayStingerEffects(AQPCharacterPlayer* character);

private:
	UAkAudioEvent* GetSong(int32 index) const;
	bool IsHeard() const { return IsPlaybackEnabled() && IsPlaybackEffectivelyAllowed(); }
	double GetServerTime() const;
	void StartSong(int32 index, float offset);
	void OnPlaybackChanged();
	void OnSongEnded();
	UFUNCTION()
	void OnRep_Playback();
	UFUNCTION()
	void OnRep_Volume();
	UFUNCTION()
	void OnRep_Mode();

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USkeletalMeshComponent> mMesh;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UAkComponent> mAudio;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mTurboBassSound;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Mode)
	EBoomBoxMode mMode = EBoomBoxMode::Undefined;
	UPROPERTY(Replicated)
	TObjectPtr<AQPCharacterPlayer> mOwningCharacter;
	UPROPERTY(Transient)
	TObjectPtr<AQPEquipment> mEquipmentActor;

	UPROPERTY(SaveGame, Replicated)
	EBoomBoxPlaybackStateBitfield mPlaybackState = EBoomBoxPlaybackStateBitfield::None;
	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<UQPTapeData> mCurrentTape;
	UPROPERTY(SaveGame, Replicated)
	int32 mCurrentSongIndex = INDEX_NONE;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Volume)
	float mVolume = 1.f;
	UPROPERTY(SaveGame, Replicated)
	EBoomBoxRepeatMode mRepeatMode = EBoomBoxRepeatMode::RepeatTape;
	/** Position in the song, in seconds. While the song plays, this is the position at mSongOffsetTime. */
	UPROPERTY(SaveGame, Replicated)
	float mSongOffset = 0.f;
	/** Server world time at which mSongOffset was set, in seconds. Changes whenever the music changes, so that clients are notified. */
	UPROPERTY(ReplicatedUsing = OnRep_Playback)
	double mSongOffsetTime = 0;
	FTimerHandle mSongTimer;
	uint32 mPlayingId = 0;
};
