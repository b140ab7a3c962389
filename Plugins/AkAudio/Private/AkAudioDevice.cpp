#include "AkAudioDevice.h"

#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "AkRtpc.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "Misc/CoreGlobals.h"
#include "Modules/ModuleManager.h"

// Loads an empty module with this name, because other code waits for the module before it reads the sound settings.
static const FStaticallyLinkedModuleRegistrant<FDefaultModuleImpl> SoundEngine(TEXT("WwiseSoundEngine"));
static const IModuleInterface* const LoadedSoundEngine = FModuleManager::Get().LoadModule(TEXT("WwiseSoundEngine"));

static TOptional<bool> Presence;

FName GetParameterName(const UAkRtpc* parameter, const FString& name)
{
	return name.IsEmpty() && parameter ? parameter->GetFName() : FName(*name);
}

FAkAudioDevice* FAkAudioDevice::Get()
{
	if (!Presence.Get(!IsRunningDedicatedServer()))
	{
		return nullptr;
	}
	static FAkAudioDevice device;
	return &device;
}

void FAkAudioDevice::SetPresent(TOptional<bool> present)
{
	Presence = present;
}

FAkAudioDevice::FAkAudioDevice()
{
	FWorldDelegates::OnWorldPostActorTick.AddLambda([this](UWorld* world, ELevelTick, float) { OnWorldFrame(world); });
	FWorldDelegates::OnWorldCleanup.AddLambda(
		[this](UWorld* world, bool, bool)
		{
			EndAll([world](const FPlaying& playing) { return playing.World == world; });
			Ended.RemoveAll([world](const FPlaying& ended) { return ended.World == world; });
			Ends.Remove(world);
		});
}

// Playback

uint32 FAkAudioDevice::Post(const UAkAudioEvent* event, UAkGameObject& object, int32 callbackMask,
	const FOnAkPostEventCallback& callback, bool outlivesObject)
{
	UWorld* const world = object.GetWorld();
	if (!event || !world)
	{
		return 0;
	}
	if (!event->Stops.IsEmpty())
	{
		EndOn(object, [event](const FPlaying& playing) { return event->Stops.Contains(playing.Event.Get()); });
	}

	FPlaying playing;
	playing.Id = ++LastId;
	playing.Event = event;
	playing.Object = &object;
	playing.World = world;
	playing.EndTime = world->GetTimeSeconds() + event->MaximumDuration;
	playing.bIsEndless = event->bEndless;
	playing.bOutlivesObject = outlivesObject;
	if (callbackMask & int32(EAkCallbackType::EndOfEvent))
	{
		playing.Callback = callback;
	}
	if (!playing.bIsEndless)
	{
		Ends.FindOrAdd(world).HeapPush({playing.EndTime, playing.Id});
	}
	object.PlayingIds.Add(playing.Id);
	Playing.Add(playing.Id, MoveTemp(playing));

	FAkRecord record;
	record.Name = event->GetFName();
	record.Object = &object;
	Record(record);
	return LastId;
}

void FAkAudioDevice::End(uint32 id)
{
	if (FPlaying* const playing = Playing.Find(id))
	{
		if (UAkGameObject* const object = playing->Object.Get(true))
		{
			object->PlayingIds.Remove(id);
		}
		Ended.Add(MoveTemp(*playing));
		Playing.Remove(id);
	}
}

void FAkAudioDevice::EndAll(TFunctionRef<bool(const FPlaying&)> which)
{
	TArray<uint32> ids;
	for (const auto& [id, playing] : Playing)
	{
		if (which(playing))
		{
			ids.Add(id);
		}
	}
	for (const uint32 id : ids)
	{
		End(id);
	}
}

void FAkAudioDevice::EndOn(const UAkGameObject& object, TFunctionRef<bool(const FPlaying&)> which)
{
	for (const uint32 id : TArray<uint32>(object.PlayingIds))
	{
		if (which(Playing[id]))
		{
			End(id);
		}
	}
}

void FAkAudioDevice::StopPlayingID(uint32 playingId)
{
	End(playingId);
}

void FAkAudioDevice::StopAllSounds(bool interfaceToo)
{
	EndAll([interfaceToo](const FPlaying& playing)
		{ return interfaceToo || !playing.Event.IsValid() || !playing.Event->bInterface; });
}

void FAkAudioDevice::Seek(const UAkAudioEvent* event, const UAkGameObject& object, float seconds, uint32 playingId)
{
	for (const uint32 id : object.PlayingIds)
	{
		FPlaying& playing = Playing[id];
		const bool isMeant = playingId ? id == playingId : playing.Event == event;
		if (isMeant && !playing.bIsEndless && playing.Event.IsValid())
		{
			UWorld* const world = playing.World.Get();
			playing.EndTime = world->GetTimeSeconds() + playing.Event->MaximumDuration - seconds;
			Ends.FindOrAdd(world).HeapPush({playing.EndTime, id});
		}
	}
}

