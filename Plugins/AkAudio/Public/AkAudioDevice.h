#pragma once

#include "AkGameplayTypes.h"
#include "Templates/Function.h"
#include "UObject/WeakObjectPtr.h"

class UAkAudioEvent;
class UAkGameObject;
class UCanvas;
class UWorld;

/** A request to the device. The newest ones are stored, so that tests can check them. */
struct FAkRecord
{
	enum class EKind : uint8
	{
		Event,
		Parameter,
		Switch
	};

	EKind Kind = EKind::Event;
	/** Name of the event, of the parameter, or of the switch group. */
	FName Name;
	/** Null for a value that applies everywhere. */
	TWeakObjectPtr<UAkGameObject> Object;
	/** World of the object. Known even if the object has been destroyed since. */
	TWeakObjectPtr<const UWorld> World;
	FVector Location;
	/** World time of the object, in seconds. */
	double Time = 0;
	float Value = 0.f;
	/** State of a switch. */
	FName State;
};

/**
 * Simulates the sounds on this computer. Nothing is audible, but every sound has its duration, and all requests can be read back.
 *
 * Exists on every computer at which somebody plays, even if the sound is off, but not on dedicated servers. Game thread only.
 */
class AKAUDIO_API FAkAudioDevice
{
public:
	/** Returns null on dedicated servers. */
	static FAkAudioDevice* Get();

	void StopAllSounds(bool interfaceToo);
	void StopPlayingID(uint32 playingId);
	void CancelCallbacks(const UObject* object, FName function);
	/** Returns true if a local player is within the range of the event. */
	bool IsLocationAudible(const UAkAudioEvent* event, const FVector& location, const UWorld* world) const;
	/** Replaces the flags if the receiver is registered for this bus already. NoMetering removes the receiver. */
	void RegisterBusMeteringDelegate(const FString& bus, EAkMeteringFlags flags, IAkBusMeteringReceiver* receiver);

	/** Writes a line for each sound in the world. If showAttenuation is true, also draws a sphere with the range of the sound. */
	void DisplayDebug(const UWorld* world, UCanvas* canvas, bool showAttenuation) const;

	// For tests

	/** Overrides whether there is a device. If `present` is unset, there is one except on dedicated servers. */
	static void SetPresent(TOptional<bool> present);
	/** Replaces the distance check of IsLocationAudible. */
	TFunction<bool(const UAkAudioEvent*, const FVector&)> AudibleOverride;
	/** Sends these levels to all receivers of a bus. */
	void PushBusMetering(const FString& bus, const FAkBusMeteringInfo& info);
	/** Returns the newest records, oldest first. */
	TArray<FAkRecord> GetRecords() const;
	void ClearRecords();
	/** Returns the value that was set for the object, or the global value if the object is null. Unset if there is no value. */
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
		/** World time at which the sound ends. Not used for endless sounds. */
		double EndTime;
		bool bIsEndless;
		/** True if the sound continues after its object was destroyed. */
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
	/** Stops the sound immediately. Its callback is called in the next frame. */
	void End(uint32 id);
	void EndAll(TFunctionRef<bool(const FPlaying&)> which);
	void EndOn(const UAkGameObject& object, TFunctionRef<bool(const FPlaying&)> which);
	void Seek(const UAkAudioEvent* event, const UAkGameObject& object, float seconds, uint32 playingId);
	void SetParameter(FName name, float value, UAkGameObject* object);
	void Record(FAkRecord record);

	void OnWorldFrame(UWorld* world);
	void Finish(const FPlaying& ended);

	TMap<uint32, FPlaying> Playing;
	/** End times of playing sounds, as a heap with the earliest first. May contain sounds that were stopped already. */
	TMap<const UWorld*, TArray<FEnd>> Ends;
	/** Sounds that have ended, but whose callbacks have not been called yet. */
	TArray<FPlaying> Ended;
	uint32 LastId = 0;

	TArray<FAkRecord> Records;
	int32 OldestRecord = 0;
	TMap<FName, float> GlobalParameters;
	TArray<FMetering> Meterings;
};
