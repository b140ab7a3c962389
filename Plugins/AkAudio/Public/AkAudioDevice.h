#pragma once

#include "AkGameplayTypes.h"

class UAkAudioEvent;
class UWorld;

/**
 * What plays on this machine. Nothing is heard, but every sound has its time, and what was asked for can be read back.
 *
 * There is one wherever somebody plays, even with the sound off; dedicated servers have none.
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
	void RegisterBusMeteringDelegate(const FString& bus, EAkMeteringFlags flags, IAkBusMeteringReceiver& receiver);
};