void FAkAudioDevice::CancelCallbacks(const UObject* object, FName function)
{
	const auto cancel = [object, function](FPlaying& playing)
	{
		if (playing.Callback.GetUObject() == object && playing.Callback.GetFunctionName() == function)
		{
			playing.Callback.Unbind();
		}
	};
	for (auto& [id, playing] : Playing)
	{
		cancel(playing);
	}
	for (FPlaying& ended : Ended)
	{
		cancel(ended);
	}
}

void FAkAudioDevice::OnWorldFrame(UWorld* world)
{
	TArray<FPlaying> tellNow;
	for (int32 index = 0; index < Ended.Num();)
	{
		if (Ended[index].World == world)
		{
			tellNow.Add(MoveTemp(Ended[index]));
			Ended.RemoveAt(index);
		}
		else
		{
			++index;
		}
	}
	if (TArray<FEnd>* const ends = Ends.Find(world))
	{
		const double now = world->GetTimeSeconds();
		while (!ends->IsEmpty() && (*ends)[0].Time <= now)
		{
			FEnd end;
			ends->HeapPop(end);
			const FPlaying* const playing = Playing.Find(end.Id);
			if (playing && playing->EndTime == end.Time)
			{
				End(end.Id);
			}
		}
	}
	for (const FPlaying& ended : tellNow)
	{
		Finish(ended);
	}
}

void FAkAudioDevice::Finish(const FPlaying& ended)
{
	if (ended.Callback.IsBound())
	{
		UAkCallbackInfo* const info = NewObject<UAkCallbackInfo>();
		info->PlayingID = ended.Id;
		ended.Callback.Execute(EAkCallbackType::EndOfEvent, info);
	}
	UAkComponent* const component = Cast<UAkComponent>(ended.Object.Get());
	if (component && component->bAutoDestroy && !component->HasActiveEvents())
	{
		component->DestroyComponent();
	}
}

bool FAkAudioDevice::IsLocationAudible(const UAkAudioEvent* event, const FVector& location, const UWorld* world) const
{
	if (!event || !world)
	{
		return false;
	}
	if (AudibleOverride)
	{
		return AudibleOverride(event, location);
	}
	if (event->MaxAttenuationRadius <= 0.f)
	{
		return true;
	}
	for (auto player = world->GetPlayerControllerIterator(); player; ++player)
	{
		if ((*player)->IsLocalController())
		{
			FVector listener;
			FRotator rotation;
			(*player)->GetPlayerViewPoint(listener, rotation);
			if (FVector::DistSquared(listener, location) <= FMath::Square(double(event->MaxAttenuationRadius)))
			{
				return true;
			}
		}
	}
	return false;
}

// Bus metering

void FAkAudioDevice::RegisterBusMeteringDelegate(const FString& bus, EAkMeteringFlags flags, IAkBusMeteringReceiver* receiver)
{
	UObject* const object = receiver ? receiver->_getUObject() : nullptr;
	Meterings.RemoveAll([&bus, object](const FMetering& metering)
		{ return !metering.Receiver.IsValid() || (metering.Receiver == object && metering.Bus == bus); });
	if (object && flags != EAkMeteringFlags::NoMetering)
	{
		Meterings.Add({bus, flags, object});
	}
}

void FAkAudioDevice::PushBusMetering(const FString& bus, const FAkBusMeteringInfo& info)
{
	for (const FMetering& metering : TArray<FMetering>(Meterings))
	{
		IAkBusMeteringReceiver* const receiver = Cast<IAkBusMeteringReceiver>(metering.Receiver.Get());
		if (receiver && metering.Bus == bus)
		{
			receiver->OnBusMetering(bus, info);
		}
	}
}

// Parameters and records

void FAkAudioDevice::SetParameter(FName name, float value, UAkGameObject* object)
{
	(object ? object->Parameters : GlobalParameters).Add(name, value);
	FAkRecord record;
	record.Kind = FAkRecord::EKind::Parameter;
	record.Name = name;
	record.Value = value;
	record.Object = object;
	Record(record);
}

TOptional<float> FAkAudioDevice::GetParameter(FName name, const UAkGameObject* object) const
{
	const float* const value = (object ? object->Parameters : GlobalParameters).Find(name);
	return value ? TOptional<float>(*value) : TOptional<float>();
}

void FAkAudioDevice::Record(FAkRecord record)
{
	if (const UAkGameObject* const object = record.Object.Get())
	{
		record.World = object->GetWorld();
		record.Location = object->SoundLocation;
		record.Time = record.World.IsValid() ? record.World->GetTimeSeconds() : 0;
	}
	constexpr int32 numKept = 1024;
	if (Records.Num() < numKept)
	{
		Records.Add(record);
	}
	else
	{
		Records[OldestRecord] = record;
		OldestRecord = (OldestRecord + 1) % numKept;
	}
}

TArray<FAkRecord> FAkAudioDevice::GetRecords() const
{
	TArray<FAkRecord> ordered;
	for (int32 index = 0; index < Records.Num(); ++index)
	{
		ordered.Add(Records[(OldestRecord + index) % Records.Num()]);
	}
	return ordered;
}

void FAkAudioDevice::ClearRecords()
{
	Records.Empty();
	OldestRecord = 0;
}
