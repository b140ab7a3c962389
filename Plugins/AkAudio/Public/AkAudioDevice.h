#pragma once

#include "AkGameplayTypes.h"
#include "Templates/Function.h"
#include "UObject/WeakObjectPtr.h"

class UAkAudioEvent;
class UAkGameObject;
class UCanvas;
class UWorld;

/** One thing that was asked of the device. */
struct FAkRecord
{
	enum class EKind : uint8
	{
		Event,
		Parameter,
		Switch
	};

	EKind Kind = EKind::Event;
	/** Of the event, the parameter, or the switch's group. */
	FName Name;
	/** Null for what holds everywhere. */
	TWeakObjectPtr<UAkGameObject> Object;
	FVector Location;
	/** Seconds of the object's world. */
	double Time = 0;
	float Value = 0.f;
	/** Of a switch. */
	FName State;
};

/**
 * What plays on this machine. Nothing is heard, but every sound has its time, and what was asked for can be read back.
 *
 * There is one wherever somebody plays, even with the sound off; dedicated servers have none. Game thread only.
 */
class AKAUDIO_API FAkAudioDevice
{
public:
	/** Null on dedicated servers. */
	static FAkAudioDevice* Get();

	void StopAllSounds(bool interfaceToo);
	void StopPlayingID(uint32 playingId);
	/** The object hears no more through that function. */
	void CancelCallbacks(const UObject* object, FName function);
	/** Somebody at this machine is within the event's reach. */
	bool IsLocationAudible(const UAkAudioEvent* event, const FVector& location, const UWorld* world) const;
	/** Once more with other flags replaces them; without flags it ends. */
	void RegisterBusMeteringDelegate(const FString& bus, EAkMeteringFlags flags, IAkBusMeteringReceiver* receiver);

	/** A line for each sound that plays in the world; if asked, also a sphere around it as far as it reaches. */
	void DisplayDebug(const UWorld* world, UCanvas* canvas, bool showAttenuation) const;

	// For tests.

	/** Whether there is a device at all; unset: as the kind of program has it. */
	static void SetPresent(TOptional<bool> present);
	/** Decides what is audible, instead of who is near. */
	TFunction<bool(const UAkAudioEvent*, const FVector&)> AudibleOverride;
	/** What a bus would report. */
	void PushBusMetering(const FString& bus, const FAkBusMeteringInfo& info);
	/** The newest, in their order. */
	TArray<FAkRecord> GetRecords() const;
	void ClearRecords();
	/** Unset when it never had one. Without an object: the value that holds everywhere. */
	TOptional<float> GetParameter(FName name, const UAkGameObject* object = nullptr) const;

private:
	friend class UAkComponent;
	friend class UAkGameObject;
	friend class UAkGameplayStatics;

	struct FPlaying
	{
		uint32 Id;
		TWeakObjectPtr<const UAkAudioEvent> Event;
		TWeakObjectPtr<UAkGameObject> Object;
		TWeakObjectPtr<UWorld> World;
		/** World time; endless ones have none. */
		double EndTime;
		bool bIsEndless;
		/** Goes on without its object. */
		bool bOutlivesObject;
		FOnAkPostEventCallback Callback;
	};
	struct FEnd
	{
		double Time;
		uint32 Id;
		bool operator<(const FEnd& other) const { return Time < other.Time; }
	};
	struct FMetering
	{
		FString Bus;
		EAkMeteringFlags Flags;
		TWeakObjectPtr<UObject> Receiver;
	};

	FAkAudioDevice();

	uint32 Post(const UAkAudioEvent* event, UAkGameObject& object, int32 callbackMask, const FOnAkPostEventCallback& callback,
		bool outlivesObject = false);
	/** It stops now; whoever asked is told in the next frame. */
	void End(uint32 id);
	void EndAll(TFunctionRef<bool(const FPlaying&)> which);
	void EndOn(const UAkGameObject& object, TFunctionRef<bool(const FPlaying&)> which);
	void Seek(const UAkAudioEvent* event, const UAkGameObject& object, float seconds, uint32 playingId);
	void SetParameter(FName name, float value, UAkGameObject* object);
	void Record(FAkRecord record);

	void OnWorldFrame(UWorld* world);
	void Finish(const FPlaying& ended);

	TMap<uint32, FPlaying> Playing;
	/** When playing sounds end by themselves, the next one first. Holds some that ended otherwise. */
	TMap<const UWorld*, TArray<FEnd>> Ends;
	/** Have ended, and nobody knows yet. */
	TArray<FPlaying> Ended;
	uint32 LastId = 0;

	TArray<FAkRecord> Records;
	int32 OldestRecord = 0;
	TMap<FName, float> GlobalParameters;
	TArray<FMetering> Meterings;
};
