#include "Character/QPAnimNotify_AutoAkEvent.h"

#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "AkGameplayStatics.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Machines/QPBuildableFactory.h"
#include "Machines/QPFAnimInstanceFactory.h"

void UQPAnimNotify_AutoAkEvent::Notify(USkeletalMeshComponent* meshComp, UAnimSequenceBase*)
{
	const FAkAudioDevice* const device = AudioEvent ? FAkAudioDevice::Get() : nullptr;
	if (!device)
	{
		return;
	}
	check(meshComp);
	const FVector location = meshComp->GetSocketLocation(SocketName);
	if (!device->IsLocationAudible(AudioEvent, location, meshComp->GetWorld()))
	{
		return;
	}
	bool isNew = true;
	UAkComponent* const audio = bFollow ? UAkGameplayStatics::GetAkComponent(meshComp, SocketName, FVector::ZeroVector,
											  EAttachLocation::KeepRelativeOffset, &isNew)
										: UAkGameplayStatics::SpawnAkComponentAtLocation(
											  meshComp, AudioEvent, location, FRotator::ZeroRotator, false, FString(), true);
	if (!audio)
	{
		return;
	}
	// Only a new component is destroyed after the sound. An existing one may be used by other sounds, too.
	audio->bAutoDestroy |= isNew;
	UQPFAnimInstanceFactory* const machine = Cast<UQPFAnimInstanceFactory>(meshComp->GetAnimInstance());
	FOnAkPostEventCallback callback;
	if (machine)
	{
		callback.BindUFunction(machine, TEXT("AudioEventCallback"));
	}
	OnBeforePostEvent(meshComp, audio);
	FPlayingAudioEventInfo info;
	info.StartTime = meshComp->GetWorld()->GetTimeSeconds();
	info.PlayingID = audio->PostAkEvent(AudioEvent, int32(EAkCallbackType::EndOfEvent), callback);
	info.Component = audio;
	PostNotify(meshComp, audio);
	if (machine && info.PlayingID != 0)
	{
		machine->RegisterPlayingAudioEvent(this, info);
	}
}

void UQPAnimNotify_AkEventCurrentPotential::OnBeforePostEvent(USkeletalMeshComponent* mesh, UAkComponent* audio)
{
	const AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(mesh->GetOwner());
	if (machine && (mRTPCValue || !mRTPC.IsEmpty()))
	{
		audio->SetRTPCValue(mRTPCValue, float(FAnimInstanceProxyFactory::GetSpeedClass(machine->GetCurrentPotential())),
			mInterpolationTimeMs, mRTPC);
	}
}
